/*
 * Lists, adds and changes rate templates, which hold the shared preset fields and a name but no
 * price and no dates. Adding and changing run both checks before they write, so a refused template
 * leaves the store as it was.
 */
import type { RateTemplate } from '../../../src/app/rates/rate.model.ts';
import { field, type FieldsOf } from '../../platform/fields.ts';
import type { Server } from '../../platform/server.ts';
import { ownRateTemplates, rateTemplates } from '../rates/rates.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { checkBilling, checkSubType, presetFields } from './rate-fields.ts';

const form = {
  ratetemplatename: field.text(200).titled('Rate Template Name'),
  ...presetFields,
} satisfies FieldsOf<RateTemplate, 'ratetemplateId' | 'price' | 'buildings'>;
const stored = field.record(ownRateTemplates).sentAs('ratetemplateId');

export function addRateTemplates(server: Server): void {
  const { store } = server;
  const unlimited = unlimitedUsers(server);
  // Without a sent ratetypeId, each template's type is compared with itself, so all are listed.
  server.post('/rateTemplate/getRateTemplates', ['invoices', 'manage'], { ratetypeId: field.id().optional() }, (call) =>
    ownRateTemplates
      .list(call)
      .filter(({ ratetypeId }) => ratetypeId === (call.sent.ratetypeId ?? ratetypeId))
      .map(({ id, customerId: _customer, ...template }): RateTemplate => ({ ...template, ratetemplateId: id })),
  );

  unlimited.post('/rateTemplate/addRateTemplate', 'invoices', { rate: field.group(form) }, (call) => {
    const { rate } = call.sent;
    checkBilling(store, rate);
    // The result of checkSubType must follow `rate`, or the sent sub type would win.
    const { id } = rateTemplates(store).insert({ ...rate, ...checkSubType(rate), customerId: call.customer.id });
    return { ratetemplateId: id };
  });

  unlimited.post('/rateTemplate/updateRateTemplate', 'invoices', { rate: field.group({ stored, ...form }) }, (call) => {
    // `stored` is the record that the sent id refers to. It is taken out here so that it isn't
    // written into the template, and serves as the former state for checkBilling.
    const { stored, ...rate } = call.sent.rate;
    checkBilling(store, rate, stored);
    return { ratetemplateId: rateTemplates(store).update(stored.id, { ...rate, ...checkSubType(rate) }).id };
  });
}
