import { DateTime } from 'luxon';

import { propertyZone, todayText } from '../../core/property-zone';

/*
 * A day that a person picks is that day everywhere: sent, stored and shown, in every time zone.
 * Date fields hold it as 00:00 UTC; only the functions here turn it into what a request wants, and back.
 */

const dayFormat = 'yyyy-MM-dd';

/** The present day at the property, as a date field wants it. A page that stays open asks the `Clock`. */
export const today = (): DateTime => pickedDay(todayText())!;

/** "YYYY-MM-DD" of a picked day. */
export const dayText = (day: DateTime): string => day.toUTC().toFormat(dayFormat);

/** A picked day as ISO 8601 text of 12:00 local time with its offset. */
export const localNoon = (day: DateTime): string => {
  const { year, month, day: date } = day.toUTC();
  return DateTime.local(year, month, date, 12).toISO({ suppressMilliseconds: true })!;
};

/**
 * A picked day as filters keep it: the instant of 12:00 local time, written in UTC. More than twelve hours east of Greenwich
 * that text would name the day before; there the same instant is written with its offset.
 */
export function filterNoon(day: DateTime): string {
  const instant = new Date(localNoon(day)).toISOString();
  return instant.startsWith(dayText(day)) ? instant : localNoon(day);
}

/** A picked day as ISO 8601 text of 00:00 local time with its offset. */
export const localMidnight = (day: DateTime): string =>
  DateTime.fromISO(dayText(day)).toISO({ suppressMilliseconds: true })!;

/** A picked day at "HH:mm" on the user's own clock (without a time, at 00:00), as ISO 8601 text in UTC to the second. */
export const utcAt = (day: DateTime, time: string | null): string =>
  DateTime.fromISO(`${dayText(day)}T${time || '00:00'}`)
    .toUTC()
    .toFormat("yyyy-MM-dd'T'HH:mm:ss'Z'");

/** A stored moment as a date field and a time field want it, on the user's own clock. */
export function dayAndTime(stored: string | null | undefined): { day: DateTime | null; time: string | null } {
  const minute = localMinute(stored);
  return { day: pickedDay(minute), time: minute.slice(11) || null };
}

/** A picked day as ISO 8601 text of 12:00 UTC. */
export const utcNoon = (day: DateTime): string =>
  day.toUTC().set({ hour: 12, minute: 0, second: 0, millisecond: 0 }).toISO()!;

/** The day of a stored date, whatever time and offset it carries, as a date field wants it. Nothing when it can't be read. */
export function pickedDay(stored: string | null | undefined): DateTime | null {
  const parts = /^(\d{4})-(\d\d)-(\d\d)/.exec(stored ?? '');
  const day = parts && DateTime.utc(Number(parts[1]), Number(parts[2]), Number(parts[3]));
  return day?.isValid ? day : null;
}

/** Whole nights from one day to the next; summer time makes no difference. */
export const nights = (arrival: DateTime, departure: DateTime): number => dayNumber(departure) - dayNumber(arrival);

const dayNumber = (day: DateTime): number => Math.floor(day.toMillis() / 86_400_000);

/** A stored moment on the user's own clock, to the minute; empty when there is none. */
function localMinute(stored: string | null | undefined): string {
  const moment = DateTime.fromISO(stored ?? '');
  return moment.isValid ? moment.toFormat("yyyy-MM-dd'T'HH:mm") : '';
}

/** "3 days ago" of a stored moment. */
export const timeAgo = (stored: string | null | undefined): string =>
  DateTime.fromISO(stored ?? '').toRelative({ locale: 'en' }) ?? '';

/** This time of day, so many days from now, as ISO 8601 text with the property's offset. */
export const momentInDays = (days: number): string =>
  DateTime.now()
    .setZone(propertyZone() ?? 'local')
    .plus({ days })
    .startOf('second')
    .toISO({ suppressMilliseconds: true })!;

/** A picked day and "HH:mm" on the clock of a named zone, as ISO 8601 text in UTC. */
export const zonedMoment = (day: DateTime, time: string, zone: string): string =>
  DateTime.fromISO(`${dayText(day)}T${time}`, { zone })
    .toUTC()
    .toISO({ suppressMilliseconds: true })!;

/** A stored moment, or now, on the clock of a named zone: the day as a date field wants it, and "HH:mm". */
export function zonedParts(stored: string | undefined, zone: string): [day: DateTime, time: string] {
  const moment = (stored ? DateTime.fromISO(stored) : DateTime.now()).setZone(zone);
  return [DateTime.utc(moment.year, moment.month, moment.day), moment.toFormat('HH:mm')];
}

/** A stored moment so many days later at the same time on the user's own clock, as ISO 8601 text in UTC. */
export const utcDaysLater = (stored: string, days: number): string =>
  DateTime.fromISO(stored).plus({ days }).toUTC().toISO({ suppressMilliseconds: true })!;

/** A picked day as ISO 8601 text of 00:00 UTC. */
export const utcMidnight = (day: DateTime): string => day.toUTC().startOf('day').toISO()!;
