import type { InvoiceItem } from '../invoice-item.model';

/** What the item dialog starts from; a record's page adds its ids and its default payee. */
export const newInvoiceItem = (): InvoiceItem => ({
  invoiceitemId: 0,
  invoiceitemname: '',
  price: 0,
  total: 0,
  taxable: false,
  customerId: 0,
  payeeId: null,
  createdDate: new Date().toISOString(),
  charges: [],
  source: '',
});
