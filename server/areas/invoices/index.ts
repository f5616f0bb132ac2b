import type { InvoiceMetadata } from '../../../src/app/invoices/invoice.model.ts';
import type { Area } from '../index.ts';
import { rateTypes } from './rate-types.service.ts';

export const invoicesArea: Area = {
  name: 'invoices',
  setUp(server) {
    server.get('/invoices/getInvoiceItemTemplateScheduleMetadata', (): InvoiceMetadata => ({ rateTypes }));
  },
};
