import { propertyZone } from '../../core/current/property-zone';

// Calculations with days as texts. They need no date library, so the first page can use them. `days.ts` has the rest.

/** The number of days from one stored date to another, or NaN if one of them isn't a date. */
export const daysBetween = (from: string | null | undefined, to: string | null | undefined): number =>
  (Date.parse(to?.slice(0, 10) ?? '') - Date.parse(from?.slice(0, 10) ?? '')) / 86_400_000;

/** For a request that filters times by day: the browser's time zone, if it differs from the property's. */
export function ownZone(): { timeZone?: string } {
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
  return timeZone === propertyZone() ? {} : { timeZone };
}

/** A stored date as ISO 8601 text for 12:00 local time, which is the same day in other time zones. Null if it isn't a date. */
export function noonOf(stored: string | null | undefined): string | null {
  const [day, year, month, date] = /^(\d{4})-(\d\d)-(\d\d)/.exec(stored ?? '') ?? [];
  if (!day) return null;
  const offset = -new Date(Number(year), Number(month) - 1, Number(date), 12).getTimezoneOffset();
  const part = (value: number) => String(Math.trunc(Math.abs(value))).padStart(2, '0');
  return `${day}T12:00:00${offset < 0 ? '-' : '+'}${part(offset / 60)}:${part(offset % 60)}`;
}
