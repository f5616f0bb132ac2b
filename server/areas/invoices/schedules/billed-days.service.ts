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
 */

/** Days that are billed. A fee is for the period in which its first day lies. */
export interface BilledDays extends Made {
  pricetypeId: number;
}

/** A template on a schedule, for charges or for expenses. */
export interface Scheduled extends Stored {
  /** The days that it has billed, or that were charged by hand in its place. */
  billed: readonly BilledDays[];
  /** The days that were charged already when it was added (rule 4). */
  chargedBefore: readonly BilledDays[];
}

interface Kind {
  templateId: number | null;
  ratetypeId: number;
}

export interface Charged extends Kind {
  linkId?: number;
  days: BilledDays;
}

/** The charges (or expenses) for one stay or other record, and their schedules. */
export interface Books<T extends Scheduled> {
  links: Collection<T>;
  /** Removed links are kept: what they have billed counts for the next ones. */
  removed: Collection<T>;
  /** The links in one of these collections that are for this record. */
  ofRecord(links: Collection<T>): readonly T[];
  /** With "Start After Previous Invoice Item": a charge that begins up to the day `previousUntil` is a previous one. */
  termsOf(link: T): Kind & { previousUntil?: string | false };
  /** What no schedule has made. */
  byHand(): Charged[];
  /** The days for which there are charges now that a link has made, or that take its place. */
  standing(link: T): BilledDays[];
}

export const meet = (one: Span, other: Span): boolean =>
  one.firstDay < other.nextStart && other.firstDay < one.nextStart;

/** Billed days without some others. A fee belongs to the day on which its period begins. */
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

/** What others have charged in place of this schedule: by hand, or by a schedule that was removed. */
function chargedByOthers<T extends Scheduled>(books: Books<T>, link: T): Charged[] {
  const { templateId, ratetypeId } = books.termsOf(link);
  const billedBy = (links: Collection<T>) =>
    books.ofRecord(links).flatMap((one) => one.billed.map((days) => ({ ...books.termsOf(one), days })));
  const others = [...books.byHand(), ...billedBy(books.removed)];
  const isOwn = (one: Kind) => one.templateId === templateId;
  const own = [...others, ...billedBy(books.links)].filter(isOwn);
  // What was charged beside the own template is something else. Without a template, each charge is one of a kind.
  const sortOf = (one: (typeof others)[number]) => one.templateId ?? one;
  const besides = new Set(
    others.filter((one) => !isOwn(one) && own.some(({ days }) => meet(days, one.days))).map(sortOf),
  );
  return others
    .filter((one) => isOwn(one) || (one.ratetypeId === ratetypeId && one.days.nextStart <= openEnd))
    .filter((one) => !besides.has(sortOf(one)));
}

/** The days with which a new schedule begins, as they are charged already (rules 4 and 5). */
export function daysBefore<T extends Scheduled>(books: Books<T>, link: T): BilledDays[] {
  const charged = chargedByOthers(books, link).map(({ days }) => days);
  const { previousUntil } = books.termsOf(link);
  const last = charged
    .filter(({ firstDay }) => previousUntil && firstDay <= previousUntil)
    .sort((one, other) => (one.nextStart < other.nextStart ? -1 : 1))
    .at(-1);
  return last ? [...charged, { ...until(last.nextStart), pricetypeId: last.pricetypeId }] : charged;
}

/** Removes a link. Those that have made nothing yet take over from it: people add the new one first. */
export function remove<T extends Scheduled>(books: Books<T>, link: T): void {
  books.links.remove(link.id);
  books.removed.insert(link);
  for (const other of books.ofRecord(books.links)) {
    if (other.billed.some(({ period }) => period)) continue;
    // Two fees that are taken once are both due.
    const more = daysBefore(books, other).filter(({ nextStart }) => nextStart <= openEnd);
    update(books, other, { chargedBefore: [...other.chargedBefore, ...more] });
  }
}

/** Lets a link forget the billed days in some times, except those for which there still are charges. */
export function forget<T extends Scheduled>(books: Books<T>, link: T, times: (days: BilledDays) => Span[]): void {
  const kept = (days: BilledDays) => without(days, times(days));
  const standing = (days: BilledDays) => times(days).flatMap((time) => within(time, days));
  // Another template that is charged for these days may be something else, like furniture beside rent.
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
 * To be called after a charge was deleted. Its schedule doesn't bill the days again, nor does one that began after them (rule 2).
 * They are free again if nobody has decided about them: the stay was cancelled, or the schedule was removed and none has followed
 * it yet.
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

function update<T extends Scheduled>(
  { links, removed }: Pick<Books<T>, 'links' | 'removed'>,
  { id }: T,
  changes: Partial<Scheduled>,
): void {
  (links.get(id) ? links : removed).update(id, changes as Partial<T>);
}

/** A field that holds the id of a record. Where a merge brings the same schedule together twice, one goes on for both. */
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
