import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { dayIn, earliest, shownDay, todayOf, zoneOf } from '../../../platform/days.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Collection, Store, Stored } from '../../../platform/store.ts';
import { contactOf, contacts, stays, type Stay } from '../../records/records.service.ts';
import { invoiceItems, itemsFor, servedStay, stayFor, type StoredItem } from '../invoices.service.ts';
import { labelOn } from '../items/from-template.ts';
import { type BilledDays, type Books, daysToSkip, meet, rememberCorrection, without } from './billed-days.service.ts';
import { covers, fixedDayOf, nextPeriod, type Period, type Run, runIfDated, runOf, spanOf } from './periods.service.ts';
import {
  type BilledRecord,
  linksBeside,
  removedLinks,
  type ScheduleLink,
  scheduleLinks,
  scheduleOf,
  templateOf,
} from './schedules.service.ts';

// Applies the rules of `billed-days.service.ts` to charges.

/** The days of a charge, or those of the period for which a schedule has made a fee. */
export const daysOf = (item: Pick<StoredItem, 'pricetypeId' | 'invoiceenddate' | 'period'> & Period): BilledDays => ({
  ...spanOf(item, item.period),
  pricetypeId: item.pricetypeId,
  ...(item.period && { period: item.period }),
});

/** The days for which a charge stands: all but those that were credited. */
export const standingDays = (item: StoredItem): BilledDays[] => without([daysOf(item)], item.credited ?? []);

/** Whether a charge is on the page of the stay or contact to which a schedule is linked. */
const isOnPage = (one: BilledRecord, { stayId, contactId }: BilledRecord) =>
  one.stayId === stayId && one.contactId === contactId;

/** Whether a charge by hand may count in place of a schedule's. A fee, e.g. for one more cleaning, never does. */
const isForDays = (item: Omit<StoredItem, 'id'>) => isByTime(item) && item.price > 0;

/** Whether a charge by hand counts in place of a link's own charges (rule 5). */
function countsFor(store: Store, item: Omit<StoredItem, 'id'>, link: ScheduleLink): boolean {
  const isOfTemplate = (one: ScheduleLink) => one.invoiceitemtemplateId === item.invoiceitemtemplateId;
  if (!isForDays(item) || !isOfTemplate(link)) return false;
  const others = () => [scheduleLinks(store), removedLinks(store)].flatMap((links) => linksBeside(store, item, links));
  return isOnPage(item, link) || !others().some((other) => isOfTemplate(other) && isOnPage(item, other));
}

/** The running links for whose days a charge by hand counts. */
const linksInPlace = (store: Store, item: Omit<StoredItem, 'id'>): ScheduleLink[] =>
  item.linkId ? [] : linksBeside(store, item).filter((link) => countsFor(store, item, link));

/** The stored lists from which `chargeBooks` reads. Each of them is a new object after a change. */
export function chargesFor(store: Store, of: BilledRecord): unknown[] {
  const stayId = servedStay(of);
  const listsIn = <T extends Stored & BilledRecord>(all: Collection<T>) =>
    stayId
      ? [all.by('stayId', stayId), all.by('assignedguestinstanceId', stayId)]
      : [all.by('contactId', of.contactId)];
  return [...listsIn(invoiceItems(store)), ...listsIn(scheduleLinks(store)), ...listsIn(removedLinks(store))];
}

export function chargeBooks(store: Store, of: BilledRecord): Books<ScheduleLink> {
  const stayId = servedStay(of);
  const items = () => (stayId ? itemsFor(store, stayId) : invoiceItems(store).by('contactId', of.contactId));
  const ofRecord = (links = scheduleLinks(store)) => linksBeside(store, of, links);
  /** The link that has created a charge. After a merge, it may be gone. */
  const makerOf = ({ linkId = 0 }: StoredItem) => scheduleLinks(store).get(linkId) ?? removedLinks(store).get(linkId);
  const byHand = () => items().filter((item) => isForDays(item) && !makerOf(item));
  return {
    links: scheduleLinks(store),
    removed: removedLinks(store),
    ofRecord,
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
    isOnSamePage: isOnPage,
    byHand: () =>
      byHand().flatMap((item) => {
        const { invoiceitemtemplateId: templateId, ratetypeId: type, customerId, createdDate } = item;
        const enteredOn = dayIn(zoneOf(store, customerId), createdDate);
        return standingDays(item).map((days) => ({ templateId, type, days, enteredOn }));
      }),
    standingDays: (link) =>
      [
        ...items().filter((item) => item.linkId === link.id),
        ...byHand().filter((item) => countsFor(store, item, link)),
      ].flatMap(standingDays),
    runOf: (link) => runIfDated(() => runOfLink(store, link)),
  };
}

/** In milliseconds. A user who is entering a charge may not have seen what a schedule has created within this time. */
const justNow = 5 * 60_000;

/** Refuses a new charge by hand if its schedule has charged the same days while it was being entered. */
export function checkNotJustCharged(store: Store, item: Omit<StoredItem, 'id'>): void {
  const since = new Date(Date.now() - justNow).toISOString();
  for (const link of linksInPlace(store, item)) {
    const made = invoiceItems(store).by('linkId', link.id);
    if (!made.some((one) => one.createdDate >= since && meet(daysOf(one), daysOf(item)))) continue;
    throw new Refusal(
      409,
      `The schedule "${scheduleOf(store, link).invoiceitemschedulename}" has just charged these days. If both are owed, save this charge in five minutes.`,
    );
  }
}

/** Call it after a charge was changed or deleted. If it belongs to a running schedule, that remembers the days (rule 4). */
export function noteCorrection(store: Store, before: StoredItem, after?: StoredItem): void {
  const lost = without([daysOf(before)], after ? [daysOf(after)] : []);
  rememberCorrection(scheduleLinks(store), before.linkId ?? 0, lost, todayOf(store, before.customerId));
}

/** How a link's schedule runs for its record. `as` is the stay before a change. Refuses if the record lacks a date. */
export function runOfLink(store: Store, link: ScheduleLink, as?: Stay): Run {
  // The dates come from the stay that uses the service, whoever pays.
  const guest = as ?? stayFor(store, link);
  const person = contacts(store).get(link.contactId ?? 0) ?? contactOf(store, guest!);
  const made = daysToSkip(chargeBooks(store, link), link);
  return runOf(scheduleOf(store, link), { ...link, made }, guest, (tagId) => labelOn(tagId, guest, person));
}

/** The schedules that run for the same stay as a charge or another schedule. */
export const runsFor = (store: Store, of: BilledRecord): { link: ScheduleLink; run: Run }[] =>
  linksBeside(store, of).flatMap((link) => {
    const run = runIfDated(() => runOfLink(store, link));
    return run ? { link, run } : [];
  });

/** What schedules charge next from this day on: those for whose days a charge by hand counts, and those that begin after it. */
export function billedNext(store: Store, item: Omit<StoredItem, 'id'>, day: string) {
  const { firstDay, nextStart } = spanOf(item);
  return runsFor(store, item).flatMap(({ link, run }) => {
    const isAfter = run.whole.startdate >= nextStart || link.leftOut.some(covers(firstDay));
    const isAlike = templateOf(store, link).ratetypeId === item.ratetypeId;
    const isReplaced = !item.linkId && countsFor(store, item, link);
    if (!isReplaced && !(isAfter && isAlike)) return [];
    const next = nextPeriod(run, () => item.pricetypeId, day);
    return next ? { startdate: next.startdate, name: run.schedule.invoiceitemschedulename, isReplaced } : [];
  });
}

/**
 * The days that a charge adds which is saved from its preview: those for which it was proposed, until `enddate`. If taxes
 * end within a charge, it is saved in parts, and only the first part adds days. Refuses if somebody else has created the charge
 * meanwhile.
 */
export function proposedDays(
  store: Store,
  link: ScheduleLink,
  item: Omit<StoredItem, 'id'>,
  enddate: string,
): BilledDays[] {
  const { startdate } = item.period!;
  if (!daysToSkip(chargeBooks(store, link), link).some(covers(startdate)))
    return [daysOf({ ...item, startdate, enddate })];
  const parts = invoiceItems(store)
    .by('linkId', link.id)
    .filter(({ period }) => period?.startdate === startdate);
  const isNextPart = parts.length && !parts.some((part) => covers(item.startdate)(spanOf(part)));
  if (item.taxableThreshold !== null && isNextPart) return [];
  throw new Refusal(409, `The schedule has already made the charge for ${shownDay(startdate)}`);
}

export function remember(store: Store, { id }: ScheduleLink, days: readonly BilledDays[]): void {
  const { billed } = scheduleLinks(store).get(id)!;
  if (days.length) scheduleLinks(store).update(id, { billed: [...billed, ...days] });
}
