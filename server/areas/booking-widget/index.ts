/*
 * Connects the widget's settings, mapping, rate type descriptions and key to endpoints for
 * administrators. Settings and mapping are handled in their own modules, while the rate types are
 * read and saved here. Listing starts from the fixed rate types and adds the customer's stored
 * rows, so a rate type without a row still appears.
 */
import type { RateTypeDescription } from '../../../src/app/booking-widget/booking-widget.model.ts';
import type { Area } from '../../platform/area.ts';
import { field } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { rateTypes } from '../core/rate-types.service.ts';
import { ownItemTemplates } from '../invoices/setup/setup.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { listedMapping, mappingForm, saveMapping } from './mapping.ts';
import { addSampleWidget } from './sample.ts';
import { listedSettings, saveSetting, settingForm } from './settings.ts';
import { rateMappings, widgetKeyOf } from './widget.service.ts';

/**
 * The rate type must be one of the fixed ones, and the template one that the user has access to.
 * Both other fields may be missing.
 */
const ratetypedescriptions = field.list({
  ratetypeId: field.choice(rateTypes, 'ratetypeId', 'ratetypename'),
  description: field.text().optional(),
  invoiceitemtemplateId: field.idOf(ownItemTemplates).optional(),
});

/**
 * Saving looks here before it inserts, which keeps one row for each customer and rate type.
 */
const findRateMapping = ({ store, user }: Asker, ratetypeId: number) =>
  rateMappings(store)
    .by('customerId', user.customerId)
    .find((mapping) => mapping.ratetypeId === ratetypeId);

const listedRateTypes = (asker: Asker): RateTypeDescription[] =>
  rateTypes.map(({ ratetypeId, ratetypename }) => {
    // Without a stored row both values become null, so the client gets the same properties for
    // each rate type.
    const { description = null, invoiceitemtemplateId = null } = findRateMapping(asker, ratetypeId) ?? {};
    return { ratetypeId, ratetypename, description, invoiceitemtemplateId };
  });

/** The settings of the customer's public booking widget. The widget itself is another program. */
export const bookingWidgetArea: Area = {
  name: 'booking-widget',
  setUp(server) {
    const { store } = server;
    // The three endpoints that save settings are added through this, the others through the server
    // itself.
    const unlimited = unlimitedUsers(server);
    server.post('/bookingConfig/getBookingConfigOptions', 'admin', (call) => ({
      config: listedSettings(call),
      mapping: listedMapping(call),
    }));
    unlimited.post('/bookingConfig/saveBookingConfig', 'admin', settingForm, saveSetting);
    unlimited.post('/bookingConfig/saveBookingMapping', 'admin', mappingForm, saveMapping);

    server.get('/bookingConfig/getRateTypeDescriptions', 'admin', listedRateTypes);
    unlimited.post('/bookingConfig/saveRateTypeDescriptions', 'admin', { ratetypedescriptions }, (call) => {
      // Rate types that the request leaves out keep their rows, unlike the mapping, which is
      // replaced as a whole. If a rate type comes twice, the second row updates what the first one
      // stored.
      for (const row of call.sent.ratetypedescriptions) {
        const stored = findRateMapping(call, row.ratetypeId);
        if (stored) rateMappings(store).update(stored.id, row);
        else rateMappings(store).insert({ ...row, customerId: call.customer.id });
      }
      // Returns the complete list, including the rate types that weren't sent.
      return listedRateTypes(call);
    });

    server.post('/api/v1/getCustomerWidgetKey', 'admin', ({ customer }) => ({
      customerKey: widgetKeyOf(store, customer.id).customerKey,
    }));
  },
  sample: addSampleWidget,
};
