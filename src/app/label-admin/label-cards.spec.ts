import type { Label } from '../labels/label.model';
import { groupEntries, groupLabels, moveLabel, withCardOrder } from './label-cards';

const all = [1, 1, 1, 2, 2, null].map((tagGroupId, index) => ({ tagId: index + 1, tagGroupId }) as Label);
const [a, b, c, d, e, f] = all as [Label, Label, Label, Label, Label, Label];
const ids = (labels: Label[]) => labels.map(({ tagId }) => tagId).join('');

it('moves a label among those that a filter shows', () => {
  const cards = groupLabels([a, c, d]);
  const { rows, changed } = moveLabel(all, cards, cards[0]!, { row: c, shown: [c, a] });
  expect([ids(rows), changed.map(({ labels }) => ids(labels))]).toEqual(['321456', ['31']]);
});

it('moves a label into a card that is drawn in part, and says when that has no group', () => {
  const cards = groupLabels(all);
  const { rows, changed } = moveLabel(all, cards, cards[1]!, { row: b, shown: [b, d] });
  expect([ids(rows), changed.map(({ labels }) => ids(labels))]).toEqual(['132456', ['13', '245']]);

  const ungrouped = moveLabel(all, cards, cards[2]!, { row: e, shown: [f, e] }).changed[1]!;
  expect(groupEntries(ungrouped)[1]).toEqual({ index: 1, tagId: 5, tagGroupId: null, isUngrouped: true });
});

it('leaves a hidden card in its place', () => {
  expect(ids(withCardOrder(all, groupLabels([f, a])))).toBe('645123');
});
