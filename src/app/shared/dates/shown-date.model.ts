// How dates are written on the screen. It needs no date library, so the first page can use it.

/** Y, M, D and H are the year, month, day and hour (0 to 23); h, m and a are the hour (1 to 12), minute and "am" or "pm". */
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

// Written out, because the first use of `Intl` takes some milliseconds.
const monthNames = 'January February March April May June July August September October November December'.split(' ');
const dayNames = 'Sunday Monday Tuesday Wednesday Thursday Friday Saturday'.split(' ');

/**
 * A stored date in one of the formats. It is empty if the text isn't a date. A format without a time shows the day as it is
 * stored, whatever the time zone. A format with a time uses the browser's time zone. To show the day of a moment, set `clock`.
 */
export function shownDate(stored: StoredDate, format: DateFormat = 'day', clock?: Clock): string {
  const pattern = formats[format];
  const date = asUtc(stored, clock ?? (pattern.includes('mm') ? 'local' : undefined));
  if (Number.isNaN(date.getTime())) return '';
  return pattern.replace(/([a-z])\1*/gi, (token) => part(date, token));
}

/** "Mar 3 – Mar 7, 2026", with both years if they differ: "Dec 21, 2026 – Jan 5, 2027", and "Mar 3, 2026" for a single day. */
export function shownPeriod(from: string | null | undefined, to: string | null | undefined): string {
  if (shownDate(from) === shownDate(to)) return shownDate(from, 'longDay');
  const isOneYear = from?.slice(0, 4) === to?.slice(0, 4);
  return [shownDate(from, isOneYear ? 'dayOfYear' : 'longDay'), shownDate(to, 'longDay')].filter(Boolean).join(' – ');
}

/** A `Date` whose UTC parts (year, month, hour …) are the ones to show. */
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
