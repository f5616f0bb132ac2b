import type { Store } from '../../../platform/store.ts';
import { invoices, payments, shares } from '../invoices.service.ts';

/** Adds post dates to old records, as if bookkeeping had been completed up to 60 days ago. */
export function addSamplePostDates(store: Store, today: Date): void {
  const closed = new Date(today.getTime() - 60 * 86_400_000).toISOString();
  for (const { id, createdDate } of invoices(store).filter((invoice) => invoice.createdDate < closed)) {
    for (const share of shares(store).by('invoiceId', id))
      shares(store).update(share.id, { postDate: createdDate.slice(0, 10) });
  }
  for (const { id, paymentdate } of payments(store).filter((payment) => payment.paymentdate < closed))
    payments(store).update(id, { postDate: paymentdate.slice(0, 10) });
}
