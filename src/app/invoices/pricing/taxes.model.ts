import { minus, product, share, sum } from '../../shared/money/money.model.ts';
import { PriceType, type TaxRateType } from '../billing-setup.model.ts';
import type { Charge, InvoiceItem, Priced, TaxRate } from '../invoice-item.model';
import { billedDays, calculateInvoiceItem, dayNumber, hasBorderNight, nightCount, noonOf } from './pricing.model.ts';

/**
 * A rate as it applies to the period of an item; nothing where it has ended before. `freeFrom` is the number of the first
 * day without it. A nightly rate counts the day after its last night too.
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

/** The charge with its taxes: those of its `locationrates` that the item is subject to. */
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
  // The charge's share of the item, with its sign: a credit gives the tax of its nights back.
  const per = Math.abs(item.price);
  if (rate.taxratenightly) return { tax: product([rate.taxratenightly, days - 1, price], { per }) };
  return rate.taxratedaily ? { tax: product([rate.taxratedaily, days, price], { per }) } : {};
}

/** The item with the sums of its charges: prices, taxes, and each type of tax. */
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
 * Whether a stored item keeps its rates, however it is split: its price, its days, its kinds of tax and whom it is for stay. A
 * new rate is for what is billed from then on. What has yet to follow its stay is taxed anew.
 */
export function keepsTaxes(stored: Taxed, item: Taxed): boolean {
  const basis = ({ startdate, enddate, invoiceenddate, ...one }: Taxed) =>
    JSON.stringify([
      [one.price, one.pricetypeId, ...[startdate, enddate, invoiceenddate].map((day) => day?.slice(0, 10))],
      [Boolean(one.taxable), one.taxratetypeIds?.toSorted(), one.assignedguestinstanceId || null],
    ]);
  return basis(stored) === basis(item) && (!stored.outdatedBy || Boolean(stored.staysAsItIs));
}

/** The rates with which charges were taxed. */
export const ratesOfCharges = (charges: readonly Pick<Charge, 'taxrates'>[]): TaxRate[] => [
  ...new Map(charges.flatMap(({ taxrates }) => taxrates ?? []).map((rate) => [rate.taxrateId, rate])).values(),
];

/** A charge whose item has got other days: its rates apply to these as far as they did to the former ones. */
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
 * An item of which only a part is taxed, cut on each day on which a tax ends; any other item alone, and so one that costs
 * too little to be shared.
 * The slices have each night once, and their prices and taxes add up to the item's, charge by charge.
 */
export function splitAtThresholds(item: InvoiceItem): InvoiceItem[] {
  const rates = item.charges.flatMap(({ taxrates }) => taxrates ?? []);
  if (!rates.some(({ adjusted }) => adjusted)) return [item];
  const start = dayNumber(item.startdate!);
  const ending = rates.filter((rate) => freeFrom(rate) > start && freeFrom(rate) < start + billedDays(item));
  const cuts = [...new Set(ending.map(freeFrom))].sort((one, other) => one - other);
  if (!cuts.length) return [item];

  const periods = [start, ...cuts].map((first, index) => ({
    ...item,
    startdate: noonOf(first),
    // The last one ends as the item does: with an `invoiceenddate` of its own, any other end would cost a night more.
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

/** The day after the last taxed night. Only the rates know whether the stay goes on after the last day of an item. */
function nightsEnd(item: InvoiceItem, rates: TaxRate[]): string | null | undefined {
  const nightly = rates.find((rate) => !rate.taxratepercentage && rate.taxratenightly && rate.taxable);
  if (!nightly || item.pricetypeId === PriceType.nightly) return item.invoiceenddate;
  return noonOf(dayNumber(item.startdate!) + nightly.taxable!.days - 1 + (nightly.nonTaxable?.days ?? 0));
}

/** By so much at most, the tax of a slice may differ from what it would be alone. */
export const oddCents = 0.02;

/** Whether each slice got its part of prices and taxes: the few cents of a cheap item can't be shared so finely. */
function isShared(item: InvoiceItem, slices: InvoiceItem[], evened: InvoiceItem[]): boolean {
  const taxes = (all: InvoiceItem[]) =>
    all.flatMap(({ charges }) => charges.flatMap(({ taxrates }) => taxrates!.map(({ tax }) => tax)));
  const alone = taxes(slices);
  return (
    sum(slices.map(({ price }) => price)) === item.price &&
    taxes(evened).every((tax, index) => Math.abs(minus(tax, alone[index])) <= oddCents)
  );
}

/** Keeps the base price where it leads to this price; a fraction of a month seldom does. */
function pricedAt<T extends Priced>(period: T, price: number): T {
  const priced = calculateInvoiceItem(period);
  return priced.price === price ? priced : calculateInvoiceItem({ ...priced, price }, 'base');
}

/** Each slice has rounded its taxes; what that made of a tax of the whole is set right in the last slice that has it. */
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
