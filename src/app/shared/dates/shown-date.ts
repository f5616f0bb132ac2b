// How dates read on the screen. It needs no library, so the first list can use it.

/** Capital letters stand for the year, month, day and 24-hour clock; `h`, `m` and `a` for hour, minute and "am" or "pm". */
const formats = {
  day: 'MM/DD/YYYY',
  dashedDay: 'MM-DD-YYYY',
  sortedDay: 'YYYY-MM-DD',
  dayFirst: 'DD/MM/YYYY',
  longDay: 'MMM D, YYYY',
  dayOfYear: 'MMM D',
  weekday: 'ddd',
  namedDay: 'dddd, MMMM D',
  namedDayAndYear: 'dddd, MMMM D, YYYY',
  month: 'MMMM YYYY',
  time: 'h:mm A',
  time24: 'HH:mm',
  paddedTime: 'hh:mm a',
  moment: 'MM/DD/YYYY @ hh:mma',
  tightMoment: 'MM/DD/YYYY@hh:mma',
  unevenMoment: 'MM/DD/YYYY @hh:mma',
  joinedMoment: 'MM/DD/YYYYhh:mma',
  spacedMoment: 'MM/DD/YYYY @ hh:mm a',
  plainMoment: 'MM/DD/YYYY hh:mma',
  dashedMoment: 'MM/DD/YYYY - hh:mma',
  shortDay: 'M/D/YYYY',
  chatMoment: 'MMM DD - hh:mma',
  shortMoment: 'M/D/YYYY @ hh:mma',
  recentMoment: 'M/D @ hh:mma',
  longMoment: 'MMM D, YYYY - h:mm A',
  slashedMoment: 'YYYY/MM/DD, h:mm A',
  fileMoment: 'MM-DD-YYYY_hhmma',
};

export type DateFormat = keyof typeof formats;
export type StoredDate = string | Date | null | undefined;
export type Clock = 'local' | 'utc';

// Written out, since the first use of `Intl` holds a page up.
const monthNames = 'January February March April May June July August September October November December'.split(' ');
const dayNames = 'Sunday Monday Tuesday Wednesday Thursday Friday Saturday'.split(' ');

/**
 * A stored date in a named format; empty when it can't be read. A format without a time shows the day that is written there,
 * in every time zone; one with a time shows the moment on the user's own clock. Name the `clock` for the day of a moment.
 */
export function shownDate(stored: StoredDate, format: DateFormat = 'day', clock?: Clock): string {
  const pattern = formats[format];
  const date = asUtc(stored, clock ?? (pattern.includes('mm') ? 'local' : undefined));
  if (Number.isNaN(date.getTime())) return '';
  return pattern.replace(/([a-z])\1*/gi, (token) => part(date, token));
}

/** "Mar 3 – Mar 7, 2026", and "Dec 21, 2026 – Jan 5, 2027" over a new year. */
export function shownPeriod(from: string | null | undefined, to: string | null | undefined): string {
  const isOneYear = from?.slice(0, 4) === to?.slice(0, 4);
  return [shownDate(from, isOneYear ? 'dayOfYear' : 'longDay'), shownDate(to, 'longDay')].filter(Boolean).join(' – ');
}

/** A date whose UTC parts are those to show. */
function asUtc(stored: StoredDate, clock: Clock | undefined): Date {
  if (!stored) return new Date(NaN);
  if (typeof stored === 'string' && (!clock || stored.length <= 10))
    return new Date(/^\d{4}-\d\d-\d\d/.exec(stored)?.[0] ?? NaN);
  const lacksZone = typeof stored === 'string' && !/(Z|[+-]\d\d:?\d\d)$/.test(stored);
  if (clock === 'utc') return new Date(lacksZone ? `${stored}Z` : stored);
  const moment = new Date(stored);
  return new Date(moment.getTime() - moment.getTimezoneOffset() * 60_000);
}

function part(date: Date, token: string): string {
  const hour = date.getUTCHours();
  if (token === 'a') return hour < 12 ? 'am' : 'pm';
  if (token === 'A') return hour < 12 ? 'AM' : 'PM';
  if (/^(MMM|ddd)/.test(token)) {
    const name = token.startsWith('M') ? monthNames[date.getUTCMonth()]! : dayNames[date.getUTCDay()]!;
    return token.length === 3 ? name.slice(0, 3) : name;
  }
  const numbers: Record<string, number> = {
    Y: date.getUTCFullYear(),
    M: date.getUTCMonth() + 1,
    D: date.getUTCDate(),
    H: hour,
    h: hour % 12 || 12,
    m: date.getUTCMinutes(),
  };
  return String(numbers[token[0]!]).padStart(token.length, '0');
}
