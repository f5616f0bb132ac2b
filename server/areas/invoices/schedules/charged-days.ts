import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { dayPlus, earliest, shownDay } from '../../../platform/days.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Store } from '../../../platform/store.ts';
import { contactOf, contacts, stays, type Stay } from '../../records/records.service.ts';
import { invoiceItems, itemsFor, servedStay, stayFor, type StoredItem } from '../invoices.service.ts';
import { labelOn } from '../items/from-template.ts';
import { type BilledDays, type Books, deleted, forget, from, hasBilled, meet, until } from './billed-days.service.ts';
import { covers, nextPeriod, openEnd, type Period, type Run, runOf, spanOf } from './periods.service.ts';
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

const chargeOf = (item: StoredItem) => ({
  ...(item.linkId && { linkId: item.linkId }),
  templateId: item.invoiceitemtemplateId,
  ratetypeId: item.ratetypeId,
  days: daysOf(item),
});

export function chargeBooks(store: Store, of: BilledRecord): Books<ScheduleLink> {
  const stayId = servedStay(of);
  const items = () => (stayId ? itemsFor(store, stayId) : invoiceItems(store).by('contactId', of.contactId));
  const ofRecord = (links = scheduleLinks(store)) => linksBeside(store, of, links);
  return {
    links: scheduleLinks(store),
    removed: removedLinks(store),
    ofRecord,
    termsOf(link) {
      const { id: templateId, ratetypeId } = templateOf(store, link);
      const { departure = link.linkedOn } = stays(store).get(stayId ?? 0) ?? {};
      const previousUntil = scheduleOf(store, link).createfollowingii && earliest(link.linkedOn, departure);
      return { templateId, ratetypeId, previousUntil };
    },
    byHand() {
      const made = new Set([ofRecord(), ofRecord(removedLinks(store))].flat().map(({ id }) => id));
      return items()
        .filter((item) => isByTime(item) && item.price > 0 && !(item.linkId && made.has(item.linkId)))
        .map(chargeOf);
    },
    standing: (link) =>
      items()
        .filter((item) => item.linkId === link.id || replacedBy(store, item).includes(link))
        .map(daysOf),
  };
}

/** The schedules that a charge by hand replaces for its days (rule 7). A fee, e.g. for one more cleaning, replaces none. */
function replacedBy(store: Store, item: Omit<StoredItem, 'id'>): ScheduleLink[] {
  if (item.linkId || !isByTime(item) || item.price <= 0) return [];
  const found = linksBeside(store, item).filter((link) =>
    item.invoiceitemtemplateId
      ? item.invoiceitemtemplateId === link.invoiceitemtemplateId
      : scheduleOf(store, link).createfollowingii && item.ratetypeId === templateOf(store, link).ratetypeId,
  );
  const onPage = found.filter(({ stayId, contactId }) => stayId === item.stayId && contactId === item.contactId);
  return onPage.length ? onPage : found;
}

/** The schedules that won't bill the days of a charge again: they have created it, or it replaces theirs. */
export function schedulesOf(store: Store, item: StoredItem): ScheduleLink[] {
  const stay = stayFor(store, item);
  if (stay?.statusFlag === StayStatus.cancelled) return [];
  return [scheduleLinks(store).get(item.linkId ?? 0) ?? replacedBy(store, item)].flat();
}

/** In milliseconds. A user who is entering a charge may not have seen what a schedule has created within this time. */
const justNow = 5 * 60_000;

/** Refuses a new charge by hand if its schedule has charged the same days while it was being entered. */
export function checkNotJustCharged(store: Store, item: Omit<StoredItem, 'id'>): void {
  const since = new Date(Date.now() - justNow).toISOString();
  for (const link of replacedBy(store, item)) {
    if (link.invoiceitemtemplateId !== item.invoiceitemtemplateId) continue;
    const made = invoiceItems(store).by('linkId', link.id);
    if (!made.some((one) => one.createdDate >= since && meet(daysOf(one), daysOf(item)))) continue;
    throw new Refusal(
      409,
      `The schedule "${scheduleOf(store, link).invoiceitemschedulename}" has just charged these days. If both are owed, save this charge in five minutes.`,
    );
  }
}

/** To be called after a charge by hand was stored: its schedules leave out its days. It goes on to stand for days that it loses. */
export function takePlace(store: Store, item: StoredItem, before?: StoredItem): void {
  const days = daysOf(item);
  const oldDays = before ? daysOf(before) : days;
  const [present, former] = [replacedBy(store, item), before ? replacedBy(store, before) : []];
  const isWithin = oldDays.firstDay <= days.firstDay && days.nextStart <= oldDays.nextStart;
  const hasChanged = (link: ScheduleLink) => !(isWithin && former.includes(link) && present.includes(link));
  for (const link of former.filter(hasChanged)) forget(chargeBooks(store, link), link, () => [oldDays]);
  for (const link of present.filter(hasChanged)) remember(store, link, [days]);
}

/** To be called after a charge was deleted. */
export function leaveDays(store: Store, item: StoredItem): void {
  const isCancelled = stayFor(store, item)?.statusFlag === StayStatus.cancelled;
  deleted(chargeBooks(store, item), chargeOf(item), isCancelled);
}

/** To be called after a stay has changed: days that it has got are billed, unless a charge stands for them (rule 3). */
export function billNewDays(store: Store, before: Stay): void {
  const { id: stayId } = before;
  const books = chargeBooks(store, { stayId, contactId: null, assignedguestinstanceId: null });
  for (const link of [books.removed, books.links].flatMap(books.ofRecord)) {
    const [had, has] = [before, undefined].map((stay) => runIfDated(store, link, stay));
    if (!had || !has) continue;
    const [first, last] = [had.whole.startdate, had.whole.enddate];
    if (has.whole.startdate >= first && has.whole.enddate <= last) continue;
    const nextStart = dayPlus(last, { days: 1 });
    forget(books, link, (days) => {
      // A one-time fee isn't billed again, whatever days the stay gets.
      if (days.nextStart > openEnd) return [];
      return [until(first), from(days.pricetypeId === PriceType.nightly ? had.nightsUntil : nextStart)];
    });
  }
}

/** How a link's schedule runs for its record. `as` is the stay before a change. Refuses if the record lacks a date. */
export function runOfLink(store: Store, link: ScheduleLink, as?: Stay): Run {
  // The dates come from the stay that uses the service, whoever pays.
  const guest = as ?? stayFor(store, link);
  const person = contacts(store).get(link.contactId ?? 0) ?? contactOf(store, guest!);
  return runOf(scheduleOf(store, link), link, guest, (tagId) => labelOn(tagId, guest, person));
}

export function runIfDated(store: Store, link: ScheduleLink, as?: Stay): Run | undefined {
  try {
    return runOfLink(store, link, as);
  } catch (failure) {
    if (failure instanceof Refusal) return undefined;
    throw failure;
  }
}

/** The schedules that run for the same stay as a charge or another schedule. */
export const runsFor = (store: Store, of: BilledRecord): { link: ScheduleLink; run: Run }[] =>
  linksBeside(store, of).flatMap((link) => {
    const run = runIfDated(store, link);
    return run ? { link, run } : [];
  });

/** What schedules bill next from this day on: those that a charge by hand replaces, and those that begin after it. */
export function billedNext(store: Store, item: Omit<StoredItem, 'id'>, day: string) {
  const { firstDay, nextStart } = spanOf(item);
  const replaced = replacedBy(store, item);
  return runsFor(store, item).flatMap(({ link, run }) => {
    const { id: templateId, ratetypeId } = templateOf(store, link);
    const isAfter = run.whole.startdate >= nextStart || link.chargedBefore.some(covers(firstDay));
    if (!replaced.includes(link) && !(isAfter && ratetypeId === item.ratetypeId)) return [];
    const next = nextPeriod(run, () => item.pricetypeId, day);
    return next ? { startdate: next.startdate, name: run.schedule.invoiceitemschedulename, templateId } : [];
  });
}

/** Another schedule of the same kind that has charged days which this one would charge, too (rule 6). */
export function chargedBeside(store: Store, link: ScheduleLink): ScheduleLink | undefined {
  const run = runIfDated(store, link);
  const next = run && nextPeriod(run, () => PriceType.daily);
  if (!next) return undefined;
  const time = { firstDay: next.startdate, nextStart: dayPlus(run.whole.enddate, { days: 1 }) };
  const books = chargeBooks(store, link);
  const { ratetypeId } = books.termsOf(link);
  return books
    .ofRecord(books.links)
    .filter((other) => other.id !== link.id && books.termsOf(other).ratetypeId === ratetypeId)
    .find(({ billed }) => billed.some((days) => meet(days, time)));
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
  if (!hasBilled(link, startdate)) return [daysOf({ ...item, startdate, enddate })];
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
