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
 * A *link* is a schedule that was added to a stay (or to a contact, a room or a building), with the template that it charges. A
 * charge *stands for* the days that it bills, until it is deleted, shortened or credited. Staff *waive* a day if they delete or
 * shorten its charge while the schedule is running.
 *
 *  1. A schedule charges each day of its time once, and remembers it. Nothing that staff do to its charges while it is running
 *     brings these days back.
 *  2. It takes the place of removed schedules with the same template or rate type. But schedules that charged the same days side
 *     by side are for different things (two payers, or furniture beside rent). They don't replace each other, and a new schedule
 *     replaces only one of them.
 *  3. It leaves out the days for which charges of the replaced schedules stand now. If staff delete or shorten such a charge, the
 *     new schedule charges these days, and the user reads which ones.
 *  4. Days that staff had waived before are not charged by the next schedule. The list of schedules names them, and says how to
 *     charge them after all. Two acts waive nothing. Who deletes a charge on the day on which its schedule is removed corrects
 *     it. Who shortens the last charge of a schedule ends the schedule there.
 *  5. A charge by hand counts in place of a schedule's charge only if it comes from the same template. If two payers have this
 *     template, it counts for the one on whose page it is.
 *  6. "Start After Previous Invoice Item" also leaves out what had been charged by hand when the schedule was added, and the gaps
 *     before. A schedule that came with a room, and replaces none, leaves out the charges by hand and the nights in former rooms.
 *  7. If a running schedule has charged the same days, a new one makes no charge before the next day: staff may be about to remove
 *     the old one. If they remove it later, they read which days both have charged.
 *  8. Days that a stay gets later are charged, also if staff had waived them before. If a stay is booked again after a
 *     cancellation, this holds for all its days.
 *  9. Schedules with dates of their own don't follow the stay.
 * 10. The same rules hold for expenses, by type and vendor. But expenses by hand replace nothing: an electricity bill doesn't stop
 *     the payments for the internet.
 *
 * Example: "Rent" has charged January. On December 29th, staff remove it and add "Rent 2027", which takes its place (2) and begins
 * with February (3). Then they delete the charge for January, so "Rent 2027" charges January, too (3).
 *
 * Only facts are stored. A link knows the days that it has charged, and what was there when it was added (6). A removed link also
 * knows which days were waived, and which links had charged the same days. Everything else is looked up each time, so the order in
 * which staff add, remove and delete makes no difference.
 *
 * The files: `periods.service.ts` finds the next period of a schedule, `next-item.ts` its price, and `linking.service.ts` makes the
 * charge. This file decides which days are left out. It reads charges through `charged-days.ts`, and expenses through
 * `expenses/next-expense.service.ts`. `items/after-change.ts` tells what becomes of charges when their stay changes.
 */

/** Days that have been charged. A fee counts for the whole period that contains its date. */
export interface BilledDays extends Made {
  pricetypeId: number;
}

/** A link, for charges or for expenses. */
export interface Scheduled extends Stored {
  /** The day on which it was added, as "YYYY-MM-DD". */
  linkedOn: string;
  /** The days that it has charged. */
  billed: readonly BilledDays[];
  /** The days that it leaves out because of what was charged when it was added (rule 6). */
  leftOut: readonly BilledDays[];
  /** The last day on which staff deleted or shortened its charges, and the days that these charges lost (rule 4). */
  corrected?: { on: string; days: readonly BilledDays[] };
  /** Only for removed links: the day on which it was removed. */
  removedOn?: string;
  /** Only for removed links: the days that staff had waived while it ran. */
  waived: readonly BilledDays[];
  /** Only for removed links: the ids of the links that had charged some of the same days. */
  beside: readonly number[];
}

/** The facts about a new link. */
export const nothingBilled: Omit<Scheduled, 'id' | 'linkedOn'> = { billed: [], leftOut: [], waived: [], beside: [] };

/** What a charge or a link is for. */
interface Kind {
  templateId: number | null;
  /** The rate type, and for expenses also the vendor. */
  type: number | string;
}

interface ChargeByHand extends Kind {
  days: BilledDays;
  /** The day on which staff entered it, as "YYYY-MM-DD". */
  enteredOn: string;
}

interface Terms extends Kind {
  /** With "Start After Previous Invoice Item", charges that begin until this day count as previous ones. */
  previousUntil?: string | false;
  /** The day of a one-time fee that doesn't follow the stay. Fees on different days are different fees. */
  onceOn?: string | null | undefined;
}

/** The charges (or expenses) and links of one stay or another record. The rules read everything through this interface. */
export interface Books<T extends Scheduled> {
  links: Collection<T>;
  /** Removed links are kept, because later links take their place. */
  removed: Collection<T>;
  /** The links in one of these collections that are for this record. */
  ofRecord(links: Collection<T>): readonly T[];
  termsOf(link: T): Terms;
  /** Whether both are billed to the same stay or contact. */
  isOnSamePage(one: T, other: T): boolean;
  /** The charges that no schedule has created. */
  byHand(): ChargeByHand[];
  /** The days for which charges of this link stand now, or charges by hand that count in their place (rule 5). */
  standingDays(link: T): BilledDays[];
  /** From when to when the schedule runs for this record. Undefined if the record lacks a date. */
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
export const allBefore = (nextStart: string): Span => ({ firstDay: '', nextStart });
/** All days from this one on. */
const allFrom = (firstDay: string): Span => ({ firstDay, nextStart: '9999' });

/** Whether two links are for the same thing, so that the later one may replace the earlier one. */
function areForSameThing<T extends Scheduled>(books: Books<T>, one: T, other: T): boolean {
  const [its, others] = [books.termsOf(one), books.termsOf(other)];
  if (its.onceOn && others.onceOn && its.onceOn !== others.onceOn) return false;
  return its.templateId === others.templateId || its.type === others.type;
}

/** Whether two links charged the same days side by side, like rent and furniture. */
const areBeside = (one: Scheduled, other: Scheduled): boolean =>
  one.beside.includes(other.id) || other.beside.includes(one.id);

const firstDayOf = ({ billed }: Scheduled): string => billed.map(({ firstDay }) => firstDay).sort()[0] ?? '';

/**
 * The removed links whose place a link takes (rule 2). Of several that charged the same days side by side, it takes the place of
 * only one: the one with its template, preferably on the same page, or else the one whose removal is nearest to the day on which this
 * link was added. If both were removed on one day, it is the one that charged first: the rent, not the furniture that came later.
 *
 * `found` caches the results by the id of the link. Without it, the time would double with each schedule that was removed.
 */
export function predecessorsOf<T extends Scheduled>(books: Books<T>, link: T, found = new Map<number, T[]>()): T[] {
  const known = found.get(link.id);
  if (known) return known;
  const { templateId } = books.termsOf(link);
  const isOfTemplate = (one: T) => books.termsOf(one).templateId === templateId;
  const running = books.ofRecord(books.links).filter(isOfTemplate);
  // This template was charged beside the other link, so it is for something else, like furniture beside rent.
  const isOther = (one: T) => !isOfTemplate(one) && running.some(({ id }) => one.beside.includes(id));
  const likeness = (one: T) => (isOfTemplate(one) ? 1 + Number(books.isOnSamePage(one, link)) : 0);
  const daysApart = ({ removedOn = '' }: T) => Math.abs(daysBetween(link.linkedOn, removedOn));
  const candidates = books
    .ofRecord(books.removed)
    .filter((one) => one.id < link.id && !areBeside(one, link))
    .filter((one) => areForSameThing(books, one, link) && !isOther(one))
    .toSorted(
      (one, other) =>
        likeness(other) - likeness(one) ||
        daysApart(one) - daysApart(other) ||
        firstDayOf(one).localeCompare(firstDayOf(other)) ||
        one.id - other.id,
    );

  const taken: T[] = [];
  for (const one of candidates) {
    const free = candidates.filter((other) => !taken.includes(other) && !taken.some((each) => areBeside(each, other)));
    // Those whose place this one had taken are replaced with it.
    if (free.includes(one))
      taken.push(one, ...predecessorsOf(books, one, found).filter((other) => free.includes(other)));
  }
  found.set(link.id, taken);
  return taken;
}

/** The other running links for the same thing. */
const runningLike = <T extends Scheduled>(books: Books<T>, link: T): T[] =>
  books.ofRecord(books.links).filter((other) => other.id !== link.id && areForSameThing(books, other, link));

/** The days that a link doesn't charge, because it has charged them before, or because they are charged by others or waived. */
export const daysToSkip = <T extends Scheduled>(books: Books<T>, link: T): BilledDays[] => [
  ...link.billed,
  ...link.leftOut,
  ...books.standingDays(link),
  ...predecessorsOf(books, link).flatMap((one) => [...one.waived, ...books.standingDays(one)]),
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
  const isBeside = ({ days, enteredOn }: ChargeByHand) =>
    others.some((other) => {
      const { billed, leftOut, removedOn = '9999' } = other;
      const hasSameDays = (one: Span) => meet(one, days);
      if (billed.some(hasSameDays)) return true;
      const whole = books.runOf(other)?.whole;
      const isWithin = whole && whole.startdate <= days.firstDay && days.firstDay <= whole.enddate;
      return isWithin && enteredOn < removedOn && !leftOut.some(hasSameDays);
    });
  return books
    .byHand()
    .filter((one) => one.type === type && !templateIds.includes(one.templateId) && !isBeside(one))
    .map(({ days }) => days);
}

/** The days that a new link leaves out because of "Start After Previous Invoice Item" (rule 6). */
export function leftOutFromStart<T extends Scheduled>(books: Books<T>, link: T): BilledDays[] {
  const { previousUntil } = books.termsOf(link);
  if (!previousUntil) return [];
  const byHand = chargedByHand(books, link);
  const former = predecessorsOf(books, link);
  // These are looked up each time, so they are no gap. A running schedule may be the one that is removed next.
  const known = (former.length ? former : runningLike(books, link))
    .flatMap(({ billed }) => billed)
    .concat(daysToSkip(books, link))
    .filter(({ nextStart }) => nextStart <= openEnd);
  const end = [...byHand, ...known]
    .filter(({ firstDay }) => firstDay <= previousUntil)
    .reduce((last, { nextStart }) => latest(last, nextStart), '');
  return [...byHand, ...without([{ ...allBefore(end), pricetypeId: PriceType.daily }], known)];
}

/**
 * The days that a link has charged and still charges. If its charge was deleted, its successor has charged the days. If its
 * charge was made longer, it only reaches into the time of its successor.
 */
const stillCharged = <T extends Scheduled>(books: Books<T>, link: T): BilledDays[] =>
  without(link.billed, without(link.billed, books.standingDays(link)));

/** Removes a link, and stores which days staff had waived, and which other links had charged the same days. */
export function remove<T extends Scheduled>(books: Books<T>, link: T, today: string): void {
  const { billed, corrected } = link;
  const standing = books.standingDays(link);
  const own = stillCharged(books, link);
  const beside = [books.links, books.removed]
    .flatMap((links) => books.ofRecord(links))
    .filter(({ id }) => id !== link.id)
    .filter((one) => stillCharged(books, one).some((days) => own.some((other) => meet(days, other))));
  // Where the charges of the link end. Only they have a period, charges by hand in their place have none.
  const end = standing.reduce((last, { period, nextStart }) => (period ? latest(last, nextStart) : last), '');
  // Staff have shortened the last charge, so the schedule ends there (rule 4).
  const isShortened =
    billed.some((days) => isByTime(days) && days.firstDay < end && end < days.nextStart) && !standing.some(covers(end));
  const waived = without(billed, [
    ...standing,
    ...(corrected?.on === today ? corrected.days : []),
    ...(isShortened ? [allFrom(end)] : []),
  ]);
  books.links.remove(link.id);
  books.removed.insert({ ...link, removedOn: today, waived, beside: beside.map(({ id }) => id) });
}

/** Call it after staff have deleted or changed a charge of a running link. `lost` are the days that the charge has lost. */
export function rememberCorrection<T extends Scheduled>(
  links: Collection<T>,
  id: number,
  lost: BilledDays[],
  on: string,
): void {
  const link = links.get(id);
  if (!link || !lost.length) return;
  const before = link.corrected?.on === on ? link.corrected.days : [];
  update(links, id, { corrected: { on, days: [...before, ...lost] } });
}

function update<T extends Scheduled>(links: Collection<T>, id: number, changes: Partial<Scheduled>): void {
  links.update(id, changes as Partial<T>);
}

/**
 * Call it after a stay has changed. Its links forget what they knew of the days that the stay has got. So these days are charged,
 * unless a charge stands for them (rule 8). `runBefore` tells how a link ran before the change.
 */
export function forgetNewDays<T extends Scheduled>(
  books: Books<T>,
  isBookedAgain: boolean,
  runBefore: (link: T) => Run | undefined,
): void {
  for (const links of [books.links, books.removed])
    for (const link of books.ofRecord(links)) {
      const times = isBookedAgain ? () => [allFrom('')] : newDays(runBefore(link), books.runOf(link));
      if (!times) continue;
      const kept = (all: readonly BilledDays[]) => all.flatMap((days) => without([days], times(days)));
      const billed = [...stillCharged(books, link), ...kept(without(link.billed, books.standingDays(link)))];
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
    return [
      allBefore(first),
      allFrom(pricetypeId === PriceType.nightly ? had.nightsUntil : dayPlus(last, { days: 1 })),
    ];
  };
}

/** A running link for the same thing that has charged days which this link would charge, too (rule 7). */
function findOneToWaitFor<T extends Scheduled>(books: Books<T>, link: T): T | undefined {
  const run = books.runOf(link);
  const next = run && nextPeriod(run, () => PriceType.daily);
  if (!next) return undefined;
  const time = { firstDay: next.startdate, nextStart: dayPlus(run.whole.enddate, { days: 1 }) };
  return runningLike(books, link).find((other) =>
    [...other.billed, ...books.standingDays(other)].some((days) => meet(days, time)),
  );
}

/**
 * The day on which a link makes its next charge, and the other link for which it waits (rule 7). `day` is the one in its schedule.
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
 * The days that a link and a later one have both charged (rule 7). What was added on the same day is meant to run beside it, like
 * furniture beside rent.
 */
export function chargedTwice<T extends Scheduled>(books: Books<T>, link: T): { link: T; days: Period }[] {
  const own = books.standingDays(link);
  return books
    .ofRecord(books.links)
    .filter((other) => other.linkedOn > link.linkedOn && areForSameThing(books, other, link))
    .flatMap((other) => {
      const shared = books.standingDays(other).flatMap((days) =>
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
  const charged = [...link.billed, ...[link, ...former].flatMap((one) => books.standingDays(one))];
  const waived = without(
    former.flatMap((one) => one.waived),
    [...charged, allBefore(whole.startdate), allFrom(dayPlus(whole.enddate, { days: 1 }))],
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
  if (!run || link.billed.length || runningLike(books, link).length) return [];
  const former = predecessorsOf(books, link);
  const end = former.flatMap(({ billed }) => billed).reduce((last, { nextStart }) => latest(last, nextStart), '');
  const gap = { firstDay: end, nextStart: run.whole.startdate, pricetypeId: PriceType.daily };
  if (!end || end >= gap.nextStart) return [];
  const charged = [link, ...former].flatMap((one) => books.standingDays(one));
  return without([gap], [...charged, ...chargedByHand(books, link)]).map(asPeriod);
}

/** Makes a change. Returns the days that running links charge because of it, and would not have charged otherwise (rule 3). */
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
