import { DateTime, type DurationLike } from 'luxon';

import { customers } from './accounts.ts';
import type { Asker } from './owned.ts';
import type { Store } from './store.ts';

// A day is a text like "2027-03-31", and a moment is one like "2027-03-31T22:00:00.000Z". These functions take days. Only
// `dayIn`, `calendarOf` and `withinDays` take moments too. Today is the current day in the customer's time zone, not in the
// server's.

/** "MM/DD/YYYY" of a stored day. */
export const shownDay = (day: string): string => `${day.slice(5, 7)}/${day.slice(8, 10)}/${day.slice(0, 4)}`;

/** "MM/DD/YYYY to MM/DD/YYYY", and a single day once. */
export const shownDays = (first: string, last: string): string =>
  [...new Set([first, last])].map(shownDay).join(' to ');

/** A day as a point in time. Noon UTC falls on the same day in nearly all time zones. */
export const atNoon = (day: string | null): string | null => day && `${day}T12:00:00.000Z`;

export const dayPlus = (day: string, step: DurationLike): string =>
  DateTime.fromISO(day, { zone: 'utc' }).plus(step).toISODate()!;

/** The birthday in this year. For people born on February 29th, it is the 28th in most years. */
export const birthdayIn = (year: number, dateOfBirth: string): string =>
  dateOfBirth.slice(5, 10) === '02-29'
    ? dayPlus(dateOfBirth, { years: year - Number(dateOfBirth.slice(0, 4)) })
    : `${year}${dateOfBirth.slice(4, 10)}`;

export const earliest = (...days: [string, ...string[]]): string => days.sort()[0]!;
export const latest = (...days: [string, ...string[]]): string => days.sort().at(-1)!;

export const daysBetween = (first: string, last: string): number => (Date.parse(last) - Date.parse(first)) / 86_400_000;

export const zoneOf = (store: Store, customerId: number): string => customers(store).get(customerId)!.timeZone;

const calendars = new Map<string, Intl.DateTimeFormat>();

/**
 * The day on which a moment falls in this time zone. Without a moment it is today; a text that is a day already is returned.
 */
export function dayIn(timeZone: string, moment?: string): string {
  if (moment?.length === 10) return moment;
  if (!calendars.has(timeZone)) calendars.set(timeZone, new Intl.DateTimeFormat('sv', { timeZone }));
  return calendars.get(timeZone)!.format(moment ? Date.parse(moment) : Date.now());
}

export const todayOf = (store: Store, customerId: number): string => dayIn(zoneOf(store, customerId));

/** "HH:mm" in the customer's time zone. */
export const timeNow = (store: Store, customerId: number): string =>
  DateTime.now().setZone(zoneOf(store, customerId)).toFormat('HH:mm');

/** Reads "HH:mm" from the beginning of a text. */
export const timeOfDay = (text: unknown): string | null => /^([01]\d|2[0-3]):[0-5]\d/.exec(String(text))?.[0] ?? null;

/** `dayIn` with the caller's time zone. */
export function calendarOf({ store, user }: Asker): (moment?: string) => string {
  const zone = zoneOf(store, user.customerId);
  return (moment) => dayIn(zone, moment);
}

/** A test whether a stored day or moment lies between these days, both included. A day that is left out sets no limit. */
export function withinDays(zone: string, first?: string | null, last?: string | null): (stored: string) => boolean {
  const midnight = (day: string, days: number) => DateTime.fromISO(day, { zone }).plus({ days }).toMillis();
  const [from, until] = [first ? midnight(first, 0) : -Infinity, last ? midnight(last, 1) : Infinity];
  return (stored) =>
    stored.length === 10
      ? stored >= (first || stored) && stored <= (last || stored)
      : Date.parse(stored) >= from && Date.parse(stored) < until;
}
