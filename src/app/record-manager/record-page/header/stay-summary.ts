import type { StayRecord } from '../../../records/record.model';
import { daysBetween } from '../../../shared/dates/day-texts';
import { shownDate, shownPeriod } from '../../../shared/dates/shown-date.model';
import { roomNumber } from '../../list/rows/stay-texts';

/** In days. A date that is further away could be taken for the one of another year. */
const halfYear = 183;

/** The room, the dates and the status of a stay in one line, for example "B101 · Dec 30 – Jan 4 · Reserved". */
export function staySummary(stay: StayRecord, today: string, roomWord: string): string {
  const days = [stay.SessionStartDate, stay.SessionEndDate] as const;
  const isNear = days.every((day) => Math.abs(daysBetween(today, day)) < halfYear);
  const period = isNear
    ? [...new Set(days.map((day) => shownDate(day, 'dayOfYear')))].join(' – ')
    : shownPeriod(...days);
  return [roomNumber(stay) || `No ${roomWord.toLowerCase()}`, period, stay.statusFlagDesc].filter(Boolean).join(' · ');
}
