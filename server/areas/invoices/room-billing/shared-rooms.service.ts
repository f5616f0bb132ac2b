import { endedStatuses } from '../../../../src/app/records/stay-status.model.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { pointSettled } from '../../journey/open-points.service.ts';
import { isBooked, type Stay, stays } from '../../records/records.service.ts';
import { type Nights, overlap, roomsInTurn } from '../../records/room-nights.service.ts';
import { realRoom } from '../../rooms/rooms.service.ts';

/** Whether a stay has its room now or later. */
export const hasRoom = (store: Store, stay: Stay): boolean =>
  isBooked(stay) && !endedStatuses.includes(stay.statusFlag) && realRoom(store, stay) !== undefined;

/** The first day in the present room. */
export const inRoomFrom = (stay: Stay): string => [stay.arrival, roomsInTurn(stay).at(-1)!.start].sort()[1]!;

const nightsInRoom = (stay: Stay): Nights => ({ start: inRoomFrom(stay), end: stay.departure });

/** The main stay and its sub tenants. */
export function groupOf(store: Store, { id, masterId }: Pick<Stay, 'id' | 'masterId'>): Stay[] {
  const main = stays(store).get(masterId ?? id)!;
  return [main, ...stays(store).by('masterId', main.id)];
}

/** In the order in which they are billed for a room: the main stay, or else who came first. */
export const inBillingOrder = (sharers: Stay[]): Stay[] =>
  sharers.toSorted(
    (a, b) =>
      Number(a.masterId !== null) - Number(b.masterId !== null) ||
      inRoomFrom(a).localeCompare(inRoomFrom(b)) ||
      a.id - b.id,
  );

/** The stays of a group that have the same room at the same time as this one, itself included. The first is billed for it. */
export const sharersOf = (store: Store, stay: Stay): Stay[] =>
  inBillingOrder(
    groupOf(store, stay).filter(
      (other) =>
        other.id === stay.id ||
        (other.roomId === stay.roomId && hasRoom(store, other) && overlap(nightsInRoom(other), nightsInRoom(stay))),
    ),
  );

export const isBilledForRoom = (store: Store, stay: Stay): boolean => sharersOf(store, stay)[0]!.id === stay.id;

/** Whether a stay has a room now or later, and nobody else of its group is billed for it. */
export const paysForRoom = (store: Store, stay: Stay): boolean => hasRoom(store, stay) && isBilledForRoom(store, stay);

/** The name of the open entry about a room for which nobody is billed. */
export const unbilledRoom = 'unbilled room';

/** Resolves the open entry about a room for which nobody was billed. */
export function roomIsBilled(server: Server, stay: Stay): void {
  for (const { id } of sharersOf(server.store, stay)) pointSettled(server, 'stay', id, unbilledRoom);
}
