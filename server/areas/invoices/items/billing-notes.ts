/*
 * Compares the days that a stay's charges, schedules and rates cover with the stay's own dates,
 * and puts each mismatch into a sentence. The three checks don't use each other's results, so
 * their order only sets the order of the sentences. Two of them start from the runs of the stay's
 * schedules and take prices through `ratesOfLink`, while the check for too much billing counts
 * only charges that are on an invoice. Days are compared and sorted as text, which needs dates
 * whose text order is their order in time.
 */
import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import { isWrittenOff } from '../../../../src/app/invoices/invoice.model.ts';
import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { minus, shownMoney, sum } from '../../../../src/app/shared/money/money.model.ts';
import { dayPlus, shownDay } from '../../../platform/days.ts';
import type { Store } from '../../../platform/store.ts';
import type { StoredRate } from '../../rates/rates.service.ts';
import { rateOn, ratesForStay } from '../../rates/stay-rates.service.ts';
import { contactName, stays, type Stay } from '../../records/records.service.ts';
import { charges, invoices, itemsFor, statusNow, stayIdOf, type StoredItem } from '../invoices.service.ts';
import { forTimeLeft } from '../payments/time-left.ts';
import { rateTypeName } from '../rate-types.service.ts';
import { runsFor } from '../schedules/billed-days.ts';
import { spanOf } from '../schedules/periods.service.ts';
import type { ScheduleLink } from '../schedules/schedules.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';

/** What the user reads once the dates of a stay have changed: the days that nobody bills, or somebody has billed too many. */
export const billingNotes = (store: Store, stay: Stay): string[] => [
  ...unbilledRest(store, stay),
  ...billedTooLong(store, stay),
  ...otherPrices(store, stay),
];

/** For each rate type, the last day that a charge or a schedule bills, where that is before the end of the stay. */
function unbilledRest(store: Store, stay: Stay): string[] {
  const ofItems = itemsFor(store, stay.id)
    .filter((item) => isByTime(item) && item.price > 0)
    .map((item) => {
      const { nextStart } = spanOf(item);
      // A night is billed until the next morning.
      const until = item.pricetypeId === PriceType.nightly ? nextStart : dayPlus(nextStart, { days: -1 });
      // `until` is for the text, `nextStart` for the comparison. With a `nextStart` of 10 June, a
      // nightly charge reads "until 10 June" and a daily one "until 9 June", but both reach a
      // departure on 10 June.
      return { ratetypeId: item.ratetypeId, until, nextStart };
    });
  const ofSchedules = runsFor(store, { stayId: stay.id, contactId: null, assignedguestinstanceId: null }).map(
    ({ link, run }) => {
      const { ratetypeId } = itemTemplates(store).get(link.invoiceitemtemplateId)!;
      const lastPriced = ratesOfLink(store, link).map(({ enddate }) => enddate);
      // A schedule counts only as far as its rates go: a run to 30 June with rates to 15 June
      // gives 15 June. If there are no rates, the end of the run decides alone.
      const until = [run.whole.enddate, ...lastPriced.sort().slice(-1)].sort()[0]!;
      return { ratetypeId, until, nextStart: dayPlus(until, { days: 1 }) };
    },
  );
  return [...Map.groupBy([...ofItems, ...ofSchedules], ({ ratetypeId }) => ratetypeId)].flatMap(([type, billed]) => {
    // The one that reaches furthest decides, so a charge that ends early needs no note if a
    // schedule of the same rate type goes on. A rate type without any charge or schedule forms no
    // group and gets no note.
    const last = billed.toSorted((one, other) => (one.nextStart < other.nextStart ? 1 : -1))[0]!;
    if (last.nextStart >= stay.departure) return [];
    const [until, end] = [last.until, stay.departure].map(shownDay);
    return `"${rateTypeName(type)}" is billed until ${until}, the stay lasts until ${end}.`;
  });
}

/** For each invoice and rate type, what was billed for days that the stay doesn't have. */
function billedTooLong(store: Store, { id, arrival, departure }: Stay): string[] {
  const billed = itemsFor(store, id).flatMap((item) =>
    charges(store)
      .by('invoiceitemId', item.id)
      .flatMap((charge) => (charge.invoiceId ? { item, charge, invoiceId: charge.invoiceId } : [])),
  );
  // Invoice and rate type are both in the key, so the first entry of a group can stand for all of
  // them below.
  const alike = Map.groupBy(billed, ({ item, invoiceId }) => `${invoiceId} ${item.ratetypeId}`);
  return [...alike.values()].flatMap((all) => {
    const {
      invoiceId,
      item: { ratetypeId },
    } = all[0]!;
    if (isWrittenOff(statusNow(store, invoices(store).get(invoiceId)!))) return [];
    // A null from `forTimeLeft` means that nothing of the charge counts as owed. Negative charges
    // are left out here but stay in `total`, so a credit on the same invoice offsets the excess:
    // 770 billed, 550 owed and a credit of 220 leave 0, and no note.
    const owed = all.flatMap(({ charge }) => (charge.price > 0 ? (forTimeLeft(store, charge) ?? []) : []));
    const total = sum(all.flatMap(({ charge }) => [charge.price, charge.tax]));
    const rest = minus(total, sum(owed.flatMap(({ price, taxrates }) => [price, ...taxrates.map(({ tax }) => tax)])));
    if (rest <= 0) return [];
    const days = (end: keyof StoredItem & ('startdate' | 'enddate')) =>
      all.flatMap(({ item }) => (item.price > 0 ? item[end] : [])).sort();
    const [first, last] = [days('startdate')[0]!, days('enddate').at(-1)!];
    const name = `"${rateTypeName(ratetypeId)}" is on invoice ${invoiceId}`;
    const amount = `${shownMoney(rest)} of it are for`;
    return last > departure
      ? `${name} until ${shownDay(last)}, the stay ends on ${shownDay(departure)}: ${amount} later days.`
      : `${name} from ${shownDay(first)} on, the stay begins on ${shownDay(arrival)}: ${amount} earlier days.`;
  });
}

/** The rates that were agreed for the stay end before it does, and those of its room go on. */
function otherPrices(store: Store, stay: Stay): string[] {
  const texts = runsFor(store, { stayId: stay.id, contactId: null, assignedguestinstanceId: null }).flatMap(
    ({ link, run }) => {
      const rates = ratesOfLink(store, link);
      const agreed = rates
        .filter(({ stayId }) => stayId)
        .toSorted((one, other) => (one.enddate < other.enddate ? 1 : -1))[0];
      // If the last agreed rate ends on 14 June, the price of 15 June is looked up, provided that
      // the run still has nights then. Without an agreed rate, or without a rate on that day,
      // there is no note.
      const from = agreed && dayPlus(agreed.enddate, { days: 1 });
      const next = from && from < run.nightsUntil && rateOn(rates, from);
      if (!next) return [];
      const { ratetypeId } = itemTemplates(store).get(link.invoiceitemtemplateId)!;
      const text = `"${rateTypeName(ratetypeId)}" costs ${shownMoney(next.price)} from ${shownDay(from)} on: the rates under "Set Financials" end before.`;
      return agreed.payorId ? `${text} Until then, ${contactName(store, agreed.payorId)} pays.` : text;
    },
  );
  // Several schedules with the same rate type and price give the same sentence, which is shown
  // once.
  return [...new Set(texts)];
}

/** None for a template with a price of its own. */
function ratesOfLink(store: Store, link: ScheduleLink): StoredRate[] {
  const { priceFrom, priceratetypeId } = itemTemplates(store).get(link.invoiceitemtemplateId)!;
  const stay = stays(store).get(stayIdOf(link) ?? 0);
  if (priceFrom !== 'rate' || !stay) return [];
  return ratesForStay(store, stay, priceratetypeId ?? 0, link.assignedguestinstanceId);
}
