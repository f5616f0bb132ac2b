/*
 * Turns a template and a stay or contact into one stored charge. The rate is looked up first,
 * because a payer named there comes before the payee of the record, and the contact is the last
 * resort. The template, that payee and the rate give the item, whose dates and price are then
 * calculated for a quantity of one. The result passes through the item form and is saved with a
 * single share.
 */
import type { SavedItem } from '../../../../src/app/invoices/invoice-item.model.ts';
import { filledFor } from '../../../../src/app/invoices/pricing/naming.model.ts';
import { calculateInvoiceItem, endOfUnit, isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { todayOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { read } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import { contactOf, isStay, type Contact, type Stay } from '../../records/records.service.ts';
import { firstDay, itemFromTemplate, presentRate } from '../pricing/from-template.ts';
import { termsOf } from '../pricing/terms.service.ts';
import { itemForm } from '../setup/item-form.ts';
import type { StoredTemplate } from '../setup/setup.service.ts';
import { addItem } from './save-item.ts';

/**
 * Adds a charge from a template, for one unit of its price. A night or a month begins with the arrival, if that is still to come, so
 * that the stay's schedules leave it out. A fee is due today.
 */
export function addChargeFromTemplate(
  server: Server,
  call: Call,
  template: StoredTemplate,
  record: Stay | Contact,
): SavedItem {
  const { store, customer } = call;
  const [stay, contact] = isStay(record) ? [record, contactOf(store, record)] : [null, record];
  const payeeId = stay ? stay.payeeId : termsOf(store, { stayId: null, contactId: contact.id })?.payeeId;
  const asked = { template, stay, contact, assigned: null, financialPayeeId: null };
  // This runs while the payee is still open, and the template is asked again below once the payee
  // is settled.
  const rate = presentRate({ ...call, sent: asked });
  const financialPayeeId = rate?.payorId ?? payeeId ?? contact.id;
  const made = itemFromTemplate({ ...call, sent: { ...asked, financialPayeeId } }, rate);
  if (!made.payeeId) throw new Refusal(400, 'The template finds no payee for this record');

  const startdate = isByTime(made) ? firstDay({ ...call, sent: asked }) : todayOf(store, customer.id);
  const dates = { startdate, enddate: endOfUnit({ startdate, pricetypeId: made.pricetypeId! }) };
  const priced = calculateInvoiceItem({
    baseprice: made.baseprice!,
    pricetypeId: made.pricetypeId!,
    quantity: 1,
    price: 0,
    ...dates,
  });
  // The properties after the form's result override it, so record, names and origin are set here
  // in any case. A template id of 0, as an order without a named template has it, is stored as
  // null.
  return addItem(server, call, {
    ...read(call, itemForm, { ...made, ...priced }),
    invoiceitemname: filledFor(template.invoiceitemname, dates),
    comment: template.comment ? filledFor(template.comment, dates) : null,
    customerId: customer.id,
    stayId: stay?.id ?? null,
    contactId: stay ? null : contact.id,
    invoiceitemtemplateId: template.id || null,
    invoiceitemscheduleId: null,
    createdDate: new Date().toISOString(),
  });
}
