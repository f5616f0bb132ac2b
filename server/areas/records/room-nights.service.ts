import { endedStatuses, StayStatus, waitingStatuses } from '../../../src/app/records/stay-status.model.ts';
import { customers } from '../../platform/accounts.ts';
import { dayPlus, timeNow, timeOfDay, todayOf } from '../../platform/days.ts';
import type { Asker } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { findBuilding, realRoom, rooms } from '../rooms/rooms.service.ts';
import { type HouseDates, houseDates } from '../rooms/unit-availability.service.ts';
import { stays, type Stay } from './records.service.ts';

/** A period of nights. `end` is the morning after the last night. For a stay without a night, `start` and `end` are equal. */
export interface Nights {
  start: string;
  end: string;
}

/** The fields of a stay that decide who holds a room. The stay may not be stored yet. */
export type RoomHolder = Pick<Stay, 'roomId' | 'arrival' | 'departure' | 'statusFlag' | 'masterId' | 'endedOn'> &
  Partial<Pick<Stay, 'checkouttime'>> & { id: number | null; contactId: number | null };

/** The property's settings and time. Read them once when you ask about many stays. */
export interface House {
  store: Store;
  today: string;
  /** "HH:mm" */
  time: string;
  checkoutTime: string;
  dates: HouseDates;
}

export function houseOf({ store, user }: Asker): House {
  const { config } = customers(store).get(user.customerId)!;
  return {
    store,
    today: todayOf(store, user.customerId),
    time: timeNow(store, user.customerId),
    checkoutTime: timeOfDay(config['SETTINGS_STANDARDCHECKOUTTIME']) ?? '11:00',
    dates: houseDates(store, user.customerId),
  };
}

const isWaiting = ({ statusFlag }: RoomHolder) => waitingStatuses.includes(statusFlag);
const hasEnded = ({ statusFlag }: RoomHolder) => endedStatuses.includes(statusFlag);

/** The nights between a stay's arrival and departure, whether or not the guest is there. */
function bookedNights({ today }: House, stay: RoomHolder): Nights[] {
  const { arrival: start, departure: end, statusFlag } = stay;
  if (statusFlag === StayStatus.cancelled) return [];
  if (statusFlag !== StayStatus.checkedOut) return [{ start, end }];
  const left = stay.endedOn && stay.endedOn < today ? stay.endedOn : today;
  return end <= left ? [{ start, end }] : start < left ? [{ start, end: left }] : [];
}

/**
 * The nights on which a stay holds its room. Every list, report and question about who is in a room uses this function.
 *
 * A guest who is checked in holds the room until the check-out, also after the booked departure. A guest who was checked in
 * before the booked arrival also holds the present night.
 */
export function nightsHeld(house: House, stay: RoomHolder): Nights[] {
  const booked = bookedNights(house, stay);
  if (stay.statusFlag !== StayStatus.checkedIn) return booked;
  const { today } = house;
  const tomorrow = dayPlus(today, { days: 1 });
  if (today < stay.arrival) return [{ start: today, end: tomorrow }, ...booked];
  return isStillThere(house, stay) ? [{ start: stay.arrival, end: tomorrow }] : booked;
}

/** Whether a checked-in guest has stayed longer than booked: the departure day or the check-out time has passed. */
function isStillThere({ store, today, time, checkoutTime }: House, stay: RoomHolder): boolean {
  const { arrival, departure } = stay;
  const isLate = arrival < today && time > (timeOfDay(stay.checkouttime) ?? checkoutTime);
  return (departure < today || (departure === today && isLate)) && !wasForgotten(store, stay);
}

type NightsInRoom = Nights & { roomId: number | null };

/** The rooms of a stay in order, each with its period. The first period has no start and the last one no end. */
export function roomsInTurn({ formerRooms = [], roomId }: Stay): NightsInRoom[] {
  const rooms: NightsInRoom[] = [];
  for (const { roomId: id, until: end } of [...formerRooms, { roomId, until: '9999-12-31' }]) {
    const last = rooms.at(-1);
    // A guest who moves twice on one day has no night in the room between, and may be back in the first room.
    if (last?.roomId === id) last.end = end;
    else if (!last || last.end < end) rooms.push({ roomId: id, start: last?.end ?? '', end });
  }
  return rooms;
}

/** Splits nights of a stay by the room in which the guest was. */
export const nightsByRoom = (stay: Stay, nights: Nights[]): NightsInRoom[] =>
  roomsInTurn(stay).flatMap((room) =>
    nights.flatMap((night) => {
      const start = night.start > room.start ? night.start : room.start;
      // A day use has no night. It belongs to the room of its day.
      const isInRoom = start < room.end && (start < night.end || start === night.start);
      return isInRoom ? { roomId: room.roomId, start, end: night.end < room.end ? night.end : room.end } : [];
    }),
  );

export const roomOn = (stay: Stay, night: string): number | null =>
  roomsInTurn(stay).find(({ end }) => night < end)!.roomId;

/**
 * Whether a former room is the present one. If staff have entered a room without a building, an import can add it again in its
 * building. Then both have the same number, and one of them has no building.
 */
export function isSameRoom(store: Store, formerId: number | null, presentId: number | null): boolean {
  const [former, present] = [formerId, presentId].map((id) => rooms(store).get(id ?? 0));
  const isSameNumber = former?.LocationNumber.toUpperCase() === present?.LocationNumber.toUpperCase();
  return formerId === presentId || (isSameNumber && !(findBuilding(store, former) && findBuilding(store, present)));
}

/** The fields to store when a stay changes its room. Nights up to yesterday stay with the former room. */
export function roomsLeft(
  store: Store,
  before: Stay,
  { roomId }: Pick<Stay, 'roomId'>,
): Pick<Stay, 'formerRooms' | 'cameFromId'> {
  const { formerRooms, cameFromId } = before;
  const former = realRoom(store, before);
  if (!former || former.id === roomId) return { formerRooms, cameFromId };
  const today = todayOf(store, before.customerId);
  // On the day of the import, staff correct in which of the two rooms with this number the guest has been since the arrival.
  const isCorrected = before.importedOn === today && isSameRoom(store, former.id, roomId);
  const wasThere = !isCorrected && !isWaiting(before) && !hasEnded(before) && before.arrival < today;
  const nights = wasThere ? [{ roomId: former.id, until: today }] : [];
  return { formerRooms: [...(formerRooms ?? []), ...nights], cameFromId: former.id };
}

/** The departure day of a guest who leaves on this day. At least one night is counted. */
export const lastDay = ({ arrival }: Stay, day: string) => (arrival < day ? day : dayPlus(day, { days: 1 }));

/** The booked days to remember when an early check-in or check-out changes the stay's days to today. */
export function replacedDays(store: Store, before: Stay, after: Stay): Stay['replacedDays'] {
  const today = todayOf(store, before.customerId);
  const replaced = (key: 'arrival' | 'departure', early: string) => {
    if (after[key] === before[key]) return before.replacedDays?.[key];
    return after[key] === early && early < before[key] ? before[key] : undefined;
  };
  return { arrival: replaced('arrival', today), departure: replaced('departure', lastDay(after, today)) };
}

/** Whether a sub tenant has left with the master stay, but nobody has checked them out. */
function wasForgotten(store: Store, { masterId, roomId }: RoomHolder): boolean {
  const master = masterId ? stays(store).get(masterId) : undefined;
  return master !== undefined && master.roomId === roomId && hasEnded(master);
}

/** Whether the guest of a stay is in the house now. */
export const isInHouse = ({ store, today }: House, stay: Stay): boolean =>
  stay.statusFlag === StayStatus.checkedIn && (today <= stay.departure || !wasForgotten(store, stay));

/** The nights before and after a stay on which its room is blocked by date labels, also when the stay is over. */
export function nightsBlocked({ dates }: House, { arrival, departure, labels, statusFlag }: Stay): Nights[] {
  if (!(dates.blockedFrom.length || dates.blockedUntil.length) || statusFlag === StayStatus.cancelled) return [];
  const days = (property: 'blockedFrom' | 'blockedUntil') =>
    dates[property].flatMap((id) => labels.find(({ tagId }) => tagId === id)?.valuedate?.slice(0, 10) ?? []);
  const before = days('blockedFrom').filter((day) => day < arrival);
  const after = days('blockedUntil').filter((day) => day >= departure);
  return [
    ...before.map((start) => ({ start, end: arrival })),
    ...after.map((last) => ({ start: departure, end: dayPlus(last, { days: 1 }) })),
  ];
}

/** All nights on which nobody else can have the room because of this stay. */
export function nightsTaken(house: House, stay: Stay): Nights[] {
  const [held, blocked] = [nightsHeld(house, stay), nightsBlocked(house, stay)];
  return blocked.length ? held.concat(blocked) : held;
}

/** Whether two periods overlap. One guest may arrive on the day on which the other leaves. */
export const overlap = (a: Nights, b: Nights): boolean =>
  (a.start < b.end && b.start < a.end) || (a.start === b.start && a.end === b.end);

/** A quick first test that skips stays far from a period. With `byLabel`, date labels that block the room count too. */
export function mayReach({ arrival, departure, labels, statusFlag }: Stay, { start, end }: Nights, byLabel: boolean) {
  if ((arrival < end && start <= departure) || statusFlag === StayStatus.checkedIn) return true;
  return byLabel && labels.some(({ valuedate: day }) => day && (departure < start ? day >= start : day < end));
}

/** All nights within a period on which a room is taken. `ofRoom` are the stays that are in the room or have been there. */
export function nightsTakenIn(house: House, roomId: number, ofRoom: readonly Stay[], period: Nights): Nights[] {
  const isBlocking = house.dates.blockedFrom.length + house.dates.blockedUntil.length > 0;
  return ofRoom
    .filter((stay) => mayReach(stay, period, isBlocking))
    .flatMap((stay) => nightsByRoom(stay, nightsTaken(house, stay)))
    .filter((taken) => taken.roomId === roomId && overlap(taken, period));
}

/** The part of a period that another one leaves free. */
export function without(nights: Nights, taken: Nights): Nights[] {
  if (!overlap(nights, taken)) return [nights];
  return [
    { start: nights.start, end: taken.start },
    { start: taken.end, end: nights.end },
  ].filter(({ start, end }) => start < end);
}

/**
 * The nights that a stay gains in its room by a change. Only for these must the user be asked whether the room is free. Nights
 * that the stay had already booked there don't count, and for a stay that has begun, neither do past nights. A lead holds no
 * room, so all nights are new when it becomes a booking.
 */
export function newNights(house: House, before: Stay | undefined, after: RoomHolder): Nights[] {
  if (hasEnded(after)) return [];
  const keeps = before && before.roomId === after.roomId && (!isWaiting(before) || isWaiting(after));
  const isAboutDays = keeps && before.statusFlag === after.statusFlag;
  const wanted = isAboutDays ? bookedNights(house, after) : nightsHeld(house, after);
  const had = keeps ? bookedNights(house, before) : [];
  const hasBegun = before && !isWaiting(before) && before.arrival < house.today;
  const over = hasBegun ? [{ start: '', end: house.today }] : [];
  return [...had, ...over].reduce((left, gone) => left.flatMap((nights) => without(nights, gone)), wanted);
}

/**
 * The other stays in the room, except those that live together with this one. Stays live together if they belong to the same
 * master stay and share a room, also while one of them moves to the next room after the other.
 */
function strangersInRoom(store: Store, stay: RoomHolder): Stay[] {
  const group = (holder: RoomHolder) => holder.masterId ?? holder.id;
  const former = stays(store).get(stay.id ?? stay.masterId ?? 0);
  const home = former && realRoom(store, former)?.id;
  const livesHere = (other: Stay) =>
    group(other) === group(stay) && (!home || other.roomId === home || other.cameFromId === home);
  return stays(store)
    .by('roomId', stay.roomId)
    .filter((other) => other.id !== stay.id && !livesHere(other));
}

/** The other present and future stays in the room, except those that live together with this one. */
export const othersInRoom = (store: Store, stay: RoomHolder): Stay[] =>
  strangersInRoom(store, stay).filter((other) => !hasEnded(other));

/**
 * The stays that take the room on one of these nights. Stays that are over count only with the days that block the room, and so
 * do other stays of the same guest that follow this one.
 */
export function holdersOf(house: House, stay: RoomHolder, nights: Nights[]): Stay[] {
  const days = ({ arrival: start, departure: end }: RoomHolder) => ({ start, end });
  const goesOver = (other: Stay) => other.contactId === stay.contactId && !overlap(days(other), days(stay));
  return strangersInRoom(house.store, stay).filter((other) =>
    (hasEnded(other) || goesOver(other) ? nightsBlocked(house, other) : nightsTaken(house, other)).some((taken) =>
      nights.some((night) => overlap(night, taken)),
    ),
  );
}
