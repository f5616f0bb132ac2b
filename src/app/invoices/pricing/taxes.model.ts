import { minus, product, share, sum } from '../../shared/money/money.model.ts';
import { PriceType, type TaxRateType } from '../billing-setup.model.ts';
import type { Charge, InvoiceItem, Priced, TaxRate } from '../invoice-item.model';
import { billedDays, calculateInvoiceItem, dayNumber, hasBorderNight, nightCount, noonOf } from './pricing.model.ts';

/**
 * Calculates how many days of an item's period are taxed by a rate. Undefined if the tax ended before the period. `freeFrom` is
 * the number of the first day without this tax. For nightly rates, `taxable.days` includes the day after the last night.
 */
export function rateForPeriod(rate: TaxRate, item: Priced, freeFrom = Infinity): TaxRate | undefined {
  const start = dayNumber(item.startdate!);
  if (freeFrom <= start) return undefined;
  const nights = nightCount(item);
  let all = nights + 1;
  if (rate.taxratepercentage) all = billedDays(item);
  else if (rate.taxratenightly) all = nights + Number(hasBorderNight(item));
  const taxed = Math.min(all, freeFrom - start);
  const end = taxed < all ? freeFrom : start + nights;
  return {
    ...rate,
    taxable: {
      days: taxed + Number(!rate.taxratepercentage && Boolean(rate.taxratenightly)),
      range: { start: noonOf(start), end: noonOf(end) },
    },
    nonTaxable: { days: all - taxed },
  };
}

/** Calculates the taxes of a charge. Of its `locationrates`, only the tax types of the item apply. */
export function updateChargeTax<C extends Pick<Charge, 'price' | 'locationrates'>>(charge: C, item: Priced) {
  const taxrates = (charge.locationrates ?? [])
    .filter(({ taxratetypeId }) => item.taxratetypeIds?.includes(taxratetypeId))
    .map((rate): TaxRate => ({ ...rate, ...taxOf(rate, charge.price, item) }));
  return withTaxes(charge, taxrates);
}

export const withTaxes = <C extends object>(charge: C, taxrates: TaxRate[]) => ({
  ...charge,
  taxrates,
  tax: sum(taxrates.map(({ tax }) => tax)),
});

function taxOf(rate: TaxRate, price: number, item: Priced): Pick<TaxRate, 'tax' | 'adjusted'> {
  const [taxed, free] = [rate.taxable?.days ?? 0, rate.nonTaxable?.days ?? 0];
  if (rate.taxratepercentage) {
    if (!free) return { tax: product([rate.taxratepercentage, price]) };
    return { tax: product([rate.taxratepercentage, price, taxed], { per: taxed + free }), adjusted: true };
  }
  const days = taxed || nightCount(item) + 1;
  // The charge's share of the item. The sign stays, because a credit also gives back the nightly tax.
  const per = Math.abs(item.price);
  if (rate.taxratenightly) return { tax: product([rate.taxratenightly, days - 1, price], { per }) };
  return rate.taxratedaily ? { tax: product([rate.taxratedaily, days, price], { per }) } : {};
}

/** Adds the totals of the charges to an item: the price, the tax, and the tax of each type. */
export function withSums<T extends Pick<InvoiceItem, 'charges' | 'taxratetypeIds'>>(
  item: T,
  types: readonly TaxRateType[],
) {
  const rates = item.charges.flatMap(({ taxrates }) => taxrates ?? []);
  const taxOfType = (type: number) => sum(rates.map(({ taxratetypeId, tax }) => (taxratetypeId === type ? tax : 0)));
  return {
    ...item,
    total: sum(item.charges.map(({ price }) => price)),
    tax: sum(item.charges.map(({ tax }) => tax)),
    taxrates: types
      .filter(({ reftaxratetypeId }) => item.taxratetypeIds?.includes(reftaxratetypeId))
      .map((type) => ({ ...type, tax: taxOfType(type.reftaxratetypeId) })),
  };
}

type Taxed = Priced & Pick<InvoiceItem, 'taxable' | 'assignedguestinstanceId' | 'outdatedBy' | 'staysAsItIs'>;

/**
 * Whether a stored item keeps its tax rates when it is saved again. It does if price, days, tax types and stay are unchanged,
 * also if the split among payees is new: changed rates apply only to what is billed later. An item that has yet to follow a
 * change of its stay is taxed anew.
 */
export function keepsTaxes(stored: Taxed, item: Taxed): boolean {
  const basis = ({ startdate, enddate, invoiceenddate, ...rest }: Taxed) =>
    JSON.stringify([
      [rest.price, rest.pricetypeId, ...[startdate, enddate, invoiceenddate].map((day) => day?.slice(0, 10))],
      [Boolean(rest.taxable), rest.taxratetypeIds?.toSorted(), rest.assignedguestinstanceId || null],
    ]);
  return basis(stored) === basis(item) && (!stored.outdatedBy || Boolean(stored.staysAsItIs));
}

/** The tax rates that were applied to the charges, each once. */
export const ratesOfCharges = (charges: readonly Pick<Charge, 'taxrates'>[]): TaxRate[] => [
  ...new Map(charges.flatMap(({ taxrates }) => taxrates ?? []).map((rate) => [rate.taxrateId, rate])).values(),
];

/** Taxes a charge for new days of its item. A tax that ended on a certain day still ends on that day. */
export const taxedFor = <C extends Pick<Charge, 'price' | 'locationrates'>>(charge: C, item: Priced) =>
  updateChargeTax(
    {
      ...charge,
      locationrates: charge.locationrates?.flatMap((rate) => rateForPeriod(rate, item, freeFrom(rate)) ?? []),
    },
    item,
  );

const freeFrom = ({ taxable, nonTaxable }: TaxRate): number =>
  nonTaxable?.days && taxable?.range ? dayNumber(taxable.range.end) : Infinity;

/**
 * Splits an item on each day on which a tax ends, so that each slice is taxed completely or not at all. An item without such a
 * day stays whole, and so does one whose price is too small to be divided. No night is billed twice, and the prices and taxes
 * of the slices add up to those of the item, charge by charge.
 */
export function splitAtThresholds(item: InvoiceItem): InvoiceItem[] {
  const rates = item.charges.flatMap(({ taxrates }) => taxrates ?? []);
  if (!rates.some(({ adjusted }) => adjusted)) return [item];
  const start = dayNumber(item.startdate!);
  const ending = rates.filter((rate) => freeFrom(rate) > start && freeFrom(rate) < start + billedDays(item));
  const cuts = [...new Set(ending.map(freeFrom))].sort((a, b) => a - b);
  if (!cuts.length) return [item];

  const periods = [start, ...cuts].map((first, index) => ({
    ...item,
    startdate: noonOf(first),
    // The last slice gets no `invoiceenddate` of its own: if it differed from the end date, one more night would be billed.
    ...(index < cuts.length && {
      enddate: noonOf(cuts[index]! - 1),
      invoiceenddate: item.invoiceenddate ?? item.enddate,
    }),
    taxableThreshold: ending.find((rate) => freeFrom(rate) === (cuts[index] ?? cuts.at(-1)))!.taxableThreshold ?? 0,
  }));
  const prices = share(item.price, periods.map(billedDays));
  let left = item.charges.map(({ price }) => price);
  const slices = periods.map((period, index) => {
    const slice = pricedAt(period, prices[index]!);
    const shares = index < cuts.length ? share(slice.price, left) : left;
    left = left.map((price, place) => minus(price, shares[place]));
    const taxed = index < cuts.length ? slice : { ...slice, invoiceenddate: nightsEnd(item, rates) };
    const charges = item.charges.map((charge, place) => taxedFor({ ...charge, price: shares[place]! }, taxed));
    return { ...slice, charges };
  });
  const evened = withOddCents(slices, item.charges);
  return isShared(item, slices, evened) ? evened : [item];
}

/** The day after the last taxed night. Only the tax rates show whether the stay continues after the item's last day. */
function nightsEnd(item: InvoiceItem, rates: TaxRate[]): string | null | undefined {
  const nightly = rates.find((rate) => !rate.taxratepercentage && rate.taxratenightly && rate.taxable);
  if (!nightly || item.pricetypeId === PriceType.nightly) return item.invoiceenddate;
  return noonOf(dayNumber(item.startdate!) + nightly.taxable!.days - 1 + (nightly.nonTaxable?.days ?? 0));
}

/** The largest accepted rounding difference between a slice's tax and the tax calculated for the slice alone. */
export const oddCents = 0.02;

/** Whether prices and taxes could be divided fairly. This fails for items that cost only a few cents. */
function isShared(item: InvoiceItem, slices: InvoiceItem[], evened: InvoiceItem[]): boolean {
  const taxes = (all: InvoiceItem[]) =>
    all.flatMap(({ charges }) => charges.flatMap(({ taxrates }) => taxrates!.map(({ tax }) => tax)));
  const alone = taxes(slices);
  return (
    sum(slices.map(({ price }) => price)) === item.price &&
    taxes(evened).every((tax, index) => Math.abs(minus(tax, alone[index])) <= oddCents)
  );
}

/**
 * Keeps the base price if it gives exactly this price. Otherwise calculates a new one, which fractions of months mostly need.
 */
function pricedAt<T extends Priced>(period: T, price: number): T {
  const priced = calculateInvoiceItem(period);
  return priced.price === price ? priced : calculateInvoiceItem({ ...priced, price }, 'base');
}

/** Corrects rounding differences: in the last slice with a tax, so that the slices add up to the tax of the whole item. */
function withOddCents(slices: InvoiceItem[], whole: Charge[]): InvoiceItem[] {
  const evened = (rate: TaxRate, place: number): TaxRate => {
    const isSame = ({ taxrateId }: TaxRate) => taxrateId === rate.taxrateId;
    const parts = slices.flatMap(({ charges }) => charges[place]!.taxrates!.filter(isSame));
    if (parts.at(-1) !== rate) return rate;
    const others = sum(parts.slice(0, -1).map(({ tax }) => tax));
    return { ...rate, tax: minus(whole[place]!.taxrates!.find(isSame)!.tax, others) };
  };
  return slices.map((slice) => ({
    ...slice,
    charges: slice.charges.map((charge, place) =>
      withTaxes(
        charge,
        charge.taxrates!.map((rate) => evened(rate, place)),
      ),
    ),
  }));
}
