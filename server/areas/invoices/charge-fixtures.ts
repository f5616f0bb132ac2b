/*
 * Builds charges and invoices on a test server by calling its operations as the admin user, and
 * reads the store directly for a second payee and a stored message. The helpers build on each
 * other: `addItem` posts an item from `fiveNights` and reads it back, `bill` puts charges on an
 * invoice and loads it, and `send` previews the message for such an invoice before pushing it.
 * They share one server and one default payee.
 */
import { expect } from 'vitest';

import type { MessagePreview } from '../../../src/app/guest-messages/message.model.ts';
import type { Charge, InvoiceItem } from '../../../src/app/invoices/invoice-item.model.ts';
import type { Invoice } from '../../../src/app/invoices/invoice.model.ts';
import type { TestServer } from '../../test-client.ts';
import { fixtures } from '../../test-fixtures.ts';
import { storedMessages } from '../guest-messages/stored-messages.service.ts';
import { contacts } from '../records/records.service.ts';

/** Fixtures for tests of charges and invoices: those for stays, and charges that a user adds, puts on an invoice and sends. */
export function chargeFixtures({ server, as }: Pick<TestServer, 'server' | 'as'>) {
  const { store } = server;
  const admin = as('admin@demo.test');
  const post = <T>(operation: string, body: object, who = admin) => who.call<T>(`/invoices/${operation}`, body);

  const { model, newContact, newStay, newTemplate, newSchedule } = fixtures({ server, as });
  const payeeId = model.contactId;
  // Needs a second contact with customer 1; without one, reading `id` throws here.
  const other = contacts(store).find(({ id, customerId }) => customerId === 1 && id !== payeeId)!.id;
  const period = { startdate: '2031-03-10T12:00:00.000Z', enddate: '2031-03-15T12:00:00.000Z' };
  const stayDays = ['2031-03-10', '2031-03-15'] as const;
  // The shares add up to 400, the price in `fiveNights`, so they can replace its single charge.
  const split = [
    { chargename: 'Guest', price: 300, payeeId },
    { chargename: 'Firm', price: 100, payeeId: other },
  ];

  /** An item for five nights at 80, with a state tax of 4% and a city tax of 1.50 per night. */
  const fiveNights = (more: object = {}) => ({
    invoiceitemname: 'Room',
    ratetypeId: 1,
    pricetypeId: 1,
    baseprice: 80,
    quantity: 5,
    price: 400,
    ...period,
    customerguestinstanceId: newStay(...stayDays),
    payeeId,
    taxable: true,
    taxratetypeIds: [1, 2],
    charges: [{ chargename: 'Room', price: 400, tax: 1, payeeId }],
    ...more,
  });

  async function itemsOf(customerguestinstanceId: unknown) {
    return (await post<InvoiceItem[]>('getGuestInvoiceItems', { customerguestinstanceId })).data;
  }

  async function addItem(more?: object): Promise<InvoiceItem> {
    // Kept in a variable because each call of `fiveNights` makes another stay, even if `more`
    // names one.
    const item = fiveNights(more);
    expect((await post('addInvoiceItem', item)).error).toBeUndefined();
    // Takes the last listed item as the new one, which matters if the stay already had items.
    return (await itemsOf(item.customerguestinstanceId)).at(-1)!;
  }

  const load = async (invoiceId: number) => (await post<Invoice>('getInvoice', { invoiceId })).data;
  const bill = async (taken: Charge[]) =>
    load((await post<Invoice>('addInvoice/', { payeeId, charges: taken })).data.invoiceId);

  async function send({ invoiceId }: Invoice, more: object = {}) {
    const customerMessageId = storedMessages(store).by('refCustomerMessageTypeId', 3)[0]!.id;
    const { data } = await post<MessagePreview>('previewInvoice', { invoiceId, customerMessageId });
    // `more` comes last, so a test can replace any value of the preview, including the recipients.
    const request = { ...data, invoiceId, overrideRecipients: data.setRecipients, ...more };
    return admin.call('/guestMessages/pushMessageToGuest', request);
  }

  return {
    admin,
    model,
    newContact,
    newStay,
    newTemplate,
    newSchedule,
    post,
    payeeId,
    other,
    period,
    stayDays,
    split,
    fiveNights,
    itemsOf,
    addItem,
    load,
    bill,
    send,
  };
}
