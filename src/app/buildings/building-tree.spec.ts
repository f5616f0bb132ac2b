/*
 * Tests which buildings `possibleParents` leaves out in a small tree.
 */
import { possibleParents } from './building-tree';

const building = (tagvalueId: number, parenttagvalueId?: number) => ({
  tagvalueId,
  parenttagvalueId,
  valuename: '',
  active: 1,
});

it("does not offer a building's descendants as its parent, even if a building between them is not offered", () => {
  // 4 is below 3, which only the third argument contains. Without it, 4 would be offered.
  const offered = [building(1), building(2, 1), building(4, 3), building(5, 1)];
  expect(possibleParents(2, offered, [building(3, 2)]).map(({ tagvalueId }) => tagvalueId)).toEqual([1, 5]);
});
