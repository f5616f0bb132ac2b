import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { todayOf } from '../../../platform/days.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { pointSettled, tellStaff } from '../../journey/open-points.service.ts';
import { rates } from '../../rates/rates.service.ts';
import { ratesForStay } from '../../rates/stay-rates.service.ts';
import { isBooked, type Stay, stays } from '../../records/records.service.ts';
import { type Nights, nightsByRoom, without } from '../../records/room-nights.service.ts';
import { realRoom } from '../../rooms/rooms.service.ts';
import {
  addSchedule,
  billRoomOnce,
  chargedTypes,
  countsAsPaid,
  isBilledOrPaid,
  isBilledToEnd,
} from './room-schedules.service.ts';
import {
  groupOf,
  hasRoom,
  inBillingOrder,
  isBilledForRoom,
  roomIsBilled,
  unbilledRoom,
} from './shared-rooms.service.ts';

/**
 * The rate types for which a stay has a price: an agreed one, or unless `onlyAgreed`, that of its room. Optional
 * prices are left out, and so are fees of the room that the guest has paid elsewhere (see `countsAsPaid`).
 */
export function pricedTypes(store: Store, stay: Stay, onlyAgreed = false): number[] {
  const found = [
    ...rates(store).by('stayId', stay.id),
    ...rates(store).by('roomId', realRoom(store, stay)?.id ?? 0),
  ].map(({ ratetypeId }) => ratetypeId);
  const isOwed = (ratetypeId: number) =>
    ratesForStay(store, stay, ratetypeId).some(
      ({ stayId, optional, price }) =>
        !optional && price > 0 && (stayId || (!onlyAgreed && !countsAsPaid(store, stay, ratetypeId))),
    );
  return [...new Set(found)].filter(isOwed);
}

/**
 * The rate types for which a booked stay has a price, but neither a schedule nor charges until its departure. If another stay of
 * its group is billed for the room, also after its check-out, only the prices that were agreed with this guest count.
 */
export function typesWithoutSchedule(store: Store, stay: Stay): number[] {
  if (!isBooked(stay)) return [];
  const agreed = pricedTypes(store, stay, true);
  // Who was billed for the room may have checked out early. Later guests in the room don't count: they may pay for an extra bed.
  const former = groupOf(store, stay).filter(
    (other) =>
      other.statusFlag === StayStatus.checkedOut &&
      other.roomId === stay.roomId &&
      other.departure >= stay.departure &&
      inBillingOrder([stay, other])[0] === other,
  );
  const isBilledToOthers = (ratetypeId: number) =>
    !isBilledForRoom(store, stay) || former.some((other) => isBilledOrPaid(store, other, ratetypeId));
  return pricedTypes(store, stay)
    .filter((ratetypeId) => !isBilledToEnd(store, stay, ratetypeId))
    .filter((ratetypeId) => agreed.includes(ratetypeId) || !isBilledToOthers(ratetypeId));
}

/** Whether others of the group were billed for the room on each night of this stay. `priced` are the rate types of its prices. */
export function sharesBilledRoom(store: Store, stay: Stay, priced: number[]): boolean {
  const nightsOf = (guest: Stay) => nightsByRoom(guest, [{ start: guest.arrival, end: guest.departure }]);
  const billed = groupOf(store, stay)
    .filter((other) => other.id !== stay.id && isBooked(other))
    .filter((other) => chargedTypes(store, other).some((type) => priced.includes(type)))
    .flatMap(nightsOf);
  const own = nightsOf(stay);
  const unbilled = own.flatMap((nights) =>
    billed
      .filter(({ roomId }) => roomId === nights.roomId)
      .reduce<Nights[]>((rest, shared) => rest.flatMap((span) => without(span, shared)), [nights]),
  );
  return own.length > 0 && !unbilled.length;
}

/**
 * After a stay has changed its status, room or group: if it was billed for a room in which others of its group stay on, the
 * first of them gets an open entry, because nobody is billed for the room any more.
 */
export function keepRoomBilled(server: Server, before: Stay): void {
  const { store } = server;
  const now = stays(store).get(before.id)!;
  const [had, has] = [before, now].map((stay) => hasRoom(store, stay));
  if (had === has && now.roomId === before.roomId && now.masterId === before.masterId) return;

  pointSettled(server, 'stay', now.id, unbilledRoom);
  if (had) {
    const today = todayOf(store, now.customerId);
    const others = groupOf(store, before).filter(
      (other) => other.id !== now.id && hasRoom(store, other) && other.departure > today,
    );
    // The end of the main stay concerns all rooms of the group.
    const isEnd = !has && !before.masterId;
    for (const [roomId, sharers] of Map.groupBy(others, (other) => other.roomId)) {
      const isFirst = inBillingOrder([before, ...sharers])[0] === before;
      const wasBilled = roomId === before.roomId && (isFirst || chargedTypes(store, before).length > 0);
      if (isEnd || wasBilled) tellIfUnbilled(server, before, sharers);
    }
  }
  if (!has) return;
  billRoomOnce(server, now);
  const hasLeftGroup = before.masterId && !now.masterId;
  if (hasLeftGroup) tellIfUnbilled(server, before, [now]);
  if (chargedTypes(store, now).length) roomIsBilled(server, now);
}

function tellIfUnbilled(server: Server, before: Stay, sharers: Stay[]): void {
  const { store } = server;
  const first = inBillingOrder(sharers)[0]!;
  const priced = pricedTypes(store, first);
  const owed = priced.length ? priced : chargedTypes(store, before);
  const isBilled = sharers.some((stay) => owed.some((type) => isBilledToEnd(store, stay, type)));
  if (isBilled || !owed.length) return;
  const room = realRoom(store, first)!.LocationNumber;
  const text = `Nobody is billed for room ${room} now. Somebody who may see the charges has to ${addSchedule}.`;
  tellStaff(server, 'stay', first.id, { about: unbilledRoom, text });
}
