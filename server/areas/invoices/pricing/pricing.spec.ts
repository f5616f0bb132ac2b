/*
 * Checks the shared calculations for invoice items: quantities and prices from dates, names that
 * contain these dates, the division of amounts, taxes, and the cutting of an item where a tax
 * ends. Most tests are tables whose rows give the input and the expected result, with a label for
 * the report. The later tests chain the functions as one flow: an item is priced, its charges are
 * refreshed and taxed, and the result is split. No state is shared but constants, so the tests can
 * run in any order.
 */
import { describe, expect, test } from 'vitest';

import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import type { InvoiceItem, Priced, TaxRate } from '../../../../src/app/invoices/invoice-item.model.ts';
import { filledFor, namedAnew, shownEnd } from '../../../../src/app/invoices/pricing/naming.model.ts';
import {
  calculateInvoiceItem,
  dayNumber,
  pricingProblem,
  refreshInvoiceItemCharges,
} from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { rateForPeriod, splitAtThresholds, updateChargeTax } from '../../../../src/app/invoices/pricing/taxes.model.ts';
import { invoiceTotals } from '../../../../src/app/invoices/pricing/totals.model.ts';
import { product, roundCurrency, share, shownMoney, sum } from '../../../../src/app/shared/money/money.model.ts';
import { shownDay } from '../../../platform/days.ts';

// The calculations that the console and the server share.

const { nightly, daily, monthly, full, per30Days } = PriceType;

// Each row gives the price type, the two dates, fields that replace the defaults, and the expected
// quantity and price. The price comes from the rounded quantity: 2 months and 15 of 31 days are
// 2.48, and 2.48 times 1234.56 is 3061.71. The row with time zones has both moments on March 10 in
// UTC, yet expects two nights, because the dates count as written.
test.each<[string, number, string, string, Partial<Priced>, number | undefined, number]>([
  ['five nights', nightly, '2024-03-10', '2024-03-15', { baseprice: 80 }, 5, 400],
  ['six days', daily, '2024-03-10', '2024-03-15', {}, 6, 600],
  ['two months and 15 of 31 days', monthly, '2024-01-01', '2024-03-15', { baseprice: 1234.56 }, 2.48, 3061.71],
  ['a month from its middle', monthly, '2024-01-15', '2024-02-14', {}, 1, 100],
  ['six days of a month', monthly, '2024-01-15', '2024-01-20', {}, 0.19, 19],
  ['a calendar month', monthly, '2024-01-01', '2024-01-31', {}, 1, 100],
  ['months from the 31st', monthly, '2023-01-31', '2023-03-31', {}, 2.13, 213],
  ['six days from the 31st', monthly, '2023-01-31', '2023-02-05', {}, 0.19, 19],
  ['thirty days', per30Days, '2024-01-01', '2024-01-30', {}, 1, 100],
  ['a third of thirty days', per30Days, '2024-01-01', '2024-01-10', {}, 0.33, 33],
  ['a fixed price', full, '2024-01-01', '2024-01-10', { baseprice: 250 }, undefined, 250],
  ['three of it', full, '2024-01-01', '2024-01-10', { baseprice: 250, quantity: 3 }, 3, 750],
  ['the border night', nightly, '2024-01-01', '2024-01-31', { invoiceenddate: '2024-02-15' }, 31, 3100],
  ['the last part has none', nightly, '2024-02-01', '2024-02-15', { invoiceenddate: '2024-02-15' }, 14, 1400],
  ['half a cent goes up', nightly, '2024-03-10', '2024-03-11', { baseprice: 1.005 }, 1, 1.01],
  ['and down for a credit', nightly, '2024-03-10', '2024-03-11', { baseprice: -1.005 }, 1, -1.01],
  ['days as they are written', nightly, '2024-03-09T23:00:00-08:00', '2024-03-11T00:30:00+13:00', {}, 2, 200],
])('calculates quantity and price: %s', (_name, pricetypeId, startdate, enddate, more, quantity, price) => {
  const item = calculateInvoiceItem<Priced>({ pricetypeId, startdate, enddate, baseprice: 100, price: 0, ...more });
  expect([item.quantity, item.price, pricingProblem(item)]).toEqual([quantity, price, '']);
  // Calculating a finished item again must not change it, or amounts would drift each time an item
  // is handled.
  expect(calculateInvoiceItem(item)).toEqual(item);
});

test('a nightly item needs a night', () => {
  const day = { startdate: '2024-03-10', enddate: '2024-03-10', pricetypeId: nightly, baseprice: 100, price: 0 };
  const item = calculateInvoiceItem<Priced>(day);
  expect([item.quantity, item.price, pricingProblem(item)]).toEqual([0, 0, 'There is no night between these dates']);
  // The same single day has a night once the whole item ends later, since the night after
  // `enddate` then belongs to this part.
  const goesOn = calculateInvoiceItem<Priced>({ ...day, invoiceenddate: '2024-03-15' });
  expect([goesOn.quantity, pricingProblem(goesOn)]).toEqual([1, '']);
});

// The columns after the price type are the end of this part, the end of the whole item, and the
// end that a name shows. Only nights that go on move the shown end by a day: a part until 03/30
// includes that night and so lasts until 03/31.
test.each<[string, number, string, string | undefined, string]>([
  ['nights', nightly, '2024-03-31', undefined, '03/31/2024'],
  ['the last nights of a stay', nightly, '2024-03-31', '2024-03-31', '03/31/2024'],
  ['nights that go on in another item', nightly, '2024-03-30', '2024-04-15', '03/31/2024'],
  ['a single one of these', nightly, '2024-03-10', '2024-04-15', '03/11/2024'],
  ['days', daily, '2024-03-30', '2024-04-15', '03/30/2024'],
  ['a single day', daily, '2024-03-10', undefined, '03/10/2024'],
  ['a month', monthly, '2024-04-09', '2024-06-15', '04/09/2024'],
  ['a fixed price', full, '2024-03-10', undefined, '03/10/2024'],
])('a name says until when an item lasts, also after a correction: %s', (_what, pricetypeId, enddate, whole, end) => {
  const item = { startdate: '2024-03-10', enddate, invoiceenddate: whole, pricetypeId, price: 0 };
  const [name, comment] = [`Room 03/10/2024 to ${end}`, `Until ${end}, paid on 01/02/2024`];
  expect(filledFor('Room [invoiceitem.startdate] to [invoiceitem.enddate]', item)).toBe(name);

  const later = { ...item, startdate: '2024-05-01', enddate: '2024-05-03', invoiceenddate: null };
  // The corrected item comes first and the one before the correction second, whose dates are
  // looked for in the old texts. Names of charges contain the name of the item and have to follow
  // it.
  const anew = (invoiceitemname: string) =>
    namedAnew({ ...later, invoiceitemname, comment, charges: [{ chargename: `Half of ${name}` }] }, item);
  expect(anew(name)).toMatchObject({
    invoiceitemname: 'Room 05/01/2024 to 05/03/2024',
    charges: [{ chargename: 'Half of Room 05/01/2024 to 05/03/2024' }],
  });
  // Names may also contain the last night.
  const stored = shownDay(enddate);
  // For nights that go on, `enddate` is a day before the shown end, so a name with either date has
  // to be recognized.
  expect(anew(`Room 03/10/2024 to ${stored}`).invoiceitemname).toBe('Room 05/01/2024 to 05/03/2024');
  // The comment contains only the end date. Where that is also the first day, the result for the
  // comment is not checked.
  if (shownEnd(item) > item.startdate) expect(anew(name).comment).toBe('Until 05/03/2024, paid on 01/02/2024');
});

// The typed price is divided by the quantity and kept to four decimals: 300 for seven nights gives
// 42.8571. The border night makes four nights five, so 300 gives 60. Without a night, the old base
// price of 1 stays.
test.each<[string, string, Partial<Priced>, number]>([
  ['four nights', '2024-03-14', {}, 75],
  ['seven nights', '2024-03-17', {}, 42.8571],
  ['with the border night', '2024-03-14', { invoiceenddate: '2024-04-01' }, 60],
  ['no night to divide by', '2024-03-10', {}, 1],
])('keeps a typed price of 300 and calculates the base price: %s', (_name, enddate, more, baseprice) => {
  const item = { pricetypeId: nightly, startdate: '2024-03-10', enddate, baseprice: 1, price: 300, ...more };
  expect(calculateInvoiceItem(item, 'base')).toMatchObject({ baseprice, price: 300 });
});

// The parts add up to the amount to the cent. Of 100 in three, the last part takes the odd cent,
// and a credit mirrors this. A single cent goes whole to the first part. If all weights are 0, the
// parts are equal.
test.each([
  [100, [1, 1, 1], [33.33, 33.33, 33.34]],
  [-100, [1, 1, 1], [-33.33, -33.33, -33.34]],
  [90, [60, 40], [54, 36]],
  [0.01, [1, 1, 0], [0.01, 0, 0]],
  [10, [0, 0], [5, 5]],
])('divides %s in the proportions %j', (amount, weights, parts) => expect(share(amount, weights)).toEqual(parts));

/**
 * Counts of days with and without tax. With 20 and 10, two thirds of a charge is taxable, so 6% of
 * 100 comes to 4.
 */
const days = (taxed: number, free = 0) => ({ taxable: { days: taxed }, nonTaxable: { days: free } });

// Tax by night or day is found for the whole item, then reduced to the charge's part of its price.
// Four nights at 3.5 are 14, and a charge of 100 out of 400 bears 3.5 of it. Three taxable days
// hold two nights, which gives 7 and a part of 1.75. The item price of 0 checks that this division
// does no harm.
test.each<[string, Partial<TaxRate>, charge: number, item: number, tax: number, adjusted?: true]>([
  ['six percent', { taxratepercentage: 0.06 }, 100, 400, 6],
  ['of two thirds', { taxratepercentage: 0.06, ...days(20, 10) }, 100, 400, 4, true],
  ['of a credit', { taxratepercentage: 0.065 }, -10.1, -10.1, -0.66],
  ['a quarter of four nights', { taxratenightly: 3.5 }, 100, 400, 3.5],
  ['of two taxable nights', { taxratenightly: 3.5, ...days(3) }, 100, 400, 1.75],
  ['the nights of a credit', { taxratenightly: 3.5 }, -100, -400, -3.5],
  ['the days of a credit', { taxratedaily: 2 }, -400, -400, -10],
  ['five days', { taxratedaily: 2 }, 400, 400, 10],
  ['nothing for a free item', { taxratenightly: 3.5 }, 0, 0, 0],
  ['a type that the item lacks', { taxratepercentage: 0.06, taxratetypeId: 2 }, 100, 400, 0],
])('calculates the tax: %s', (_name, rate, price, itemPrice, tax, adjusted?) => {
  const item = { price: itemPrice, startdate: '2024-03-10', enddate: '2024-03-14', taxratetypeIds: [1] };
  // `rate` is spread last so that a row can replace the tax type with one that the item lacks.
  const charge = updateChargeTax({ price, locationrates: [{ taxrateId: 1, taxratetypeId: 1, ...rate }] }, item);
  expect([charge.tax, charge.taxrates[0]?.adjusted]).toEqual([tax, adjusted]);
});

describe('an item that continues after a tax has ended', () => {
  const [startdate, enddate] = ['2024-01-01', '2024-02-29'];
  // The item lasts 60 days. Two rates end after 30 and 45 days, which calls for cuts after January
  // 30 and February 14, and the other two have no end.
  const rates: TaxRate[] = [
    { taxrateId: 1, taxratetypeId: 1, taxratepercentage: 0.04 },
    { taxrateId: 2, taxratetypeId: 1, taxratenightly: 1.5 },
    { taxrateId: 3, taxratetypeId: 1, taxratepercentage: 0.05875, taxableThreshold: 30 },
    { taxrateId: 4, taxratetypeId: 1, taxratedaily: 0.75, taxableThreshold: 45 },
  ];
  // A rate without a threshold gets Infinity and so never ends. A rate that yields nothing for the
  // period is dropped by the empty list.
  const ratesFor = (item: Priced) =>
    rates.flatMap(
      (rate) => rateForPeriod(rate, item, dayNumber(startdate) + (rate.taxableThreshold ?? Infinity)) ?? [],
    );

  test.each([
    [nightly, 99.99, [30, 15, 14]],
    [daily, 33.3333, [30, 15, 15]],
    [monthly, 2851.07, [0.97, 0.48, 0.52]],
    [full, -1000.01, [1, 1, 1]],
  ])('with price type %s at %s is cut where taxes end, and the slices add up', (pricetypeId, baseprice, quantities) => {
    const base = {
      invoiceitemname: '',
      pricetypeId,
      baseprice,
      quantity: 1,
      price: 0,
      startdate,
      enddate,
      taxratetypeIds: [1],
    };
    // Three equal charges make most prices indivisible to the cent, so errors in rounding would
    // show in the sums below.
    const three = [1, 2, 3].map((payeeId) => ({ chargename: '', price: 1, tax: 0, payeeId }));
    const priced = calculateInvoiceItem<InvoiceItem>({ ...base, charges: three });
    // The taxes are set for the whole item before it is cut. They are the amounts that the slices
    // have to add up to.
    const charges = refreshInvoiceItemCharges(priced).map((charge) =>
      updateChargeTax({ ...charge, locationrates: ratesFor(priced) }, priced),
    );
    const slices = splitAtThresholds({ ...priced, charges });

    expect(slices.map((slice) => `${slice.startdate!.slice(5, 10)} ${slice.enddate!.slice(5, 10)}`)).toEqual([
      '01-01 01-30',
      '01-31 02-14',
      '02-15 02-29',
    ]);
    // By night, the first slice has 30 although it runs from January 1 to 30, because the item
    // goes on after it. The last slice ends with the item and has 14 nights in 15 days.
    expect(slices.map(({ quantity }) => quantity)).toEqual(quantities);
    expect(slices.at(-1)!.invoiceenddate, 'would add a night once its end is changed').toBeUndefined();
    for (const slice of slices) {
      expect([pricingProblem(slice), invoiceTotals(slice).sub]).toEqual(['', slice.price]);
      // The tax of each slice differs by a few cents at most from the tax that it would have alone.
      for (const { price, tax } of slice.charges)
        expect(Math.abs(updateChargeTax({ price, locationrates: ratesFor(slice) }, slice).tax - tax)).toBeLessThan(
          0.035,
        );
    }
    // Compares by place: the slices of one payee's charge must together equal that charge before
    // the cut, or a payee would owe a different amount.
    charges.forEach((charge, place) =>
      expect(invoiceTotals({ charges: slices.map((slice) => slice.charges[place]!) })).toEqual(
        invoiceTotals({ charges: [charge] }),
      ),
    );
    // One rate ends at each cut, so the slices carry four, three and two.
    expect(slices.map((slice) => slice.charges[0]!.taxrates!.length)).toEqual([4, 3, 2]);
  });

  test('includes the night of its last day if the stay continues', () => {
    const item = { invoiceitemname: '', pricetypeId: daily, baseprice: 40, quantity: 60, price: 2400 };
    const whole = { ...item, startdate, enddate, taxratetypeIds: [1] };
    // The rates are made for an item that goes on until March 31, while `whole` itself doesn't say
    // so. At 1.5 a night, the last 15 days then bear 15 nights, or 22.5. If the stay ended there,
    // it would be 14 nights and 21.
    const locationrates = ratesFor({ ...whole, invoiceenddate: '2024-03-31' });
    const charge = updateChargeTax({ chargename: '', price: 2400, payeeId: 1, tax: 0, locationrates }, whole);
    const slices = splitAtThresholds({ ...whole, charges: [charge] });
    const nights = slices.map((slice) => slice.charges[0]!.taxrates!.find(({ taxrateId }) => taxrateId === 2)!.tax);
    expect(nights).toEqual([45, 22.5, 22.5]);
  });

  test('is not cut if its price is too small to be divided, so its taxes stay correct', () => {
    // 0.02 has fewer cents than there would be slices, so this item stays in one piece. From 1.03
    // on, the rows expect three slices. In each case the taxes of the slices must add up to the
    // tax before the cut.
    const cut = [0.02, 1.03, 400].map((price) => {
      const item = {
        pricetypeId: full,
        baseprice: price,
        quantity: 1,
        price,
        startdate,
        enddate,
        taxratetypeIds: [1],
      };
      const charges = refreshInvoiceItemCharges({ ...item, invoiceitemname: '', charges: [] }, [1]).map((charge) =>
        updateChargeTax({ ...charge, locationrates: ratesFor(item) }, item),
      );
      const slices = splitAtThresholds({ ...item, invoiceitemname: '', charges });
      expect(sum(slices.flatMap((slice) => slice.charges.map(({ tax }) => tax)))).toBe(charges[0]!.tax);
      return slices.length;
    });
    expect(cut).toEqual([1, 3, 3]);
  });
});

// Plain floating point gives 0.30000000000000004 for 0.1 + 0.2, and holds 2.675 as slightly less,
// which would round down to 2.67. The totals must come to exactly 0.44, or a paid invoice would
// keep a tiny remainder.
test('sums and products are exact, and all amounts have the same format', () => {
  const charges = [0.1, 0.2].map((price) => ({ price, tax: 0.07 }));
  expect(invoiceTotals({ charges, payments: [{ paymentamount: 0.44 }] })).toMatchObject({ full: 0.44, remaining: 0 });
  expect(invoiceTotals({ charges, payments: null }).remaining).toBe(0.44);
  expect([sum(['100', 7.5]), product([1.1, 1.1]), roundCurrency(2.675)]).toEqual([107.5, 1.21, 2.68]);
  // An amount that rounds to zero loses its minus sign, and null is shown as empty text instead of
  // $0.00.
  expect([1234.5, -20, -0.001, null].map(shownMoney)).toEqual(['$1,234.50', '-$20.00', '$0.00', '']);
});
