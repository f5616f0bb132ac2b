import type { LabelOrderEntry } from '../labels/label-admin.service';
import type { Label } from '../labels/label.model';
import { arranged } from '../shared/lists/order.model';
import { type Move, moveStep } from '../shared/lists/ordering';

export interface LabelCard {
  tagGroupId: number | null;
  tagGroupName: string | null;
  labels: Label[];
}

const groupOf = ({ tagGroupId }: Label) => tagGroupId || null;

/** Groups the labels into cards. The cards have the order of their first labels. */
export const groupLabels = (labels: readonly Label[]): LabelCard[] =>
  [...Map.groupBy(labels, groupOf)].map(([tagGroupId, members]) => ({
    tagGroupId,
    tagGroupName: members[0]!.tagGroupName ?? null,
    labels: members,
  }));

/** Moves a label to a position in the group `target`. `shown` contains only the rendered labels, so the others are added. */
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

/** The cards that change when a label is moved: the former one first, then the new one. */
export function changedCards(rows: readonly Label[], before: readonly Label[], { tagId }: Label): LabelCard[] {
  const groups = [before, rows].map((labels) => groupOf(labels.find((label) => label.tagId === tagId)!));
  return [...new Set(groups)].map((tagGroupId) => {
    const labels = rows.filter((label) => groupOf(label) === tagGroupId);
    return { tagGroupId, tagGroupName: labels[0]?.tagGroupName ?? null, labels };
  });
}

/** Moves a card among the shown ones. The result contains all labels in the new order. */
export function cardMoved(move: Move<LabelCard>): (labels: Label[]) => Label[] {
  const step = moveStep('tagGroupId', move);
  return (labels) => step(groupLabels(labels)).flatMap((card) => card.labels);
}

export const orderEntries = ({ labels }: LabelCard): LabelOrderEntry[] =>
  labels.map(({ tagId }, index) => ({ index, tagId }));

/**
 * The new order for a request. `isUngrouped` tells the server that the label was removed from its group. Otherwise this would
 * look like a move within the group.
 */
export const groupEntries = (card: LabelCard): LabelOrderEntry[] =>
  orderEntries(card).map((entry) => ({
    ...entry,
    tagGroupId: card.tagGroupId,
    ...(!card.tagGroupId && { isUngrouped: true }),
  }));
