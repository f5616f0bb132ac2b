import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { inField, type Link } from '../../../platform/dependents.ts';
import type { Collection, Stored } from '../../../platform/store.ts';
import { covers, type Made, openEnd, type Span } from './periods.service.ts';

/*
 * Which days a schedule bills
 *
 *  1. A schedule bills each day of its time once, and remembers which days it has billed (stored at the link). Making a charge
 *     adds the days for which it was proposed. Who shortens, moves, splits or deletes the charge changes nothing there.
 *  2. A deleted charge never comes again, also one that was entered by hand in place of a schedule's. The user reads so, and how
 *     to charge the days ("Add Charge" with the template). Exception: what was deleted while the stay was cancelled is charged
 *     once it is booked again.
 *  3. Days that a stay gets later are billed, unless a charge stands for them.
 *  4. A new schedule begins with the days that are charged already: for its rate type, by hand or by removed schedules. "Start
 *     After Previous Invoice Item" also counts the gaps before the last charge that has begun. The panel shows from which day on
 *     it charges.
 *  5. What was charged beside the schedule's own template, such as furniture beside rent, doesn't count in rule 4.
 *  6. If another schedule has charged the same days, the new one makes its first charge on the next day. People add the new one
 *     first and remove the old one afterwards.
 *  7. Charges by hand from its own template take a schedule's place; of two payers, for the one on whose page they stand. With
 *     "Start After Previous Invoice Item", so do those of its rate type without a template.
 *  8. Schedules with dates of their own don't follow the stay, nor do their charges. The user reads how to end them.
 *  9. Who removes a schedule reads which of its open charges begin after today.
 * 10. Expenses follow rules 1, 2 and 4, by the same code.
 *
 * What becomes of charges when a stay changes is told in `items/after-change.ts`.
 *
 * Who does what: `periods.service.ts` finds the next period of a schedule, `next-item.ts` prices it, `linking.service.ts` makes the
 * charge. This file keeps the days that are billed. `charged-days.ts` and `expenses/next-expense.ts` tell it what there is.
 */

/** Days that have been billed. A fee counts for the whole period that contains its date. */
export interface BilledDays extends Made {
  pricetypeId: number;
}

/** The link between a template and a schedule, for charges or for expenses. */
export interface Scheduled extends Stored {
  /** The days that it has billed, or that were charged by hand in its place. */
  billed: readonly BilledDays[];
  /** The days that were charged already when it was added (rule 4). Schedules after it take over `billed`, but not these. */
  chargedBefore: readonly BilledDays[];
}

/** Whether a schedule leaves out this day, as it is billed. */
export const hasBilled = ({ chargedBefore, billed }: Scheduled, day: string): boolean =>
  [...chargedBefore, ...billed].some(covers(day));

/** Whether a schedule has made something itself. */
export const hasCharged = ({ billed }: Scheduled): boolean => billed.some(({ period }) => period);

interface Kind {
  templateId: number | null;
  ratetypeId: number;
}

export interface Charged extends Kind {
  linkId?: number;
  days: BilledDays;
}

/** All charges (or expenses) and schedules for a stay or another record. */
export interface Books<T extends Scheduled> {
  links: Collection<T>;
  /** Removed links are kept, because the days that they have billed still count for later links. */
  removed: Collection<T>;
  /** The links in one of these collections that are for this record. */
  ofRecord(links: Collection<T>): readonly T[];
  /** With "Start After Previous Invoice Item", charges that begin until `previousUntil` count as previous ones. */
  termsOf(link: T): Kind & { previousUntil?: string | false };
  /** The charges that no schedule has created. */
  byHand(): Charged[];
  /** The days for which charges exist now that this link has created, or that replace its charges. */
  standing(link: T): BilledDays[];
}

export const meet = (one: Span, other: Span): boolean =>
  one.firstDay < other.nextStart && other.firstDay < one.nextStart;

/** Removes periods from billed days. A fee belongs to the first day of its period. */
const without = (days: BilledDays, times: readonly Span[]): BilledDays[] =>
  times.reduce((rest, time) => rest.flatMap((one) => outside(time, one)), [days]);

function outside(time: Span, days: BilledDays): BilledDays[] {
  if (!isByTime(days)) return covers(days.firstDay)(time) ? [] : [days];
  if (!meet(time, days)) return [days];
  return [
    { ...days, nextStart: time.firstDay },
    { ...days, firstDay: time.nextStart },
  ].filter(({ firstDay, nextStart }) => firstDay < nextStart);
}

const within = (time: Span, days: BilledDays): BilledDays[] =>
  without(days, [until(time.firstDay), from(time.nextStart)]);

/** All days before this one. */
export const until = (nextStart: string): Span => ({ firstDay: '', nextStart });
/** All days from this one on. */
export const from = (firstDay: string): Span => ({ firstDay, nextStart: '9999' });

/** The charges that count in place of this schedule's: those by hand, and those of removed schedules. */
function chargedByOthers<T extends Scheduled>(books: Books<T>, link: T): Charged[] {
  const { templateId, ratetypeId } = books.termsOf(link);
  const billedBy = (links: Collection<T>) =>
    books.ofRecord(links).flatMap((one) => one.billed.map((days) => ({ ...books.termsOf(one), days })));
  const others = [...books.byHand(), ...billedBy(books.removed)];
  const isOwn = (one: Kind) => one.templateId === templateId;
  const own = [...others, ...billedBy(books.links)].filter(isOwn);
  // Charges from another template beside the schedule's own are for something else. Each charge without a template counts
  // separately.
  const sortOf = (one: (typeof others)[number]) => one.templateId ?? one;
  const besides = new Set(
    others.filter((one) => !isOwn(one) && own.some(({ days }) => meet(days, one.days))).map(sortOf),
  );
  const isAlike = (one: Charged) =>
    one.ratetypeId === ratetypeId && one.days.nextStart <= openEnd && !besides.has(sortOf(one));
  return others.filter((one) => isOwn(one) || isAlike(one));
}

/** The days that are already charged when a schedule is added (rules 4 and 5). */
export function daysBefore<T extends Scheduled>(books: Books<T>, link: T): BilledDays[] {
  const charged = chargedByOthers(books, link).map(({ days }) => days);
  const { previousUntil } = books.termsOf(link);
  const last = charged
    .filter(({ firstDay }) => previousUntil && firstDay <= previousUntil)
    .sort((one, other) => (one.nextStart < other.nextStart ? -1 : 1))
    .at(-1);
  return last ? [...charged, { ...until(last.nextStart), pricetypeId: last.pricetypeId }] : charged;
}

/** Removes a link. Links that have created nothing yet continue where it ended, because people add the new schedule first. */
export function remove<T extends Scheduled>(books: Books<T>, link: T): void {
  books.links.remove(link.id);
  books.removed.insert(link);
  for (const other of books.ofRecord(books.links)) {
    if (hasCharged(other)) continue;
    // One-time fees are left out, because two of them are both owed.
    const more = daysBefore(books, other).filter(({ nextStart }) => nextStart <= openEnd);
    update(books, other, { chargedBefore: [...other.chargedBefore, ...more] });
  }
}

/** Marks days of a link as unbilled again, except for days that still have charges. */
export function forget<T extends Scheduled>(books: Books<T>, link: T, times: (days: BilledDays) => Span[]): void {
  const kept = (days: BilledDays) => without(days, times(days));
  const standing = (days: BilledDays) => times(days).flatMap((time) => within(time, days));
  // Another template that was charged for these days may be for something else, e.g. furniture in addition to rent.
  const { templateId: own } = books.termsOf(link);
  const byOthers = chargedByOthers(books, link).filter(
    ({ templateId, days }) =>
      !templateId || templateId === own || link.chargedBefore.some((before) => meet(before, days)),
  );
  update(books, link, {
    billed: [...link.billed.flatMap(kept), ...books.standing(link).flatMap(standing)],
    chargedBefore: [...link.chargedBefore.flatMap(kept), ...byOthers.flatMap(({ days }) => standing(days))],
  });
}

/**
 * Call it after a charge was deleted. Neither its schedule nor one that began after it bills these days again (rule 2). The
 * days can be billed again only if nobody has decided about them: the stay was cancelled, or the schedule was removed and has
 * no successor yet.
 */
export function deleted<T extends Scheduled>(books: Books<T>, charge: Charged, isCancelled: boolean): void {
  const { linkId, days } = charge;
  const isRunning = Boolean(books.links.get(linkId ?? 0));
  const isConcerned = (link: T) =>
    link.id === linkId || (!isRunning && books.termsOf(link).ratetypeId === charge.ratetypeId);
  for (const link of books.ofRecord(books.removed).filter(isConcerned))
    if (isCancelled || link.id === linkId) forget(books, link, () => [days]);
  for (const link of books.ofRecord(books.links).filter(isConcerned)) {
    if (isCancelled) forget(books, link, () => [days]);
    else if (link.chargedBefore.some(covers(days.firstDay))) update(books, link, { billed: [...link.billed, days] });
  }
}

function update<T extends Scheduled>({ links, removed }: Books<T>, { id }: T, changes: Partial<Scheduled>): void {
  (links.get(id) ? links : removed).update(id, changes as Partial<T>);
}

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
      chargedBefore: [...standing.chargedBefore, ...moved.chargedBefore],
    };
    links.remove(moved.id);
    links.update(standing.id, both as Partial<T>);
    return true;
  },
});
