/*
 * Serves the payment methods of a customer and imports those still missing from the simulated
 * accounting system. Names alone decide what is missing, and imported records belong to the
 * requesting customer.
 */
import { isOn } from '../../../../src/app/core/stored-values.model.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import { unlimitedUsers } from '../../record-views/record-view.service.ts';
import { fetchedMethods, paymentMethodsOf } from './payment-methods.service.ts';

/** The payment methods of the simulated accounting system. */
const methodsInBooks = ['Cash', 'Check', 'Debit Card', 'Money Order', 'Wire Transfer'];

export function addPaymentMethods(server: Server): void {
  server.post('/invoices/getPaymentMethod', 'invoices', paymentMethodsOf);
  server.post('/financial/getPaymentMethodbycustomer', ['admin', 'invoices'], paymentMethodsOf);

  unlimitedUsers(server).post('/invoiceUtilities/getpaymentmethodfromqb', 'admin', (call) => {
    if (!isOn(call.customer.config['QB_ACCESS'])) throw new Refusal(409, 'QuickBooks is not connected');
    const known = paymentMethodsOf(call).map(({ paymentmethodname }) => paymentmethodname);
    // On a first import, Cash and Check are already standard methods, so Debit Card, Money Order
    // and Wire Transfer are added. A second import adds nothing.
    const added = methodsInBooks.filter((name) => !known.includes(name));
    for (const name of added) fetchedMethods(call.store).insert({ customerId: call.customer.id, name });
    return added.length ? `Added from QuickBooks: ${added.join(', ')}` : 'The payment methods are up to date';
  });
}
