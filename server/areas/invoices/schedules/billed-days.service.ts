import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { dayPlus, earliest, latest } from '../../../platform/days.ts';
import { inField, type Link } from '../../../platform/dependents.ts';
import type { Collection, Stored } from '../../../platform/store.ts';
import type { Stay } from '../../records/records.service.ts';
import { covers, type Made, nextPeriod, openEnd, type Period, type Run, type Span } from './periods.service.ts';

/*
 * Which days a schedule charges
 *
 * A *link* is a schedule that was added to a stay (or to a contact, a room or a building), with the template that it charges. A
 * charge *stands for* the days that it bills, until it is deleted, shortened or credited.
 *
 *  1. A schedule charges each day of its time for which no charge of its own stands.
 *  2. When staff delete or shorten a schedule's charge, they *waive* its days. The schedule doesn't charge these days again.
 *  3. A new schedule *replaces* the schedules for the same thing that are removed before it has charged anything. It leaves out the
 *     days that they left out from the start, the days for which their charges stand, and waived days. If such a charge is deleted
 *     later, the new schedule charges its days, and the user is told. Two schedules are for the same thing if they have the same
 *     template, or the same rate type and similar prices: if one costs less than a quarter of the other a day, they are for
 *     different things, like rent and furniture.
 *  4. A charge by hand counts for a schedule if it has the same template, or the same rate type and between half and double the
 *     price a day. So the charge for an extra bed doesn't replace the rent. If it fits several schedules, it counts for those that
 *     are linked to its own record.
 *  5. If a running schedule has charged the same days, a new one waits until the next day, because staff may be about to remove the
 *     old one. If they remove it later, they are told which days both charge.
 *  6. Waived days are forgotten if the stay loses them or is cancelled.
 *  7. A new schedule also leaves out the days that a running schedule for the same thing has left out from the start, such as
 *     nights in former rooms. With "Start After Previous Invoice Item", it also leaves out the gaps between earlier charges.
 *
 * A charge by hand with the price type "Full" counts for no schedule: this is how staff say that both are owed.
 *
 * In two cases, days aren't waived for the next schedule: if staff delete a charge on the day on which they remove its schedule,
 * because this corrects a mistake, and if they shorten the last charge of a schedule, because this is how they end it.
 *
 * The same rules hold for expenses, by type and vendor. But expenses by hand count for no schedule: an electricity bill doesn't
 * stop the payments for the internet.
 *
 * Example: "Rent" has charged January. On December 29th, staff remove it and add "Rent 2027", which replaces it and begins with
 * February. Then they delete the charge for January, so "Rent 2027" charges January, too (3).
 *
 * The files: `periods.service.ts` finds the next period of a schedule, `next-item.ts` its price, and `linking.service.ts` makes the
 * charge. This file decides which days are left out. It reads charges through `charged-days.ts`, and expenses through
 * `expenses/next-expense.service.ts`. `items/after-change.ts` tells what becomes of charges when their stay changes.
 */

/** Days that are charged or left out. A fee counts for the whole period that contains its date. */
export interface BilledDays extends Made {
  pricetypeId: number;
}

/** Days that staff have waived, and on which day they did so. */
interface Waived extends BilledDays {
  on: string;
}

/** A link, for charges or for expenses. */
export interface Scheduled extends Stored {
  /** The day on which it was added, as "YYYY-MM-DD". */
  linkedOn: string;
  /** The days that it leaves out from the start (rule 7). */
  leftOut: readonly BilledDays[];
  waived: readonly Waived[];
  /** Only for removed links: the ids of the links that had already charged something at that time. They don't replace it. */
  beside?: readonly number[];
  /** The ids of the links that a merge has joined with this one. Their charges count as its own. */
  merged?: readonly number[];
}

export interface Price {
  baseprice: number;
  pricetypeId: number;
}

interface Terms {
  templateId: number;
  /** The rate type, and for expenses also the vendor. */
  type: number | string;
  /** With "Start After Previous Invoice Item", charges that begin until this day count as previous ones. */
  previousUntil?: string | false;
  /** The day of a one-time fee that doesn't follow the stay. Fees on different days are different fees. */
  onceOn?: string | null | undefined;
}

/** The charges (or expenses) and links of one stay or another record. The rules read everything through this interface. */
export interface Books<T extends Scheduled> {
  links: Collection<T>;
  /** Removed links are kept, because the links that replace them leave out their days. */
  removed: Collection<T>;
  /** The links in one of these collections that are for this record. */
  ofRecord(links: Collection<T>): readonly T[];
  termsOf(link: T): Terms;
  /** What the link charges on this day. Undefined if the record lacks the price. */
  priceOf(link: T, day: string): Price | undefined;
  /** The days for which charges of this link stand. */
  madeDays(link: T): BilledDays[];
  /** The days of the charges by hand that count for this link (rule 4). */
  byHandDays(link: T): BilledDays[];
  /**
   * From when to when the schedule runs for this record. Undefined if the record lacks a date. With `as`, the dates come from
   * this version of the stay.
   */
  runOf(link: T, as?: Stay): Run | undefined;
}

export const overlap = (a: Span, b: Span): boolean => a.firstDay < b.nextStart && b.firstDay < a.nextStart;

/** Removes periods from billed days. A fee belongs to the first day of its period. */
export const without = <D extends BilledDays>(days: readonly D[], times: readonly Span[]): D[] =>
  times.reduce((rest, time) => rest.flatMap((period) => outside(time, period)), [...days]);

function outside<D extends BilledDays>(time: Span, days: D): D[] {
  if (!isByTime(days)) return covers(days.firstDay)(time) ? [] : [days];
  if (!overlap(time, days)) return [days];
  return [
    { ...days, nextStart: time.firstDay },
    { ...days, firstDay: time.nextStart },
  ].filter(({ firstDay, nextStart }) => firstDay < nextStart);
}

/** The day after all these days. */
const endOf = (all: readonly Span[]): string => latest('', ...all.map(({ nextStart }) => nextStart));

export const allBefore = (nextStart: string): Span => ({ firstDay: '', nextStart });
const allFrom = (firstDay: string): Span => ({ firstDay, nextStart: '9999' });

/** NaN for fees and unknown prices. */
function priceADay(price: Price | undefined): number {
  if (!price || !isByTime(price)) return NaN;
  const isMonthly = price.pricetypeId === PriceType.monthly || price.pricetypeId === PriceType.per30Days;
  return price.baseprice / (isMonthly ? 30 : 1);
}

/** The ratio of the higher to the lower price a day, at least 1. NaN if a price can't be compared. */
export function priceRatio(a: Price | undefined, b: Price | undefined): number {
  const ratio = priceADay(a) / priceADay(b);
  // A discount has a negative price. It never stands for the days of a charge.
  return ratio < 0 ? Infinity : Math.max(ratio, 1 / ratio);
}

/** Whether two links are for the same thing (rule 3). */
export function areForSameThing<T extends Scheduled>(books: Books<T>, link: T, other: T): boolean {
  const [its, others] = [books.termsOf(link), books.termsOf(other)];
  if (its.onceOn && others.onceOn && its.onceOn !== others.onceOn) return false;
  if (its.templateId === others.templateId) return true;
  const day = latest(link.linkedOn, other.linkedOn);
  return its.type === others.type && !(priceRatio(books.priceOf(link, day), books.priceOf(other, day)) > 4);
}

/** The ids under which a link has made charges: its own, and those of links that a merge has joined with it. */
export const linkIdsOf = ({ id, merged = [] }: Pick<Scheduled, 'id' | 'merged'>): number[] => [id, ...merged];

/** The removed links that a link replaces (rule 3). */
export const predecessorsOf = <T extends Scheduled>(books: Books<T>, link: T): T[] =>
  books
    .ofRecord(books.removed)
    .filter(({ beside = [] }) => !linkIdsOf(link).some((id) => beside.includes(id)))
    .filter((former) => areForSameThing(books, former, link));

/** The other running links for the same thing. */
const runningLike = <T extends Scheduled>(books: Books<T>, link: T): T[] =>
  books.ofRecord(books.links).filter((other) => other.id !== link.id && areForSameThing(books, other, link));

/** The days that are charged for a link, by its schedule or by hand. */
const chargedDays = <T extends Scheduled>(books: Books<T>, link: T): BilledDays[] => [
  ...books.madeDays(link),
  ...books.byHandDays(link),
];

/** Whether a link has charged anything, even if staff have deleted it since. */
export const hasCharged = <T extends Scheduled>(books: Books<T>, link: T): boolean =>
  link.waived.length > 0 || books.madeDays(link).length > 0;

/** The days that a link doesn't charge, because they are charged, waived or left out. */
export const daysToSkip = <T extends Scheduled>(books: Books<T>, link: T): BilledDays[] =>
  [link, ...predecessorsOf(books, link)].flatMap((charged) => [
    ...charged.leftOut,
    ...charged.waived,
    ...chargedDays(books, charged),
  ]);

/** The days that a new link leaves out from the start (rule 7). */
export function leftOutFromStart<T extends Scheduled>(books: Books<T>, link: T): BilledDays[] {
  const running = runningLike(books, link);
  const leftOut = running.flatMap((other) => other.leftOut);
  const { previousUntil } = books.termsOf(link);
  const firstDay = books.runOf(link)?.whole.startdate;
  if (!previousUntil || !firstDay) return leftOut;
  const known = [
    ...running.flatMap((other) => [...other.waived, ...chargedDays(books, other)]),
    ...daysToSkip(books, link),
  ];
  const previous = known.filter((days) => days.firstDay <= previousUntil && days.nextStart <= openEnd);
  const nextStart = latest(firstDay, endOf(previous));
  return [
    ...leftOut,
    ...without([{ firstDay, nextStart, pricetypeId: PriceType.daily }], [allBefore(firstDay), ...known]),
  ];
}

/** Removes a link. The next link also leaves out its waived days, with two exceptions (see above). */
export function remove<T extends Scheduled>(books: Books<T>, link: T, today: string): void {
  const end = endOf(books.madeDays(link));
  const isShortened = link.waived.some(({ firstDay, period }) => firstDay === end && period && period.startdate < end);
  const waived = without(
    link.waived.filter(({ on }) => on !== today),
    isShortened ? [allFrom(end)] : [],
  );
  books.links.remove(link.id);
  const beside = books.ofRecord(books.links).filter((charged) => hasCharged(books, charged));
  books.removed.insert({ ...link, waived, beside: beside.map(({ id }) => id) });
}

/** Call it after staff have deleted or changed a charge of a running link (rule 2). `days` are those that it was for before. */
export function waive<T extends Scheduled>(books: Books<T>, link: T, days: BilledDays, on: string): void {
  update(books.links, link.id, { waived: without([...link.waived, { ...days, on }], books.madeDays(link)) });
}

function update<T extends Scheduled>(links: Collection<T>, id: number, changes: Partial<Scheduled>): void {
  links.update(id, changes as Partial<T>);
}

/** Call it after a stay has changed (rule 6). */
export function forgetLostDays<T extends Scheduled>(books: Books<T>, before: Stay, after: Stay): void {
  const isCancelled = [before, after].some(({ statusFlag }) => statusFlag === StayStatus.cancelled);
  for (const links of [books.links, books.removed])
    for (const link of books.ofRecord(links).filter(({ waived }) => waived.length)) {
      const runs = [before, after].flatMap((stay) => books.runOf(link, stay) ?? []);
      const lost = (days: BilledDays) => (isCancelled ? [allFrom('')] : runs.flatMap((run) => timeOutside(run, days)));
      update(links, link.id, { waived: link.waived.flatMap((days) => without([days], lost(days))) });
    }
}

/** The time in which a schedule doesn't run. Nights and days end differently. */
function timeOutside({ whole, nightsUntil }: Run, { nextStart, pricetypeId }: BilledDays): Span[] {
  // A one-time fee isn't charged again, whatever days the stay gets.
  if (nextStart > openEnd) return [];
  const end = pricetypeId === PriceType.nightly ? nightsUntil : dayPlus(whole.enddate, { days: 1 });
  return [allBefore(whole.startdate), allFrom(end)];
}

/** A running link for the same thing that has charged days which this link would charge, too (rule 5). */
function findOneToWaitFor<T extends Scheduled>(books: Books<T>, link: T): T | undefined {
  const run = books.runOf(link);
  const next = run && nextPeriod(run, () => PriceType.daily);
  if (!next) return undefined;
  const time = { firstDay: next.startdate, nextStart: dayPlus(run.whole.enddate, { days: 1 }) };
  return runningLike(books, link).find((other) =>
    [...other.waived, ...chargedDays(books, other)].some((days) => overlap(days, time)),
  );
}

/**
 * The day on which a link makes its next charge, and the other link for which it waits (rule 5). `day` is the one in its
 * schedule.
 */
export function makingTime<T extends Scheduled>(
  books: Books<T>,
  link: T,
  day: string,
): { createOn: string; waitsFor?: T | undefined } {
  const { linkedOn } = link;
  const waitsFor = day > linkedOn ? undefined : findOneToWaitFor(books, link);
  return { createOn: latest(day, waitsFor ? dayPlus(linkedOn, { days: 1 }) : linkedOn), waitsFor };
}

/**
 * The days that a removed link has charged, and that a later one has charged or will charge, too (rule 5). Links that were
 * added on the same day are meant to run together, like rent and furniture.
 */
export function chargedTwice<T extends Scheduled>(books: Books<T>, link: T): { link: T; days: Period }[] {
  return books
    .ofRecord(books.links)
    .filter((other) => other.linkedOn > link.linkedOn && areForSameThing(books, other, link))
    .flatMap((other) => {
      const [first] = books
        .madeDays(other)
        .map(({ firstDay }) => firstDay)
        .sort();
      const run = books.runOf(other);
      if (!first || !run) return [];
      const others = [allBefore(first), allFrom(dayPlus(run.whole.enddate, { days: 1 }))];
      return joined(without(books.madeDays(link), others)).map((days) => ({ link: other, days: asPeriod(days) }));
    });
}

/** The days that staff had waived while former schedules ran, and that this link would charge otherwise (rule 3). */
export function waivedBefore<T extends Scheduled>(books: Books<T>, link: T): Period[] {
  const run = books.runOf(link);
  if (!run) return [];
  const { schedule, linkedOn, whole } = run;
  const former = predecessorsOf(books, link);
  const charged = [link, ...former].flatMap((charged) => chargedDays(books, charged));
  const waived = without(
    former.flatMap((predecessor) => predecessor.waived),
    [...link.waived, ...charged, allBefore(whole.startdate), allFrom(dayPlus(whole.enddate, { days: 1 }))],
  );
  return joined(waived)
    .map(asPeriod)
    .map(({ startdate, enddate }) => ({ startdate, enddate: earliest(enddate, whole.enddate) }))
    .filter(({ enddate }) => schedule.createinpast || enddate >= linkedOn);
}

/**
 * The days between the last charge of a removed link and the start of the new one, if that has a start date of its own. Nobody
 * charges them, unless another link for the same thing runs.
 */
export function gapBefore<T extends Scheduled>(books: Books<T>, link: T): Period[] {
  const run = books.runOf(link);
  if (!run || hasCharged(books, link) || runningLike(books, link).length) return [];
  const charged = [link, ...predecessorsOf(books, link)];
  const end = endOf(charged.flatMap((other) => books.madeDays(other)));
  const gap = { firstDay: end, nextStart: run.whole.startdate, pricetypeId: PriceType.daily };
  if (!end || end >= gap.nextStart) return [];
  return without(
    [gap],
    charged.flatMap((other) => chargedDays(books, other)),
  ).map(asPeriod);
}

/** Runs `change`. Returns the days that running links charge only because of this change (rule 3). */
export function daysFreedBy<T extends Scheduled>(all: Books<T>[], change: () => void): { link: T; days: Period }[] {
  const links = () => all.flatMap((books) => books.ofRecord(books.links).map((link) => ({ books, link })));
  const before = new Map(links().map(({ books, link }) => [link.id, daysToSkip(books, link)]));
  change();
  return links().flatMap(({ books, link }) => {
    const run = books.runOf(link);
    if (!run) return [];
    const freed = without(before.get(link.id) ?? [], run.made).flatMap((days) => {
      const next = nextPeriod(run, () => days.pricetypeId, days.firstDay);
      if (!next || !covers(next.startdate)(days)) return [];
      const end = dayPlus(run.whole.enddate, { days: 1 });
      return { firstDay: next.startdate, nextStart: earliest(days.nextStart, end) };
    });
    return joined(freed).map((days) => ({ link, days: asPeriod(days) }));
  });
}

/** Joins days that overlap or follow each other. */
const joined = (all: readonly Span[]): Span[] =>
  all
    .toSorted((a, b) => (a.firstDay < b.firstDay ? -1 : 1))
    .reduce<Span[]>((found, days) => {
      const last = found.at(-1);
      if (!last || last.nextStart < days.firstDay) return [...found, days];
      return [...found.slice(0, -1), { ...last, nextStart: latest(last.nextStart, days.nextStart) }];
    }, []);

const asPeriod = ({ firstDay, nextStart }: Span): Period => ({
  startdate: firstDay,
  enddate: dayPlus(nextStart, { days: -1 }),
});

/** A field that contains a record's id. If a merge gives a record the same schedule twice, only one of them is kept. */
export const oncePerSchedule = <T extends Scheduled>(field: keyof T, isSame: (a: T, b: T) => boolean): Link<T> => ({
  ...inField(field),
  absorb(links, moved, to) {
    const standing = links.by(field, to as T[keyof T]).find((other) => isSame(other, { ...moved, [field]: to }));
    if (!standing) return false;
    links.remove(moved.id);
    update(links, standing.id, {
      leftOut: [...standing.leftOut, ...moved.leftOut],
      waived: [...standing.waived, ...moved.waived],
      merged: [...(standing.merged ?? []), ...linkIdsOf(moved)],
    });
    return true;
  },
});
