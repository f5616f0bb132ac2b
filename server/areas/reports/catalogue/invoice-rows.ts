import type { Store } from '../../../platform/store.ts';
import type { StoredInvoice } from '../../invoices/invoices.service.ts';
import { contactName } from '../../records/records.service.ts';
import type { Link } from '../report.ts';

export const invoiceLink: Link = { column: 'Invoice', urlTemplate: '/main/invoices/{Invoice}', access: 'invoices' };

export const invoiceCells = (store: Store, { id, payeeId }: StoredInvoice) => ({
  Invoice: String(id),
  Payee: contactName(store, payeeId),
});
