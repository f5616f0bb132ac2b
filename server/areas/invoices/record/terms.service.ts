import { hangsOn, inField, onceInField } from '../../../platform/dependents.ts';
import type { OwnedRecord } from '../../../platform/owned.ts';
import type { Store } from '../../../platform/store.ts';
import { companies, daysToPay } from '../../companies/companies.service.ts';
import { contacts } from '../../records/records.service.ts';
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

/**
 * The payment term of what is billed together. Each item has that of its record, or else that of the payee, of their company or
 * of its schedule. The longest one counts, so that nothing is due earlier than agreed.
 */
export function paymentTermOf(store: Store, payeeId: number, items: StoredItem[]): number | undefined {
  const ofPayee =
    termsOf(store, { stayId: null, contactId: payeeId })?.paymenttermId ??
    companies(store).get(contacts(store).get(payeeId)!.companyId ?? 0)?.paymenttermId;
  return items
    .flatMap(
      (item) =>
        termsOf(store, { ...item, stayId: stayIdOf(item) })?.paymenttermId ??
        ofPayee ??
        schedules(store).get(item.invoiceitemscheduleId ?? 0)?.paymenttermId ??
        [],
    )
    .sort((one, other) => daysToPay(other) - daysToPay(one))[0];
}
