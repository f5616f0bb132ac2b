import type { RoomUpgradeOffer } from '../../../src/app/rooms/room.model.ts';
import { Owned } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { loyaltyName } from '../loyalty/loyalty.service.ts';
import { roomTypes } from './rooms.service.ts';

/** The price for a better room type. It is for guests with this loyalty status, or for all others if that is null. */
export interface Upgrade extends Stored {
  customerId: number;
  fromId: number;
  toId: number;
  loyaltyId: number | null;
  rate: number | null;
}

export const upgrades = (store: Store) => store.collection<Upgrade>('roomUpgrades');
export const ownUpgrades = new Owned('upgrade', upgrades);

export function sentUpgrade(store: Store, { id, fromId, toId, loyaltyId, rate }: Upgrade): RoomUpgradeOffer {
  const to = roomTypes(store).get(toId);
  return {
    lnkRoomTypeId: id,
    nightlyUpgradeRate: rate,
    fromName: roomTypes(store).get(fromId)?.roomTypeName,
    toName: to?.roomTypeName,
    roomTypeName: to?.roomTypeName,
    upgradeToRoomTypeId: toId,
    gueststatusId: loyaltyId,
    description: loyaltyName(store, loyaltyId),
    packagePerStay: to?.packagePerStay ?? 0,
  };
}
