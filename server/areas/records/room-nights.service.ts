import { endedStatuses, StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { dayPlus } from '../../platform/days.ts';
import type { Store } from '../../platform/store.ts';
import { stays, type Stay } from './records.service.ts';

/** Nights in a row; `end` is the morning after the last. A room that is used by day alone starts and ends on that day. */
export interface Nights {
  start: string;
  end: string;
}

/** A stay, or one that is still to be made. */
export type RoomHolder = Pick<Stay, 'roomId' | 'arrival' | 'departure' | 'statusFlag' | 'masterId' | 'endedOn'> & {
  id: number | null;
};

const waiting: readonly number[] = [StayStatus.lead, StayStatus.waitlist];
const isWaiting = ({ statusFlag }: RoomHolder) => waiting.includes(statusFlag);
const hasEnded = ({ statusFlag }: RoomHolder) => endedStatuses.includes(statusFlag);

/**
 * The nights on which a stay holds its room. Whatever tells, counts or asks who is in a room goes by this.
 * Who is checked in outside the own days (too early, or still there) holds the night that is now as well.
 */
export function nightsHeld(store: Store, stay: RoomHolder, today: string): Nights[] {
  const { arrival: start, departure: end, statusFlag } = stay;
  if (statusFlag === StayStatus.cancelled) return [];
  if (statusFlag === StayStatus.checkedOut) {
    const left = stay.endedOn && stay.endedOn < today ? stay.endedOn : today;
    return end <= left ? [{ start, end }] : start < left ? [{ start, end: left }] : [];
  }
  const booked = { start, end };
  if (statusFlag !== StayStatus.checkedIn) return [booked];
  const tonight = () => ({ start: today, end: dayPlus(today, { days: 1 }) });
  if (today < start) return [tonight(), booked];
  return end < today && !wasForgotten(store, stay) ? [booked, tonight()] : [booked];
}

/** Nobody checks out a sub tenant who has left together with the master. */
function wasForgotten(store: Store, { masterId, roomId }: RoomHolder): boolean {
  const master = masterId ? stays(store).get(masterId) : undefined;
  return master !== undefined && master.roomId === roomId && hasEnded(master);
}

/** One may arrive on the day on which the other departs. */
const meet = (one: Nights, other: Nights): boolean =>
  (one.start < other.end && other.start < one.end) || (one.start === other.start && one.end === other.end);

function without(one: Nights, taken: Nights): Nights[] {
  if (!meet(one, taken)) return [one];
  return [
    { start: one.start, end: taken.start },
    { start: taken.end, end: one.end },
  ].filter(({ start, end }) => start < end);
}

/** The nights that a change of a stay brings it in its room. A lead that becomes a booking takes its room only then. */
export function newNights(store: Store, before: Stay | undefined, after: RoomHolder, today: string): Nights[] {
  if (hasEnded(after)) return [];
  const keeps = before && before.roomId === after.roomId && (!isWaiting(before) || isWaiting(after));
  return (keeps ? nightsHeld(store, before, today) : []).reduce(
    (left, held) => left.flatMap((nights) => without(nights, held)),
    nightsHeld(store, after, today),
  );
}

/** The other stays of the room that aren't over, but for those that this one is linked with. */
export function othersInRoom(store: Store, stay: RoomHolder): Stay[] {
  const group = (one: RoomHolder) => one.masterId ?? one.id;
  return stays(store)
    .by('roomId', stay.roomId)
    .filter((other) => !hasEnded(other) && group(other) !== group(stay));
}

/** Those of them that hold it on one of these nights. */
export const holdersOf = (store: Store, stay: RoomHolder, nights: Nights[], today: string): Stay[] =>
  othersInRoom(store, stay).filter((other) =>
    nightsHeld(store, other, today).some((held) => nights.some((one) => meet(one, held))),
  );
