import { LabelValueType as type, leaseFields, ModuleId } from '../../../src/app/labels/label.model.ts';
import type { SampleStart } from '../../platform/area.ts';
import type { Server } from '../../platform/server.ts';
import { addToJourney } from '../journey/journey.service.ts';
import { buildingLabel, buildings, labels, listValues, type StoredLabel } from '../labels/labels.service.ts';
import { rateCodes } from './rate-codes.service.ts';
import { rooms } from './rooms.service.ts';

const customerId = 1;

const notes: [room: string, daysAgo: number, subject: string, message: string][] = [
  ['L101', 64, 'Repainted', 'Walls and ceiling. The rest of the paint is in the basement store.'],
  ['L101', 9, 'New mattress', 'Queen size, with five years of warranty.'],
  ['L102', 21, 'Balcony door', 'It sticks in wet weather: lift it a little while closing.'],
  ['B102', 5, 'Inspected with the owner', 'No damage. The next inspection is in six months.'],
];

/** Adds leases, amenities, excluded rate codes and notes. */
export function addSampleDetails(server: Server, { today }: SampleStart): void {
  const { store } = server;
  const structure = buildingLabel(store, customerId)!;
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
    const has = place % 3 === 1 ? [gym!, laundry!] : [laundry!];
    listValues(store).update(id, { additionalInfo: has.map((tagId) => ({ tagId, valuebool: 1 })) });
  }

  const balcony = addLabel('Balcony', type.yesNo, { updateGuestDisplay: 0 });
  addLabel('Key Cabinet', type.text, { updateGuestDisplay: 0 });
  const start = addLabel('Lease Start', type.date, { refsystemfieldId: leaseFields.start });
  const end = addLabel('Lease End', type.date, { refsystemfieldId: leaseFields.end });
  const firstOf = (years: number, month: number) =>
    new Date(Date.UTC(today.getUTCFullYear() + years, month)).toISOString().slice(0, 10);
  for (const room of rooms(store).by('customerId', customerId)) {
    if (!/^L.0[12]$/.test(room.LocationNumber)) continue;
    const lease = [
      { tagId: start, valuedate: firstOf(-1, room.id % 12) },
      { tagId: end, valuedate: firstOf(29, room.id % 12) },
    ];
    rooms(store).update(room.id, { labels: [...room.labels, ...lease, { tagId: balcony, valuebool: 1 }] });
  }
  for (const rateCode of ['COMP', 'HOUSE']) rateCodes(store).insert({ customerId, rateCode, excluded: true });

  for (const [number, daysAgo, subject, message] of notes) {
    const timestamp = new Date(today.getTime() - (daysAgo * 24 - 15) * 3_600_000).toISOString();
    const details = { subject, message, displayname: 'Ada Lindqvist' };
    const { id } = rooms(store).by('LocationNumber', number)[0]!;
    addToJourney(server, 'room', id, { customerId, type: 'log', timestamp, details });
  }
}
