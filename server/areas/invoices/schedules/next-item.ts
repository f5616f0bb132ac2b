import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import { calculateInvoiceItem, isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { dayIn, dayPlus, shownDay, zoneOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Draft, Store } from '../../../platform/store.ts';
import type { StoredRate } from '../../rates/rates.service.ts';
import { rateNear, rateOn } from '../../rates/stay-rates.service.ts';
import { contactOf, contacts, stays } from '../../records/records.service.ts';
import { invoiceItems, itemsFor, type StoredItem } from '../invoices.service.ts';
import { itemFromTemplate, labelOn, pricingRates } from '../items/from-template.ts';
import { rateTypeName } from '../rate-types.service.ts';
import { termsOf } from '../record/terms.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';
import {
  inOrder,
  inRow,
  isMadeFor,
  nextPeriod,
  spanOf,
  wholePeriod,
  type Made,
  type Period,
  type Run,
} from './periods.service.ts';
import { runsOnce, scheduleLinks, schedules, type ScheduleLink } from './schedules.service.ts';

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
  const { whole } = run;
  const next = nextPeriod(run, (day) => madeOn(day).pricetypeId);
  const period = next && rates ? { ...next, ...atOneRate(next, rates, whole) } : (next ?? whole);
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
    invoiceenddate: whole.enddate,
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
function atOneRate({ startdate, enddate }: Period, rates: StoredRate[], whole: Period): Period {
  const rate = rateOn(rates, startdate);
  if (!rate)
    throw new Refusal(400, `This record has no ${rateTypeName(rates[0]!.ratetypeId)} rate for ${shownDay(startdate)}`);
  if (!isByTime(rate)) return { startdate, enddate };
  const takeovers = rates
    .slice(0, rates.indexOf(rate))
    .filter((other) => other.startdate > startdate)
    .map((other) => dayPlus(other.startdate, { days: -1 }));
  const last = [enddate, rate.enddate, ...takeovers].sort()[0]!;
  const hasAllNights = rate.pricetypeId === PriceType.nightly && dayPlus(last, { days: 1 }) === whole.enddate;
  return { startdate, enddate: hasAllNights ? enddate : last };
}

/** A link's schedule as it stands, with the items that it counts. Refuses where the record lacks a date. */
function runOf(store: Store, link: ScheduleLink): Run & { items: StoredItem[] } {
  const { customerId, stayId, contactId, assignedguestinstanceId, linkedOn } = link;
  const schedule = schedules(store).get(link.invoiceitemscheduleId)!;
  // The dates are those of the stay that it is for, whoever pays.
  const guest = stays(store).get(assignedguestinstanceId ?? stayId ?? 0);
  const person = contacts(store).get(contactId ?? 0) ?? contactOf(store, guest!);
  const valueOf = (tagId: number | null | undefined) => labelOn(tagId, guest, person);

  const { ratetypeId } = itemTemplates(store).get(link.invoiceitemtemplateId)!;
  const follows = (item: StoredItem) =>
    schedule.createfollowingii && item.ratetypeId === ratetypeId && item.pricetypeId !== PriceType.full;
  const own = itemsOf(store, link).filter((item) => isMadeBy(item, link));
  const others = itemsForSame(store, link).filter(
    (item) => item.price > 0 && !isMadeBy(item, link) && (follows(item) || isOfReplaced(store, item, link)),
  );
  // One that starts after others leaves open what lay before them when it was linked.
  const wasThere = ({ startdate, createdDate }: StoredItem) =>
    schedule.createfollowingii && startdate <= linkedOn && dayIn(zoneOf(store, customerId), createdDate) < linkedOn;
  const row = { schedule, linkedOn, valueOf, whole: wholePeriod(schedule, guest, valueOf), made: [] };
  return {
    ...row,
    items: [...own, ...others],
    made: [
      ...inOrder(own.map((item) => (isByTime(item) ? asMade(item) : inRow(asMade(item), row)))),
      ...others.map((item) => ({ ...asMade(item), ...(wasThere(item) && { firstDay: '' }) })),
    ],
  };
}

const asMade = (item: StoredItem): Made => ({ ...spanOf(item, item.period), period: item.period });

/** Whether a schedule that counts this item bills this further day of the stay: then the item doesn't grow. */
export function isLeftToSchedule(store: Store, item: StoredItem, stayId: number, day: string): boolean {
  const links = [
    ...scheduleLinks(store).by('assignedguestinstanceId', stayId),
    ...scheduleLinks(store)
      .by('stayId', stayId)
      .filter((link) => !link.assignedguestinstanceId),
  ];
  return links.some((link) => {
    try {
      const run = runOf(store, link);
      return run.items.includes(item) && nextPeriod(run, () => item.pricetypeId, day)?.startdate === day;
    } catch (failure) {
      if (failure instanceof Refusal) return false;
      throw failure;
    }
  });
}

type Origin = Pick<StoredItem, 'stayId' | 'contactId' | 'invoiceitemtemplateId' | 'invoiceitemscheduleId'>;

const itemsOf = (store: Store, { stayId, contactId }: Origin): readonly StoredItem[] =>
  stayId ? invoiceItems(store).by('stayId', stayId) : invoiceItems(store).by('contactId', contactId);

/** Those that bill the same guest's time, whoever has entered them where. */
function itemsForSame(store: Store, { stayId, contactId, assignedguestinstanceId }: ScheduleLink): StoredItem[] {
  const forId = assignedguestinstanceId ?? stayId;
  if (forId) return itemsFor(store, forId);
  const isOther = (id: number | null) => id && stays(store).get(id)?.contactId !== contactId;
  return invoiceItems(store)
    .by('contactId', contactId)
    .filter((item) => !isOther(item.assignedguestinstanceId));
}

const isMadeBy = (item: StoredItem, origin: Origin): boolean =>
  item.invoiceitemscheduleId === origin.invoiceitemscheduleId &&
  item.invoiceitemtemplateId === origin.invoiceitemtemplateId;

/** Made from the same template by a schedule that has been taken off the record since. A fee that is taken once is another one. */
function isOfReplaced(store: Store, item: StoredItem, link: ScheduleLink): boolean {
  if (!item.invoiceitemscheduleId || item.invoiceitemtemplateId !== link.invoiceitemtemplateId) return false;
  if (!isByTime(item) && [item, link].some((one) => runsOnce(store, one.invoiceitemscheduleId))) return false;
  const [name, id] = item.stayId ? (['stayId', item.stayId] as const) : (['contactId', item.contactId] as const);
  return !scheduleLinks(store)
    .by(name, id)
    .some((link) => isMadeBy(item, link));
}

/** For a previewed charge, which somebody else may have created meanwhile. */
export function checkNotBilled(store: Store, item: Origin & Pick<StoredItem, 'pricetypeId' | 'period'> & Period): void {
  if (!item.invoiceitemscheduleId) return;
  const { firstDay } = spanOf(item, item.period);
  const made = itemsOf(store, item).filter((other) => isMadeBy(other, item));
  if (made.map(asMade).some(isMadeFor(firstDay)))
    throw new Refusal(409, `The schedule has made the charge for ${shownDay(firstDay)} already`);
}
