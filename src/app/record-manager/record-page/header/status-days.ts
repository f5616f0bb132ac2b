import type { DateTime } from 'luxon';

import type { RecordData } from '../../../records/open-record.model';
import { endedStatuses, StayStatus } from '../../../records/stay-status.model';
import { pickedDay } from '../../../shared/dates/days';
import { shownDate } from '../../../shared/dates/shown-date';

/** Asks whether a new status puts these days in the place of the booked ones. */
export interface DayQuestion {
  title?: string;
  message: string;
  days: { SessionStartDate?: DateTime; SessionEndDate?: DateTime };
}

/** Who comes or leaves before the booked days pays for the nights that were slept, if somebody says so. */
export function dayQuestion(stay: RecordData, statusflag: number, today: DateTime): DayQuestion | undefined {
  const { SessionStartDate, SessionEndDate, replacedDays } = stay;
  const [arrival, departure] = [SessionStartDate, SessionEndDate].map(pickedDay);
  if (!arrival || !departure) return undefined;

  // The status is taken back. Who is in the house has come on the day on which they came.
  const from = statusflag === StayStatus.checkedIn ? undefined : replacedDays?.SessionStartDate;
  const until = replacedDays?.SessionEndDate;
  if ((from || until) && !endedStatuses.includes(statusflag)) {
    const booked = [from && `from ${shownDate(from)}`, until && `until ${shownDate(until)}`].filter(Boolean).join(' ');
    const again = from && until ? 'For these days' : from ? 'From then' : 'Until then';
    return {
      message: `The stay was booked ${booked}. ${again} again?`,
      days: {
        ...(from && { SessionStartDate: pickedDay(from)! }),
        ...(until && { SessionEndDate: pickedDay(until)! }),
      },
    };
  }

  const isAhead = arrival > today;
  if (statusflag === StayStatus.checkedIn && isAhead)
    return {
      title: 'Arrived today?',
      message: `The stay is booked from ${shownDate(SessionStartDate)}. With "Yes" it begins today, and its tasks and room follow.`,
      days: { SessionStartDate: today },
    };
  if (statusflag !== StayStatus.checkedOut || departure <= today) return undefined;

  // A night that was begun is slept: who came after midnight leaves on the same day.
  const end = arrival >= today ? today.plus({ days: 1 }) : today;
  if (+end === +departure && !isAhead) return undefined;
  const last = +end === +today ? 'today' : 'after one night';
  return {
    title: 'Left today?',
    message: `The stay is booked until ${shownDate(SessionEndDate)}. With "Yes" it ends ${last}, and its tasks and room follow.`,
    days: { ...(isAhead && { SessionStartDate: today }), SessionEndDate: end },
  };
}
