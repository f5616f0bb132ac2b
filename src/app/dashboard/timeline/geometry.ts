import type { DashboardItem } from '../dashboard.model';
import type { ConfigurationLookup } from '../options';
import { minuteAt, type Period } from '../period';

// Times are numbers of minutes in the property's local time, without daylight saving time. So every day has the same width,
// also when the clocks change.

export const dayMinutes = 1440;

/** The shown period in minutes. */
export interface Axis {
  start: number;
  minutes: number;
}

export const axisOf = ({ start, periodLength }: Pick<Period, 'start' | 'periodLength'>): Axis => ({
  start: start.toMillis() / 60_000,
  minutes: periodLength * dayMinutes,
});

/** Converts a date to minutes. A date without a time zone is used as it is. NaN if there is no date. */
export function minuteOf(date: string | undefined): number {
  if (!date) return NaN;
  if (date.length <= 10) return Date.parse(date) / 60_000;
  return /(Z|[+-]\d\d:?\d\d)$/.test(date) ? minuteAt(Date.parse(date)) : Math.floor(Date.parse(`${date}Z`) / 60_000);
}

/** 00:00 on the day in the text, without converting the time zone. */
export const midnightOf = (date: string | undefined): number => minuteOf(date?.slice(0, 10));

export const percentOf = (minute: number, axis: Axis): number => ((minute - axis.start) / axis.minutes) * 100;

type SectionDate = 'start' | 'billTo' | 'blockedFrom' | 'blockedUntil';

export interface Span {
  from: number;
  to: number;
}

/** A colored section of a bar. */
export interface DashboardItemSection extends Span {
  prop: SectionDate;
  color: string | undefined;
}

const minuteOfDay = { billTo: dayMinutes - 1, blockedFrom: 1, blockedUntil: dayMinutes - 1 };

/**
 * The sections of a bar: the item's own time, and the further dates before and after it. There are no gaps between them. Empty
 * if a date is invalid.
 */
export function sectionsOf(item: DashboardItem, colors: ConfigurationLookup = {}): DashboardItemSection[] {
  const [start, end] = [minuteOf(item.start), minuteOf(item.end)];
  if (Number.isNaN(start + end)) return [];
  const own: DashboardItemSection = {
    prop: 'start',
    from: start,
    to: Math.max(start, end),
    color: item.colordashboard,
  };
  if (!item.billTo && !item.blockedFrom && !item.blockedUntil) return [own];

  const dates = (['billTo', 'blockedFrom', 'blockedUntil'] as const)
    .map((prop) => ({ prop, at: midnightOf(item[prop]) + minuteOfDay[prop], color: String(colors[prop] ?? '#000000') }))
    .filter(({ at }) => at < own.from || at > own.to)
    .sort((a, b) => a.at - b.at);
  const [before, after] = [dates.filter(({ at }) => at < own.from), dates.filter(({ at }) => at > own.to)];
  return [
    ...before.map(({ prop, color, at }, index) => ({ prop, color, from: at, to: before[index + 1]?.at ?? own.from })),
    own,
    ...after.map(({ prop, color, at }, index) => ({ prop, color, from: after[index - 1]?.at ?? own.to, to: at })),
  ];
}

export const spanOf = (sections: Span[]): Span | undefined =>
  sections[0] && { from: sections[0].from, to: sections.at(-1)!.to };

export const twoDecimals = (value: number): number => Math.round((value + Number.EPSILON) * 100) / 100;

/** The left edge and the width in percent of the period. They can exceed the period, because the row clips them. */
export const placeOf = ({ from, to }: Span, axis: Axis) => ({
  x: twoDecimals(percentOf(from, axis)),
  width: twoDecimals(((to - from) / axis.minutes) * 100),
});

/** The part of a time span that lies in the period. */
export const shownPart = ({ from, to }: Span, { start, minutes }: Axis): Span => ({
  from: Math.min(Math.max(from, start), start + minutes),
  to: Math.max(Math.min(to, start + minutes), start),
});

export const nightsOf = ({ start, end }: Pick<DashboardItem, 'start' | 'end'>): number =>
  Math.floor(minuteOf(end) / dayMinutes) - Math.floor(minuteOf(start) / dayMinutes);
