/*
 * Saves one choice of a list label after checking its owner and its parents. All refusals come
 * before the first write, so a refused form changes nothing. For building labels, the change is
 * then passed on to the code for buildings and sharing.
 */
import { isList } from '../../../src/app/labels/label.model.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import { writeBuildingChanges } from '../buildings/buildings.service.ts';
import { passOnBuilding } from '../sharing/shared-buildings.service.ts';
import { listValues, type StoredLabel, type StoredListValue } from '../labels/labels.service.ts';

/** Adds or changes a choice of a list label. Buildings are such choices too. */
export function saveValue(
  asker: Asker,
  owner: StoredLabel,
  before: StoredListValue | null,
  form: Partial<StoredListValue>,
): StoredListValue {
  const { store } = asker;
  if (!isList(owner.tagValueTypeId)) throw new Refusal(400, 'This label is not a list');
  if (before && before.tagId !== owner.id) throw new Refusal(400, 'This value belongs to another label');
  // Climbs from the new parent to the top. If A stands above B, moving A below B visits B and then
  // A itself, which is refused. A new value has no id yet and can't meet itself.
  for (let above = form.parenttagvalueId; above;) {
    const parent = listValues(store).get(above)!;
    if (parent.tagId !== owner.id) throw new Refusal(400, 'The parent belongs to another label');
    if (parent.id === before?.id) throw new Refusal(400, "A building can't stand below itself");
    above = parent.parenttagvalueId;
  }
  // The label and customer come after the form, so the form can't override them.
  const saved = before
    ? listValues(store).update(before.id, form)
    : listValues(store).insert({ valuename: '', active: 1, ...form, tagId: owner.id, customerId: owner.customerId });
  if (owner.buildingstructure) {
    writeBuildingChanges(asker, before, saved);
    if (before) passOnBuilding(store, before, saved);
  }
  return saved;
}
