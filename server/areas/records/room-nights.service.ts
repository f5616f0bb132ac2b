import { endedStatuses, StayStatus, waitingStatuses } from '../../../src/app/records/stay-status.model.ts';
import { customers } from '../../platform/accounts.ts';
import { dayPlus, timeNow, timeOfDay, todayOf } from '../../platform/days.ts';
import type { Asker } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { type HouseDates, houseDates } from '../dashboard/unit-availability.service.ts';
import { realRoom } from '../rooms/rooms.service.ts';
import { stays, type Stay } from './records.service.ts';

/** Nights in a row; `end` is the morning after the last. A room that is used by day alone starts and ends on that day. */
export interface Nights {
  start: string;
  end: string;
}

/** A stay, or one that is still to be made. */
export type RoomHolder = Pick<Stay, 'roomId' | 'arrival' | 'departure' | 'statusFlag' | 'masterId' | 'endedOn'> &
  Partial<Pick<Stay, 'checkouttime'>> & { id: number | null; contactId: number | null };

/** What the answers about many stays have in common. */
export interface House {
  store: Store;
  today: string;
  /** "HH:mm" */
  time: string;
  checkoutTime: string;
  dates: HouseDates;
}

export function houseOf(asker: Asker): House {
  const { store, user } = asker;
  const { config } = customers(store).get(user.customerId)!;
  return {
    store,
    today: todayOf(store, user.customerId),
    time: timeNow(store, user.customerId),
    checkoutTime: timeOfDay(config['SETTINGS_STANDARDCHECKOUTTIME']) ?? '11:00',
    dates: houseDates(asker),
  };
}

const isWaiting = ({ statusFlag }: RoomHolder) => waitingStatuses.includes(statusFlag);
const hasEnded = ({ statusFlag }: RoomHolder) => endedStatuses.includes(statusFlag);

/** The nights that a stay has by its own days, wherever its guest is. */
function bookedNights({ today }: House, stay: RoomHolder): Nights[] {
  const { arrival: start, departure: end, statusFlag } = stay;
  if (statusFlag === StayStatus.cancelled) return [];
  if (statusFlag !== StayStatus.checkedOut) return [{ start, end }];
  const left = stay.endedOn && stay.endedOn < today ? stay.endedOn : today;
  return end <= left ? [{ start, end }] : start < left ? [{ start, end: left }] : [];
}

/**
 * The nights on which a stay holds its room. Whatever tells, counts or asks who is in a room goes by this.
 * Who is checked in holds it from the arrival until they are checked out; who came too early also holds the night that is now.
 */
export function nightsHeld(house: House, stay: RoomHolder): Nights[] {
  const booked = bookedNights(house, stay);
  if (stay.statusFlag !== StayStatus.checkedIn) return booked;
  const { today } = house;
  const tomorrow = dayPlus(today, { days: 1 });
  if (today < stay.arrival) return [{ start: today, end: tomorrow }, ...booked];
  return isStillThere(house, stay) ? [{ start: stay.arrival, end: tomorrow }] : booked;
}

/** After the last day, or on it once the time to leave has passed. */
function isStillThere({ store, today, time, checkoutTime }: House, stay: RoomHolder): boolean {
  const { arrival, departure } = stay;
  const isLate = arrival < today && time > (timeOfDay(stay.checkouttime) ?? checkoutTime);
  return (departure < today || (departure === today && isLate)) && !wasForgotten(store, stay);
}

/** The rooms that a stay has had, in turn. The first and the last go on beyond its own days. */
export function roomsInTurn({ formerRooms = [], roomId }: Stay): (Nights & { roomId: number | null })[] {
  const ends = [...formerRooms, { roomId, until: '9999-12-31' }];
  return ends.map((one, index) => ({ roomId: one.roomId, start: ends[index - 1]?.until ?? '', end: one.until }));
}

export const roomOn = (stay: Stay, night: string): number | null =>
  roomsInTurn(stay).find(({ end }) => night < end)!.roomId;

/** What a stay keeps of its rooms when it gets another one: up to yesterday, its nights were in the former. */
export function roomsLeft(
  store: Store,
  before: Stay,
  { roomId }: Pick<Stay, 'roomId'>,
): Pick<Stay, 'formerRooms' | 'cameFromId'> {
  const { formerRooms, cameFromId } = before;
  const former = realRoom(store, before);
  if (!former || former.id === roomId) return { formerRooms, cameFromId };
  const today = todayOf(store, before.customerId);
  const wasThere = !isWaiting(before) && !hasEnded(before) && before.arrival < today;
  const nights = wasThere ? [{ roomId: former.id, until: today }] : [];
  return { formerRooms: [...(formerRooms ?? []), ...nights], cameFromId: former.id };
}

/** On which day a stay ends whose guest leaves on this one: a night that was begun is slept. */
export const lastDay = ({ arrival }: Stay, day: string) => (arrival < day ? day : dayPlus(day, { days: 1 }));

/** What a stay keeps of its booked days when it begins or ends today instead. */
export function replacedDays(store: Store, before: Stay, after: Stay): Stay['replacedDays'] {
  const today = todayOf(store, before.customerId);
  const replaced = (key: 'arrival' | 'departure', early: string) => {
    if (after[key] === before[key]) return before.replacedDays?.[key];
    return after[key] === early && early < before[key] ? before[key] : undefined;
  };
  return { arrival: replaced('arrival', today), departure: replaced('departure', lastDay(after, today)) };
}

/** Nobody checks out a sub tenant who has left together with the master. */
function wasForgotten(store: Store, { masterId, roomId }: RoomHolder): boolean {
  const master = masterId ? stays(store).get(masterId) : undefined;
  return master !== undefined && master.roomId === roomId && hasEnded(master);
}

/** Whether somebody is in the house now, as far as it is known. */
export const isInHouse = ({ store, today }: House, stay: Stay): boolean =>
  stay.statusFlag === StayStatus.checkedIn && (today <= stay.departure || !wasForgotten(store, stay));

/** For how long nobody else can come before a stay and after it, also once it is over. */
export function nightsBlocked({ dates }: House, { arrival, departure, labels, statusFlag }: Stay): Nights[] {
  if (!(dates.blockedFrom.length || dates.blockedUntil.length) || statusFlag === StayStatus.cancelled) return [];
  const days = (property: 'blockedFrom' | 'blockedUntil') =>
    dates[property].flatMap(
      ({ listValue }) => labels.find(({ tagId }) => tagId === listValue)?.valuedate?.slice(0, 10) ?? [],
    );
  const before = days('blockedFrom').filter((day) => day < arrival);
  const after = days('blockedUntil').filter((day) => day >= departure);
  return [
    ...before.map((start) => ({ start, end: arrival })),
    ...after.map((last) => ({ start: departure, end: dayPlus(last, { days: 1 }) })),
  ];
}

/** When nobody else can have the room because of this stay. */
export function nightsTaken(house: House, stay: Stay): Nights[] {
  const [held, blocked] = [nightsHeld(house, stay), nightsBlocked(house, stay)];
  return blocked.length ? held.concat(blocked) : held;
}

/** One may arrive on the day on which the other departs. */
export const meet = (one: Nights, other: Nights): boolean =>
  (one.start < other.end && other.start < one.end) || (one.start === other.start && one.end === other.end);

/** Most stays lie far from a period. This tells them apart at the cost of a comparison. `byLabel`: labelled days count too. */
export function mayReach({ arrival, departure, labels, statusFlag }: Stay, { start, end }: Nights, byLabel: boolean) {
  if ((arrival < end && start <= departure) || statusFlag === StayStatus.checkedIn) return true;
  return byLabel && labels.some(({ valuedate: day }) => day && (departure < start ? day >= start : day < end));
}

/** The same of all stays of a room, in a period. */
export function nightsTakenIn(house: House, ofRoom: readonly Stay[], period: Nights): Nights[] {
  const isBlocking = house.dates.blockedFrom.length + house.dates.blockedUntil.length > 0;
  return ofRoom
    .filter((stay) => mayReach(stay, period, isBlocking))
    .flatMap((stay) => nightsTaken(house, stay))
    .filter((taken) => meet(taken, period));
}

function without(one: Nights, taken: Nights): Nights[] {
  if (!meet(one, taken)) return [one];
  return [
    { start: one.start, end: taken.start },
    { start: taken.end, end: one.end },
  ].filter(({ start, end }) => start < end);
}

/**
 * The nights that a change of a stay brings it in its room: those that it didn't have there by its own days, whether or not
 * its guest was found there. Once it has begun, only those to come. A lead that becomes a booking takes its room only then.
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
 * Who else has the room. Those who live together, in the same room under one master, are no strangers: neither while one
 * follows the other into the next room, nor before they have one.
 */
function strangersInRoom(store: Store, stay: RoomHolder): Stay[] {
  const group = (one: RoomHolder) => one.masterId ?? one.id;
  const former = stays(store).get(stay.id ?? stay.masterId ?? 0);
  const home = former && realRoom(store, former)?.id;
  const livesHere = (other: Stay) =>
    group(other) === group(stay) && (!home || other.roomId === home || other.cameFromId === home);
  return stays(store)
    .by('roomId', stay.roomId)
    .filter((other) => other.id !== stay.id && !livesHere(other));
}

/** The other stays of the room that aren't over, but for those with whom this one lives. */
export const othersInRoom = (store: Store, stay: RoomHolder): Stay[] =>
  strangersInRoom(store, stay).filter((other) => !hasEnded(other));

/**
 * Because of whom a stay can't have its room to itself on one of these nights. Who has left held only nights that are over,
 * and a guest whose stay goes over into another isn't in their own way.
 */
export function holdersOf(house: House, stay: RoomHolder, nights: Nights[]): Stay[] {
  const days = ({ arrival: start, departure: end }: RoomHolder) => ({ start, end });
  const goesOver = (other: Stay) => other.contactId === stay.contactId && !meet(days(other), days(stay));
  return strangersInRoom(house.store, stay).filter((other) =>
    (hasEnded(other) || goesOver(other) ? nightsBlocked(house, other) : nightsTaken(house, other)).some((taken) =>
      nights.some((one) => meet(one, taken)),
    ),
  );
}
