import type { InvoiceMetadata } from '../../../src/app/invoices/invoice.model.ts';
import type { Area } from '../../platform/area.ts';
import { rateTypes } from './rate-types.service.ts';

export const invoicesArea: Area = {
  name: 'invoices',
  setUp(server) {
    server.get('/invoices/getInvoiceItemTemplateScheduleMetadata', 'everyone', (): InvoiceMetadata => ({ rateTypes }));
  },
};
