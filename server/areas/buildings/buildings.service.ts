/*
 * Adds buildings and writes their changes to the history. A building is stored as a list value of
 * the one label that holds the customer's buildings, so both exported functions work on such list
 * values. The field list between them decides under which title a changed field appears in the
 * history, and turns a stored state number into its name.
 */
import { field } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Store } from '../../platform/store.ts';
import { countryField } from '../core/countries.service.ts';
import { writeChanges } from '../history/history.service.ts';
import { buildingLabel, listValues, ownListValues, type StoredListValue } from '../labels/labels.service.ts';

/** The names of the states of rooms and buildings, by number. */
export const stateNames = ['Inactive', 'Active', 'Option only'];

/** Adds a building. By default, it is active. */
export function addBuilding(
  store: Store,
  customerId: number,
  given: Partial<StoredListValue> & Pick<StoredListValue, 'valuename'>,
): StoredListValue {
  const structure = buildingLabel(store, customerId);
  if (!structure) throw new Refusal(400, 'No label holds your buildings yet. Choose one under Labels.');
  // The order counts here. A given `active` replaces the default 1, so `{ active: 2 }` is stored
  // as 2, while the customer and the label come last and can't be replaced by what the caller
  // gives.
  return listValues(store).insert({ active: 1, ...given, customerId, tagId: structure.id });
}

const line = (title: string) => field.text().titled(title);

const inHistory = {
  valuename: line('Name'),
  identifier: line('Identifier'),
  parenttagvalueId: field.idOf(ownListValues).titled('Parent'),
  active: field.number().titled('Status', (state) => stateNames[Number(state)]),
  buildingName: line('Building Name'),
  streetAddress1: line('Street Address 1'),
  streetAddress2: line('Street Address 2'),
  streetAddress3: line('Street Address 3'),
  streetAddress4: line('Street Address 4'),
  city: line('City'),
  state: line('State'),
  postal: line('Zip'),
  countryId: countryField.titled('Country'),
};

export function writeBuildingChanges(asker: Asker, before: StoredListValue | null, after: StoredListValue): void {
  // `inHistory` looks for the address lines at the top level, but a building keeps them in
  // `address`. Without this step, no change of an address would be found.
  const flat = (building: StoredListValue) => ({
    ...building,
    ...building.address,
    labels: building.additionalInfo ?? [],
  });
  writeChanges(asker, 'building', inHistory, before ? flat(before) : undefined, flat(after));
}
