import { inject } from '@angular/core';

import { InvoicesService } from './invoices.service';

/** The lists that rate forms choose from. */
export function injectRateChoices() {
  const invoices = inject(InvoicesService);
  invoices.metadata.loadOnce();
  const rateTypes = invoices.choices('rateTypes');
  const priceTypes = invoices.choices('priceTypes');
  return {
    rateTypes,
    priceTypes,
    rateTypeName: (id: number | null | undefined) =>
      rateTypes.rows().find(({ ratetypeId }) => ratetypeId === id)?.ratetypename,
    priceTypeName: (id: number | null | undefined) =>
      priceTypes.rows().find(({ pricetypeId }) => pricetypeId === id)?.pricetypename,
    subRateTypes: invoices.choices('subRateTypes'),
    templates: invoices.invoiceItemTemplates,
    schedules: invoices.invoiceItemSchedules,
    /** Loads the templates and schedules. Call it only if the form offers them. */
    loadBilling() {
      invoices.getInvoiceItemTemplates();
      invoices.getInvoiceItemSchedules();
    },
  };
}
