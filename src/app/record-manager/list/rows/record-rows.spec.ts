/*
 * Checks the calculations behind the list without rendering a component: the order and height of
 * rows, the payment marks, and the search for a row by scroll position. The tests share one
 * settings object and override single fields of it.
 */
import type { StayRecord } from '../../../records/record.model';
import { paymentMarks } from './record-marks';
import { recordRows, type RowSettings } from './record-rows';
import { RowHeightsStrategy } from './row-heights.strategy';

/**
 * Builds a stay from the few fields a test needs. The cast hides that the others are missing, so
 * code that reads more fields gets undefined.
 */
const stay = (customerguestinstanceId: number, more: Partial<StayRecord> = {}) =>
  ({ customerguestinstanceId, ...more }) as StayRecord;
const settings: RowSettings = {
  layout: 'wide',
  slim: false,
  showLabels: true,
  moreLines: () => 3,
  isOpen: () => true,
  childrenOf: ({ customerguestinstanceId }) =>
    customerguestinstanceId === 1 ? { shown: true, loading: false, stays: [stay(8), stay(9)] } : undefined,
};

it('lists expanded child stays below their master stay', () => {
  const rows = recordRows([stay(1), stay(2)], settings);
  expect(rows.map(({ record, child }) => [(record as StayRecord).customerguestinstanceId, child])).toEqual([
    [1, false],
    [8, true],
    [9, true],
    [2, false],
  ]);
});

it("shows the card number only for the person's own card, not for the payee's", () => {
  const card = { cctype: 'Visa', ccdigits: '1111', ccexp: '12/99' };
  const marks = paymentMarks({ ...card, stripeCustomer: 1, linkedPayeeHasCC: 1 });
  expect(marks.map(({ text }) => text)).toEqual(['Visa - 1111 - 12/99', "Payee's card"]);
});

// A wide row has 57 pixels, and a row with a chip 24 more, which makes 81. The third stay has a
// label with the value 0, so it gets no chip and no extra height.
it('computes the height of a row from its content', () => {
  const tags = [{ tagId: 1, tagName: 'VIP', valuebool: 1 }];
  const stays = [stay(3), stay(4, { tags }), stay(5, { tags: [{ ...tags[0]!, valuebool: 0 }] })];
  const heights = (more: Partial<RowSettings>) =>
    recordRows(stays, { ...settings, ...more }).map(({ height }) => height);
  expect(heights({})).toEqual([57, 81, 57]);
  expect(heights({ showLabels: false })).toEqual([57, 57, 57]);
  // An expanded card has 81 + 3 × 24 + 48 = 201 pixels, and 225 with a chip. Collapsed, it keeps
  // only the 81, or 105 with a chip.
  expect(heights({ layout: 'card' })).toEqual([201, 225, 201]);
  expect(heights({ layout: 'card', isOpen: () => false })).toEqual([81, 105, 81]);
});

it('finds the row at a scroll position', () => {
  const strategy = new RowHeightsStrategy();
  expect(strategy.rowAt(50)).toBe(0);
  strategy.setHeights([10, 30, 10]);
  // The rows start at 0, 10 and 40. A position exactly on a start belongs to the row that begins
  // there, and positions outside the list give the first or last row.
  expect([-5, 0, 9, 10, 39, 40, 49, 500].map((offset) => strategy.rowAt(offset))).toEqual([0, 0, 0, 1, 1, 2, 2, 2]);
});
