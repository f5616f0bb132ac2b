import type { Caller } from '../../../platform/credentials.ts';
import { moveDependents } from '../../../platform/dependents.ts';
import type { Store } from '../../../platform/store.ts';
import { fieldChanges, labelChanges, writeHistory } from '../../history/history.service.ts';
import { settleType, stayInWords } from './groups.ts';
import { stays, type Stay } from '../records.service.ts';

/** Moves everything that hangs on `merged` to `target` and removes it; its contact stays. */
export function mergeStays(store: Store, caller: Caller, merged: Stay, target: Stay): void {
  // What stood under the merged stay stands under the target, or beside it where the target is a child itself.
  const master = target.masterId && target.masterId !== merged.id ? target.masterId : target.id;
  for (const { id } of stays(store).by('masterId', merged.id))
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

  const from = fieldChanges([['Merged', () => stayInWords(store, merged)]], undefined, target);
  writeHistory(store, caller, 'stay', target.id, [...from, ...labelChanges(store, target.labels, after.labels)]);
}
