/*
 * Checks how labels and cards move, on six labels with the ids 1 to 6. A move gives a function
 * from the old list to the new one, so it can be built from a filtered list and applied to
 * another. `ids` joins the result to a string such as 321456, which shows the order at a glance.
 */
import type { Label } from '../labels/label.model';
import { cardMoved, changedCards, groupEntries, groupLabels, labelMoved } from './label-cards';

/**
 * Labels 1 to 3 are in group 1, labels 4 and 5 in group 2, and label 6 has no group.
 */
const all = [1, 1, 1, 2, 2, null].map((tagGroupId, index) => ({ tagId: index + 1, tagGroupId }) as Label);
const [a, b, c, d, e, f] = all as [Label, Label, Label, Label, Label, Label];
const ids = (labels: Label[]) => labels.map(({ tagId }) => tagId).join('');

it('moves a label within a filtered list, and keeps the hidden labels in place', () => {
  const [card] = groupLabels([a, c, d]);
  // Label 2 isn't in the card. Labels 3 and 1 swap their places around it, which gives 3, 2, 1.
  const rows = labelMoved(card!, { row: c, shown: [c, a] })(all);
  expect([ids(rows), changedCards(rows, all, c).map(({ labels }) => ids(labels))]).toEqual(['321456', ['321']]);
});

it('moves a label to another group of which only some labels are shown, and marks a move to "no group"', () => {
  const cards = groupLabels(all);
  const rows = labelMoved(cards[1]!, { row: b, shown: [b, d] })(all);
  expect([ids(rows), changedCards(rows, all, b).map(({ labels }) => ids(labels))]).toEqual(['132456', ['13', '245']]);

  const ungrouped = labelMoved(cards[2]!, { row: e, shown: [f, e] })(all);
  expect(groupEntries(changedCards(ungrouped, all, e)[1]!)[1]).toEqual({
    index: 1,
    tagId: 5,
    tagGroupId: null,
    isUngrouped: true,
  });
});

it("keeps a colleague's change of another label's group", () => {
  const [, target] = groupLabels(all);
  const newest = all.map((label) => (label === a ? { ...a, tagGroupId: null } : label));
  const rows = labelMoved(target!, { row: b, shown: [d, e, b] })(newest);
  expect(groupLabels(rows).map(({ labels }) => ids(labels))).toEqual(['16', '3', '452']);
});

it('moves a group within a filtered list, and keeps the hidden groups in place', () => {
  const [first, last] = groupLabels([a, f]);
  expect(ids(cardMoved({ row: last!, shown: [last!, first!] })(all))).toBe('645123');
});
