import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import type { Priced } from '../../../../src/app/invoices/invoice-item.model.ts';
import { billedDays, isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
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

type Schedule = Omit<InvoiceItemSchedule, 'invoiceitemscheduleId'>;
/** Of a label, on the record that a schedule is linked to. */
type ValueOf = (tagId: number | null | undefined) => LabelValue | undefined;

const isProrated = ({ proratelabelId, prorate }: Schedule, valueOf: ValueOf): boolean =>
  Boolean(Number(proratelabelId ? valueOf(proratelabelId)?.valuebool : prorate));

/** What is billed all at once stands for whatever comes. */
export const openEnd = '2099-12-31';

/**
 * Where the period that begins on this day ends if the stay doesn't do so before. Prorated, one of months ends where the
 * calendar's do.
 */
function periodEnd(startdate: string, schedule: Schedule, valueOf: ValueOf): string {
  const step = stepOf(schedule);
  const from = step?.months && isProrated(schedule, valueOf) ? `${startdate.slice(0, 8)}01` : startdate;
  return step ? dayPlus(dayPlus(from, step), { days: -1 }) : openEnd;
}

/** The time that something stands for: its first day, and the one on which to go on. */
export interface Span {
  firstDay: string;
  nextStart: string;
}

/** What a schedule made, or has to leave to others. */
export interface Made extends Span {
  /** Of its own: the day for which it was made, and the end of that day's period. */
  period?: Period;
}

/** What is priced by time stands for its days, or nights; a fee for the period that it was made for, whatever day it bears. */
export function spanOf(item: Pick<Priced, 'pricetypeId' | 'invoiceenddate'> & Period, period?: Period): Span {
  if (period && !isByTime(item)) return spanOf({ ...period, pricetypeId: PriceType.full });
  return { firstDay: item.startdate, nextStart: dayPlus(item.startdate, { days: billedDays({ ...item, price: 0 }) }) };
}

export const isMadeFor =
  (day: string) =>
  ({ firstDay, nextStart }: Span): boolean =>
    firstDay <= day && day < nextStart;

/** The user may have moved the first one to later, to leave out what lies before it. The oldest don't tell for when they were made. */
export const inOrder = (own: Made[]): Made[] =>
  own
    .toSorted((one, other) => (one.firstDay < other.firstDay ? -1 : 1))
    .map((one, index) => (index ? one : { ...one, firstDay: [one.period?.startdate ?? '', one.firstDay].sort()[0]! }));

/** A schedule on a record, with the time for which it runs there. */
export interface Run {
  schedule: Schedule;
  linkedOn: string;
  whole: Period;
  made: readonly Made[];
  valueOf: ValueOf;
}

/** From this day to the end of its period. Where the stay has got other dates since, the row goes on after what was made. */
function periodFrom(startdate: string, { schedule, whole, made, valueOf }: Run, passed?: Period): Period {
  const known = [passed, ...made.map(({ period }) => period)].filter((one) => one && one.startdate <= startdate);
  const current = known.find((one) => startdate <= one!.enddate);
  if (current) return { startdate, enddate: current.enddate };
  let from = [whole.startdate, ...known.map((one) => dayPlus(one!.enddate, { days: 1 }))].sort().at(-1)!;
  for (;;) {
    const enddate = periodEnd(from, schedule, valueOf);
    if (startdate <= enddate) return { startdate, enddate };
    from = dayPlus(enddate, { days: 1 });
  }
}

/** An older fee doesn't tell its period, and stands for the one in which its day lies. */
export function inRow(fee: Made, row: Run): Made {
  if (fee.period) return fee;
  const nextStart = dayPlus(periodFrom(fee.firstDay, row).enddate, { days: 1 });
  return nextStart < fee.nextStart ? fee : { ...fee, nextStart };
}

/**
 * The next period, or what is left of one, that a schedule makes something for; nothing where there is none. What was made
 * ahead of its time is passed over when its days come.
 */
export function nextPeriod(
  run: Run,
  priceTypeOn: (day: string) => number | null | undefined,
  day = run.whole.startdate,
): (Period & { period: Period }) | undefined {
  const { schedule, linkedOn, whole, made } = run;
  let period: Period | undefined;
  while (day <= whole.enddate) {
    const current = made.find(isMadeFor(day));
    if (current) {
      day = current.nextStart;
      continue;
    }
    period = periodFrom(day, run, period);
    const last = period.enddate < whole.enddate ? period.enddate : whole.enddate;
    const [next] = made
      .filter(({ firstDay, nextStart }) => day < firstDay && firstDay <= last && firstDay < nextStart)
      .sort((one, other) => (one.firstDay < other.firstDay ? -1 : 1));
    const enddate = next ? dayPlus(next.firstDay, { days: -1 }) : last;
    const pricetypeId = priceTypeOn(day);
    const isDue =
      (schedule.createinpast || enddate >= linkedOn) &&
      // The last day alone has no night.
      (day < whole.enddate || pricetypeId !== PriceType.nightly);
    if (isDue && (!next || isByTime({ pricetypeId }))) return { startdate: day, enddate, period };
    day = next ? next.nextStart : dayPlus(last, { days: 1 });
  }
  return undefined;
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
