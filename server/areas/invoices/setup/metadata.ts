/*
 * Builds the one metadata object that describes the choices in the billing setup, from shared
 * defaults and the lists of this server.
 */
import { codeTable, defaultMetadata, type InvoiceMetadata } from '../../../../src/app/invoices/billing-setup.model.ts';
import { numbered } from '../../../platform/lists.ts';
import { priceTypes, rateTypes, subRateTypes } from '../../core/rate-types.service.ts';

/**
 * The defaults are spread first, so each list named below replaces the default one. A list that
 * only gains an entry must therefore repeat the default entries.
 */
export const metadata: InvoiceMetadata = {
  ...defaultMetadata,
  rateTypes,
  subRateTypes,
  priceTypes,
  payeeTypes: [
    ...defaultMetadata.payeeTypes,
    ...codeTable('payeetype', [['Financial Payee', 'One of those who pay for the stay']], 4),
  ],
  taxRateTypes: [...defaultMetadata.taxRateTypes, { reftaxratetypeId: 4, taxrateTypeName: 'County' }],
  invoiceItemScheduleFrequencies: [
    ...defaultMetadata.invoiceItemScheduleFrequencies,
    ...codeTable('invoiceitemschedulefrequency', [['Custom', 'Creation of invoice items at a custom interval']], 6),
  ],
  invoiceItemScheduleFrequencyTypes: numbered(
    'refinvoiceitemschedulefrequencytypeId',
    'refinvoiceitemschedulefrequencytypename',
    ['Day', 'Week', 'Month'],
  ),
};
