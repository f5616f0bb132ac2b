/*
 * Checks the rules for rates and discounts with tables of cases: which rates overlap, which stored
 * ones a new rate replaces, which days a change leaves unpriced, and what a list of rates costs.
 * The cases build their rates with `date` and `rate`, which put all short days into 2027, and
 * state only what differs from a plain nightly rate of 100. No server or component is involved,
 * since the tested functions work on plain values.
 */
import { rangeProblems } from './discount.model';
import { countReplaced, daysLost, type UnitRate } from './grid/replaced-rates';
import { type Rate, ratesClash } from './rate.model';
import { rateTotals } from './timeline/rate-totals';

/**
 * An empty day gives null, which stands for a missing start or end.
 */
const date = (day: string) => (day ? `2027-${day}T12:00:00.000Z` : null);
/**
 * `more` is spread last, so a case can override each default, even the dates.
 */
const rate = (start: string, end: string, more: Rate = {}): Rate => ({
  ratetypeId: 1,
  pricetypeId: 1,
  price: 100,
  startdate: date(start),
  enddate: date(end),
  ...more,
});

test.each([
  ['sharing the last day', rate('01-10', '01-20'), true],
  ['starting the day after', rate('01-11', '01-20'), false],
  ['the same days', rate('01-01', '01-10', { companyId: null }), true],
  ['another company', rate('01-01', '01-10', { companyId: 2 }), false],
  ['another assigned record', rate('01-01', '01-10', { assignedguestinstanceId: 2 }), false],
  ['another type', rate('01-01', '01-10', { ratetypeId: 2 }), false],
  ['only a start, on its first day', rate('01-01', ''), false],
  ['only a start, on its last day', rate('01-10', ''), true],
  ['only an end, on its first day', rate('', '01-01'), true],
  ['only an end, on its last day', rate('', '01-10'), false],
  ['no dates', rate('', ''), false],
])('a rate from January 1 to 10 compared with another one: %s (overlap: %s)', (_name, other, clashes) => {
  const stored = rate('01-01', '01-10');
  // Compared both ways, because `ratesClash` first picks the rate that has both dates, and the
  // order of its arguments must not matter. A rate with only a start on January 10 clashes, as
  // 01-01 < 01-10 <= 01-10; one that starts on January 1 doesn't, as the first comparison is
  // strict.
  expect([ratesClash(stored, other), ratesClash(other, stored)]).toEqual([clashes, clashes]);
});

test.each<[string, Partial<UnitRate>, number]>([
  ['within', {}, 1],
  ['just the same days', { startdate: '2027-01-01', enddate: '2027-12-31' }, 1],
  ['a day longer', { enddate: '2028-01-01' }, 0],
  ['of another unit', { unitId: 8 }, 0],
  ['for a company', { companyId: 3 }, 0],
  ['that is moved along', { rateId: 5 }, 0],
  ['of a unit without one', { rateId: undefined }, 0],
])('number of stored rates that a new rate for 2027 replaces, if the stored one is: %s', (_which, other, replaced) => {
  // This rate is both stored and written under id 5, so it never counts as replaced. A result of 1
  // can come only from `summer`.
  const year = { rateId: 5, unitId: 7, companyId: null, startdate: '2027-01-01', enddate: '2027-12-31' };
  const summer = { ...year, rateId: 6, startdate: '2027-06-01', enddate: '2027-08-31', ...other };
  expect(countReplaced([year, summer], [year])).toBe(replaced);
});

test.each([
  ['2027-01-01', '2027-12-31', ''],
  ['2026-12-01', '2028-12-31', ''],
  ['2027-03-01', '2027-12-31', 'before Mar 1, 2027'],
  ['2027-03-01', '2027-03-31', 'before Mar 1, 2027 and after Mar 31, 2027'],
])('a rate for 2027 that is changed to %s until %s loses these days: "%s"', (startdate, enddate, lost) => {
  const year = { rateId: 5, unitId: 7, companyId: null, startdate: '2027-01-01', enddate: '2027-12-31' };
  // A unit without a rate has no id. It comes first in the list to show that the lookup by id
  // still finds the rate of the other unit.
  const unpriced = { ...year, rateId: undefined, unitId: 8 };
  expect(daysLost([unpriced, year], [{ ...year, startdate, enddate }])).toBe(lost);
});

test.each([
  [[], '0.00', ''],
  [[rate('01-01', '01-10')], '900.00', '$100.00 per night'],
  [[rate('01-01', '01-01')], '0.00', ''],
  [[rate('03-01', '04-09', { pricetypeId: 2 })], '4000.00', '$100.00 per day'],
  [[rate('01-01', '01-31', { pricetypeId: 3 })], '100.00', '$100.00 per month'],
  [[rate('01-01', '01-15', { pricetypeId: 3, price: 3100 })], '1500.00', '$3100.00 per month'],
  [[rate('01-15', '03-03', { pricetypeId: 3, price: 2800 })], '4500.00', '$2800.00 per month'],
  [[rate('01-01', '01-15', { pricetypeId: 4, price: 250 })], '250.00', '$250.00 '],
  [[rate('01-01', '01-15', { pricetypeId: 5 })], '50.00', '$100.00 per 30 days'],
  [[rate('01-01', '01-02'), rate('01-03', '01-03', { pricetypeId: 2 })], '300.00', ''],
])('total and average of a list of rates, case %#', (rates, total, average) => {
  // January 1 to 10 has 9 nights, so 900. Months run from the rate's first day: January 15 to
  // March 3 at 2800 is one month up to February 14, then 17 of the 28 days up to March 14, so 2800
  // + 1700 = 4500.
  expect(rateTotals(rates)).toEqual({ total, average });
});

// A rate later in the list is the newer one. It takes over its days only from rates with the same
// type, company and expense flag that are for this stay or have no assigned record; otherwise both
// prices are added.
describe('the total of a stay with two prices', () => {
  const stayId = 42;
  const monthly = { pricetypeId: 3, price: 3100 };
  const quarter = rate('01-01', '03-31', monthly);
  const february = (more: Rate = {}) =>
    rate('02-01', '02-28', { ...monthly, price: 2800, assignedguestinstanceId: stayId, ...more });
  // Nights at the default price have no assigned record, while those at another price belong to
  // the stay. This shows that a stay's own price replaces a general one.
  const nights = (start: string, end: string, price = 100) =>
    rate(start, end, { price, assignedguestinstanceId: price === 100 ? null : stayId });

  // The full quarter costs 3 x 3100 = 9300. With a newer February it is 3100 + 2800 + 3100 = 9000,
  // and if February is added instead, 9300 + 2800 = 12100. Seven nights at 50 within a month leave
  // 24 of 31 days at 3100, so 2400 + 350 = 2750.
  test.each([
    ['a newer price replaces the older one for its month', [quarter, february()], '9000.00'],
    ['a newer price for all months replaces the older one', [february(), quarter], '9300.00'],
    ['a price of another type is added', [quarter, february({ ratetypeId: 2 })], '12100.00'],
    ['a price for a company is added', [quarter, february({ companyId: 2 })], '12100.00'],
    ['a price for another guest is added', [quarter, february({ assignedguestinstanceId: 43 })], '12100.00'],
    ['what the landlord gets is added', [quarter, february({ isExpense: 1 })], '12100.00'],
    ['a fixed price counts once, also around a newer price', [{ ...quarter, pricetypeId: 4 }, february()], '5900.00'],
    ['a fixed price ends if a newer one has its days', [february({ pricetypeId: 4 }), quarter], '9300.00'],
    ['the night between two nightly prices counts', [nights('01-01', '01-10'), nights('01-11', '01-20')], '1900.00'],
    ['the last night before a free day does not', [nights('01-01', '01-10'), nights('01-12', '01-20')], '1700.00'],
    ['three cheaper nights in between', [nights('01-01', '01-31'), nights('01-10', '01-12', 80)], '2940.00'],
    ['seven nights within a month', [rate('01-01', '01-31', monthly), nights('01-10', '01-16', 50)], '2750.00'],
  ])('%s', (_what, rates, total) => {
    expect(rateTotals(rates, stayId).total).toBe(total);
  });
});

test.each([
  ['1-7 8-14', []],
  ['1-7 7-14', ['overlap']],
  ['1-20 5-10', ['overlap']],
  ['5-5', ['before']],
])('finds the errors in the discount ranges %s', (text, words) => {
  const ranges = text.split(' ').map((range) => {
    const [startday, endday] = range.split('-').map(Number);
    return { startday: startday!, endday: endday! };
  });
  // Each word must match one message, in the same order, so an additional message fails the case
  // too.
  expect(rangeProblems(ranges)).toEqual(words.map((word) => expect.stringContaining(word) as string));
});
