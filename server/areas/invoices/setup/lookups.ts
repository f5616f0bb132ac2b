/*
 * Registers the requests that fill the pick lists and searches of invoice forms. Fixed tables are
 * returned as they are, while payees, stays and services are gathered for each call, so the result
 * depends on who sends it.
 */
import { fold } from '../../../../src/app/core/fold.model.ts';
import type { PayeeOption, SearchOption } from '../../../../src/app/invoices/invoice-item.model.ts';
import { field } from '../../../platform/fields.ts';
import type { Server } from '../../../platform/server.ts';
import { personTest } from '../../records/names.service.ts';
import { contacts, linkableContacts, linkableStays, personName } from '../../records/records.service.ts';
import { invoiceStatuses } from '../invoices.service.ts';
import { metadata } from './metadata.ts';
import { addPaymentMethods } from './payment-methods.ts';
import { serviceItems } from './service-items.service.ts';

/** Requests for the lists in invoice forms. */
export function addLookups(server: Server): void {
  server.get('/invoices/getInvoiceItemTemplateScheduleMetadata', 'everyone', () => metadata);
  // All users may request this list, because the filter for contacts also uses it.
  server.post('/invoices/getInvoiceStatuses', 'everyone', () => invoiceStatuses);
  addPaymentMethods(server);

  server.post('/invoices/getPayees', 'invoices', {}, (call) =>
    linkableContacts.list(call).map(({ id, firstName, lastName }): PayeeOption => ({
      payeeId: id,
      firstName,
      lastName,
    })),
  );

  // The value of a result is the id of the stay, not of the guest, so a guest with two stays
  // appears twice. If the text yields no test, all linkable stays are returned.
  server.post('/invoices/searchGuests', 'invoices', { text: field.text(200) }, (call) => {
    const isSought = personTest(call.sent.text);
    return linkableStays.list(call).flatMap(({ id, contactId }): SearchOption[] => {
      const guest = contacts(call.store).get(contactId)!;
      return !isSought || isSought(guest) ? [{ value: id, label: personName(guest) }] : [];
    });
  });

  // Both sides are folded, so that the text and the labels are compared in the same form.
  server.post('/invoices/searchServiceItems', 'invoices', { text: field.text(200) }, (call) =>
    serviceItems(call).filter(({ label }) => fold(label).includes(fold(call.sent.text))),
  );
}
