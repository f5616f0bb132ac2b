import { possibleParents } from './building-tree';
import { leaseDates } from './form/lease-dates';

const building = (tagvalueId: number, parenttagvalueId?: number) => ({
  tagvalueId,
  parenttagvalueId,
  valuename: '',
  active: 1,
});

it('offers no parent from below, also past a building that is not offered itself', () => {
  const offered = [building(1), building(2, 1), building(4, 3), building(5, 1)];
  expect(possibleParents(2, offered, [building(3, 2)]).map(({ tagvalueId }) => tagvalueId)).toEqual([1, 5]);
});

it('finds the days of a lease wherever they stand', () => {
  const values = [1, 515, 516].map((refsystemfieldId, day) => ({ refsystemfieldId, valuedate: `2030-01-0${day + 1}` }));
  expect(leaseDates({ tagValues: JSON.stringify(values) })).toEqual({ start: '2030-01-03', end: '2030-01-02' });
});
