import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { earliest, shownDay, todayOf } from '../../../platform/days.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Collection, Draft, Store, Stored } from '../../../platform/store.ts';
import { contactOf, contacts, stays, type Stay } from '../../records/records.service.ts';
import { invoiceItems, isOwed, itemsFor, servedStay, stayFor, type StoredItem } from '../invoices.service.ts';
import { labelOn } from '../pricing/from-template.ts';
import { type BilledDays, type Books, daysToSkip, waive, without } from '../schedules/billed-days.service.ts';
import {
  covers,
  fixedDayOf,
  nextPeriod,
  overlap,
  type Period,
  type Run,
  unlessRefused,
  runOf,
  spanOf,
} from '../schedules/periods.service.ts';
import { isSimilar } from '../schedules/same-thing.service.ts';
import {
  type BilledRecord,
  linksBeside,
  madeBy,
  removedLinks,
  type ScheduleLink,
  scheduleLinks,
  scheduleOf,
  templateOf,
} from '../schedules/schedules.service.ts';
import { countsFor, linksByHand, linksFor, pricesOf } from './by-hand.ts';

// Applies the rules of `billed-days.service.ts` to charges.

/** The days of a charge, or those of the period for which a schedule has made a fee. */
export const daysOf = (item: Pick<StoredItem, 'pricetypeId' | 'invoiceenddate' | 'period'> & Period): BilledDays => ({
  ...spanOf(item, item.period),
  pricetypeId: item.pricetypeId,
  ...(item.period && { period: item.period }),
});

/** The days for which a charge stands: all but those that were credited. */
export const standingDays = (item: Draft<StoredItem>): BilledDays[] => without([daysOf(item)], item.credited ?? []);

/** The stored lists from which `chargeBooks` reads. Each of them is a new object after a change. */
export function chargesFor(store: Store, of: BilledRecord): unknown[] {
  const stayId = servedStay(of);
  const listsIn = <T extends Stored & BilledRecord>(all: Collection<T>) =>
    stayId
      ? [all.by('stayId', stayId), all.by('assignedguestinstanceId', stayId)]
      : [all.by('contactId', of.contactId)];
  return [...listsIn(invoiceItems(store)), ...listsIn(scheduleLinks(store)), ...listsIn(removedLinks(store))];
}

/** The charges for the same stay, or for the same contact if there is no stay. A charge may have neither. */
export function itemsBeside(store: Store, of: BilledRecord): readonly StoredItem[] {
  const stayId = servedStay(of);
  if (stayId) return itemsFor(store, stayId);
  return of.contactId ? invoiceItems(store).by('contactId', of.contactId) : [];
}

export function chargeBooks(store: Store, of: BilledRecord): Books<ScheduleLink> {
  const stayId = servedStay(of);
  return {
    links: scheduleLinks(store),
    removed: removedLinks(store),
    ofRecord: (links) => linksBeside(store, of, links),
    what: 'charge',
    nameOf: (link) => templateOf(store, link).invoiceitemtemplatename,
    termsOf(link) {
      const { id: templateId, ratetypeId: type } = templateOf(store, link);
      const schedule = scheduleOf(store, link);
      const { departure = link.linkedOn } = stays(store).get(stayId ?? 0) ?? {};
      return {
        templateId,
        type,
        previousUntil: schedule.createfollowingii && earliest(link.linkedOn, departure),
        onceOn: fixedDayOf(schedule),
      };
    },
    pricesOf: (link, day) => pricesOf(store, link, day),
    madeDays: (link) => madeBy(store, link).flatMap(standingDays),
    findByHand: (link) =>
      itemsBeside(store, of)
        .filter((item) => !item.linkId && countsFor(store, item, link))
        .map(({ id }) => id),
    byHandDays: ({ byHand }) => byHand.flatMap((id) => invoiceItems(store).get(id) ?? []).flatMap(standingDays),
    runOf: (link, as) => unlessRefused(() => runOfLink(store, link, as)),
  };
}

/** What schedules, or staff by hand, have charged for the same thing and days as a charge by hand. */
export function chargedBefore(store: Store, item: Draft<StoredItem>): StoredItem[] {
  const bySchedules = linksByHand(store, item).flatMap((link) => madeBy(store, link));
  const byHand = itemsBeside(store, item)
    .filter(({ id, linkId, ratetypeId }) => id !== item.id && !linkId && ratetypeId === item.ratetypeId)
    .filter((other) => other.price > 0 && isByTime(other) && isSimilar(item, other, 2));
  return [...bySchedules, ...byHand]
    .filter((made) => standingDays(made).some((days) => overlap(days, daysOf(item))))
    .filter((made) => isOwed(store, made));
}

/** Lets the schedule of a charge leave out the days that the charge has lost, after staff have changed or deleted it. */
export function noteCorrection(store: Store, before: Draft<StoredItem>): void {
  const link = scheduleLinks(store).get(before.linkId ?? 0);
  if (link) waive(chargeBooks(store, link), link, standingDays(before), todayOf(store, before.customerId));
}

/** How a link's schedule runs for its record. `as` is the stay before a change. Refuses if the record lacks a date. */
export function runOfLink(store: Store, link: ScheduleLink, as?: Stay): Run {
  // The dates come from the stay that uses the service, whoever pays.
  const guest = as ?? stayFor(store, link);
  const person = contacts(store).get(link.contactId ?? 0) ?? contactOf(store, guest!);
  const skipped = daysToSkip(chargeBooks(store, link), link);
  return runOf(scheduleOf(store, link), { ...link, skipped }, guest, (tagId) => labelOn(tagId, guest, person));
}

/** The schedules that run for the same stay as a charge or another schedule. */
export const runsFor = (store: Store, of: BilledRecord): { link: ScheduleLink; run: Run }[] =>
  linksBeside(store, of).flatMap((link) => {
    const run = unlessRefused(() => runOfLink(store, link));
    return run ? { link, run } : [];
  });

/** On which days schedules charge next: those for which a charge by hand counts, and those that begin after it. */
export function billedNext(store: Store, item: Draft<StoredItem>, day: string): string[] {
  const { firstDay, nextStart } = spanOf(item);
  const replaced = linksFor(store, item);
  return runsFor(store, item).flatMap(({ link, run }) => {
    const isAfter = run.whole.startdate >= nextStart || link.leftOut.some(covers(firstDay));
    const isAlike = templateOf(store, link).ratetypeId === item.ratetypeId;
    if (!replaced.includes(link) && !(isAfter && isAlike)) return [];
    return nextPeriod(run, () => item.pricetypeId, day)?.startdate ?? [];
  });
}

/**
 * Refuses a charge from its preview if somebody else has created it meanwhile. If taxes end within a charge, the console saves it in
 * parts. After the first part, the days of the others count as waived, so these are compared only with what is charged.
 */
export function checkNotMade(store: Store, link: ScheduleLink, item: Draft<StoredItem>): void {
  const { startdate } = item.period!;
  const isNextPart = item.taxableThreshold !== null && item.startdate > startdate;
  const books = chargeBooks(store, link);
  const made = isNextPart ? books.madeDays(link) : daysToSkip(books, link);
  if (made.some(covers(isNextPart ? item.startdate : startdate)))
    throw new Refusal(409, `The schedule has already made the charge for ${shownDay(startdate)}`);
}
