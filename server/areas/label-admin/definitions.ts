/*
 * Lets administrators create, change and delete labels, mark one as the building structure and
 * maintain the labels that describe a list's entries. Adding, editing and describing go through
 * saveLabel, which checks names and locks, writes the label and then updates what depends on it. A
 * system label has locked fields that need a super administrator. Labels can own other labels
 * through ownerTagId, and these are deleted with their owner.
 */
import { isOn } from '../../../src/app/core/stored-values.model.ts';
import { checkAddress, isReserved, labelRefusals, lockedFields } from '../../../src/app/labels/label-rules.model.ts';
import { canHoldBuildings, fitsModules, isList, keepsValues, ModuleId } from '../../../src/app/labels/label.model.ts';
import { releaseDependents } from '../../platform/dependents.ts';
import { field } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Draft, Store } from '../../platform/store.ts';
import { labels, listValues, ownLabels, ownListValues, sentLabel, type StoredLabel } from '../labels/labels.service.ts';
import { carryName, textsNaming } from '../labels/texts.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { commonForm, infoFieldForm, label, labelForm } from './forms.ts';
import { addInfoField } from './info-texts.ts';
import { labelMetadata } from './lists.ts';
import { guestsWithSeveralValues, moveValues } from './moved-values.ts';

/**
 * The customer is left out because saveLabel takes it from the user and not from the form.
 */
type Definition = Omit<Draft<StoredLabel>, 'customerId'>;

const newLabel = { ...labelForm, addInfo: field.list(infoFieldForm, 100) };

/**
 * In both places, before names the stored record to change. Without it, a new label or value is
 * created.
 */
const describingLabel = {
  before: label.optional(),
  ...commonForm,
  values: field.list({
    before: field.record(ownListValues).optional().sentAs('tagvalueId'),
    valuename: field.text(200).or(''),
    active: field.flag(),
    identifier: field.text(200).optional(),
  }),
};

/** The endpoints that add, change and delete labels. */
export function addDefinitions(server: Server): void {
  const { store } = server;
  const unlimited = unlimitedUsers(server);

  unlimited.post('/tagging/addLabel', 'admin', newLabel, (call) => {
    const { addInfo, ...form } = call.sent;
    const isAgain = (label: StoredLabel) =>
      !label.active &&
      !label.ownerTagId &&
      label.tagName === form.tagName &&
      label.tagValueTypeId === form.tagValueTypeId;
    // No list shows inactive labels. So if somebody adds such a label again, it is restored with its values.
    const before = ownLabels.list(call).find(isAgain) ?? null;
    // A restored label keeps its stored isguestinstance. Changing it would mean moving the values,
    // which editLabel does and this endpoint doesn't.
    const { id, addInfo: known } = saveLabel(
      call,
      before,
      before ? { ...form, isguestinstance: before.isguestinstance } : form,
    );
    // A restored label may still have its info fields, so just those with a new infolabel are
    // added.
    const added = addInfo.filter(({ infolabel }) => !known?.some((field) => field.infolabel === infolabel));
    // The label is read again for each field, so that every addition starts from what the previous
    // one stored.
    for (const field of added) addInfoField(call, labels(store).get(id)!, field);
    return sentLabel(store, labels(store).get(id)!);
  });

  unlimited.post('/tagging/editLabel', 'admin', { before: label, ...labelForm }, (call) => {
    const { before, ...form } = call.sent;
    const saved = saveLabel(call, before, form);
    // The values are moved after the save, because moveValues works from the saved label. Without
    // a change of the flag they stay where they are.
    if (isOn(before.isguestinstance) !== isOn(saved.isguestinstance)) moveValues(store, saved);
    return sentLabel(store, saved);
  });

  unlimited.post('/tagging/deleteLabel', 'admin', { label }, (call) => {
    demandUnlocked(call, call.sent.label);
    removeLabel(store, call.sent.label);
  });

  // Includes the labels this one owns, because they are deleted along with it.
  unlimited.post('/tagging/getTextsNamingLabel', 'admin', { label }, ({ sent }) =>
    textsNaming(store, [sent.label, ...labels(store).by('ownerTagId', sent.label.id)]),
  );

  unlimited.post('/tagging/countGuestsWithSeveralValues', 'admin', { label }, ({ sent }) => ({
    count: guestsWithSeveralValues(store, sent.label),
  }));

  unlimited.post('/tagging/setBuildingStructure', 'admin', { label }, (call) => {
    demandUnlocked(call, call.sent.label);
    makeStructure(call, call.sent.label);
  });

  unlimited.post('/tagging/removeBuildingStructure', 'admin', { label }, (call) => {
    demandUnlocked(call, call.sent.label);
    labels(store).update(call.sent.label.id, { buildingstructure: 0 });
  });

  const describing = { owner: label, additionalInfo: field.list(describingLabel, 100) };
  unlimited.post('/tagging/saveAdditionalInfo', 'admin', describing, (call) => {
    const { owner, additionalInfo } = call.sent;
    // The owner must be a list and must not itself describe another label, which limits the
    // nesting to one level.
    if (!isList(owner.tagValueTypeId) || owner.ownerTagId) throw new Refusal(400, 'This label is not a list');
    return additionalInfo.map(({ before, values, ...form }) => {
      if (before && before.ownerTagId !== owner.id) throw new Refusal(400, 'This entry belongs to another label');
      // The module and the display flag are fixed here, since the form for describing labels
      // doesn't contain them.
      const entry = { ...form, ownerTagId: owner.id, moduleId: [ModuleId.label], updateGuestDisplay: 1 };
      const saved = saveLabel(call, before, entry);
      // The position in the sent list becomes the order: the first value gets 0, the second 1.
      // Values that are not sent remain as they are.
      values.forEach(({ before: stored, ...value }, valueOrder) => {
        // For a new label, saved.id is new too, so a stored value can't be taken along from
        // another label.
        if (stored && stored.tagId !== saved.id) throw new Refusal(400, 'This value belongs to another label');
        if (stored) listValues(store).update(stored.id, { ...value, valueOrder });
        else listValues(store).insert({ ...value, valueOrder, tagId: saved.id, customerId: saved.customerId });
      });
      return sentLabel(store, saved);
    });
  });
}

/**
 * The checks on the form and the locks come before the first write. What follows relies on the
 * saved label: carryName compares it with the old one, and makeStructure updates it by id.
 */
function saveLabel(asker: Asker, before: StoredLabel | null, form: Definition): StoredLabel {
  const { store, user } = asker;
  // Leaves out the label itself, or else it would be refused for having its own name. Inactive
  // labels are included.
  const others = ownLabels.list(asker).filter(({ id }) => id !== before?.id);
  check(form, others, before);
  if (before && changesLockedField(before, form)) demandUnlocked(asker, before);
  // If the new value type can't hold the old values, they are released before the type changes.
  if (before && !keepsValues(before.tagValueTypeId, form.tagValueTypeId)) {
    releaseDependents(store, 'label value', before.id);
  }

  // A label without a group may be stored as undefined, while the form has null, so both are
  // treated as null.
  const keepsPlace = before && (before.tagGroupId ?? null) === form.tagGroupId;
  // A new label, or one that moves to another group, goes to the end. The maximum runs over the
  // customer's other labels in all groups: orders 1, 4 and 2 give 5, and with no others the result
  // is 1.
  const order = keepsPlace ? before.order : Math.max(0, ...others.map(({ order = 0 }) => order)) + 1;
  const saved = before
    ? labels(store).update(before.id, { ...form, order })
    : labels(store).insert({ ...form, order, customerId: user.customerId });
  if (before) carryName(store, before, saved);
  if (saved.buildingstructure) makeStructure(asker, saved);
  return saved;
}

function check(form: Definition, others: StoredLabel[], before: StoredLabel | null): void {
  const { tagName, placeholderident = '', address, tagValueTypeId, moduleId } = form;
  // A reserved placeholder is refused just when it is new or changed, so a label that already has
  // one can still be saved.
  if (placeholderident !== before?.placeholderident && isReserved(placeholderident))
    throw new Refusal(400, labelRefusals.reserved);
  // One match is enough, either the name or the placeholder. Inactive labels block them too, but
  // their message explains how to get the label back.
  const taken = others.find((other) => other.tagName === tagName || other.placeholderident === placeholderident);
  if (taken) throw new Refusal(400, taken.active ? labelRefusals.taken : inactive(taken));
  if (address && !checkAddress(address)) throw new Refusal(400, labelRefusals.address);
  if (!fitsModules(tagValueTypeId, moduleId)) throw new Refusal(400, labelRefusals.postType);
}

/**
 * Names the type as well, because addLabel restores an inactive label just when both name and type
 * match.
 */
function inactive({ tagName, tagValueTypeId }: StoredLabel): string {
  const type = labelMetadata.valueTypes.find(
    (valueType) => valueType.tagValueTypeId === tagValueTypeId,
  )?.tagValueTypeName;
  return `The inactive label "${tagName}" has this name or placeholder. Add a label of its name and type (${type}) to get it back`;
}

/**
 * Whether a form changes a field that is locked for system labels. Undefined, null and 0 are equal, and the order of modules
 * doesn't matter.
 */
function changesLockedField(before: StoredLabel, form: Definition): boolean {
  // Modules [3, 1] and [1, 3] both become '1,3'. toSorted returns a new array, so the stored order
  // is not disturbed.
  const text = (value: unknown) => String(Array.isArray(value) ? value.toSorted() : value || '');
  // A field missing from the form counts as unchanged. The smaller form for describing labels
  // depends on this.
  return lockedFields.some((name) => name in form && text(form[name]) !== text(before[name]));
}

/**
 * Returns quietly for ordinary labels and super administrators, and throws for everybody else.
 * Call it before writing.
 */
function demandUnlocked({ user }: Asker, { systemTag, tagName }: StoredLabel): void {
  if (!systemTag || user.superAdmin) return;
  throw new Refusal(403, `"${tagName}" is a system field. Only a super administrator can change it.`);
}

/** Makes this label the customer's building structure. There can be only one. */
function makeStructure(asker: Asker, structure: StoredLabel): void {
  // Checked first, so that a refusal leaves the present structure in place.
  if (!canHoldBuildings(structure)) throw new Refusal(400, labelRefusals.structure);
  for (const other of ownLabels.list(asker)) {
    if (!other.buildingstructure || other.id === structure.id) continue;
    // Taking the role away changes the other label as well, so a system label gives it up just for
    // a super administrator.
    demandUnlocked(asker, other);
    labels(asker.store).update(other.id, { buildingstructure: 0 });
  }
  labels(asker.store).update(structure.id, { buildingstructure: 1 });
}

/** Deletes a label, together with the labels that describe its values. */
function removeLabel(store: Store, { id }: StoredLabel): void {
  // Owned labels go first, each with its own dependents, so none is left pointing to a removed
  // owner.
  for (const owned of labels(store).by('ownerTagId', id)) removeLabel(store, owned);
  // Both kinds of dependents are released by the label's id while the label is still stored.
  releaseDependents(store, 'label value', id);
  releaseDependents(store, 'label', id);
  labels(store).remove(id);
}
