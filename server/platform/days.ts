import { DateTime, type DurationLike } from 'luxon';

import { customers } from './accounts.ts';
import type { Asker } from './owned.ts';
import type { Store } from './store.ts';

// A day is "YYYY-MM-DD". Which day it is, the customer's clock decides, never the server's.

/** "MM/DD/YYYY" of a stored day. */
export const shownDay = (day: string): string => `${day.slice(5, 7)}/${day.slice(8, 10)}/${day.slice(0, 4)}`;

/** At noon, a day is the same day nearly everywhere. */
export const atNoon = (day: string | null): string | null => day && `${day}T12:00:00.000Z`;

export const dayPlus = (day: string, step: DurationLike): string =>
  DateTime.fromISO(day, { zone: 'utc' }).plus(step).toISODate()!;

export const daysBetween = (first: string, last: string): number => (Date.parse(last) - Date.parse(first)) / 86_400_000;

export const zoneOf = (store: Store, customerId: number): string => customers(store).get(customerId)!.timeZone;

const calendars = new Map<string, Intl.DateTimeFormat>();

/** The day of a moment in this zone; without a moment, today. A day stays what it is. */
export function dayIn(timeZone: string, moment?: string): string {
  if (moment?.length === 10) return moment;
  if (!calendars.has(timeZone)) calendars.set(timeZone, new Intl.DateTimeFormat('sv', { timeZone }));
  return calendars.get(timeZone)!.format(moment ? Date.parse(moment) : Date.now());
}

export const todayOf = (store: Store, customerId: number): string => dayIn(zoneOf(store, customerId));

/** "HH:mm" on the customer's clock. */
export const timeNow = (store: Store, customerId: number): string =>
  DateTime.now().setZone(zoneOf(store, customerId)).toFormat('HH:mm');

/** "HH:mm" at the beginning of a text. */
export const timeOfDay = (text: unknown): string | null => /^([01]\d|2[0-3]):[0-5]\d/.exec(String(text))?.[0] ?? null;

/** `dayIn` at the caller's place. */
export function calendarOf({ store, user }: Asker): (moment?: string) => string {
  const zone = zoneOf(store, user.customerId);
  return (moment) => dayIn(zone, moment);
}

/** Tests stored moments for lying on these days or between them. A day that is left out sets no limit. */
export function withinDays(zone: string, first?: string | null, last?: string | null): (moment: string) => boolean {
  const midnight = (day: string, days: number) => DateTime.fromISO(day, { zone }).plus({ days }).toMillis();
  const [from, until] = [first ? midnight(first, 0) : -Infinity, last ? midnight(last, 1) : Infinity];
  return (moment) => Date.parse(moment) >= from && Date.parse(moment) < until;
}
