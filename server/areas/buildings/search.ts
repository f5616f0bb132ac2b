/*
 * Describes the filter that a building search accepts and runs the search. All buildings of the
 * customer are loaded, one test is built for each filter field, and a building is returned if it
 * passes them together. Rooms are read too, but only to tell real buildings from those that merely
 * group others.
 */
import type { BuildingRecord, BuildingSearchFilter } from '../../../src/app/buildings/building.model.ts';
import { fold } from '../../../src/app/core/fold.model.ts';
import type { AddressRecord } from '../../../src/app/labels/label.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type FieldsOf } from '../../platform/fields.ts';
import { passes, type TestsOf } from '../../platform/lists.ts';
import { labelFilter, labelTest } from '../labels/label-filter.service.ts';
import { buildings, sentValue, type StoredListValue } from '../labels/labels.service.ts';
import { rooms } from '../rooms/rooms.service.ts';

const words = field.text(200).or('');
const address = {
  buildingName: words,
  streetAddress1: words,
  streetAddress2: words,
  streetAddress3: words,
  streetAddress4: words,
  city: words,
  state: words,
  postal: words,
  countryId: field.id().optional(),
} satisfies FieldsOf<AddressRecord, 'addressIdent' | 'zip' | 'weathercelcius'>;

export const buildingSearch = {
  name: words,
  active: field.list(field.oneOf([0, 1, 2])),
  onlyShowBuildings: field.flag(),
  buildings: field.list(field.id()),
  labels: labelFilter,
  address: field.group(address).optional(),
} satisfies FieldsOf<BuildingSearchFilter>;

const holds = (text: string | null | undefined, part: string) => fold(text).includes(fold(part));

/**
 * Finds buildings. `onlyShowBuildings` leaves out those that only group others, such as a city: they have parts but no rooms of
 * their own.
 */
export function searchBuildings({ store, customer, sent }: Call<typeof buildingSearch>): BuildingRecord[] {
  const all = buildings(store, customer.id);
  // Starts with the ids that some building names as its parent. Without the flag the set stays
  // empty, so the test on it below lets all buildings pass.
  const groups = new Set(sent.onlyShowBuildings ? all.map(({ parenttagvalueId }) => parenttagvalueId) : []);
  // A room refers to its building by a label value. A parent with a room of its own is struck from
  // the set and so stays in the result.
  for (const room of groups.size ? rooms(store).by('customerId', customer.id) : []) {
    for (const { valuelist } of room.labels) groups.delete(valuelist);
  }
  const hasLabels = labelTest(sent.labels);
  // The country is compared by its id, the other lines by a part of their text. Without an address
  // there are no lines, and `every` is true for an empty list.
  const { countryId, ...lines } = sent.address ?? { countryId: null };
  const isAt = (building: StoredListValue) =>
    (!countryId || building.address?.countryId === countryId) &&
    Object.entries<string>(lines).every(([line, part]) => holds(building.address?.[line as 'city'], part));

  const tests: TestsOf<typeof buildingSearch, (building: StoredListValue) => boolean> = {
    // An empty list gives 0 in place of a function, which stands for no test on that field.
    name: ({ valuename }) => holds(valuename, sent.name),
    active: sent.active.length && (({ active }) => sent.active.some((state) => state === Number(active))),
    onlyShowBuildings: ({ id }) => !groups.has(id),
    buildings: sent.buildings.length && (({ id }) => sent.buildings.includes(id)),
    address: isAt,
    labels: hasLabels && (({ additionalInfo }) => hasLabels(additionalInfo ?? [])),
  };
  return all.filter(passes(tests)).map(sentValue);
}
