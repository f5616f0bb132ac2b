import { DateTime } from 'luxon';

import { dayAndTime, dayText, filterNoon, localNoon, nights, pickedDay, utcAt, utcNoon } from './days';

const picked = (text: string) => DateTime.fromISO(text, { zone: 'utc' });

describe('days', () => {
  it('keeps a picked day that day, wherever the user is', () => {
    for (const text of ['2026-03-08', '2026-11-01', '2026-12-31', '2028-02-29']) {
      const day = picked(text);
      expect(dayText(day)).toBe(text);
      expect(localNoon(day)).toMatch(new RegExp(`^${text}T12:00:00[+-]\\d\\d:00$`));
      expect(utcNoon(day)).toBe(`${text}T12:00:00.000Z`);
      expect(new Date(filterNoon(day))).toEqual(new Date(`${text}T12:00`));
      for (const stored of [text, filterNoon(day), localNoon(day), utcNoon(day)])
        expect(dayText(pickedDay(stored)!)).toBe(text);
    }
  });

  it('counts nights over months, leap days and summer time', () => {
    const cases: [string, string, number][] = [
      ['2026-03-07', '2026-03-09', 2],
      ['2026-10-24', '2026-11-02', 9],
      ['2028-02-28', '2028-03-01', 2],
      ['2026-12-30', '2027-01-02', 3],
      ['2026-05-02', '2026-05-01', -1],
    ];
    for (const [from, to, count] of cases) expect(nights(picked(from), picked(to))).toBe(count);
  });

  it('gives back the minute that was chosen, and nothing for an empty field', () => {
    const day = picked('2026-03-05');
    expect(dayAndTime(utcAt(day, '17:30'))).toEqual({ day, time: '17:30' });
    expect(dayAndTime(null)).toEqual({ day: null, time: null });
  });
});
