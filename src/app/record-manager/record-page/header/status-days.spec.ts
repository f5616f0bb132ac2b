import { StayStatus } from '../../../records/stay-status.model';
import { dayText, pickedDay } from '../../../shared/dates/days';
import { dayQuestion } from './status-days';

const { reserved, checkedIn, checkedOut, cancelled } = StayStatus;
const today = pickedDay('2026-12-29')!;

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
  ['checks in on the day', reserved, checkedIn, ['2026-12-29', '2027-01-02']],
  ['checks in late', reserved, checkedIn, ['2026-12-27', '2027-01-02']],
  [
    'checks in early',
    reserved,
    checkedIn,
    ['2026-12-30', '2027-01-02'],
    'Check in, keep 12/30/2026, Start the stay today',
    ['2026-12-29', '2027-01-02'],
  ],
  ['checks out on the day', checkedIn, checkedOut, ['2026-12-27', '2026-12-29']],
  ['leaves after a use by day', checkedIn, checkedOut, ['2026-12-29', '2026-12-29']],
  [
    'leaves early',
    checkedIn,
    checkedOut,
    ['2026-12-27', '2027-01-02'],
    'Check out, keep 01/02/2027, End the stay today',
    ['2026-12-27', '2026-12-29'],
  ],
  ['leaves late, or was forgotten', checkedIn, checkedOut, ['2026-12-25', '2026-12-27']],
  ['came at night and leaves', checkedIn, checkedOut, ['2026-12-29', '2026-12-30']],
  [
    'came at night and leaves early',
    checkedIn,
    checkedOut,
    ['2026-12-29', '2027-01-02'],
    'Check out, keep 01/02/2027, End the stay after one night',
    ['2026-12-29', '2026-12-30'],
  ],
  [
    'came and leaves before the first day',
    checkedIn,
    checkedOut,
    ['2027-01-01', '2027-01-02'],
    'Check out, keep 01/02/2027, End the stay after one night',
    ['2026-12-29', '2026-12-30'],
  ],
  ['cancels', reserved, cancelled, ['2026-12-30', '2027-01-02']],
  [
    'has not left after all',
    checkedOut,
    checkedIn,
    ['2026-12-27', '2026-12-29', undefined, '2027-01-05'],
    'Restore until 01/05/2027',
    ['2026-12-27', '2027-01-05'],
  ],
  [
    'has not come after all',
    checkedIn,
    reserved,
    ['2026-12-29', '2027-01-08', '2027-01-05'],
    'Restore from 01/05/2027',
    ['2027-01-05', '2027-01-08'],
  ],
  [
    'came early and has not left after all',
    checkedOut,
    checkedIn,
    ['2026-12-29', '2026-12-30', '2027-01-02', '2027-01-05'],
    'Restore until 01/05/2027',
    ['2026-12-29', '2027-01-05'],
  ],
  [
    'was taken for somebody else',
    checkedOut,
    reserved,
    ['2026-12-29', '2026-12-30', '2027-01-02', '2027-01-05'],
    'Restore from 01/02/2027 until 01/05/2027',
    ['2027-01-02', '2027-01-05'],
  ],
  [
    'left early, and the stay is cancelled',
    checkedOut,
    cancelled,
    ['2026-12-27', '2026-12-29', undefined, '2027-01-05'],
  ],
])(
  'who %s is asked about the right days',
  (_what, statusFlag, to, [arrival, departure, from, until], asked, period) => {
    const replacedDays = { SessionStartDate: from, SessionEndDate: until };
    const stay = { SessionStartDate: arrival, SessionEndDate: departure, replacedDays, statusFlag };
    const question = dayQuestion(stay, to, today);
    const buttons = question?.buttons.map(({ label }) => label).join(', ');
    expect(buttons).toEqual(asked && expect.stringMatching(new RegExp(`^Cancel, .*${asked}$`)));
    const { SessionStartDate = pickedDay(arrival)!, SessionEndDate = pickedDay(departure)! } =
      question?.buttons.at(-1)!.value ?? {};
    expect([SessionStartDate, SessionEndDate].map(dayText)).toEqual(period ?? [arrival, departure]);
  },
);
