import type { LabelOrderEntry } from '../labels/label-admin.service';
import type { Label } from '../labels/label.model';
import { arranged } from '../shared/lists/order.model';
import type { Move } from '../shared/lists/ordering';

/** The labels of one group. */
export interface LabelCard {
  tagGroupId: number | null;
  tagGroupName: string | null;
  labels: Label[];
}

const groupOf = ({ tagGroupId }: Label) => tagGroupId || null;

/** Cards stand in the order of their first labels. */
export const groupLabels = (labels: readonly Label[]): LabelCard[] =>
  [...Map.groupBy(labels, groupOf)].map(([tagGroupId, members]) => ({
    tagGroupId,
    tagGroupName: members[0]!.tagGroupName ?? null,
    labels: members,
  }));

/**
 * A label comes to a place in `target`: all labels afterwards, and the cards that have changed, the one that it has left first.
 * The cards may lack labels that a filter hides, and `shown` those that aren't drawn yet.
 */
export function moveLabel(all: readonly Label[], cards: LabelCard[], target: LabelCard, { row, shown }: Move<Label>) {
  if (groupOf(row) === target.tagGroupId) {
    const labels = arranged(target.labels, shown);
    return { rows: arranged(all, labels), changed: [{ ...target, labels }] };
  }
  const source = cards.find(({ tagGroupId }) => tagGroupId === groupOf(row))!;
  const moved = { ...row, tagGroupId: target.tagGroupId, tagGroupName: target.tagGroupName };
  const labels = [...new Set([...shown, ...target.labels])].map((label) => (label === row ? moved : label));
  const rows = all.filter((label) => label !== row);
  rows.splice(rows.findLastIndex((label) => groupOf(label) === target.tagGroupId) + 1 || rows.length, 0, moved);
  return {
    rows: arranged(rows, labels),
    changed: [
      { ...source, labels: source.labels.filter((label) => label !== row) },
      { ...target, labels },
    ],
  };
}

/** All labels, with these cards in this order. */
export function withCardOrder(all: readonly Label[], cards: LabelCard[]): Label[] {
  const members = Map.groupBy(all, groupOf);
  const groups = cards.map(({ tagGroupId }) => tagGroupId);
  return arranged([...members.keys()], groups).flatMap((group) => members.get(group)!);
}

export const orderEntries = ({ labels }: LabelCard): LabelOrderEntry[] =>
  labels.map(({ tagId }, index) => ({ index, tagId }));

/** Without `isUngrouped`, a move to the labels without a group would read like one within a card. */
export const groupEntries = (card: LabelCard): LabelOrderEntry[] =>
  orderEntries(card).map((entry) => ({
    ...entry,
    tagGroupId: card.tagGroupId,
    ...(!card.tagGroupId && { isUngrouped: true }),
  }));
