import type { DateTime } from 'luxon';

import type { RecordData } from '../../../records/open-record.model';
import { endedStatuses, StayStatus } from '../../../records/stay-status.model';
import { pickedDay } from '../../../shared/dates/days';
import { shownDate } from '../../../shared/dates/shown-date.model';

/** The days that take the place of the booked ones. */
export interface NewDays {
  SessionStartDate?: DateTime;
  SessionEndDate?: DateTime;
}

/**
 * What a new status means for the days of its stay. Each button gives the new days, and "Cancel" none: the status stays too.
 */
export interface DayQuestion {
  title: string;
  message: string;
  buttons: { label: string; value: NewDays | null }[];
}

/** Who comes or leaves before the booked days pays for the nights that were slept, if somebody says so. */
export function dayQuestion(stay: RecordData, statusflag: number, today: DateTime): DayQuestion | undefined {
  const { SessionStartDate, SessionEndDate, replacedDays } = stay;
  const [arrival, departure] = [SessionStartDate, SessionEndDate].map(pickedDay);
  if (!arrival || !departure) return undefined;
  const buttons = (keep: string, change: string, days: NewDays) => [
    { label: 'Cancel', value: null },
    { label: keep, value: {} },
    { label: change, value: days },
  ];

  // The status is taken back. Who is in the house has come on the day on which they came.
  const from = statusflag === StayStatus.checkedIn ? undefined : replacedDays?.SessionStartDate;
  const until = replacedDays?.SessionEndDate;
  if ((from || until) && !endedStatuses.includes(statusflag)) {
    const booked = [from && `from ${shownDate(from)}`, until && `until ${shownDate(until)}`].filter(Boolean).join(' ');
    const now = [from && `from ${shownDate(SessionStartDate)}`, until && `until ${shownDate(SessionEndDate)}`]
      .filter(Boolean)
      .join(' ');
    return {
      title: 'Restore the booked days?',
      message: `This stay was booked ${booked}. Its days were changed when the guest checked in or out early.`,
      buttons: buttons(`Leave it ${now}`, `Restore ${booked}`, {
        ...(from && { SessionStartDate: pickedDay(from)! }),
        ...(until && { SessionEndDate: pickedDay(until)! }),
      }),
    };
  }

  const isAhead = arrival > today;
  if (statusflag === StayStatus.checkedIn && isAhead) {
    const booked = shownDate(SessionStartDate);
    return {
      title: 'Arrived today?',
      message: `This stay is booked from ${booked}. You can start it today instead. Its tasks then move to the new day.`,
      buttons: buttons(`Check in, keep ${booked}`, 'Start the stay today', { SessionStartDate: today }),
    };
  }
  if (statusflag !== StayStatus.checkedOut || departure <= today) return undefined;

  // A night that was begun is slept: who came after midnight leaves on the same day.
  const end = arrival >= today ? today.plus({ days: 1 }) : today;
  if (+end === +departure && !isAhead) return undefined;
  const [booked, last] = [shownDate(SessionEndDate), +end === +today ? 'today' : 'after one night'];
  return {
    title: 'Left today?',
    message: `This stay is booked until ${booked}. You can end it ${last} instead. Its tasks then move to the new day.`,
    buttons: buttons(`Check out, keep ${booked}`, `End the stay ${last}`, {
      ...(isAhead && { SessionStartDate: today }),
      SessionEndDate: end,
    }),
  };
}
