/*
 * Checks which date question a change of status leads to, and which dates the stay has if the user
 * accepts the offered change. Each row gives a stay, its old and new status and the expected
 * outcome. The dates are compared through the last button of the question, while rows without a
 * question must leave them untouched. The day is fixed, so the results don't depend on the clock.
 */
import { StayStatus } from '../../../records/stay-status.model';
import { dayText, pickedDay } from '../../../shared/dates/days';
import { dayQuestion } from './status-days';

const { reserved, checkedIn, checkedOut, cancelled } = StayStatus;
/**
 * Close to the end of the year on purpose of the rows: several periods cross into 2027, so a
 * comparison that ignored the year would fail.
 */
const today = pickedDay('2026-12-29')!;

// The days are arrival and departure, followed by the booked days that an early check-in or
// check-out replaced. A row without "asked" expects no question, and one without "period" expects
// the dates to stay as they are.
it.each<
  [
    what: string,
    from: number,
    to: number,
    days: [string, string, from?: string, until?: string],
    asked?: string,
    period?: string[],
  ]
>([
  ['checks in on the booked day', reserved, checkedIn, ['2026-12-29', '2027-01-02']],
  ['checks in later than booked', reserved, checkedIn, ['2026-12-27', '2027-01-02']],
  [
    'checks in earlier than booked',
    reserved,
    checkedIn,
    ['2026-12-30', '2027-01-02'],
    'Check in, keep 12/30/2026, Start the stay today',
    ['2026-12-29', '2027-01-02'],
  ],
  ['checks out on the booked day', checkedIn, checkedOut, ['2026-12-27', '2026-12-29']],
  ['checks out of a stay without a night', checkedIn, checkedOut, ['2026-12-29', '2026-12-29']],
  [
    'checks out earlier than booked',
    checkedIn,
    checkedOut,
    ['2026-12-27', '2027-01-02'],
    'Check out, keep 01/02/2027, End the stay today',
    ['2026-12-27', '2026-12-29'],
  ],
  [
    'checks out later than booked',
    checkedIn,
    checkedOut,
    ['2026-12-25', '2026-12-27'],
    'Left on 12/27/2026, End the stay today',
    ['2026-12-25', '2026-12-29'],
  ],
  ['arrived today for one night and checks out today', checkedIn, checkedOut, ['2026-12-29', '2026-12-30']],
  [
    'arrived today for several nights and checks out today',
    checkedIn,
    checkedOut,
    ['2026-12-29', '2027-01-02'],
    'Check out, keep 01/02/2027, End the stay after one night',
    ['2026-12-29', '2026-12-30'],
  ],
  [
    'checks in and out before the booked arrival',
    checkedIn,
    checkedOut,
    ['2027-01-01', '2027-01-02'],
    'Check out, keep 01/02/2027, End the stay after one night',
    ['2026-12-29', '2026-12-30'],
  ],
  ['cancels', reserved, cancelled, ['2026-12-30', '2027-01-02']],
  [
    'was checked out by mistake',
    checkedOut,
    checkedIn,
    ['2026-12-27', '2026-12-29', undefined, '2027-01-05'],
    'Restore until 01/05/2027',
    ['2026-12-27', '2027-01-05'],
  ],
  [
    'was checked in by mistake',
    checkedIn,
    reserved,
    ['2026-12-29', '2027-01-08', '2027-01-05'],
    'Restore from 01/05/2027',
    ['2027-01-05', '2027-01-08'],
  ],
  [
    'arrived early and was checked out by mistake',
    checkedOut,
    checkedIn,
    ['2026-12-29', '2026-12-30', '2027-01-02', '2027-01-05'],
    'Restore until 01/05/2027',
    ['2026-12-29', '2027-01-05'],
  ],
  [
    'was checked in and out by mistake',
    checkedOut,
    reserved,
    ['2026-12-29', '2026-12-30', '2027-01-02', '2027-01-05'],
    'Restore from 01/02/2027 until 01/05/2027',
    ['2027-01-02', '2027-01-05'],
  ],
  [
    'left early and whose stay is then cancelled',
    checkedOut,
    cancelled,
    ['2026-12-27', '2026-12-29', undefined, '2027-01-05'],
  ],
])(
  'offers the right dates for a guest who %s',
  (_what, statusFlag, to, [arrival, departure, from, until], asked, period) => {
    // In rows without replaced days both values are undefined, which counts as nothing to restore.
    const replacedDays = { SessionStartDate: from, SessionEndDate: until };
    const stay = { SessionStartDate: arrival, SessionEndDate: departure, replacedDays, statusFlag };
    // For a guest booked from January 1 to 2 who checks in and out today, December 29, the arrival
    // is still ahead. The stay then starts today and ends one night later, on December 30.
    const question = dayQuestion(stay, to, today);
    // Without a question this is undefined and not an empty text, which is what the next line
    // relies on.
    const buttons = question?.buttons.map(({ label }) => label).join(', ');
    // If nothing should be asked, both sides are undefined. Otherwise "Cancel" must come first and
    // the expected labels last. The gap between them lets a row name only the final button, so
    // "Restore until 01/05/2027" passes although a "Leave it" button stands before it.
    expect(buttons).toEqual(asked && expect.stringMatching(new RegExp(`^Cancel, .*${asked}$`)));
    // The last button carries the change. It names only the dates that it replaces, so the others
    // fall back to those of the stay. A late check-out gives only a new end, and December 25
    // remains the arrival.
    const { SessionStartDate = pickedDay(arrival)!, SessionEndDate = pickedDay(departure)! } =
      question?.buttons.at(-1)!.value ?? {};
    expect([SessionStartDate, SessionEndDate].map(dayText)).toEqual(period ?? [arrival, departure]);
  },
);
