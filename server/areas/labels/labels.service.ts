import { buildingLabel as newBuildingLabel } from '../../../src/app/labels/label-rules.model.ts';
import { type Label, type LabelListValue, type LabelValue, ModuleId } from '../../../src/app/labels/label.model.ts';
import { foreignKey, inField } from '../../platform/dependents.ts';
import { Owned } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { inValues } from './value-holders.service.ts';

/** The definition of a label. The choices of a list are separate records (`listValues`). */
export type StoredLabel = Stored &
  Omit<Label, 'tagId' | 'values' | 'tagGroupName' | 'moduleNames' | 'additionalInfo' | 'customerId'> & {
    customerId: number;
    /** The list label that an additional-info label belongs to. */
    ownerTagId?: number | null;
  };

export type StoredListValue = Stored &
  Omit<LabelListValue, 'tagvalueId' | 'tagValueId'> & {
    customerId: number;
    tagId: number;
    baseRoomId?: number | null;
    /** For a shared building: the building of the other customer whose data this one copies. */
    sourceId?: number;
  };

export interface StoredLabelGroup extends Stored {
  customerId: number;
  tagGroupName: string;
  order: number;
}

export interface StoredLabelView extends Stored {
  customerId: number;
  labelviewname: string;
  moduleIds: number[];
}

/** The names of the kinds of records, by `ModuleId`. */
export const moduleNames: Record<number, string> = {
  1: 'Guest',
  2: 'Task',
  3: 'Room',
  4: 'Post',
  5: 'Invoice',
  6: 'Company',
  7: 'Label',
  8: 'Building',
  9: 'Contact',
  11: 'Option',
};

export const labels = (store: Store) => store.collection<StoredLabel>('labels');
export const ownLabels = new Owned('label', labels, { name: ({ tagName }) => tagName });
for (const setting of ['priceTypeLabelId', 'startDateLabelId', 'endDateLabelId'] as const) {
  foreignKey('label value', labels, inField(setting), 'set null');
}

export const listValues = (store: Store) => store.collection<StoredListValue>('listValues');
export const ownListValues = new Owned('choice', listValues, { name: ({ valuename }) => valuename });
foreignKey('label', listValues, inField('tagId'), 'remove');
foreignKey('label value', listValues, inValues('tagId', 'additionalInfo'), 'set null');
foreignKey('contact', listValues, inValues('valuecontact', 'additionalInfo'), 'set null');
foreignKey('room', listValues, inField('baseRoomId'), 'set null');

export const labelGroups = (store: Store) => store.collection<StoredLabelGroup>('labelGroups');
export const ownLabelGroups = new Owned('label group', labelGroups, { name: ({ tagGroupName }) => tagGroupName });
/** The position of labels without a group among the groups. By default, they come last. */
export const ungroupedPlaces = (store: Store) =>
  store.collection<Stored & { customerId: number; order: number }>('ungroupedPlaces');
export const labelViews = (store: Store) => store.collection<StoredLabelView>('labelViews');
export const ownLabelViews = new Owned('label view', labelViews);

/** The one label whose choices are the customer's buildings. */
export const buildingLabel = (store: Store, customerId: number): StoredLabel | undefined =>
  labels(store)
    .by('customerId', customerId)
    .find((label) => label.buildingstructure);

/** Adds the building label, unless the customer already has a label with this name. */
export function addBuildingLabel(store: Store, customerId: number): void {
  const others = labels(store).by('customerId', customerId);
  const { tagName, placeholderident } = newBuildingLabel;
  if (others.some((label) => label.tagName === tagName || label.placeholderident === placeholderident)) return;
  const order = Math.max(0, ...others.map(({ order = 0 }) => order)) + 1;
  labels(store).insert({ ...newBuildingLabel, customerId, order, active: 1, updateGuestDisplay: 1, labelViewIds: [] });
}

export function buildings(store: Store, customerId: number): readonly StoredListValue[] {
  const structure = buildingLabel(store, customerId);
  return structure ? listValues(store).by('tagId', structure.id) : [];
}

/** The dates that a record has for these labels, as they are stored, so that they can be compared. */
export const namedDays = (store: Store, labelIds: number[], values: LabelValue[]): { name: string; value: string }[] =>
  labelIds.flatMap((id) => {
    const day = values.find(({ tagId }) => tagId === id)?.valuedate?.slice(0, 10);
    return day ? { name: labels(store).get(id)!.tagName, value: day } : [];
  });

/** The ids of the customer's label groups in order. Null stands for the labels without a group. */
export function groupOrder(store: Store, customerId: number): (number | null)[] {
  const ungrouped = { id: null, order: ungroupedPlaces(store).by('customerId', customerId)[0]?.order ?? Infinity };
  return [...labelGroups(store).by('customerId', customerId), ungrouped]
    .sort((a, b) => a.order - b.order)
    .map(({ id }) => id);
}

/** The customer's labels, ordered by their group and then by their own order. */
export function customerLabels(store: Store, customerId: number): StoredLabel[] {
  const places = new Map(groupOrder(store, customerId).map((id, place) => [id, place]));
  const place = ({ tagGroupId }: StoredLabel) => places.get(tagGroupId ?? null) ?? places.size;
  return labels(store)
    .by('customerId', customerId)
    .toSorted((a, b) => place(a) - place(b) || (a.order ?? 0) - (b.order ?? 0) || a.id - b.id);
}

/** The labels that an import or the browser extension may fill, for one kind of record. */
export function writableLabels(store: Store, customerId: number, moduleId: number): StoredLabel[] {
  const structureId = moduleId === ModuleId.building ? buildingLabel(store, customerId)?.id : undefined;
  return customerLabels(store, customerId)
    .filter((label) => (label.ownerTagId ? label.ownerTagId === structureId : label.moduleId.includes(moduleId)))
    .filter((label) => label.active && !label.readonly && !label.buildingstructure && !label.isFunctionalLabel);
}

/** A label in the form in which it is sent to the console. */
export function sentLabel(store: Store, { id, ownerTagId: _owner, ...label }: StoredLabel): Label {
  return {
    ...label,
    tagId: id,
    tagGroupName: labelGroups(store).get(label.tagGroupId ?? 0)?.tagGroupName ?? null,
    moduleNames: label.moduleId.map((module) => moduleNames[module]).join(', '),
    values: listValues(store).by('tagId', id).map(sentValue),
    additionalInfo: labels(store)
      .by('ownerTagId', id)
      .map((owned) => sentLabel(store, owned)),
  };
}

export const sentValue = ({
  id,
  customerId: _customer,
  tagId: _label,
  sourceId: _source,
  ...value
}: StoredListValue): LabelListValue => ({
  ...value,
  tagvalueId: id,
  tagValueId: id,
});

/** The ids of a building and of all its parts. Buildings form a tree. */
export function buildingWithParts(store: Store, customerId: number, top: number): number[] {
  const [all, found] = [buildings(store, customerId), new Set([top])];
  for (const parent of found) for (const each of all) if (each.parenttagvalueId === parent) found.add(each.id);
  return [...found];
}
