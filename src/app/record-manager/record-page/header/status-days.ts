import type { DateTime } from 'luxon';

import type { RecordData } from '../../../records/open-record.model';
import { endedStatuses, StayStatus } from '../../../records/stay-status.model';
import { dayText, pickedDay } from '../../../shared/dates/days';
import { shownDate } from '../../../shared/dates/shown-date.model';

/** The dates that replace the booked ones. */
export interface NewDays {
  SessionStartDate?: DateTime;
  SessionEndDate?: DateTime;
}

/**
 * The question whether a new status also changes the dates of the stay. Each button returns the new dates. "Cancel" returns
 * null, and the status isn't changed.
 */
export interface DayQuestion {
  title: string;
  message: string;
  buttons: { label: string; value: NewDays | null }[];
}

/**
 * Asks about the dates if a guest arrives earlier than booked, or doesn't leave on the booked day, because the charges follow the
 * dates. Undefined if there is nothing to ask.
 */
export function dayQuestion(stay: RecordData, statusflag: number, today: DateTime): DayQuestion | undefined {
  const [arrival, departure] = [stay.SessionStartDate, stay.SessionEndDate].map(pickedDay);
  if (!arrival || !departure) return undefined;
  const restoring = endedStatuses.includes(statusflag) ? undefined : restoreQuestion(stay, statusflag);
  if (restoring) return restoring;
  if (statusflag === StayStatus.checkedIn) return arrivalQuestion(arrival, today);
  if (statusflag !== StayStatus.checkedOut) return undefined;
  return departure < today ? lateQuestion(departure, today) : departureQuestion(arrival, departure, today);
}

const buttons = (keep: string, change: string, days: NewDays, kept: NewDays = {}) => [
  { label: 'Cancel', value: null },
  { label: keep, value: kept },
  { label: change, value: days },
];

/** If the user undoes an early check-in or check-out, the booked dates can be restored. */
function restoreQuestion(stay: RecordData, statusflag: number): DayQuestion | undefined {
  const { SessionStartDate, SessionEndDate, replacedDays } = stay;
  // A guest who is checked in keeps the actual day of arrival.
  const from = statusflag === StayStatus.checkedIn ? undefined : replacedDays?.SessionStartDate;
  const until = replacedDays?.SessionEndDate;
  if (!from && !until) return undefined;
  const inWords = (start: string | null | undefined, end: string | null | undefined) =>
    [from && `from ${shownDate(start)}`, until && `until ${shownDate(end)}`].filter(Boolean).join(' ');
  const booked = inWords(from, until);
  return {
    title: 'Restore the booked days?',
    message: `This stay was booked ${booked}. Its days were changed when the guest checked in or out early.`,
    buttons: buttons(`Leave it ${inWords(SessionStartDate, SessionEndDate)}`, `Restore ${booked}`, {
      ...(from && { SessionStartDate: pickedDay(from)! }),
      ...(until && { SessionEndDate: pickedDay(until)! }),
    }),
  };
}

function arrivalQuestion(arrival: DateTime, today: DateTime): DayQuestion | undefined {
  if (arrival <= today) return undefined;
  const booked = shownDate(dayText(arrival));
  return {
    title: 'Arrived today?',
    message: `This stay is booked from ${booked}. You can start it today instead. Its tasks then move to the new day.`,
    buttons: buttons(`Check in, keep ${booked}`, 'Start the stay today', { SessionStartDate: today }),
  };
}

function departureQuestion(arrival: DateTime, departure: DateTime, today: DateTime): DayQuestion | undefined {
  // A stay has at least one night. Guests who arrived after midnight and leave on the same day have slept one night.
  const end = arrival >= today ? today.plus({ days: 1 }) : today;
  const isAhead = arrival > today;
  if (departure <= today || (+end === +departure && !isAhead)) return undefined;
  const booked = shownDate(dayText(departure));
  const last = +end === +today ? 'today' : 'after one night';
  return {
    title: 'Left today?',
    message: `This stay is booked until ${booked}, and is charged until then. You can end it ${last} instead. Its tasks then move to the new day.`,
    buttons: buttons(`Check out, keep ${booked}`, `End the stay ${last}`, {
      ...(isAhead && { SessionStartDate: today }),
      SessionEndDate: end,
    }),
  };
}

/** The booked day is over, but nobody has checked the guest out: either that was forgotten, or the guest has stayed on. */
function lateQuestion(departure: DateTime, today: DateTime): DayQuestion {
  const booked = shownDate(dayText(departure));
  return {
    title: 'Left today?',
    message: `This stay was booked until ${booked}, and is charged until then. If the guest has stayed on, end it today instead.`,
    // "Left on" names a day, so it is stored too: a colleague may have changed the departure while the question was open.
    buttons: buttons(
      `Left on ${booked}`,
      'End the stay today',
      { SessionEndDate: today },
      { SessionEndDate: departure },
    ),
  };
}
