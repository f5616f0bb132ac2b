import { daysBetween, dayPlus } from '../../../platform/days.ts';
import { metadata } from '../metadata.ts';
import type { StoredTimeTrigger } from '../workflow-rule.service.ts';

// Times are local times of the property, as "YYYY-MM-DDTHH:mm". So 9:00 stays 9:00 when summer time begins.

const clocks = new Map<string, Intl.DateTimeFormat>();

/** The local time in a time zone. It is calculated for each rule every minute, so formatters are cached. */
export function clockIn(timeZone: string, moment: number): string {
  // The Swedish format is "2030-01-31 09:00".
  if (!clocks.has(timeZone))
    clocks.set(timeZone, new Intl.DateTimeFormat('sv', { timeZone, dateStyle: 'short', timeStyle: 'short' }));
  return clocks.get(timeZone)!.format(moment).replace(' ', 'T');
}

/** A day on which a schedule is due, and the time. */
export interface DueDay {
  day: string;
  at: string;
}

const dayInMinutes = 24 * 60;
const units = { minute: 1, hour: 2, day: 3, week: 4, month: 5 };
const minutesIn: Record<number, number | undefined> = { [units.minute]: 1, [units.hour]: 60 };
const noon = '12:00';

const minutesOf = (time: string): number => Number(time.slice(0, 2)) * 60 + Number(time.slice(3, 5));

function momentOn(day: string, minutes: number): string {
  const moment = new Date(Date.parse(day) + minutes * 60_000).toISOString();
  return moment.slice(0, 16);
}

/** The interval in minutes. Undefined for a schedule that is due at most once a day. */
function stepOf({ intervaldays, intervaltime, intervaltimetypeId }: StoredTimeTrigger): number | undefined {
  const unit = minutesIn[intervaltimetypeId ?? 0];
  const step = unit && unit * intervaltime!;
  return intervaldays.length || !step || step >= dayInMinutes ? undefined : step;
}

/** The minutes of the day at which a schedule is due. If start and end time are equal, it is due once. */
function timesOf(trigger: StoredTimeTrigger): number[] {
  const { starttimestatic, endtimestatic, startdateoffset, startDateOffsetTypeId } = trigger;
  const step = stepOf(trigger);
  const shift = (minutesIn[startDateOffsetTypeId ?? 0] ?? 0) * (startdateoffset ?? 0);
  const start = minutesOf(starttimestatic ?? (step ? '00:00' : noon));
  const end = endtimestatic ? minutesOf(endtimestatic) : starttimestatic ? start : dayInMinutes - 1;
  // If the end time is before the start time, the schedule continues until the next morning.
  const length = step ? (end - start + dayInMinutes) % dayInMinutes : 0;
  const count = Math.floor(length / (step ?? 1));
  return Array.from({ length: count + 1 }, (_, index) => start + shift + index * (step ?? 0));
}

/** Whether a schedule is due at a single time of the day. */
export const isOnceADay = (trigger: StoredTimeTrigger): boolean => timesOf(trigger).length === 1;

/** In days. If the server was off for longer, earlier dates are out of date and are skipped. */
const longestAway = 31;

/**
 * The days on which a schedule was due after `since` and until `now`, latest first. Several missed times on one day count once.
 */
export function dueDays(trigger: StoredTimeTrigger, since: string, now: string): DueDay[] {
  const times = timesOf(trigger).toReversed();
  const found: DueDay[] = [];
  // Times after midnight, or before midnight because of an offset, belong to the neighbouring day. So the search includes
  // tomorrow.
  for (let daysAgo = -1; daysAgo <= longestAway; daysAgo++) {
    const day = momentOn(now.slice(0, 10), -daysAgo * dayInMinutes).slice(0, 10);
    const at = times.map((minutes) => momentOn(day, minutes)).find((moment) => moment <= now);
    if (!at) continue;
    if (at <= since) break;
    if (hasOwnWindows(trigger) || isDueOn(trigger, day, staticWindow(trigger))) found.push({ day, at });
  }
  return found;
}

/** How many days the preview looks ahead. Stays are booked up to a year in advance. */
const daysAhead = 366;

/** The days on which a schedule will be due after `now`, each with its first time. */
export function comingDays(trigger: StoredTimeTrigger, now: string): DueDay[] {
  const times = timesOf(trigger);
  const found: DueDay[] = [];
  for (let ahead = -1; ahead <= daysAhead; ahead++) {
    const day = momentOn(now.slice(0, 10), ahead * dayInMinutes).slice(0, 10);
    const at = times.map((minutes) => momentOn(day, minutes)).find((moment) => moment > now);
    if (at && (hasOwnWindows(trigger) || isDueOn(trigger, day, staticWindow(trigger)))) found.push({ day, at });
  }
  return found;
}

/** The first and last day on which a schedule can be due. Null means no limit. */
export interface Window {
  first: string | null;
  last: string | null;
}

export const staticWindow = ({ startdatestatic, enddatestatic }: StoredTimeTrigger): Window => ({
  first: startdatestatic?.slice(0, 10) ?? null,
  last: enddatestatic?.slice(0, 10) ?? null,
});

/**
 * Calculates the period for a record from the dates in its fields or labels. Without an end, the schedule is due on the first
 * day only, unless it uses weekdays.
 */
export function windowFrom(trigger: StoredTimeTrigger, start: string | null, end: string | null): Window {
  const moved = (day: string | null, offset: number | null, unit: number | null) => {
    const name = ({ [units.day]: 'days', [units.week]: 'weeks', [units.month]: 'months' } as const)[unit ?? 0];
    return day && offset && name ? dayPlus(day, { [name]: offset }) : day;
  };
  const first = moved(start, trigger.startdateoffset, trigger.startDateOffsetTypeId);
  const last = moved(end, trigger.enddateoffset, trigger.endDateOffsetTypeId);
  return { first, last: last ?? (trigger.intervaldays.length ? null : first) };
}

/** Whether the period depends on a date of each record. */
export const hasOwnWindows = ({ startdatefieldId, startdatelabelId }: StoredTimeTrigger): boolean =>
  Boolean(startdatefieldId ?? startdatelabelId);

/** The first time at which a schedule is due for a record. Null if all records have the same period. */
export const firstMoment = (trigger: StoredTimeTrigger, { first }: Window): string | null =>
  hasOwnWindows(trigger) && first ? momentOn(first, timesOf(trigger)[0]!) : null;

/**
 * The first of these days on which a schedule is due in this period. Most records are in the past, so they are excluded first.
 */
export function firstDueDay(trigger: StoredTimeTrigger, days: readonly DueDay[], window: Window): DueDay | undefined {
  if (!days.length) return undefined;
  const [earliest, latest] = [days[0]!.day, days.at(-1)!.day].sort() as [string, string];
  if ((window.last && window.last < earliest) || (window.first && window.first > latest)) return undefined;
  return days.find(({ day }) => isDueOn(trigger, day, window));
}

/** Whether a schedule is due on a day. Its interval is counted from the first day of the period. */
export function isDueOn(trigger: StoredTimeTrigger, day: string, { first, last }: Window): boolean {
  if ((first && day < first) || (last && day > last)) return false;
  if (trigger.intervaldays.length) {
    const weekday = new Date(day).getUTCDay() || 7;
    return trigger.intervaldays.includes(metadata.refintervalday[weekday - 1]!.intervaldayname);
  }
  if (!first || stepOf(trigger)) return true;
  const [unit, every] = [trigger.intervaltimetypeId!, trigger.intervaltime!];
  if (unit === units.month) {
    const months =
      (Number(day.slice(0, 4)) - Number(first.slice(0, 4))) * 12 + Number(day.slice(5, 7)) - Number(first.slice(5, 7));
    return months % every === 0 && dayPlus(first, { months }) === day;
  }
  const minutes = minutesIn[unit];
  const days = minutes ? Math.ceil((minutes * every) / dayInMinutes) : unit === units.week ? 7 * every : every;
  return daysBetween(first, day) % days === 0;
}
