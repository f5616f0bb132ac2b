/*
 * Completes the sample data of one customer with further labels, lease dates and excluded rate
 * codes. It builds on records that must already be in the store: the building label, the buildings
 * and the rooms with their first labels. Each new label is inserted before its id is used in the
 * values of buildings or rooms.
 */
import { LabelValueType as type, leaseFields, ModuleId } from '../../../src/app/labels/label.model.ts';
import type { SampleStart } from '../../platform/area.ts';
import type { Server } from '../../platform/server.ts';
import { buildingLabel, buildings, labels, listValues, type StoredLabel } from '../labels/labels.service.ts';
import { rateCodes } from './rate-codes.service.ts';
import { rooms } from './rooms.service.ts';

const customerId = 1;

/** Adds leases, amenities and excluded rate codes. */
export function addSampleDetails({ store }: Server, { today }: SampleStart): void {
  const structure = buildingLabel(store, customerId)!;
  // `more` is spread last, so it can replace the defaults, such as the module or the group.
  // "Laundry Room" gets the identifier "laundry_room".
  const addLabel = (tagName: string, tagValueTypeId: number, more: Partial<StoredLabel>) =>
    labels(store).insert({
      customerId,
      tagName,
      tagValueTypeId,
      placeholderident: tagName.toLowerCase().replace(/\W+/g, '_'),
      tagGroupId: structure.tagGroupId,
      order: labels(store).size,
      moduleId: [ModuleId.room],
      active: 1,
      updateGuestDisplay: 1,
      labelViewIds: [],
      ...more,
    }).id;

  const ofBuildings = { moduleId: [ModuleId.label], ownerTagId: structure.id, tagGroupId: null };
  const [gym, laundry] = ['Gym', 'Laundry Room'].map((name) => addLabel(name, type.yesNo, ofBuildings));
  for (const [place, { id }] of buildings(store, customerId).entries()) {
    // With three buildings, places 0, 1 and 2, only the second one gets a gym.
    const has = place % 3 === 1 ? [gym!, laundry!] : [laundry!];
    listValues(store).update(id, { additionalInfo: has.map((tagId) => ({ tagId, valuebool: 1 })) });
  }

  const balcony = addLabel('Balcony', type.yesNo, { updateGuestDisplay: 0 });
  addLabel('Key Cabinet', type.text, { updateGuestDisplay: 0 });
  const start = addLabel('Lease Start', type.date, { refsystemfieldId: leaseFields.start });
  const end = addLabel('Lease End', type.date, { refsystemfieldId: leaseFields.end });
  // The month counts from 0: room id 14 gives 14 % 12 = 2, the first of March. UTC keeps
  // `toISOString` from shifting the day.
  const firstOf = (years: number, month: number) =>
    new Date(Date.UTC(today.getUTCFullYear() + years, month)).toISOString().slice(0, 10);
  for (const room of rooms(store).by('customerId', customerId)) {
    // Matches the first two rooms on each floor, such as L101 and L502.
    if (!/^L.0[12]$/.test(room.LocationNumber)) continue;
    const lease = [
      { tagId: start, valuedate: firstOf(-1, room.id % 12) },
      { tagId: end, valuedate: firstOf(29, room.id % 12) },
    ];
    rooms(store).update(room.id, { labels: [...room.labels, ...lease, { tagId: balcony, valuebool: 1 }] });
  }
  for (const rateCode of ['COMP', 'HOUSE']) rateCodes(store).insert({ customerId, rateCode, excluded: true });
}
