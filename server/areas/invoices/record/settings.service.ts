/*
 * Copies a stay's switch to its invoices and returns how many were changed. It goes from the
 * stay's items to their charges and on to the invoices, then keeps those that differ from the
 * stay, still take payments and hold no charge of another stay.
 */
import { may } from '../../../../src/app/core/rights.model.ts';
import { takesPayments } from '../../../../src/app/invoices/invoice.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import type { Stay } from '../../records/records.service.ts';
import { changeInvoice } from '../changes.ts';
import { charges, invoiceItems, invoices, itemOf, ownInvoices, statusNow } from '../invoices.service.ts';

/** Hands a changed switch of a stay on to the open invoices that bill this stay alone, and counts them. */
export function handOnSetting(server: Server, call: Call, stay: Stay, key: 'manualSendOnly' | 'autochargeCC'): number {
  const { store } = call;
  if (!may(call.user, 'invoices')) return 0;
  const own = invoiceItems(store)
    .by('stayId', stay.id)
    .flatMap((item) => charges(store).by('invoiceitemId', item.id));
  // One invoice can hold several charges of the stay, so the set keeps it from being changed and
  // counted twice. Ids that `ownInvoices` doesn't find for this call drop out.
  const concerned = [...new Set(own.map(({ invoiceId }) => invoiceId))]
    .flatMap((id) => ownInvoices.find(call, id) ?? [])
    .filter((invoice) => invoice[key] !== stay[key] && takesPayments(statusNow(store, invoice)))
    .filter(({ id }) =>
      charges(store)
        .by('invoiceId', id)
        .every((charge) => itemOf(store, charge).stayId === stay.id),
    );
  for (const { id } of concerned)
    changeInvoice(server, call, id, () => invoices(store).update(id, { [key]: stay[key] }));
  return concerned.length;
}
