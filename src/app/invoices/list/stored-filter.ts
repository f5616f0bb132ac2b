import { readStored, store } from '../../core/preferences';
import type { InvoiceFilter } from '../invoice.model';

const key = 'invoiceFilterOptions';

export const readInvoiceFilter = async (): Promise<InvoiceFilter> => {
  const stored = await readStored<InvoiceFilter>(key);
  return typeof stored === 'object' ? { ...stored } : {};
};

/** No filter is kept as "[]". */
export const storeInvoiceFilter = (filter: InvoiceFilter | undefined): Promise<void> => store(key, filter ?? []);

/** How many things the filter asks of an invoice. */
export const criteriaCount = (filter: InvoiceFilter): number =>
  [
    filter.payeeId,
    filter.invoicestatusId,
    filter.invoiceId,
    filter.startDate ?? filter.endDate,
    filter.invoiceAmount1 ?? (filter.searchByAmt === 'Between' && filter.invoiceAmount2),
    filter.companyIds?.length,
  ].filter(Boolean).length;
