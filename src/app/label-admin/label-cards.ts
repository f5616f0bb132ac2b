import type { LabelOrderEntry } from '../labels/label-admin.service';
import type { Label } from '../labels/label.model';
import { arranged } from '../shared/lists/order.model';
import { type Move, moveStep } from '../shared/lists/ordering';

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

/** A label comes to a place in `target`, whose last labels may not be drawn yet: then `shown` lacks them. */
export function labelMoved(target: LabelCard, { row, shown }: Move<Label>) {
  const order = moveStep('tagId', { row, shown: [...new Set([...shown, ...target.labels])] });
  const { tagGroupId, tagGroupName } = target;
  const isIn = (label: Label) => groupOf(label) === tagGroupId;
  return (labels: Label[]): Label[] => {
    const present = labels.find(({ tagId }) => tagId === row.tagId);
    if (!present) return labels;
    let rows = labels;
    if (!isIn(present)) {
      rows = labels.filter((label) => label !== present);
      rows.splice(rows.findLastIndex(isIn) + 1 || rows.length, 0, { ...present, tagGroupId, tagGroupName });
    }
    return arranged(rows, order(rows.filter(isIn)));
  };
}

/** The cards that the label has changed by its move, the one that it has left first. */
export function changedCards(rows: readonly Label[], before: readonly Label[], { tagId }: Label): LabelCard[] {
  const groups = [before, rows].map((labels) => groupOf(labels.find((label) => label.tagId === tagId)!));
  return [...new Set(groups)].map((tagGroupId) => {
    const labels = rows.filter((label) => groupOf(label) === tagGroupId);
    return { tagGroupId, tagGroupName: labels[0]?.tagGroupName ?? null, labels };
  });
}

/** A card comes to a place among those that are shown: all labels afterwards. */
export function cardMoved(move: Move<LabelCard>): (labels: Label[]) => Label[] {
  const step = moveStep('tagGroupId', move);
  return (labels) => step(groupLabels(labels)).flatMap((card) => card.labels);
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
