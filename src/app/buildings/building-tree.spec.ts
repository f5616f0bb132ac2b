import { possibleParents } from './building-tree';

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
