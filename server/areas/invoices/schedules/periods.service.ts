import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import type { Priced } from '../../../../src/app/invoices/invoice-item.model.ts';
import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import {
  ScheduleDate,
  ScheduleFrequency,
  type InvoiceItemSchedule,
} from '../../../../src/app/invoices/schedule.model.ts';
import type { LabelValue } from '../../../../src/app/labels/label.model.ts';
import { dayPlus } from '../../../platform/days.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Stay } from '../../records/records.service.ts';

/** Both days belong to it; "YYYY-MM-DD". */
export interface Period {
  startdate: string;
  enddate: string;
}

type Frequency = Pick<
  InvoiceItemSchedule,
  'invoiceitemschedulefrequencyId' | 'custominvoiceitemschedulefrequency' | 'refinvoiceitemschedulefrequencytypeId'
>;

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

/** Prorated, a period of months ends where the calendar's do. Nothing for a schedule that bills all at once. */
function lastDayFrom(startdate: string, schedule: Frequency, isProrated: boolean): string | undefined {
  const step = stepOf(schedule);
  const from = isProrated && step?.months ? `${startdate.slice(0, 8)}01` : startdate;
  return step && dayPlus(dayPlus(from, step), { days: -1 });
}

/** The periods that cover `whole`, each day once. */
export function* periodsOf(schedule: Frequency, whole: Period, isProrated: boolean): Generator<Period> {
  for (let startdate = whole.startdate; startdate <= whole.enddate;) {
    const last = lastDayFrom(startdate, schedule, isProrated) ?? whole.enddate;
    if (last >= whole.enddate) return yield { startdate, enddate: whole.enddate };
    yield { startdate, enddate: last };
    startdate = dayPlus(last, { days: 1 });
  }
}

type Schedule = Omit<InvoiceItemSchedule, 'invoiceitemscheduleId'>;
/** Of a label, on the record that a schedule is linked to. */
type ValueOf = (tagId: number | null | undefined) => LabelValue | undefined;

const isProrated = ({ proratelabelId, prorate }: Schedule, valueOf: ValueOf): boolean =>
  Boolean(Number(proratelabelId ? valueOf(proratelabelId)?.valuebool : prorate));

/** Where the period that begins on this day ends if the stay doesn't do so before. */
export const periodEnd = (startdate: string, schedule: Schedule, valueOf: ValueOf): string | undefined =>
  lastDayFrom(startdate, schedule, isProrated(schedule, valueOf));

/** What has been made for a part of a schedule's time: its first day, and the one on which to go on. */
export interface Made {
  firstDay: string;
  nextStart: string;
}

export const isMadeFor =
  (day: string) =>
  ({ firstDay, nextStart }: Made): boolean =>
    firstDay <= day && day < nextStart;

/**
 * The next period that a link makes something for; nothing where there is none. What was made ahead of its time is passed over
 * when its days come. What is priced by time is made for the days up to there too, but not for those before the very first.
 */
export function nextPeriod(
  schedule: Schedule,
  { linkedOn }: { linkedOn: string },
  whole: Period,
  made: readonly Made[],
  valueOf: ValueOf,
  priceTypeOn: (day: string) => number | null | undefined,
): Period | undefined {
  const isDue = ({ startdate, enddate }: Period) =>
    (schedule.createinpast || enddate >= linkedOn) &&
    // The last day alone has no night.
    (startdate < whole.enddate || priceTypeOn(startdate) !== PriceType.nightly);
  const inOrder = made.toSorted((one, other) => (one.firstDay < other.firstDay ? -1 : 1));

  for (let { startdate } = whole; ;) {
    const next = periodsOf(schedule, { ...whole, startdate }, isProrated(schedule, valueOf)).find(isDue);
    const reached = next && inOrder.find((one) => one.firstDay <= next.enddate && next.startdate < one.nextStart);
    if (!reached) return next;
    const before = { ...next, enddate: dayPlus(reached.firstDay, { days: -1 }) };
    const isLeft = reached !== inOrder[0] && before.startdate <= before.enddate && isDue(before);
    if (isLeft && isByTime({ pricetypeId: priceTypeOn(before.startdate) })) return before;
    startdate = reached.nextStart;
  }
}

/**
 * Where to go on after what has been made. Should a stay grow longer, the night of its last day is still to pay, but a fee that
 * was taken up to there stands for its whole period.
 */
export function firstDayAfter(
  { pricetypeId, enddate, invoiceenddate }: Pick<Priced, 'pricetypeId' | 'invoiceenddate'> & Period,
  periodEnd = enddate,
): string {
  const endsWithStay = (invoiceenddate ?? enddate) === enddate;
  if (endsWithStay && pricetypeId === PriceType.nightly) return enddate;
  const isWholeFee = endsWithStay && pricetypeId === PriceType.full && periodEnd > enddate;
  return dayPlus(isWholeFee ? periodEnd : enddate, { days: 1 });
}

/** The day on which something is due to be made for a period. */
export const makingDay = ({ offsetdays }: Schedule, { startdate }: Period): string =>
  dayPlus(startdate, { days: Math.round(offsetdays) });

/** From when to when a schedule runs for a record. Refuses where that lacks a date. */
export function wholePeriod(schedule: Schedule, stay: Stay | null | undefined, valueOf: ValueOf): Period {
  const dayOf = (which: 'start' | 'end'): string => {
    const day = {
      [ScheduleDate.fixed]: schedule[`${which}Date`],
      [ScheduleDate.ofStay]: which === 'start' ? stay?.arrival : stay?.departure,
      [ScheduleDate.label]: valueOf(schedule[`${which}datelabelId`])?.valuedate,
    }[schedule[`${which}dateconfigId`] ?? 0]?.slice(0, 10);
    if (!day || day < '2000' || day >= '2100')
      throw new Refusal(
        400,
        `This record has no ${which} date for the schedule. Choose a schedule with a fixed ${which} date`,
      );
    return day;
  };
  const startdate = dayOf('start');
  if (schedule.invoiceitemschedulefrequencyId === ScheduleFrequency.once)
    return { startdate, enddate: stay && stay.departure > startdate ? stay.departure : startdate };
  const enddate = dayOf('end');
  if (enddate < startdate) throw new Refusal(400, 'The schedule ends before it starts');
  return { startdate, enddate };
}
