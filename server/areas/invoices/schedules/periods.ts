import { DateTime, type DurationLike } from 'luxon';

import { ScheduleFrequency, type InvoiceItemSchedule } from '../../../../src/app/invoices/schedule.model.ts';

/** Both days belong to it; "YYYY-MM-DD". */
export interface Period {
  startdate: string;
  enddate: string;
}

type Frequency = Pick<
  InvoiceItemSchedule,
  'invoiceitemschedulefrequencyId' | 'custominvoiceitemschedulefrequency' | 'refinvoiceitemschedulefrequencytypeId'
>;

const dateOf = (day: string) => DateTime.fromISO(day, { zone: 'utc' });
export const dayPlus = (day: string, step: DurationLike): string => dateOf(day).plus(step).toISODate()!;

/** How long one period lasts; nothing for a schedule that bills all at once. */
function stepOf(schedule: Frequency): { days?: number; weeks?: number; months?: number } | undefined {
  const unit = ['days', 'weeks', 'months'][(schedule.refinvoiceitemschedulefrequencytypeId ?? 1) - 1] ?? 'days';
  const count = Math.min(1000, Math.max(1, Math.round(schedule.custominvoiceitemschedulefrequency ?? 1)));
  return {
    [ScheduleFrequency.daily]: { days: 1 },
    [ScheduleFrequency.weekly]: { weeks: 1 },
    [ScheduleFrequency.biWeekly]: { weeks: 2 },
    [ScheduleFrequency.monthly]: { months: 1 },
    [ScheduleFrequency.custom]: { [unit]: count },
  }[schedule.invoiceitemschedulefrequencyId];
}

/** The periods that cover `whole`, each day once. Prorated, those of months end where the calendar's do. */
export function* periodsOf(schedule: Frequency, whole: Period, isProrated: boolean): Generator<Period> {
  const step = stepOf(schedule);
  for (let startdate = whole.startdate; startdate <= whole.enddate;) {
    const from = isProrated && step?.months ? `${startdate.slice(0, 8)}01` : startdate;
    const last = step ? dayPlus(dayPlus(from, step), { days: -1 }) : whole.enddate;
    if (last >= whole.enddate) return yield { startdate, enddate: whole.enddate };
    yield { startdate, enddate: last };
    startdate = dayPlus(last, { days: 1 });
  }
}
