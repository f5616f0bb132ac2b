import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import { calculateInvoiceItem, isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { dayPlus, shownDay } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Collection, Draft, Store, Stored } from '../../../platform/store.ts';
import type { StoredRate } from '../../rates/rates.service.ts';
import { rateNear, rateOn } from '../../rates/stay-rates.service.ts';
import { contactOf, contacts, stays } from '../../records/records.service.ts';
import { invoiceItems, servedStay, type StoredItem } from '../invoices.service.ts';
import { itemFromTemplate, labelOn, pricingRates } from '../items/from-template.ts';
import { rateTypeName } from '../rate-types.service.ts';
import { termsOf } from '../record/terms.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';
import {
  nextPeriod,
  nightsEnd,
  spanOf,
  isMadeFor,
  wholePeriod,
  type Made,
  type Period,
  type Run,
} from './periods.service.ts';
import { type Billing, isSameSchedule, scheduleLinks, schedules, type ScheduleLink } from './schedules.service.ts';

/** What a link bills next; where it is `finished`, an item for its whole time. Refuses where the record lacks something. */
export function nextItem(call: Call, link: ScheduleLink): { item: Draft<StoredItem>; finished: boolean } {
  const { store } = call;
  const { customerId, stayId, contactId, assignedguestinstanceId, invoiceitemtemplateId, invoiceitemscheduleId } = link;
  const template = itemTemplates(store).get(invoiceitemtemplateId)!;
  const stay = stays(store).get(stayId ?? assignedguestinstanceId ?? 0) ?? null;
  const person = contacts(store).get(contactId ?? 0) ?? contactOf(store, stay!);

  const rates = pricingRates(store, template, stay, assignedguestinstanceId);
  const madeOn = (day: string) => {
    const rate = rates && rateNear(rates, day);
    const financialPayeeId = rate?.payorId ?? (stayId ? stay : termsOf(store, link))?.payeeId ?? person.id;
    return itemFromTemplate(
      { ...call, sent: { template, stay, assigned: null, contact: person, financialPayeeId } },
      rate,
    );
  };

  const run = runOf(store, link);
  const { whole, nightsUntil } = run;
  const next = nextPeriod(run, (day) => madeOn(day).pricetypeId);
  const period = next && rates ? { ...next, ...atOneRate(next, rates, nightsUntil) } : (next ?? whole);
  const made = madeOn(period.startdate);
  if (!made.payeeId) throw new Refusal(400, 'The template finds no payee for this record');
  const filled = (text: string) =>
    text.replace(/\[invoiceitem\.(startdate|enddate)\]/g, (_token, name: keyof Period) => shownDay(period[name]));

  const item = calculateInvoiceItem({
    customerId,
    stayId,
    contactId,
    assignedguestinstanceId,
    invoiceitemtemplateId,
    invoiceitemscheduleId,
    ...period,
    invoicestartdate: whole.startdate,
    invoiceenddate: made.pricetypeId === PriceType.nightly ? nightsUntil : whole.enddate,
    ratetypeId: template.ratetypeId,
    pricetypeId: made.pricetypeId!,
    baseprice: made.baseprice!,
    taxable: made.taxable!,
    taxratetypeIds: [...made.taxratetypeIds!],
    taxableThreshold: null,
    payeeId: made.payeeId,
    financiallist: made.financiallist!,
    quantity: 1,
    price: 0,
    invoiceitemname: filled(template.invoiceitemname),
    comment: template.comment ? filled(template.comment) : null,
    createdDate: new Date().toISOString(),
  });
  return { item, finished: !next };
}

/** An item has one price: it ends where another rate takes over, and the next item goes on from there. */
function atOneRate({ startdate, enddate }: Period, rates: StoredRate[], nightsUntil: string): Period {
  const rate = rateOn(rates, startdate);
  if (!rate)
    throw new Refusal(400, `This record has no ${rateTypeName(rates[0]!.ratetypeId)} rate for ${shownDay(startdate)}`);
  if (!isByTime(rate)) return { startdate, enddate };
  const takeovers = rates
    .slice(0, rates.indexOf(rate))
    .filter((other) => other.startdate > startdate)
    .map((other) => dayPlus(other.startdate, { days: -1 }));
  const last = [enddate, rate.enddate, ...takeovers].sort()[0]!;
  const hasAllNights = rate.pricetypeId === PriceType.nightly && dayPlus(last, { days: 1 }) === nightsUntil;
  return { startdate, enddate: hasAllNights ? enddate : last };
}

/** The items or links for the same stay, whoever pays; without one, for the same contact. */
export function alike<T extends Stored & Billing>(store: Store, all: Collection<T>, of: Billing): T[] {
  const by = (field: 'stayId' | 'contactId' | 'assignedguestinstanceId', id: number | null) =>
    id ? all.by(field, id as T[typeof field]) : [];
  const stayId = servedStay(of);
  if (stayId)
    return [
      ...by('assignedguestinstanceId', stayId),
      ...by('stayId', stayId).filter((one) => !one.assignedguestinstanceId),
    ];
  const isOther = (id: number | null) => id && stays(store).get(id)?.contactId !== of.contactId;
  return by('contactId', of.contactId).filter((one) => !isOther(one.assignedguestinstanceId));
}

/** Whether an item was made by another schedule that is still in the list, or was there beside this one. */
export function isOfOther(store: Store, of: Billing, item: StoredItem): boolean {
  const isBy = (one: Billing) => (link: ScheduleLink) =>
    isSameSchedule(link, one) && link.stayId === one.stayId && link.contactId === one.contactId;
  const [own, other] = [of, item].map((one) => alike(store, scheduleLinks(store), one).find(isBy(one)));
  if (other) return other.id !== own?.id;
  return Boolean(item.invoiceitemscheduleId) && item.id >= (own?.firstItemId ?? Infinity);
}

/** A link's schedule as it stands, with the charges that it counts but for one. Refuses where the record lacks a date. */
function runOf(store: Store, link: ScheduleLink, without?: StoredItem): Run {
  const schedule = schedules(store).get(link.invoiceitemscheduleId)!;
  // The dates are those of the stay that it is for, whoever pays.
  const guest = stays(store).get(servedStay(link) ?? 0);
  const person = contacts(store).get(link.contactId ?? 0) ?? contactOf(store, guest!);
  const valueOf = (tagId: number | null | undefined) => labelOn(tagId, guest, person);
  const made = alike(store, invoiceItems(store), link).flatMap((item) =>
    item.id === without?.id ? [] : (timeOf(store, link, item) ?? []),
  );
  const whole = wholePeriod(schedule, guest, valueOf);
  return { schedule, linkedOn: link.linkedOn, valueOf, whole, nightsUntil: nightsEnd(whole, guest), made };
}

/** The time for which a schedule leaves a charge in its place: one of its template, or one that it starts after. */
function timeOf(store: Store, link: ScheduleLink, item: StoredItem): Made | undefined {
  const { period, invoiceitemtemplateId, invoiceitemscheduleId } = item;
  // A fee that is entered by hand, like one more cleaning, stands for no time.
  if (!invoiceitemscheduleId && (!isByTime(item) || item.price <= 0)) return undefined;
  const follows = schedules(store).get(link.invoiceitemscheduleId)!.createfollowingii;
  if (follows && link.previousItemIds.includes(item.id)) {
    // Where the stay is over before it by now, it comes before nothing.
    const { departure = link.linkedOn } = stays(store).get(servedStay(link) ?? 0) ?? {};
    return { ...spanOf(item), ...(item.startdate <= [link.linkedOn, departure].sort()[0]! && { firstDay: '' }) };
  }
  if (isOfOther(store, link, item)) return undefined;
  if (invoiceitemtemplateId === link.invoiceitemtemplateId) return { ...spanOf(item, period), period };
  const { ratetypeId } = itemTemplates(store).get(link.invoiceitemtemplateId)!;
  return follows && !invoiceitemscheduleId && item.ratetypeId === ratetypeId ? spanOf(item) : undefined;
}

export function runIfDated(store: Store, link: ScheduleLink, without: StoredItem | undefined): Run | undefined {
  try {
    return runOf(store, link, without);
  } catch (failure) {
    if (failure instanceof Refusal) return undefined;
    throw failure;
  }
}

/** The schedules that run for the same stay as something that is billed, as they would stand without it. */
export const runsFor = (store: Store, billed: Billing, without?: StoredItem): { link: ScheduleLink; run: Run }[] =>
  alike(store, scheduleLinks(store), billed).flatMap((link) => {
    const run = runIfDated(store, link, without);
    return run ? { link, run } : [];
  });

/** What the schedules that count a charge, or begin after it, bill next from this day on, or would without it. */
export function goingOn(
  store: Store,
  item: StoredItem,
  day: string,
  without?: StoredItem,
): { startdate: string; name: string; templateId: number }[] {
  return runsFor(store, item, without).flatMap(({ link, run }) => {
    const { id: templateId, ratetypeId } = itemTemplates(store).get(link.invoiceitemtemplateId)!;
    const isAfter = ratetypeId === item.ratetypeId && run.whole.startdate >= spanOf(item).nextStart;
    const next = (isAfter || timeOf(store, link, item)) && nextPeriod(run, () => item.pricetypeId, day);
    return next ? { startdate: next.startdate, name: run.schedule.invoiceitemschedulename, templateId } : [];
  });
}

/** For a previewed charge, which somebody else may have created meanwhile. */
export function checkNotBilled(store: Store, item: Omit<StoredItem, 'id'>): void {
  if (!item.invoiceitemscheduleId) return;
  // The parts into which the taxes cut a charge share its period.
  const spanIn = (one: typeof item) => spanOf(one, item.taxableThreshold === null ? one.period : undefined);
  const { firstDay } = spanIn(item);
  const isMade = alike(store, invoiceItems(store), item)
    .filter((one) => one.invoiceitemtemplateId === item.invoiceitemtemplateId && !isOfOther(store, item, one))
    .some((one) => isMadeFor(firstDay)(spanIn(one)));
  if (isMade) throw new Refusal(409, `The schedule has made the charge for ${shownDay(firstDay)} already`);
}
