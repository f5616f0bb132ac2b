import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { dayPlus, daysBetween, earliest, latest } from '../../../platform/days.ts';
import { inField, type Link } from '../../../platform/dependents.ts';
import type { Collection, Store, Stored } from '../../../platform/store.ts';
import { isBooked, stays, type Stay } from '../../records/records.service.ts';
import { covers, type Made, nextPeriod, openEnd, type Period, type Run, type Span } from './periods.service.ts';

/*
 * Which days a schedule charges
 *
 *  1. A schedule charges each day of its time once, and remembers it. What staff do to its charges while it runs never brings
 *     these days back.
 *  2. It takes the place of removed schedules with its template or its rate type, except those that charged the same days
 *     beside it (two payers, furniture beside rent).
 *  3. It leaves out the days for which their charges stand now. If staff delete or shorten such a charge, it charges the days,
 *     and they read so.
 *  4. Days that staff waived while a schedule ran stay free for the next one. The panel names them, with the way out ("Add
 *     Charge"). But who deletes a charge on the day on which its schedule is removed corrects it, and who shortens the last
 *     charge ends the schedule there.
 *  5. A charge by hand counts only if it comes from the schedule's template; of two payers, for the one on whose page it stands.
 *  6. "Start After Previous Invoice Item" also leaves out what had been charged by hand when the schedule was added, and the
 *     gaps before. So does a schedule that a room brings and that replaces none, with the nights in former rooms.
 *  7. If a running schedule has charged the same days, a new one waits until the next day. Who then removes the old one reads
 *     that both have charged.
 *  8. Days that a stay gets later, or by being booked again after a cancellation, are charged, also if their charges had been
 *     deleted before.
 *  9. Schedules with dates of their own don't follow the stay.
 * 10. Expenses do the same, by type and vendor. Those by hand take no schedule's place: an electricity bill stops no internet
 *     contract.
 *
 * Only facts are stored: the days that a schedule has charged, what was there when it was added (rule 6), and when it was
 * removed, which days were waived and who had charged beside it. Everything else is looked up each time.
 *
 * What becomes of charges when a stay changes is told in `items/after-change.ts`.
 *
 * Who does what: `periods.service.ts` finds the next period of a schedule, `next-item.ts` prices it, `linking.service.ts` makes the
 * charge. This file tells which days a schedule leaves out. `charged-days.ts` and `expenses/next-expense.service.ts` tell it what there is.
 */

/** Days that have been charged. A fee counts for the whole period that contains its date. */
export interface BilledDays extends Made {
  pricetypeId: number;
}

/** The link between a template and a schedule, for charges or for expenses. */
export interface Scheduled extends Stored {
  /** The day on which it was added, as "YYYY-MM-DD". */
  linkedOn: string;
  /** The days that it has charged. */
  billed: readonly BilledDays[];
  /** The days that it leaves out because of what was charged when it was added (rule 6). */
  leftOut: readonly BilledDays[];
  /** The last day on which staff deleted or shortened charges of it, and the days that these charges lost (rule 4). */
  corrected?: { on: string; days: readonly BilledDays[] };
  /** Only for removed links: the day on which it was removed. */
  removedOn?: string;
  /** Only for removed links: the days that staff had waived while it ran. */
  waived: readonly BilledDays[];
  /** Only for removed links: the ids of those that ran beside it and had charged some of the same days. */
  beside: readonly number[];
}

/** What a new link has charged. */
export const nothingBilled: Omit<Scheduled, 'id' | 'linkedOn'> = { billed: [], leftOut: [], waived: [], beside: [] };

export interface Kind {
  templateId: number | null;
  /** What it is for: the rate type, and for expenses also the vendor. */
  type: number | string;
}

interface Terms extends Kind {
  /** With "Start After Previous Invoice Item", charges that begin until this day count as previous ones. */
  previousUntil?: string | false;
  /** The day of a one-time fee that doesn't follow the stay. Fees on different days are different fees. */
  onceOn?: string | null | undefined;
}

/** All charges (or expenses) and schedules for a stay or another record. */
export interface Books<T extends Scheduled> {
  links: Collection<T>;
  /** Removed links are kept, because later links take their place. */
  removed: Collection<T>;
  /** The links in one of these collections that are for this record. */
  ofRecord(links: Collection<T>): readonly T[];
  termsOf(link: T): Terms;
  /** Whether both are billed to the same stay or contact. */
  isOnSamePage(one: T, other: T): boolean;
  /** The charges that no schedule has created, and the day on which they were entered. */
  byHand(): (Kind & { days: BilledDays; enteredOn: string })[];
  /** The days for which charges exist now that this link has created, or that count in their place (rule 5). */
  standing(link: T): BilledDays[];
  /** Undefined if the record lacks a date. */
  runOf(link: T): Run | undefined;
}

export const meet = (one: Span, other: Span): boolean =>
  one.firstDay < other.nextStart && other.firstDay < one.nextStart;

/** Removes periods from billed days. A fee belongs to the first day of its period. */
export const without = <D extends BilledDays>(days: readonly D[], times: readonly Span[]): D[] =>
  times.reduce((rest, time) => rest.flatMap((one) => outside(time, one)), [...days]);

function outside<D extends BilledDays>(time: Span, days: D): D[] {
  if (!isByTime(days)) return covers(days.firstDay)(time) ? [] : [days];
  if (!meet(time, days)) return [days];
  return [
    { ...days, nextStart: time.firstDay },
    { ...days, firstDay: time.nextStart },
  ].filter(({ firstDay, nextStart }) => firstDay < nextStart);
}

/** All days before this one. */
export const until = (nextStart: string): Span => ({ firstDay: '', nextStart });
/** All days from this one on. */
export const from = (firstDay: string): Span => ({ firstDay, nextStart: '9999' });

/** Whether two links are for the same thing, so that the later one may replace the earlier one. */
function isAlike<T extends Scheduled>(books: Books<T>, one: T, other: T): boolean {
  const [its, others] = [books.termsOf(one), books.termsOf(other)];
  if (its.onceOn && others.onceOn && its.onceOn !== others.onceOn) return false;
  return its.templateId === others.templateId || its.type === others.type;
}

/** Whether both charged the same days, like rent and furniture. */
const areBeside = (one: Scheduled, other: Scheduled): boolean =>
  one.beside.includes(other.id) || other.beside.includes(one.id);

const firstDayOf = ({ billed }: Scheduled): string => billed.map(({ firstDay }) => firstDay).sort()[0] ?? '';

/**
 * The removed links whose place a link takes (rule 2). Of those that ran beside each other, it takes the place of the one that
 * is most like it, or else of the one whose removal is nearest to the day on which it was added itself. If both were removed on
 * one day, it is the one that charged first: the rent, not the furniture that came later.
 */
export function predecessorsOf<T extends Scheduled>(books: Books<T>, link: T): T[] {
  const { templateId } = books.termsOf(link);
  const isOfTemplate = (one: T) => books.termsOf(one).templateId === templateId;
  const distance = ({ removedOn = '' }: T) => Math.abs(daysBetween(link.linkedOn, removedOn));
  const likeness = (one: T) => (isOfTemplate(one) ? 1 + Number(books.isOnSamePage(one, link)) : 0);
  const running = books.ofRecord(books.links).filter(isOfTemplate);
  // With another template, it is for something else if this template was charged beside it, by whichever link.
  const isOther = (one: T) => !isOfTemplate(one) && running.some(({ id }) => one.beside.includes(id));
  return books
    .ofRecord(books.removed)
    .filter((one) => one.id < link.id && !one.beside.includes(link.id) && isAlike(books, one, link) && !isOther(one))
    .toSorted(
      (one, other) =>
        likeness(other) - likeness(one) ||
        distance(one) - distance(other) ||
        firstDayOf(one).localeCompare(firstDayOf(other)) ||
        one.id - other.id,
    )
    .reduce<T[]>((taken, one, _index, candidates) => {
      const isFree = (other: T) => !taken.includes(other) && !taken.some((each) => areBeside(each, other));
      // Those whose place this one had taken come with it.
      return isFree(one)
        ? [...taken, one, ...predecessorsOf(books, one).filter((other) => candidates.includes(other) && isFree(other))]
        : taken;
    }, []);
}

/** The other running links for the same thing. */
const runningLike = <T extends Scheduled>(books: Books<T>, link: T): T[] =>
  books.ofRecord(books.links).filter((other) => other.id !== link.id && isAlike(books, other, link));

/** The days that a link doesn't charge, because they are charged already or waived. */
export const daysLeftBy = <T extends Scheduled>(books: Books<T>, link: T): BilledDays[] => [
  ...link.billed,
  ...link.leftOut,
  ...books.standing(link),
  ...predecessorsOf(books, link).flatMap((one) => [...one.waived, ...books.standing(one)]),
];

/**
 * The charges by hand for the same thing, when a link is added. Left out are those from the template of a schedule, which count
 * anyway (rule 5) or are for something else, and those beside another link, like an extra bed: that link charges the same days,
 * or would have done so when they were entered.
 */
export function chargedByHand<T extends Scheduled>(books: Books<T>, link: T): BilledDays[] {
  const { type, templateId: own } = books.termsOf(link);
  const scheduled = [books.links, books.removed].flatMap((links) => books.ofRecord(links).map(books.termsOf));
  const templateIds = [own, ...scheduled.map(({ templateId }) => templateId)];
  const others = [...predecessorsOf(books, link), ...runningLike(books, link)];
  const isBeside = ({ days, enteredOn }: ReturnType<Books<T>['byHand']>[number]) =>
    others.some((other) => {
      const { billed, leftOut, removedOn = '9999' } = other;
      const isMet = (one: Span) => meet(one, days);
      if (billed.some(isMet)) return true;
      const whole = books.runOf(other)?.whole;
      const isWithin = whole && whole.startdate <= days.firstDay && days.firstDay <= whole.enddate;
      return isWithin && enteredOn < removedOn && !leftOut.some(isMet);
    });
  return books
    .byHand()
    .filter((one) => one.type === type && !templateIds.includes(one.templateId) && !isBeside(one))
    .map(({ days }) => days);
}

/** What a link with "Start After Previous Invoice Item" leaves out from the start (rule 6). */
export function chargedBefore<T extends Scheduled>(books: Books<T>, link: T): BilledDays[] {
  const { previousUntil } = books.termsOf(link);
  if (!previousUntil) return [];
  const byHand = chargedByHand(books, link);
  const former = predecessorsOf(books, link);
  // These are looked up each time, so they are no gap. A running schedule may be the one that is removed next.
  const known = (former.length ? former : runningLike(books, link))
    .flatMap(({ billed }) => billed)
    .concat(daysLeftBy(books, link))
    .filter(({ nextStart }) => nextStart <= openEnd);
  const end = [...byHand, ...known]
    .filter(({ firstDay }) => firstDay <= previousUntil)
    .reduce((last, { nextStart }) => latest(last, nextStart), '');
  return [...byHand, ...without([{ ...until(end), pricetypeId: PriceType.daily }], known)];
}

/**
 * The days that a link has charged and still charges. If its charge was deleted, its successor has charged the days. If its
 * charge was made longer, it only reaches into the time of its successor.
 */
const stillCharged = <T extends Scheduled>(books: Books<T>, link: T): BilledDays[] =>
  without(link.billed, without(link.billed, books.standing(link)));

/** Removes a link. */
export function remove<T extends Scheduled>(books: Books<T>, link: T, today: string): void {
  const { billed, corrected } = link;
  const standing = books.standing(link);
  const own = stillCharged(books, link);
  const beside = [books.links, books.removed]
    .flatMap((links) => books.ofRecord(links))
    .filter(({ id }) => id !== link.id)
    .filter((one) => stillCharged(books, one).some((days) => own.some((other) => meet(days, other))));
  // Its own charges have a period. What was charged by hand in their place has none.
  const end = standing.reduce((last, { period, nextStart }) => (period ? latest(last, nextStart) : last), '');
  const isShortened =
    billed.some((days) => isByTime(days) && days.firstDay < end && end < days.nextStart) && !standing.some(covers(end));
  const waived = without(billed, [
    ...standing,
    ...(corrected?.on === today ? corrected.days : []),
    ...(isShortened ? [from(end)] : []),
  ]);
  books.links.remove(link.id);
  books.removed.insert({ ...link, removedOn: today, waived, beside: beside.map(({ id }) => id) });
}

/** Call it after staff have deleted or changed a charge of a running link. `lost` are the days that it isn't for any more. */
export function correct<T extends Scheduled>(links: Collection<T>, id: number, lost: BilledDays[], on: string): void {
  const link = links.get(id);
  if (!link || !lost.length) return;
  const before = link.corrected?.on === on ? link.corrected.days : [];
  update(links, id, { corrected: { on, days: [...before, ...lost] } });
}

function update<T extends Scheduled>(links: Collection<T>, id: number, changes: Partial<Scheduled>): void {
  links.update(id, changes as Partial<T>);
}

/**
 * Call it after a stay has changed. The days that it has got are charged, unless a charge stands for them (rule 8). `runBefore`
 * tells how a link ran before the change.
 */
export function forgetNewDays<T extends Scheduled>(
  books: Books<T>,
  isBookedAgain: boolean,
  runBefore: (link: T) => Run | undefined,
): void {
  for (const links of [books.links, books.removed])
    for (const link of books.ofRecord(links)) {
      const times = isBookedAgain ? () => [from('')] : newDays(runBefore(link), books.runOf(link));
      if (!times) continue;
      const kept = (all: readonly BilledDays[]) => all.flatMap((days) => without([days], times(days)));
      const billed = [...stillCharged(books, link), ...kept(without(link.billed, books.standing(link)))];
      update(links, link.id, { billed, leftOut: kept(link.leftOut), waived: kept(link.waived) });
    }
}

/** Whether a stay was cancelled before a change, and is booked now. */
export const isBookedAgain = (store: Store, { id, statusFlag }: Stay): boolean =>
  statusFlag === StayStatus.cancelled && isBooked(stays(store).get(id)!);

/** The days that a link didn't have before a change. Nights and days end differently. Undefined if it has got none. */
function newDays(had: Run | undefined, has: Run | undefined): ((days: BilledDays) => Span[]) | undefined {
  if (!had || !has) return undefined;
  const { startdate: first, enddate: last } = had.whole;
  if (has.whole.startdate >= first && has.whole.enddate <= last) return undefined;
  return ({ nextStart, pricetypeId }) => {
    // A one-time fee isn't charged again, whatever days the stay gets.
    if (nextStart > openEnd) return [];
    return [until(first), from(pricetypeId === PriceType.nightly ? had.nightsUntil : dayPlus(last, { days: 1 }))];
  };
}

/** Another running link for the same thing that has charged days which this one would charge, too (rule 7). */
function chargedBeside<T extends Scheduled>(books: Books<T>, link: T): T | undefined {
  const run = books.runOf(link);
  const next = run && nextPeriod(run, () => PriceType.daily);
  if (!next) return undefined;
  const time = { firstDay: next.startdate, nextStart: dayPlus(run.whole.enddate, { days: 1 }) };
  return runningLike(books, link).find((other) =>
    [...other.billed, ...books.standing(other)].some((days) => meet(days, time)),
  );
}

/** When a link makes its next charge by itself, and for which other one it waits (rule 7). `day` is the one in its schedule. */
export function makingTime<T extends Scheduled>(
  books: Books<T>,
  link: T,
  day: string,
): { createOn: string; waitsFor?: T | undefined } {
  const { linkedOn } = link;
  const waitsFor = day > linkedOn ? undefined : chargedBeside(books, link);
  return { createOn: latest(day, waitsFor ? dayPlus(linkedOn, { days: 1 }) : linkedOn), waitsFor };
}

/**
 * The days that a link and a later one have both charged (rule 7). What was added on the same day is meant to run beside it, like
 * furniture beside rent.
 */
export function chargedTwice<T extends Scheduled>(books: Books<T>, link: T): { link: T; days: Period }[] {
  const own = books.standing(link);
  return books
    .ofRecord(books.links)
    .filter((other) => other.linkedOn > link.linkedOn && isAlike(books, other, link))
    .flatMap((other) => {
      const shared = books.standing(other).flatMap((days) =>
        own
          .filter((one) => meet(one, days))
          .map((one) => ({
            firstDay: latest(one.firstDay, days.firstDay),
            nextStart: earliest(one.nextStart, days.nextStart),
          })),
      );
      return joined(shared).map((days) => ({ link: other, days: asPeriod(days) }));
    });
}

/** The days that staff had waived while former schedules ran, and that this link would charge otherwise (rule 4). */
export function waivedBefore<T extends Scheduled>(books: Books<T>, link: T): Period[] {
  const run = books.runOf(link);
  if (!run) return [];
  const { schedule, linkedOn, whole } = run;
  const former = predecessorsOf(books, link);
  const charged = [...link.billed, ...[link, ...former].flatMap((one) => books.standing(one))];
  const waived = without(
    former.flatMap((one) => one.waived),
    [...charged, until(whole.startdate), from(dayPlus(whole.enddate, { days: 1 }))],
  );
  return joined(waived)
    .map(asPeriod)
    .map(({ startdate, enddate }) => ({ startdate, enddate: earliest(enddate, whole.enddate) }))
    .filter(({ enddate }) => schedule.createinpast || enddate >= linkedOn);
}

/** Makes a change. Returns the days that links charge after it, but would not have charged before (rule 3). */
export function chargedAfter<T extends Scheduled>(all: Books<T>[], change: () => void): { link: T; days: Period }[] {
  const links = () => all.flatMap((books) => books.ofRecord(books.links).map((link) => ({ books, link })));
  const before = new Map(links().map(({ books, link }) => [link.id, daysLeftBy(books, link)]));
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
    .toSorted((one, other) => (one.firstDay < other.firstDay ? -1 : 1))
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
export const oncePerSchedule = <T extends Scheduled>(
  field: keyof T,
  isSame: (one: T, other: T) => boolean,
): Link<T> => ({
  ...inField(field),
  absorb(links, moved, to) {
    const standing = links.by(field, to as T[keyof T]).find((other) => isSame(other, { ...moved, [field]: to }));
    if (!standing) return false;
    const both: Partial<Scheduled> = {
      billed: [...standing.billed, ...moved.billed],
      leftOut: [...standing.leftOut, ...moved.leftOut],
    };
    links.remove(moved.id);
    links.update(standing.id, both as Partial<T>);
    return true;
  },
});
