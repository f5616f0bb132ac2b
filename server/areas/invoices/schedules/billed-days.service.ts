import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { dayPlus, earliest, latest } from '../../../platform/days.ts';
import { inField, type Link } from '../../../platform/dependents.ts';
import type { OwnedRecord } from '../../../platform/owned.ts';
import type { Collection, Store, Stored } from '../../../platform/store.ts';
import { isBooked, type Stay } from '../../records/records.service.ts';
import {
  covers,
  nextPeriod,
  openEnd,
  overlap,
  type Period,
  type Run,
  type SkippedDays,
  type Span,
} from './periods.service.ts';
import { findAlike, type Price } from './same-thing.service.ts';

/*
 * Which days a schedule charges
 *
 * A *link* is a schedule that was added to a stay (or to a contact, a room or a building), with the template that it charges. A
 * charge *stands for* the days that it bills, until it is deleted, shortened or credited.
 *
 *  1. A schedule charges each day of its time for which no charge of its own stands.
 *  2. When staff delete or shorten a schedule's charge, they *waive* its days. The schedule doesn't charge them again, unless the
 *     stay loses them and gets them back, or was cancelled and is booked again.
 *  3. If a schedule is removed, another one for the same thing *replaces* it, unless that one has charges of its own already. It
 *     leaves out the same days. If staff delete a charge of the removed schedule later, the new one charges its days, and the user
 *     is told.
 *  4. A charge by hand counts like a charge of the schedules for the same thing. As "Full", it counts for none: this is how staff
 *     say that both are owed.
 *  5. While an older schedule for the same thing runs, a new one makes no charge on its first day. If staff remove the older one
 *     later, they are told which days both have charged.
 *
 * In two cases, days aren't waived for the next schedule: if staff delete a charge on the day on which they remove its schedule,
 * because this corrects a mistake, and if they shorten the last charge of a schedule, because this is how they end it. But if charges
 * by hand cover the rest of that charge, staff have divided it, and not ended the schedule.
 *
 * What is for the same thing is decided once, and stored in the link (`replaces` and `byHand`): see `same-thing.service.ts`. So nobody
 * is charged anew because a price or a template changes later.
 *
 * The same rules hold for expenses, by type and vendor. But expenses by hand count for no schedule: an electricity bill doesn't
 * stop the payments for the internet.
 *
 * Example: "Rent" has charged January. On December 29th, staff remove it and add "Rent 2027", which replaces it and begins with
 * February. Then they delete the charge for January, so "Rent 2027" charges January, too (3).
 *
 * The files:
 *  - This one decides which days a schedule skips. It reads charges and links through `Books`: `charged-days.ts` has those for
 *    charges, `expenses/next-expense.service.ts` those for expenses.
 *  - `periods.service.ts` finds the next period of a schedule, without the skipped days.
 *  - `next-item.ts` prepares the charge for this period, and `charges/charges-job.ts` stores it on its day.
 *  - `linking.service.ts` adds and removes schedules. `same-thing.service.ts` and `by-hand.ts` decide what counts for them.
 *  - `charges/after-change.ts` tells what becomes of charges when their stay changes. It finds their days and prices without asking
 *    the schedule, so a new rule for schedules belongs there, too.
 */

/** Days that are charged or left out. A fee counts for the whole period that contains its date. */
export interface BilledDays extends SkippedDays {
  pricetypeId: number;
}

/** Days that staff have waived, and on which day they did so. */
interface Waived extends BilledDays {
  on: string;
}

/** A link, for charges or for expenses. */
export interface Scheduled extends OwnedRecord {
  /** The day on which it was added, as "YYYY-MM-DD". */
  linkedOn: string;
  /** The days that it leaves out from the start. */
  leftOut: readonly BilledDays[];
  waived: readonly Waived[];
  /** The ids of the links for the same thing: of the removed ones, it leaves out the days, and it waits for running ones. */
  replaces: readonly number[];
  /** The ids of the charges by hand that count for it. */
  byHand: readonly number[];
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
  /** What the links make, for messages. */
  what: 'charge' | 'expense';
  /** The name of the link's template. */
  nameOf(link: T): string;
  termsOf(link: T): Terms;
  /** The price of the link's last charge, and what its template costs on this day. Empty if the record lacks the price. */
  pricesOf(link: T, day: string): Price[];
  /** The ids of the charges by hand that are for the same thing as this link. */
  findByHand(link: T): number[];
  /** The days for which charges of this link stand. */
  madeDays(link: T): BilledDays[];
  /** The days for which the charges by hand stand that count for this link. */
  byHandDays(link: T): BilledDays[];
  /**
   * From when to when the schedule runs for this record. Undefined if the record lacks a date. With `as`, the dates come from
   * this version of the stay.
   */
  runOf(link: T, as?: Stay): Run | undefined;
}

/** Removes periods from billed days, and days without a length. A fee belongs to the first day of its period. */
export const without = <D extends BilledDays>(days: readonly D[], times: readonly Span[]): D[] =>
  times.reduce(
    (rest, time) => rest.flatMap((period) => outside(time, period)),
    days.filter(({ firstDay, nextStart }) => firstDay < nextStart),
  );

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

/** A new link with all that is decided when it is added. Stores nothing. */
export function decided<T extends Scheduled>(books: Books<T>, draft: T): T {
  const link = { ...draft, ...findAlike(books, draft) };
  return { ...link, leftOut: leftOutFromStart(books, link) };
}

/** The removed links that a link replaces (rule 3). */
export const predecessorsOf = <T extends Scheduled>(books: Books<T>, link: T): T[] =>
  link.replaces.flatMap((id) => books.removed.get(id) ?? []);

/** The older links for the same thing that are still running. */
const runningBefore = <T extends Scheduled>(books: Books<T>, link: T): T[] =>
  link.replaces.flatMap((id) => books.links.get(id) ?? []);

/** The running links that replace this one if it is removed, or that it replaces. */
const runningBeside = <T extends Scheduled>(books: Books<T>, link: T): T[] =>
  books.ofRecord(books.links).filter((other) => other.replaces.includes(link.id) || link.replaces.includes(other.id));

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

/**
 * The days that a new link leaves out from the start: those that running links for the same thing have left out, such as nights in
 * former rooms. With "Start After Previous Invoice Item", also the gaps between earlier charges.
 */
function leftOutFromStart<T extends Scheduled>(books: Books<T>, link: T): BilledDays[] {
  const running = runningBefore(books, link);
  const leftOut = running.flatMap((other) => other.leftOut);
  const { previousUntil } = books.termsOf(link);
  const firstDay = books.runOf(link)?.whole.startdate;
  if (!previousUntil || !firstDay) return leftOut;
  const known = [
    ...running.flatMap((other) => [...other.waived, ...chargedDays(books, other)]),
    ...daysToSkip(books, link),
  ];
  const previous = known.filter((days) => days.firstDay <= previousUntil && days.nextStart <= openEnd);
  const gap = asLeftOut(books, link, { firstDay, nextStart: latest(firstDay, endOf(previous)) });
  return [...leftOut, ...without([gap], [allBefore(firstDay), ...known])];
}

/** Days for the field `leftOut`. They are nights if the link charges nights, because these end on another day than a stay. */
export function asLeftOut<T extends Scheduled>(books: Books<T>, link: T, days: Span): BilledDays {
  const [price] = books.pricesOf(link, days.firstDay);
  return { ...days, pricetypeId: price && isByTime(price) ? price.pricetypeId : PriceType.daily };
}

/**
 * Removes a link. Running links for the same thing replace it, unless charges of theirs stand (rule 3). They also leave out its
 * waived days, with two exceptions (see above).
 */
export function remove<T extends Scheduled>(books: Books<T>, link: T, today: string): void {
  const end = endOf(books.madeDays(link));
  // What its last charge has lost, if staff have shortened it.
  const rest = without(
    link.waived.filter(({ period }) => period && period.startdate < end),
    [allBefore(end)],
  );
  const isEnded = without(rest, books.byHandDays(link)).length > 0;
  // If charges by hand cover the rest, it isn't waived: if staff delete them, the next schedule charges it.
  const waived = without(
    link.waived.filter(({ on }) => on !== today),
    isEnded ? [allFrom(end)] : rest,
  );
  books.links.remove(link.id);
  books.removed.insert({ ...link, waived });
  for (const other of runningBeside(books, link)) {
    const others = other.replaces.filter((id) => id !== link.id);
    update(books.links, other.id, { replaces: books.madeDays(other).length ? others : [...others, link.id] });
  }
}

/**
 * Lets a running link leave out the `days` of a charge that staff have deleted or changed (rule 2). Days that the stay has lost aren't
 * waived.
 */
export function waive<T extends Scheduled>(books: Books<T>, link: T, days: BilledDays[], on: string): void {
  const run = books.runOf(link);
  const kept = days
    .flatMap((part) => without([part], run ? timeOutside(run, part) : []))
    .map((part) => ({ ...part, on }));
  update(books.links, link.id, { waived: without([...link.waived, ...kept], books.madeDays(link)) });
}

function update<T extends Scheduled>(links: Collection<T>, id: number, changes: Partial<Scheduled>): void {
  links.update(id, changes as Partial<T>);
}

/**
 * Forgets the waived days that a changed stay has lost, or all of them if it is booked again (rule 2). Nights in former rooms stay left
 * out.
 */
export function forgetWaived<T extends Scheduled>(books: Books<T>, before: Stay, after: Stay): void {
  const isBookedAgain = !isBooked(before) && isBooked(after);
  for (const links of [books.links, books.removed])
    for (const link of books.ofRecord(links).filter(({ leftOut, waived }) => leftOut.length || waived.length)) {
      const runs = [before, after].flatMap((stay) => books.runOf(link, stay) ?? []);
      const kept = <D extends BilledDays>(days: D) =>
        without(
          [days],
          runs.flatMap((run) => timeOutside(run, days)),
        );
      update(links, link.id, {
        leftOut: link.leftOut.flatMap((days) => (days.firstDay ? kept(days) : days)),
        waived: isBookedAgain ? [] : link.waived.flatMap(kept),
      });
    }
}

/** The time in which a schedule doesn't run. Nights and days end differently. */
function timeOutside({ whole, nightsUntil }: Run, { nextStart, pricetypeId }: BilledDays): Span[] {
  // A one-time fee isn't charged again, whatever days the stay gets.
  if (nextStart > openEnd) return [];
  const end = pricetypeId === PriceType.nightly ? nightsUntil : dayPlus(whole.enddate, { days: 1 });
  return [allBefore(whole.startdate), allFrom(end)];
}

/**
 * The day on which a link makes its next charge. On its first day, it waits for the older link that still runs (rule 5). Later,
 * `older` is only what staff may have forgotten to remove: undefined if the link already replaces a removed one. `day` is the one in
 * its schedule.
 */
export function makingTime<T extends Scheduled>(
  books: Books<T>,
  link: T,
  day: string,
): { createOn: string; older?: T | undefined; isWaiting: boolean } {
  const { linkedOn } = link;
  const [oldest] = runningBefore(books, link).sort((a, b) => a.id - b.id);
  const isWaiting = oldest !== undefined && day <= linkedOn;
  return {
    createOn: isWaiting ? dayPlus(linkedOn, { days: 1 }) : latest(day, linkedOn),
    older: isWaiting || !predecessorsOf(books, link).length ? oldest : undefined,
    isWaiting,
  };
}

/**
 * The days that a link has charged, and that a newer one for the same thing charges, too (rule 5). Links that were added on the same
 * day are meant to run together, like rent and furniture.
 */
export function chargedTwice<T extends Scheduled>(books: Books<T>, link: T): { link: T; days: Period }[] {
  const newer = runningBeside(books, link).filter(({ linkedOn }) => linkedOn > link.linkedOn);
  return newer.flatMap((other) => {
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
  if (!run || hasCharged(books, link) || runningBeside(books, link).length) return [];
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
    const freed = without(before.get(link.id) ?? [], run.skipped).flatMap((days) => {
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

/**
 * A field that contains a record's id. If a merge gives a record the same schedule twice, only one of them is kept, and gets the
 * charges of the other one. What that one had waived or left out was for the other stay.
 */
export const oncePerSchedule = <T extends Scheduled, C extends Stored & { linkId?: number }>(
  field: keyof T,
  isSame: (a: T, b: T) => boolean,
  charges: (store: Store) => Collection<C>,
): Link<T> => ({
  ...inField(field),
  absorb(links, moved, to, store) {
    const standing = links.by(field, to as T[keyof T]).find((other) => isSame(other, { ...moved, [field]: to }));
    if (!standing) return false;
    links.remove(moved.id);
    for (const { id } of [...charges(store).by('linkId', moved.id)])
      charges(store).update(id, { linkId: standing.id } as Partial<C>);
    return true;
  },
});
