import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { dayPlus, shownDay } from '../../../platform/days.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Store } from '../../../platform/store.ts';
import { contactOf, contacts, stays } from '../../records/records.service.ts';
import { invoiceItems, itemsFor, servedStay, type StoredItem } from '../invoices.service.ts';
import { labelOn } from '../items/from-template.ts';
import { itemTemplates } from '../setup/setup.service.ts';
import { covers, type Made, nextPeriod, nightsEnd, openEnd, type Run, spanOf, wholePeriod } from './periods.service.ts';
import { isOwn, removedLinks } from './replaced-links.service.ts';
import { linksBeside, scheduleLinks, schedules, type ScheduleLink } from './schedules.service.ts';

/*
 * Which days a schedule bills
 *
 * A schedule bills each day of its time once. A charge stores the id of the link that made it. A link counts:
 *
 * 1. the charges that it made itself;
 * 2. the charges of the removed links that it replaces. Which ones these are is decided and stored once: links of the same
 *    template that had been removed when it was added, or that are removed while it has made nothing yet (a payer takes over).
 *    The second case doesn't hold for schedules that bill only once: two of them are two fees, and both are due;
 * 3. with "Start After Previous Invoice Item": the charges that were there when it was added, and all that are entered by hand
 *    for its rate type;
 * 4. charges that are entered by hand from its own template.
 *
 * Nothing else. Two schedules that stand in the list at the same time both bill. If a counted charge is deleted, its days are
 * billed again. A fee that is entered by hand, like one more cleaning, stands for no days.
 */

/** The days that a link doesn't bill because of this charge. Nothing if the link doesn't count the charge. */
function countedTime(store: Store, link: ScheduleLink, item: StoredItem): Made | undefined {
  if (isOwn(link, item)) return { ...spanOf(item, item.period), period: item.period };
  const { createfollowingii: startsAfterPrevious } = schedules(store).get(link.invoiceitemscheduleId)!;
  // A link that replaces another one continues after the charges of that one instead.
  if (startsAfterPrevious && !link.replaces.length && link.previousItemIds.includes(item.id)) {
    // The schedule starts after its previous charges, so it doesn't bill the days before them either. A charge is previous if
    // it began before the schedule was added, and doesn't lie after the stay.
    const { departure = link.linkedOn } = stays(store).get(servedStay(link) ?? 0) ?? {};
    const isPrevious = item.startdate <= link.linkedOn && item.startdate <= departure;
    return { ...spanOf(item), ...(isPrevious && { firstDay: '' }) };
  }
  if (item.linkId || !isByTime(item) || item.price <= 0) return undefined;
  const { ratetypeId } = itemTemplates(store).get(link.invoiceitemtemplateId)!;
  const isCounted =
    item.invoiceitemtemplateId === link.invoiceitemtemplateId ||
    (startsAfterPrevious && item.ratetypeId === ratetypeId);
  return isCounted ? spanOf(item) : undefined;
}

/** The charges for the same stay, whoever pays; without one, for the same contact. */
function itemsBeside(store: Store, link: ScheduleLink): readonly StoredItem[] {
  const stayId = servedStay(link);
  return stayId ? itemsFor(store, stayId) : invoiceItems(store).by('contactId', link.contactId);
}

/** How a link's schedule runs for its record, if wanted as if one charge didn't exist. Refuses if the record lacks a date. */
export function runOf(store: Store, link: ScheduleLink, without?: StoredItem): Run {
  const schedule = schedules(store).get(link.invoiceitemscheduleId)!;
  // The dates are those of the stay that it is for, whoever pays.
  const guest = stays(store).get(servedStay(link) ?? 0);
  const person = contacts(store).get(link.contactId ?? 0) ?? contactOf(store, guest!);
  const valueOf = (tagId: number | null | undefined) => labelOn(tagId, guest, person);
  const whole = wholePeriod(schedule, guest, valueOf);
  const made = itemsBeside(store, link).flatMap((item) =>
    item.id === without?.id ? [] : (countedTime(store, link, item) ?? []),
  );
  return { schedule, linkedOn: link.linkedOn, valueOf, whole, nightsUntil: nightsEnd(whole, guest), made };
}

/** The schedules that run for the same stay as a charge or another schedule. */
export const runsFor = (
  store: Store,
  of: Parameters<typeof linksBeside>[1],
  without?: StoredItem,
): { link: ScheduleLink; run: Run }[] =>
  linksBeside(store, of).flatMap((link) => {
    try {
      return { link, run: runOf(store, link, without) };
    } catch (failure) {
      if (failure instanceof Refusal) return [];
      throw failure;
    }
  });

/** What the schedules that count a charge, or begin after it, bill next from this day on, or would without it. */
export function billedNext(store: Store, item: StoredItem, day: string, without?: StoredItem) {
  return runsFor(store, item, without).flatMap(({ link, run }) => {
    const { id: templateId, ratetypeId } = itemTemplates(store).get(link.invoiceitemtemplateId)!;
    const beginsAfter = ratetypeId === item.ratetypeId && run.whole.startdate >= spanOf(item).nextStart;
    const next = (beginsAfter || countedTime(store, link, item)) && nextPeriod(run, () => item.pricetypeId, day);
    return next ? { startdate: next.startdate, name: run.schedule.invoiceitemschedulename, templateId } : [];
  });
}

/** Refuses to save a previewed charge if somebody else has created the charge for the same days meanwhile. */
export function checkNotBilled(store: Store, link: ScheduleLink, item: Omit<StoredItem, 'id'>): void {
  // If taxes end within a charge, it is saved in parts. All parts have the same period, so their own dates are compared.
  const spanIn = (one: typeof item) => spanOf(one, item.taxableThreshold === null ? one.period : undefined);
  const { firstDay } = spanIn(item);
  const own = itemsBeside(store, link).filter((one) => isOwn(link, one));
  if (own.some((one) => covers(firstDay)(spanIn(one))))
    throw new Refusal(409, `The schedule has already made the charge for ${shownDay(firstDay)}`);
}

/** Links a template and a schedule to a record. */
export function addLink(store: Store, draft: Omit<ScheduleLink, 'id' | 'replaces' | 'previousItemIds'>): ScheduleLink {
  const { id } = scheduleLinks(store).insert({ ...draft, replaces: [], previousItemIds: [] });
  const link = scheduleLinks(store).get(id)!;
  const ofTemplate = itemsBeside(store, link).filter(
    (item) => item.invoiceitemtemplateId === link.invoiceitemtemplateId,
  );
  return scheduleLinks(store).update(id, {
    replaces: removedLinks(scheduleLinks(store), ofTemplate),
    // Charges of another schedule that continues, like one for furniture, are not previous charges.
    previousItemIds: earlierItems(store, link).flatMap(({ item, beside }) => (beside ? [] : item.id)),
  });
}

/** The charges after which a schedule might start, each with the schedule that made it, if that goes on billing. */
function earlierItems(store: Store, link: ScheduleLink) {
  const { ratetypeId } = itemTemplates(store).get(link.invoiceitemtemplateId)!;
  const runs = runsFor(store, link);
  const until = runs.find((one) => one.link.id === link.id)?.run.whole.enddate ?? openEnd;
  const besideOf = (item: StoredItem) =>
    runs
      .filter((one) => one.link.id !== link.id && isOwn(one.link, item))
      .find(({ run }) => run.whole.enddate >= until || nextPeriod(run, () => item.pricetypeId));
  return itemsBeside(store, link)
    .filter((item) => isByTime(item) && item.price > 0 && item.ratetypeId === ratetypeId)
    .map((item) => ({ item, beside: besideOf(item) }));
}

/**
 * Warnings for a new link that bills days which another schedule has charged already. Both are billed. The user may have wanted
 * to replace the other one, if both have the same template or the new one has "Start After Previous Invoice Item".
 */
export function billedBeside(store: Store, link: ScheduleLink): string[] {
  const own = runsFor(store, link).find((one) => one.link.id === link.id)?.run;
  if (!own) return [];
  const nameOf = (one: ScheduleLink) =>
    `"${itemTemplates(store).get(one.invoiceitemtemplateId)!.invoiceitemtemplatename}"`;
  return [...Map.groupBy(earlierItems(store, link), ({ beside }) => beside)].flatMap(([beside, items]) => {
    const lastDays = items.map(({ item }) => dayPlus(spanOf(item).nextStart, { days: -1 }));
    const twice = items.flatMap(({ item }, index) => {
      const next = nextPeriod(own, () => item.pricetypeId, spanOf(item).firstDay);
      return next && next.startdate <= lastDays[index]! ? next.startdate : [];
    });
    const isSimilar =
      own.schedule.createfollowingii || beside?.link.invoiceitemtemplateId === link.invoiceitemtemplateId;
    if (!beside || !twice[0] || !isSimilar) return [];
    const [from, until] = [twice.sort()[0]!, lastDays.sort().at(-1)!].map(shownDay);
    const [name, former] = [nameOf(link), nameOf(beside.link)];
    return (
      `${former} on the schedule "${beside.run.schedule.invoiceitemschedulename}" is charged until ${until} already. ` +
      `The new schedule for ${name} also charges the days from ${from} on. If it is to replace the other schedule, remove ` +
      'both from "Scheduled Templates", delete the charges that the new one has made, then add it again.'
    );
  });
}
