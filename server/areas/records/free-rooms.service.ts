import { StayStatus, waitingStatuses } from '../../../src/app/records/stay-status.model.ts';
import { realRoom, type Room } from '../rooms/rooms.service.ts';
import { unitDays, whyClosed } from '../rooms/unit-availability.service.ts';
import type { Stay } from './records.service.ts';
import { holdersOf, type House, newNights, type RoomHolder } from './room-nights.service.ts';

/** Some rooms, such as dormitories, are for several guests at a time. There, users aren't asked about other guests. */
export const asksAbout = ({ excludeocccheck }: Room) => !excludeocccheck;

/** What stands in the way when a stay changes to `after`: other guests in its room, or the reason why the room is closed. */
export function obstacles(house: House, room: Room, before: Stay | undefined, after: RoomHolder) {
  const nights = newNights(house, before, after);
  const others = asksAbout(room) ? holdersOf(house, after, nights) : [];
  return { nights, others, closed: whyClosed(unitDays(house.store, house.dates, room), nights) };
}

export function canHave(house: House, stay: Stay, roomId: number | null): boolean {
  const room = realRoom(house.store, { roomId });
  if (!room) return true;
  const statusFlag = waitingStatuses.includes(stay.statusFlag) ? StayStatus.reserved : stay.statusFlag;
  const { others, closed } = obstacles(house, room, stay, { ...stay, roomId, statusFlag });
  return !others.length && !closed;
}
