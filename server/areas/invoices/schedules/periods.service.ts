import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import type { Priced } from '../../../../src/app/invoices/invoice-item.model.ts';
import { billedDays, isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import {
  ScheduleDate,
  ScheduleFrequency,
  type InvoiceItemSchedule,
} from '../../../../src/app/invoices/schedule.model.ts';
import type { LabelValue } from '../../../../src/app/labels/label.model.ts';
import { dayPlus, earliest, latest } from '../../../platform/days.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Stay } from '../../records/records.service.ts';

/** A period as "YYYY-MM-DD". The first and the last day are both included. */
export interface Period {
  startdate: string;
  enddate: string;
}

type Frequency = Pick<
  InvoiceItemSchedule,
  'invoiceitemschedulefrequencyId' | 'custominvoiceitemschedulefrequency' | 'refinvoiceitemschedulefrequencytypeId'
>;

/** The length of a period. Undefined for a schedule that bills everything at once. */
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
/** Finds the value of a label on the record to which a schedule is linked. */
type ValueOf = (tagId: number | null | undefined) => LabelValue | undefined;

/** The end of the period of a one-time charge, which also covers all later days. */
export const openEnd = '2099-12-31';

/** The last day of the period that begins on this day. With "Prorate", monthly periods end with the calendar month. */
function periodEnd(startdate: string, { schedule, valueOf }: Run): string {
  const step = stepOf(schedule);
  const { proratelabelId, prorate } = schedule;
  const isProrated = Number(proratelabelId ? valueOf(proratelabelId)?.valuebool : prorate);
  const from = step?.months && isProrated ? `${startdate.slice(0, 8)}01` : startdate;
  return step ? dayPlus(dayPlus(from, step), { days: -1 }) : openEnd;
}

/** The days that a charge is for. */
export interface Span {
  firstDay: string;
  /** The day after the last one, on which the next charge begins. */
  nextStart: string;
}

/** Days that a schedule doesn't charge. If a schedule has charged them, they include the period of that charge. */
export interface SkippedDays extends Span {
  period?: Period;
}

/**
 * The days that a charge is for. With a price for each night, day or month, these are its own dates. A fee may have any date:
 * it is for the `period` for which its schedule has created it.
 */
export function spanOf(item: Pick<Priced, 'pricetypeId' | 'invoiceenddate'> & Period, period?: Period): Span {
  if (period && !isByTime(item)) return spanOf({ ...period, pricetypeId: PriceType.full });
  return { firstDay: item.startdate, nextStart: dayPlus(item.startdate, { days: billedDays({ ...item, price: 0 }) }) };
}

/** Whether a charge is for this day. */
export const covers =
  (day: string) =>
  ({ firstDay, nextStart }: Span): boolean =>
    firstDay <= day && day < nextStart;

export const overlap = (a: Span, b: Span): boolean => a.firstDay < b.nextStart && b.firstDay < a.nextStart;

/** The days of a stay. The day of the departure counts, unless the price is for each night. */
export const spanOfStay = (
  { arrival, departure }: Pick<Stay, 'arrival' | 'departure'>,
  { pricetypeId }: Pick<Priced, 'pricetypeId'>,
): Span => ({
  firstDay: arrival,
  nextStart: pricetypeId === PriceType.nightly ? departure : dayPlus(departure, { days: 1 }),
});

/** A schedule as it runs for one record. */
export interface Run {
  schedule: Schedule;
  /** The day on which the schedule was added to the record. */
  linkedOn: string;
  /** From the first to the last day that the schedule bills. */
  whole: Period;
  /** The morning after the last night that the schedule bills. */
  nightsUntil: string;
  /** The days that the schedule doesn't charge, because they are charged already, waived or left out. */
  skipped: readonly SkippedDays[];
  valueOf: ValueOf;
}

/**
 * The last day of the period to which a day belongs. Periods follow each other from the start of the schedule on. If the stay
 * got other dates later, they follow the last period that was charged.
 */
function periodEndOn(day: string, run: Run, before = ''): string {
  const known = run.skipped.flatMap(({ period }) =>
    period && period.startdate <= day && period.enddate !== openEnd ? period.enddate : [],
  );
  const first = earliest(run.whole.startdate, day);
  let enddate = latest(dayPlus(first, { days: -1 }), ...known, before);
  while (enddate < day) enddate = periodEnd(dayPlus(enddate, { days: 1 }), run);
  return enddate;
}

/**
 * The skipped days, sorted. The fee of a schedule that bills once counts for all days. If a weekly schedule replaces that one, the
 * fee counts only for the week in which it begins.
 */
function inOrder(run: Run): SkippedDays[] {
  return run.skipped
    .map((days) => {
      if (days.nextStart <= openEnd) return days;
      const nextStart = dayPlus(periodEndOn(days.firstDay, run), { days: 1 });
      return { ...days, firstDay: nextStart > openEnd ? '' : days.firstDay, nextStart };
    })
    .filter(({ firstDay, nextStart }) => firstDay < nextStart)
    .sort((a, b) => (a.firstDay < b.firstDay ? -1 : 1));
}

type PriceTypeOn = (day: string) => number | null | undefined;
/** The days of a period that are to be billed. */
type OpenDays = Period & { period: Period };

/** The periods to bill from a day on, each without its days that are billed already. */
function* openPeriods(run: Run, priceTypeOn: PriceTypeOn, from = ''): Generator<OpenDays, undefined> {
  const { whole, nightsUntil } = run;
  const skipped = inOrder(run);
  let day = latest(from, whole.startdate);
  let before = '';
  while (day <= whole.enddate) {
    const current = skipped.find(covers(day));
    if (current) {
      day = current.nextStart;
      continue;
    }
    const period = { startdate: day, enddate: periodEndOn(day, run, before) };
    const last = earliest(period.enddate, whole.enddate);
    const next = skipped.find(({ firstDay }) => day < firstDay && firstDay <= last);
    const pricetypeId = priceTypeOn(day);
    const hasNights = day < nightsUntil || pricetypeId !== PriceType.nightly;
    if (hasNights && (!next || isByTime({ pricetypeId })))
      yield { startdate: day, enddate: next ? dayPlus(next.firstDay, { days: -1 }) : last, period };
    day = next ? next.nextStart : dayPlus(last, { days: 1 });
    before = next ? '' : last;
  }
}

/** Without "Create In Past", a schedule leaves out what was over when it was added. */
const isDue = ({ schedule, linkedOn }: Run, { enddate }: Period) => schedule.createinpast || enddate >= linkedOn;

/** The next period to bill, without its days that are billed already. Nothing if the schedule has billed all its days. */
export const nextPeriod = (run: Run, priceTypeOn: PriceTypeOn, from?: string): OpenDays | undefined =>
  openPeriods(run, priceTypeOn, from).find((open) => isDue(run, open));

/** The first days that aren't charged because their period was over when the schedule was added. */
export function unchargedPast(run: Run, priceTypeOn: PriceTypeOn): Period | undefined {
  const [open] = openPeriods(run, priceTypeOn);
  if (!open || isDue(run, open)) return undefined;
  const { startdate } = open;
  const next = [nextPeriod(run, priceTypeOn)?.startdate ?? openEnd, ...run.skipped.map(({ firstDay }) => firstDay)];
  const [end] = next.filter((day) => day > startdate).sort();
  return { startdate, enddate: earliest(dayPlus(end!, { days: -1 }), run.whole.enddate) };
}

/** The day on which the charge or expense for a period is created. */
export const makingDay = ({ offsetdays }: Schedule, { startdate }: Period): string =>
  dayPlus(startdate, { days: Math.round(offsetdays) });

/** Whether a schedule starts or ends with the stay. Other schedules have a date of their own. */
export const followsStay = (schedule: Schedule, which: 'start' | 'end'): boolean =>
  schedule[`${which}dateconfigId`] === ScheduleDate.ofStay ||
  (which === 'end' && schedule.invoiceitemschedulefrequencyId === ScheduleFrequency.once);

/** The day of a one-time charge that doesn't follow the stay. */
export const fixedDayOf = (schedule: Schedule): string | null | undefined =>
  schedule.invoiceitemschedulefrequencyId === ScheduleFrequency.once &&
  schedule.startdateconfigId === ScheduleDate.fixed
    ? schedule.startDate
    : undefined;

/** How a schedule runs for the record to which it is linked. Refuses if the record lacks a date. */
export function runOf(
  schedule: Schedule,
  { linkedOn, skipped }: Pick<Run, 'linkedOn' | 'skipped'>,
  stay: Stay | null | undefined,
  valueOf: ValueOf,
): Run {
  const whole = wholePeriod(schedule, stay, valueOf);
  const { enddate } = whole;
  // If the stay continues after the last day, the following night is billed too.
  const nightsUntil = stay && stay.departure > enddate ? dayPlus(enddate, { days: 1 }) : enddate;
  return { schedule, linkedOn, whole, nightsUntil, skipped, valueOf };
}

/** Undefined if the record lacks a date or a price. */
export function unlessRefused<T>(find: () => T): T | undefined {
  try {
    return find();
  } catch (failure) {
    if (failure instanceof Refusal) return undefined;
    throw failure;
  }
}

/** Thrown if the stay ends before the schedule begins. There is nothing to bill, so staff aren't informed. */
export class NeverBegins extends Refusal {}

/** The first and last day of a schedule for a record. Refuses if the record lacks a date. */
function wholePeriod(schedule: Schedule, stay: Stay | null | undefined, valueOf: ValueOf): Period {
  const dayOf = (which: 'start' | 'end'): string => {
    const day = {
      [ScheduleDate.fixed]: schedule[`${which}Date`],
      [ScheduleDate.ofStay]: which === 'start' ? stay?.arrival : stay?.departure,
      [ScheduleDate.label]: valueOf(schedule[`${which}datelabelId`])?.valuedate,
    }[schedule[`${which}dateconfigId`] ?? 0]?.slice(0, 10);
    if (!day || day < '2000' || day >= '2100')
      throw new Refusal(
        400,
        `This record has no ${which} date for the schedule. Choose a schedule with a fixed ${which} date.`,
      );
    return day;
  };
  const startdate = dayOf('start');
  if (schedule.invoiceitemschedulefrequencyId === ScheduleFrequency.once)
    return { startdate, enddate: stay && stay.departure > startdate ? stay.departure : startdate };
  const enddate = dayOf('end');
  if (enddate < startdate) {
    const Failure = schedule.enddateconfigId === ScheduleDate.ofStay ? NeverBegins : Refusal;
    throw new Failure(400, 'The end date of the schedule is before its start date');
  }
  return { startdate, enddate };
}
