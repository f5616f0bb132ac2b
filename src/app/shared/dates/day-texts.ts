import { propertyZone } from '../../core/property-zone';

// Reckoning with days as texts. What picks days is in `days.ts`, which needs a library.

/** Whole days from one stored date to another; NaN when one of them can't be read. */
export const daysBetween = (from: string | null | undefined, to: string | null | undefined): number =>
  (Date.parse(to?.slice(0, 10) ?? '') - Date.parse(from?.slice(0, 10) ?? '')) / 86_400_000;

/** For a request that narrows moments by day: the time zone of the clock that the rows show, unless it is the property's. */
export function ownZone(): { timeZone?: string } {
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
  return timeZone === propertyZone() ? {} : { timeZone };
}

/** A stored date as ISO 8601 text of 12:00 local time of that day, which no time zone moves to another; nothing when it can't be read. */
export function noonOf(stored: string | null | undefined): string | null {
  const [day, year, month, date] = /^(\d{4})-(\d\d)-(\d\d)/.exec(stored ?? '') ?? [];
  if (!day) return null;
  const offset = -new Date(Number(year), Number(month) - 1, Number(date), 12).getTimezoneOffset();
  const part = (value: number) => String(Math.trunc(Math.abs(value))).padStart(2, '0');
  return `${day}T12:00:00${offset < 0 ? '-' : '+'}${part(offset / 60)}:${part(offset % 60)}`;
}
