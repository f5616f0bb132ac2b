import { DateTime } from 'luxon';

import { propertyZone, todayText } from '../../core/current/property-zone';

/*
 * Conversions between the days of date fields and the dates in requests. A date field holds a day as 00:00 UTC. Use only these
 * functions to convert it, so that a picked day stays the same day in every time zone.
 */

const dayFormat = 'yyyy-MM-dd';

/** Today at the property, for a date field. What stays on the screen over midnight must use the `Clock` instead. */
export const today = (): DateTime => pickedDay(todayText())!;

/** "YYYY-MM-DD" of a picked day. */
export const dayText = (day: DateTime): string => day.toUTC().toFormat(dayFormat);

/** A picked day as ISO 8601 text of 12:00 local time with its offset. */
export const localNoon = (day: DateTime): string => {
  const { year, month, day: date } = day.toUTC();
  return DateTime.local(year, month, date, 12).toISO({ suppressMilliseconds: true })!;
};

/**
 * A picked day as stored filters hold it: 12:00 local time, written in UTC. In time zones more than twelve hours east of
 * Greenwich, that text would name the day before, so there it is written with its offset.
 */
export function filterNoon(day: DateTime): string {
  const instant = new Date(localNoon(day)).toISOString();
  return instant.startsWith(dayText(day)) ? instant : localNoon(day);
}

/** A picked day as ISO 8601 text of 00:00 local time with its offset. */
export const localMidnight = (day: DateTime): string =>
  DateTime.fromISO(dayText(day)).toISO({ suppressMilliseconds: true })!;

/** A picked day at "HH:mm" in the browser's time zone (without a time: 00:00), as ISO 8601 text in UTC. */
export const utcAt = (day: DateTime, time: string | null): string =>
  DateTime.fromISO(`${dayText(day)}T${time || '00:00'}`)
    .toUTC()
    .toFormat("yyyy-MM-dd'T'HH:mm:ss'Z'");

/** A stored moment in the browser's time zone, for a date field and a time field. */
export function dayAndTime(stored: string | null | undefined): { day: DateTime | null; time: string | null } {
  const minute = localMinute(stored);
  return { day: pickedDay(minute), time: minute.slice(11) || null };
}

/** A picked day as ISO 8601 text of 12:00 UTC. */
export const utcNoon = (day: DateTime): string =>
  day.toUTC().set({ hour: 12, minute: 0, second: 0, millisecond: 0 }).toISO()!;

/** The day of a stored date, for a date field. A time and an offset are ignored. Null if it isn't a date. */
export function pickedDay(stored: string | null | undefined): DateTime | null {
  const parts = /^(\d{4})-(\d\d)-(\d\d)/.exec(stored ?? '');
  const day = parts && DateTime.utc(Number(parts[1]), Number(parts[2]), Number(parts[3]));
  return day?.isValid ? day : null;
}

/** The number of nights between two days. Daylight saving makes no difference. */
export const nights = (arrival: DateTime, departure: DateTime): number => dayNumber(departure) - dayNumber(arrival);

const dayNumber = (day: DateTime): number => Math.floor(day.toMillis() / 86_400_000);

/** A stored moment in the browser's time zone, to the minute. Empty if there is none. */
function localMinute(stored: string | null | undefined): string {
  const moment = DateTime.fromISO(stored ?? '');
  return moment.isValid ? moment.toFormat("yyyy-MM-dd'T'HH:mm") : '';
}

/** A text such as "3 days ago" for a stored moment. */
export const timeAgo = (stored: string | null | undefined): string =>
  DateTime.fromISO(stored ?? '').toRelative({ locale: 'en' }) ?? '';

/** The current time plus this number of days, as ISO 8601 text with the property's offset. */
export const momentInDays = (days: number): string =>
  DateTime.now()
    .setZone(propertyZone() ?? 'local')
    .plus({ days })
    .startOf('second')
    .toISO({ suppressMilliseconds: true })!;

/** A picked day at "HH:mm" in this time zone, as ISO 8601 text in UTC. */
export const zonedMoment = (day: DateTime, time: string, zone: string): string =>
  DateTime.fromISO(`${dayText(day)}T${time}`, { zone })
    .toUTC()
    .toISO({ suppressMilliseconds: true })!;

/** A stored moment (or now) in this time zone: the day for a date field, and "HH:mm". */
export function zonedParts(stored: string | undefined, zone: string): [day: DateTime, time: string] {
  const moment = (stored ? DateTime.fromISO(stored) : DateTime.now()).setZone(zone);
  return [DateTime.utc(moment.year, moment.month, moment.day), moment.toFormat('HH:mm')];
}

/** A stored moment plus this number of days, at the same local time also after a clock change, as ISO 8601 text in UTC. */
export const utcDaysLater = (stored: string, days: number): string =>
  DateTime.fromISO(stored).plus({ days }).toUTC().toISO({ suppressMilliseconds: true })!;

/** A picked day as ISO 8601 text of 00:00 UTC. */
export const utcMidnight = (day: DateTime): string => day.toUTC().startOf('day').toISO()!;
