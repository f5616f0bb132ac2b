import { foreignKey, inField, onceInField } from '../../../platform/dependents.ts';
import type { OwnedRecord } from '../../../platform/owned.ts';
import type { Store } from '../../../platform/store.ts';
import { companies, daysToPay } from '../../companies/companies.service.ts';
import { contacts } from '../../records/records.service.ts';
import { stayIdOf, type StoredItem } from '../invoices.service.ts';
import { schedules } from '../schedules/schedules.service.ts';

type Billed = Pick<StoredItem, 'stayId' | 'contactId'>;

/** The payment settings of a stay or contact. A stay's default payee is stored in the stay itself. */
interface RecordTerms extends OwnedRecord, Billed {
  payeeId: number | null;
  paymenttermId: number | null;
}

export const recordTerms = (store: Store) => store.collection<RecordTerms>('recordTerms');
foreignKey('stay', recordTerms, onceInField('stayId', { fill: ['paymenttermId'] }), 'remove');
foreignKey('contact', recordTerms, onceInField('contactId', { fill: ['paymenttermId', 'payeeId'] }), 'remove');
foreignKey('contact', recordTerms, inField('payeeId'), 'set null');

export function termsOf(store: Store, { stayId, contactId }: Billed): RecordTerms | undefined {
  if (stayId) return recordTerms(store).by('stayId', stayId)[0];
  return contactId ? recordTerms(store).by('contactId', contactId)[0] : undefined;
}

/**
 * The payment term of an invoice. Each item has the term of its record, or else of the payee, the payee's company or its
 * schedule. The longest one counts, so that nothing is due earlier than agreed.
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
    .sort((a, b) => daysToPay(b) - daysToPay(a))[0];
}
