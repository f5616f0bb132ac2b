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

/** Who comes before the booked days or leaves on another one pays for the nights that were slept, if somebody says so. */
export function dayQuestion(stay: RecordData, statusflag: number, today: DateTime): DayQuestion | undefined {
  const { SessionStartDate, SessionEndDate, replacedDay } = stay;
  const [arrival, departure, booked] = [SessionStartDate, SessionEndDate, replacedDay].map(pickedDay);
  if (!arrival || !departure) return undefined;

  // The status is taken back.
  if (booked && !endedStatuses.includes(statusflag))
    return stay.statusFlag === StayStatus.checkedOut
      ? {
          message: `The stay was booked until ${shownDate(replacedDay)}. Until then again?`,
          days: { SessionEndDate: booked },
        }
      : {
          message: `The stay was booked from ${shownDate(replacedDay)}. From then again?`,
          days: { SessionStartDate: booked },
        };

  const isAhead = arrival > today;
  if (statusflag === StayStatus.checkedIn && isAhead)
    return {
      title: 'Arrived today?',
      message: `The stay is booked from ${shownDate(SessionStartDate)}. With "Yes" it begins today, and its tasks and room follow.`,
      days: { SessionStartDate: today },
    };
  if (statusflag !== StayStatus.checkedOut) return undefined;

  const isEarly = departure > today;
  // A night that was begun is slept: who came after midnight leaves on the same day.
  const end = isEarly && arrival >= today ? today.plus({ days: 1 }) : today;
  if (+end === +departure && !isAhead) return undefined;
  const last = +end === +today ? 'today' : 'after one night';
  return {
    title: isEarly ? 'Left today?' : 'Stayed until today?',
    message: `The stay is booked until ${shownDate(SessionEndDate)}. With "Yes" it ends ${last}, and its tasks and room follow.`,
    days: { ...(isAhead && { SessionStartDate: today }), SessionEndDate: end },
  };
}
