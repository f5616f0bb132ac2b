import { LabelValueType as type, ModuleId } from '../../../src/app/labels/label.model.ts';
import { customers } from '../../platform/accounts.ts';
import type { SampleStart } from '../../platform/area.ts';
import type { Server } from '../../platform/server.ts';
import { schedules } from '../invoices/schedules/schedules.service.ts';
import { buildingLabel, buildings, labels, listValues, type StoredLabel } from '../labels/labels.service.ts';
import { rateCodes } from '../rooms/rate-codes.service.ts';
import { rooms } from '../rooms/rooms.service.ts';
import { paymentPlans } from './definitions.ts';
import { mappingRows, rateMappings, widgetSettings } from './widget.service.ts';

const customerId = 1;

/** The widget's settings, with the labels of rooms and buildings that it shows. */
export function addSampleWidget({ store }: Server, { today }: SampleStart): void {
  const { config } = customers(store).get(customerId)!;
  const SETTINGS_BOOKINGWIDGET_URL = 'https://book.harbour-residences.test/?lang=en';
  customers(store).update(customerId, { config: { ...config, SETTINGS_BOOKINGWIDGET_URL } });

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
  const start = addLabel('Lease Start', type.date, { refsystemfieldId: 516 });
  const end = addLabel('Lease End', type.date, { refsystemfieldId: 515 });
  const firstOf = (years: number, month: number) =>
    new Date(Date.UTC(today.getUTCFullYear() + years, month)).toISOString().slice(0, 10);
  for (const room of rooms(store).by('customerId', customerId)) {
    if (!/^L.0[12]$/.test(room.LocationNumber)) continue;
    const lease = [
      { tagId: start, valuedate: firstOf(-1, room.id % 12) },
      { tagId: end, valuedate: firstOf(2, room.id % 12) },
    ];
    rooms(store).update(room.id, { labels: [...room.labels, ...lease, { tagId: balcony, valuebool: 1 }] });
  }
  for (const rateCode of ['COMP', 'HOUSE']) rateCodes(store).insert({ customerId, rateCode, excluded: true });

  const settings = { headline: 'Stay by the harbour', sortOrder: 'Lowest price', minimumNights: 2 };
  for (const [propertyname, value] of Object.entries(settings)) {
    widgetSettings(store).insert({ customerId, propertyname, value });
  }
  for (const name of ['View', 'Floor', 'Balcony']) {
    const tagId = labels(store).by('tagName', name)[0]!.id;
    mappingRows(store).insert({ customerId, propertyname: 'roomDetails', tagId });
  }
  const known = schedules(store).by('customerId', customerId);
  for (const [place, name] of paymentPlans.entries()) {
    mappingRows(store).insert({ customerId, propertyname: 'paymentPlans', name, scheduleId: known.at(-place - 1)?.id });
  }
  rateMappings(store).insert({
    customerId,
    ratetypeId: 1,
    description: 'Rent, bills included',
    invoiceitemtemplateId: null,
  });
}
