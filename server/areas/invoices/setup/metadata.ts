import { codeTable, defaultMetadata, type InvoiceMetadata } from '../../../../src/app/invoices/billing-setup.model.ts';
import { rateTypes } from '../rate-types.service.ts';

export const metadata: InvoiceMetadata = {
  ...defaultMetadata,
  rateTypes,
  subRateTypes: ['Application', 'Pet', 'Late Payment', 'Key Replacement'].map((ratesubtypename, index) => ({
    ratesubtypeId: index + 1,
    ratesubtypename,
  })),
  priceTypes: [...defaultMetadata.priceTypes, ...codeTable('pricetype', [['Per 30 Days', 'Each 30 days']], 5)],
  payeeTypes: [
    ...defaultMetadata.payeeTypes,
    ...codeTable('payeetype', [['Financial Payee', 'One of those who pay for the stay']], 4),
  ],
  taxRateTypes: [...defaultMetadata.taxRateTypes, { reftaxratetypeId: 4, taxrateTypeName: 'County' }],
  invoiceItemScheduleFrequencies: [
    ...defaultMetadata.invoiceItemScheduleFrequencies,
    ...codeTable('invoiceitemschedulefrequency', [['Custom', 'Creation of invoice items at a custom interval']], 6),
  ],
  invoiceItemScheduleFrequencyTypes: ['Days', 'Weeks', 'Months'].map((name, index) => ({
    refinvoiceitemschedulefrequencytypeId: index + 1,
    refinvoiceitemschedulefrequencytypename: name,
  })),
};
