import type { InvoiceItem } from '../invoice-item.model';

/** The initial values of the item dialog. A record's page adds its ids and its default payee. */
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
