import { DateTime } from 'luxon';

import { propertyZone } from '../../core/property-zone';
import type { ConfigurationLookup } from '../configuration/options';
import type { DashboardItem } from '../dashboard.model';
import type { Period } from '../period';

// Time is counted in minutes on the property's wall clock: every day is as wide as the next, also one on which the clocks
// change.

export const dayMinutes = 1440;

/** The period as the timeline measures it. */
export interface Axis {
  start: number;
  minutes: number;
}

export const axisOf = ({ start, periodLength }: Pick<Period, 'start' | 'periodLength'>): Axis => ({
  start: start.toMillis() / 60_000,
  minutes: periodLength * dayMinutes,
});

export const minuteAt = (moment: number): number =>
  Math.floor(moment / 60_000) + DateTime.fromMillis(moment, { zone: propertyZone() ?? 'local' }).offset;

/** A date without a zone is taken as it is written. NaN for none. */
export function minuteOf(date: string | undefined): number {
  if (!date) return NaN;
  if (date.length <= 10) return Date.parse(date) / 60_000;
  return /(Z|[+-]\d\d:?\d\d)$/.test(date) ? minuteAt(Date.parse(date)) : Math.floor(Date.parse(`${date}Z`) / 60_000);
}

/** 00:00 of the day that is written there. */
export const midnightOf = (date: string | undefined): number => minuteOf(date?.slice(0, 10));

export const percentOf = (minute: number, axis: Axis): number => ((minute - axis.start) / axis.minutes) * 100;

type SectionDate = 'start' | 'billTo' | 'blockedFrom' | 'blockedUntil';

export interface Span {
  from: number;
  to: number;
}

/** One coloured part of a bar. */
export interface DashboardItemSection extends Span {
  prop: SectionDate;
  color: string | undefined;
}

const minuteOfDay = { billTo: dayMinutes - 1, blockedFrom: 1, blockedUntil: dayMinutes - 1 };

/** The item's own time, and its further dates that lie outside it. They join without gaps; none for unreadable dates. */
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
    .sort((one, other) => one.at - other.at);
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

/** Left edge and width in percent of the period. Nothing is cut to it: the row does that. */
export const placeOf = ({ from, to }: Span, axis: Axis) => ({
  x: twoDecimals(percentOf(from, axis)),
  width: twoDecimals(((to - from) / axis.minutes) * 100),
});

/** The part of a span that the period shows. */
export const shownPart = ({ from, to }: Span, { start, minutes }: Axis): Span => ({
  from: Math.min(Math.max(from, start), start + minutes),
  to: Math.max(Math.min(to, start + minutes), start),
});

export const nightsOf = ({ start, end }: Pick<DashboardItem, 'start' | 'end'>): number =>
  Math.floor(minuteOf(end) / dayMinutes) - Math.floor(minuteOf(start) / dayMinutes);
