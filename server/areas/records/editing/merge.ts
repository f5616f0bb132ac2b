import { moveDependents } from '../../../platform/dependents.ts';
import { field } from '../../../platform/fields.ts';
import type { Asker } from '../../../platform/owned.ts';
import { changesOf, labelChanges, writeHistory } from '../../history/history.service.ts';
import { stays, type Stay } from '../records.service.ts';
import { childrenToMove, settleType, stayInWords } from './groups.ts';

/** Moves everything that hangs on `merged` to `target` and removes it; its contact stays. */
export function mergeStays(asker: Asker, merged: Stay, target: Stay): void {
  const { store } = asker;
  // What stood under the merged stay stands under the target, or beside it where the target is a child itself.
  const master = target.masterId && target.masterId !== merged.id ? target.masterId : target.id;
  for (const { id } of childrenToMove(asker, merged))
    stays(store).update(id, { masterId: id === target.id ? null : master });
  moveDependents(store, 'stay', merged.id, target.id);

  const labelled = new Set(target.labels.map(({ tagId }) => tagId));
  const hasChildren = stays(store).by('masterId', target.id).length > 0;
  const after = stays(store).update(target.id, {
    guestinstancetypeId: stays(store).get(target.id)!.masterId ? 3 : hasChildren ? 2 : 1,
    labels: [...target.labels, ...merged.labels.filter(({ tagId }) => !labelled.has(tagId))],
    guestAlert: target.guestAlert || merged.guestAlert ? 1 : 0,
    chatAlert: target.chatAlert || merged.chatAlert ? 1 : 0,
  });
  stays(store).remove(merged.id);
  if (merged.masterId) settleType(store, merged.masterId);

  const from = changesOf(store, { from: field.text().titled('Merged') }, undefined, {
    from: stayInWords(store, merged),
  });
  writeHistory(store, asker, 'stay', target.id, [...from, ...labelChanges(store, target.labels, after.labels)]);
}
