import { hangsOn, inField, onceInField } from '../../../platform/dependents.ts';
import type { OwnedRecord } from '../../../platform/owned.ts';
import type { Store } from '../../../platform/store.ts';
import { stayIdOf, type StoredItem } from '../invoices.service.ts';
import { schedules } from '../schedules/schedules.service.ts';

type Billed = Pick<StoredItem, 'stayId' | 'contactId'>;

/** How one stay or one contact pays. A stay's default payee stands in the stay itself. */
interface RecordTerms extends OwnedRecord, Billed {
  payeeId: number | null;
  paymenttermId: number | null;
}

export const recordTerms = (store: Store) => store.collection<RecordTerms>('recordTerms');
hangsOn('stay', recordTerms, onceInField('stayId', { fill: ['paymenttermId'] }), 'remove');
hangsOn('contact', recordTerms, onceInField('contactId', { fill: ['paymenttermId', 'payeeId'] }), 'remove');
hangsOn('contact', recordTerms, inField('payeeId'), 'let go');

export function termsOf(store: Store, { stayId, contactId }: Billed): RecordTerms | undefined {
  if (stayId) return recordTerms(store).by('stayId', stayId)[0];
  return contactId ? recordTerms(store).by('contactId', contactId)[0] : undefined;
}

/** The payment term of an item's record, or else of the schedule that made it. */
export const paymentTermOf = (store: Store, item: StoredItem): number | undefined =>
  termsOf(store, { ...item, stayId: stayIdOf(item) })?.paymenttermId ??
  schedules(store).get(item.invoiceitemscheduleId ?? 0)?.paymenttermId;
