import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import type { Draft, Store } from '../../../platform/store.ts';
import { rateNear } from '../../rates/stay-rates.service.ts';
import { invoiceItems, type StoredItem } from '../invoices.service.ts';
import { labelOn, pricingRates } from '../pricing/from-template.ts';
import { unlessRefused } from '../schedules/periods.service.ts';
import { isSimilar, type Price } from '../schedules/same-thing.service.ts';
import {
  type BilledRecord,
  linksBeside,
  madeBy,
  payerOf,
  removedLinks,
  type ScheduleLink,
  scheduleLinks,
  templateOf,
} from '../schedules/schedules.service.ts';
import { priceOfTemplate } from '../setup/template-price.service.ts';

// Decides for which links a charge by hand counts (rule 4 in `billed-days.service.ts`).

/** Whether a charge is on the page of the stay or contact to which a schedule is linked. */
const isOnPage = (record: BilledRecord, { stayId, contactId }: BilledRecord) =>
  record.stayId === stayId && record.contactId === contactId;

/**
 * The price of a link's last charge with a price for each night, day or month, and what the template costs on this day. Staff may have
 * changed other charges to "Full", or made them free, and then they don't say what a day costs. Empty if the record lacks the price.
 */
export function pricesOf(store: Store, link: ScheduleLink, day: string): Price[] {
  const last = madeBy(store, link).findLast((item) => isByTime(item) && item.baseprice);
  const template = templateOf(store, link);
  const { stay, person } = payerOf(store, link);
  const present = unlessRefused(() => {
    const rates = pricingRates(store, template, stay, link.assignedguestinstanceId);
    return priceOfTemplate(store, template, (tagId) => labelOn(tagId, stay, person), rates && rateNear(rates, day));
  });
  return [last, present].filter((price) => price !== undefined);
}

/** Whether a charge by hand is for the same thing as a link. A fee never is: it may be owed in addition, like one more cleaning. */
function fits(store: Store, item: Draft<StoredItem>, link: ScheduleLink): boolean {
  if (!isByTime(item) || item.price <= 0) return false;
  if (item.invoiceitemtemplateId === link.invoiceitemtemplateId) return true;
  if (item.ratetypeId !== templateOf(store, link).ratetypeId) return false;
  const prices = pricesOf(store, link, item.startdate);
  return !prices.length || prices.some((price) => isByTime(price) && isSimilar(item, price, 2));
}

/** Decides whether a charge by hand counts for this link. If it fits several links, it counts for those of its own record. */
export function countsFor(store: Store, item: Draft<StoredItem>, link: ScheduleLink): boolean {
  if (!fits(store, item, link)) return false;
  return (
    isOnPage(item, link) || !allBeside(store, link).some((other) => isOnPage(item, other) && fits(store, item, other))
  );
}

/** The running and removed links for the same stay or contact. */
const allBeside = (store: Store, of: BilledRecord): ScheduleLink[] =>
  [scheduleLinks(store), removedLinks(store)].flatMap((links) => linksBeside(store, of, links));

/** What decides for which links a charge by hand counts. A corrected date or text changes nothing. */
const deciding = [
  'ratetypeId',
  'pricetypeId',
  'baseprice',
  'invoiceitemtemplateId',
  'assignedguestinstanceId',
] as const;

/** The running and removed links for which a charge by hand counts, or will count when it is saved. */
export function linksByHand(store: Store, item: Draft<StoredItem>): ScheduleLink[] {
  if (item.linkId) return [];
  const stored = invoiceItems(store).get(item.id ?? 0);
  const isDecided = stored && deciding.every((field) => stored[field] === item[field]);
  return allBeside(store, item).filter((link) =>
    isDecided ? link.byHand.includes(stored.id) : countsFor(store, item, link),
  );
}

/** Lets a charge by hand count for these links, and for no others. `before` is the charge before a change. */
export function countOnlyFor(store: Store, itemId: number, found: ScheduleLink[], before?: StoredItem): void {
  const former = before ? allBeside(store, before).filter(({ byHand }) => byHand.includes(itemId)) : [];
  for (const link of new Set([...former, ...found])) {
    const links = scheduleLinks(store).get(link.id) ? scheduleLinks(store) : removedLinks(store);
    const others = link.byHand.filter((id) => id !== itemId);
    links.update(link.id, { byHand: found.includes(link) ? [...others, itemId] : others });
  }
}

/** The running link that has made a charge, or those for which a charge by hand counts. */
export function linksFor(store: Store, item: Draft<StoredItem>): ScheduleLink[] {
  const ids = item.linkId ? [item.linkId] : linksByHand(store, item).map(({ id }) => id);
  return ids.flatMap((id) => scheduleLinks(store).get(id) ?? []);
}
