/*
 * Keeps copies of a building in step with the original of another customer. offeredBuilding states
 * the original in the ids of the receiving customer, buildingInStep tells what in a copy still
 * matches such an offer, and syncBuilding writes the chosen parts into the copy. shareBuilding
 * uses this for a new copy and passOnBuilding for a change of the original.
 */
import { ModuleId } from '../../../src/app/labels/label.model.ts';
import type { Store } from '../../platform/store.ts';
import { addBuilding } from '../buildings/buildings.service.ts';
import { buildingLabel, buildingWithParts, listValues, type StoredListValue } from '../labels/labels.service.ts';
import { type Choice, inStep, offeredLabels, type Synced, taking } from './synced.ts';

/**
 * The address is spread out into single fields, so a line of it can be compared and taken on its
 * own. Without an address they are undefined.
 */
export function buildingFields({ valuename, parenttagvalueId, active, address }: StoredListValue) {
  const { streetAddress1, streetAddress2, streetAddress3, streetAddress4, city, state, postal, countryId } =
    address ?? {};
  const lines = { streetAddress1, streetAddress2, streetAddress3, streetAddress4, city, state, postal, countryId };
  return { valuename, parentidentifier: parenttagvalueId, active, ...lines };
}

type Fields = ReturnType<typeof buildingFields>;

export const copyOfBuilding = (store: Store, sourceId: number | null | undefined, customerId: number) =>
  sourceId
    ? listValues(store)
        .by('sourceId', sourceId)
        .find((copy) => copy.customerId === customerId)
    : undefined;

export function offeredBuilding(store: Store, source: StoredListValue, customerId: number): Synced<keyof Fields> {
  // Ids differ between customers, so the parent becomes that customer's copy of it: parent 20 with
  // copy 120 is offered as 120. Without a copy it is null.
  const parentidentifier = copyOfBuilding(store, source.parenttagvalueId, customerId)?.id ?? null;
  const values = source.additionalInfo ?? [];
  return {
    fields: { ...buildingFields(source), parentidentifier },
    labels: offeredLabels(store, ModuleId.label, { customerId: source.customerId, values }, customerId),
  };
}

export const buildingInStep = (offered: Synced<keyof Fields>, copy: StoredListValue) =>
  inStep(offered, buildingFields(copy), copy.additionalInfo ?? []);

export function syncBuilding(
  store: Store,
  copy: StoredListValue,
  offered: Synced<keyof Fields>,
  chosen: Choice<keyof Fields>,
): StoredListValue {
  const { fields, values } = taking(offered, chosen, buildingFields(copy), copy.additionalInfo ?? []);
  const { valuename, parentidentifier, active, ...lines } = fields as Fields;
  // The other customer may have put the parent below this building. Then the copy keeps its own parent.
  const isCircle = buildingWithParts(store, copy.customerId, copy.id).includes(parentidentifier ?? 0);
  // The old address comes first so that parts outside the synced lines survive, and zip is kept
  // equal to postal.
  return listValues(store).update(copy.id, {
    valuename,
    active,
    parenttagvalueId: isCircle ? copy.parenttagvalueId : parentidentifier,
    address: { ...copy.address, ...lines, zip: lines.postal },
    additionalInfo: values,
  });
}

/** Copies the building of a shared room to the other customer, if that customer has buildings. */
export function shareBuilding(store: Store, source: StoredListValue, customerId: number): void {
  // Sharing several rooms of one building calls this repeatedly; the check keeps it from adding a
  // second copy for the customer.
  if (copyOfBuilding(store, source.id, customerId) || !buildingLabel(store, customerId)) return;
  const { id: sourceId, valuename, address } = source;
  const copy = addBuilding(store, customerId, { sourceId, valuename, address });
  const offered = offeredBuilding(store, source, customerId);
  // addBuilding was given the name and address already, so the status, the parent and the labels
  // are left to take.
  syncBuilding(store, copy, offered, { fields: ['active', 'parentidentifier'], labels: [...offered.labels.keys()] });
}

/** Passes changes of a building on to its copies, except for fields that the other customer has changed. */
export function passOnBuilding(store: Store, before: StoredListValue, after: StoredListValue): void {
  for (const copy of listValues(store).by('sourceId', after.id)) {
    // The copy is compared with the original as it was before the change. If 'Lighthouse' becomes
    // 'Beacon', a copy still called 'Lighthouse' follows, while one that was renamed keeps its
    // name.
    const synced = buildingInStep(offeredBuilding(store, before, copy.customerId), copy);
    syncBuilding(store, copy, offeredBuilding(store, after, copy.customerId), synced);
  }
}
