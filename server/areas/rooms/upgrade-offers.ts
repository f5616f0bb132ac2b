/*
 * Lets administrators list, add and remove the upgrades that lead from one room type to another.
 * Listing is registered on the server itself, while adding and removing go through
 * `unlimitedUsers`. An upgrade holds for all guests or for one loyalty status, and new ones are
 * checked for their guests, their target and duplicates before anything is stored.
 */
import { field } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { ownLoyaltyStatuses } from '../loyalty/loyalty.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { ownRoomTypes } from './rooms.service.ts';
import { ownUpgrades, sentUpgrade, upgrades } from './upgrades.service.ts';

const type = field.idOf(ownRoomTypes);

const offer = {
  fromId: type,
  toId: type,
  rate: field.number(0, 1e9).titled('Rate'),
  defaultSelection: field.flag(),
  loyaltyId: field.idOf(ownLoyaltyStatuses).optional(),
};

/** The endpoints for the upgrades that a room type offers. */
export function addUpgradeOffers(server: Server): void {
  const { store } = server;
  const unlimited = unlimitedUsers(server);

  server.get('/roomType/getRoomUpgrades', 'admin', { typeId: type }, (call) =>
    ownUpgrades.by(call, 'fromId', call.sent.typeId).map((upgrade) => sentUpgrade(store, upgrade)),
  );

  unlimited.post('/roomType/newRoomUpgrade', 'admin', offer, (call) => {
    const { fromId, toId, rate, defaultSelection } = call.sent;
    // The checkbox wins over a status that is sent along; null stands for all guests.
    const loyaltyId = defaultSelection ? null : call.sent.loyaltyId;
    if (!defaultSelection && !loyaltyId) throw new Refusal(400, 'A loyalty or the default checkbox must be selected');
    if (fromId === toId) throw new Refusal(400, 'An upgrade leads to another room type');
    // Guests are part of the comparison, so a general price and one for status 2 can exist side by
    // side for the same two types.
    if (
      ownUpgrades.by(call, 'fromId', fromId).some((upgrade) => upgrade.toId === toId && upgrade.loyaltyId === loyaltyId)
    ) {
      throw new Refusal(400, 'These guests already have this upgrade');
    }
    return sentUpgrade(store, upgrades(store).insert({ fromId, toId, loyaltyId, rate, customerId: call.customer.id }));
  });

  // The field turns the sent id into the record itself, hence `upgradeId.id`.
  unlimited.post('/roomType/removeRoomUpgrade', 'admin', { upgradeId: field.record(ownUpgrades) }, (call) => {
    upgrades(store).remove(call.sent.upgradeId.id);
  });
}
