import type { LabelValue, SyncEntry } from '../../../src/app/labels/label.model.ts';
import type { Store } from '../../platform/store.ts';
import { labels, listValues } from '../labels/labels.service.ts';

/**
 * The values that a copy gets from its original, with the ids of the copy's customer. Changes in the copy are not recorded: a
 * field is in sync as long as it equals the value of the original.
 */
export interface Synced<Field extends string> {
  fields: Record<Field, unknown>;
  /** By the label of the copy's customer. Undefined if the original has no value. */
  labels: Map<number, LabelValue | undefined>;
}

/** The fields and labels to take over. */
export interface Choice<Field extends string> {
  fields: Field[];
  labels: number[];
}

const same = (a: unknown, b: unknown) => (a || null) === (b || null);

const held = (value: LabelValue | undefined) =>
  value?.valuelist ??
  value?.valuestring ??
  value?.valuedate?.slice(0, 10) ??
  value?.valueint?.toString() ??
  Boolean(value?.valuebool);

/** The fields and labels of a copy that equal the original. */
export function inStep<Field extends string>(
  offered: Synced<Field>,
  fields: Record<Field, unknown>,
  values: readonly LabelValue[],
): Choice<Field> {
  const own = (id: number) => values.find(({ tagId }) => tagId === id);
  return {
    fields: (Object.keys(offered.fields) as Field[]).filter((name) => same(offered.fields[name], fields[name])),
    labels: [...offered.labels].flatMap(([id, value]) => (same(held(value), held(own(id))) ? id : [])),
  };
}

/** The sync state of each field for the console. The `interfacefieldId` of a field is its position, starting with 1. */
export function syncEntries<Field extends string>(offered: Synced<Field>, synced: Choice<Field>): SyncEntry[] {
  return [
    ...(Object.keys(offered.fields) as Field[]).map((fieldname, place) => ({
      fieldname,
      interfacefieldId: place + 1,
      syncstatus: synced.fields.includes(fieldname) ? 1 : 2,
    })),
    ...[...offered.labels.keys()].map((id) => ({
      destinationtagId: id,
      syncstatus: synced.labels.includes(id) ? 1 : 2,
    })),
  ];
}

export const askedFor = <Field extends string>(
  offered: Synced<Field>,
  sent: { interfacefieldIds: number[]; destinationtagIds: number[] },
): Choice<Field> => ({
  fields: (Object.keys(offered.fields) as Field[]).filter((_name, place) => sent.interfacefieldIds.includes(place + 1)),
  labels: sent.destinationtagIds,
});

/** The fields and label values of a copy after it has taken over the chosen ones. */
export function taking<Field extends string>(
  offered: Synced<Field>,
  chosen: Choice<Field>,
  fields: Record<Field, unknown>,
  values: readonly LabelValue[],
) {
  const taken = chosen.labels.filter((id) => offered.labels.has(id));
  return {
    fields: { ...fields, ...Object.fromEntries(chosen.fields.map((name) => [name, offered.fields[name]])) },
    values: [
      ...values.filter(({ tagId }) => !taken.includes(tagId)),
      ...taken.flatMap((id) => offered.labels.get(id) ?? []),
    ],
  };
}

/**
 * The label values for the copy. Labels and choices are matched by name. Staff, contacts and companies are left out, because
 * the other customer must not see them.
 */
export function offeredLabels(
  store: Store,
  module: number,
  source: { customerId: number; values: readonly LabelValue[] },
  customerId: number,
): Synced<never>['labels'] {
  const of = (owner: number) =>
    labels(store)
      .by('customerId', owner)
      .filter(({ moduleId, buildingstructure }) => moduleId.includes(module) && !buildingstructure);
  const offered: Synced<never>['labels'] = new Map();
  const own = of(customerId);
  for (const { id, tagName, tagValueTypeId } of of(source.customerId)) {
    const tagId = own.find((label) => label.tagName === tagName && label.tagValueTypeId === tagValueTypeId)?.id;
    const value = source.values.find((value) => value.tagId === id);
    if (!tagId || value?.valueuser || value?.valuecontact || value?.valuecompany) continue;
    if (!value?.valuelist) {
      offered.set(tagId, value && { ...value, tagId });
      continue;
    }
    const name = listValues(store).get(value.valuelist)?.valuename;
    const choice = listValues(store)
      .by('tagId', tagId)
      .find(({ valuename }) => valuename === name);
    if (choice) offered.set(tagId, { tagId, valuelist: choice.id });
  }
  return offered;
}
