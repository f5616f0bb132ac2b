import { readStored, store } from '../../core/stored-input/preferences';
import type { InvoiceFilter } from '../invoice.model';

const key = 'invoiceFilterOptions';

export const readInvoiceFilter = async (): Promise<InvoiceFilter> => {
  const stored = await readStored<InvoiceFilter>(key);
  return typeof stored === 'object' ? { ...stored } : {};
};

/** Stores the invoice filter on this device. An empty filter is stored as "[]". */
export const storeInvoiceFilter = (filter: InvoiceFilter | undefined): Promise<void> => store(key, filter ?? []);

/** The number of active conditions in the filter. */
export const criteriaCount = (filter: InvoiceFilter): number =>
  [
    filter.payeeId,
    filter.invoicestatusId,
    filter.invoiceId,
    filter.startDate ?? filter.endDate,
    filter.invoiceAmount1 ?? (filter.searchByAmt === 'Between' && filter.invoiceAmount2),
    filter.companyIds?.length,
  ].filter(Boolean).length;
