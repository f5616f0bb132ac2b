/*
 * Gives the first customer a widget that is already set up, with settings, room details, payment
 * plans and one rate type. The rows go straight into the store without the checks of the
 * endpoints, so they must fit the definitions by themselves. Customers, labels and schedules have
 * to exist before.
 */
import { customers } from '../../platform/accounts.ts';
import type { Server } from '../../platform/server.ts';
import { schedules } from '../invoices/schedules/schedules.service.ts';
import { labels } from '../labels/labels.service.ts';
import { paymentPlans } from './definitions.ts';
import { mappingRows, rateMappings, widgetSettings } from './widget.service.ts';

const customerId = 1;

export function addSampleWidget({ store }: Server): void {
  const { config } = customers(store).get(customerId)!;
  const SETTINGS_BOOKINGWIDGET_URL = 'https://book.harbour-residences.test/?lang=en';
  // The other entries of the configuration are copied, because the update sets `config` as a
  // whole.
  customers(store).update(customerId, { config: { ...config, SETTINGS_BOOKINGWIDGET_URL } });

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
    // Takes schedules from the end: the first plan gets the last one, the second plan the one
    // before it. If there are too few, the plan has no schedule.
    mappingRows(store).insert({ customerId, propertyname: 'paymentPlans', name, scheduleId: known.at(-place - 1)?.id });
  }
  rateMappings(store).insert({
    customerId,
    ratetypeId: 1,
    description: 'Rent, bills included',
    invoiceitemtemplateId: null,
  });
}
