/*
 * Gives the invoice reports their common cells and the link to an invoice, whose column and mark
 * both rely on the key Invoice.
 */
import type { Store } from '../../../platform/store.ts';
import { ownCompanies } from '../../companies/companies.service.ts';
import type { StoredInvoice } from '../../invoices/invoices.service.ts';
import { contactName, contacts } from '../../records/records.service.ts';
import type { Link } from '../report.ts';

export const invoiceLink: Link = { column: 'Invoice', urlTemplate: '/main/invoices/{Invoice}', access: 'invoices' };

/**
 * The payee must exist among the contacts. If no company name is found, the cell stays empty.
 */
export const invoiceCells = (store: Store, { id, payeeId }: StoredInvoice) => ({
  Invoice: id,
  Payee: contactName(store, payeeId),
  Company: ownCompanies.nameOf(store, contacts(store).get(payeeId)!.companyId ?? 0) ?? '',
});
