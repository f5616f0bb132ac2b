import type { PaymentMethodEntry } from '../../../../src/app/invoices/invoice.model.ts';
import { field } from '../../../platform/fields.ts';
import { numbered } from '../../../platform/lists.ts';
import type { Asker, OwnedRecord } from '../../../platform/owned.ts';
import type { Store } from '../../../platform/store.ts';

/** The payment methods of all customers. Their ids are those of `PaymentMethod`. */
const standard: PaymentMethodEntry[] = numbered('paymentmethodId', 'paymentmethodname', [
  'Bank Account',
  'Credit Card',
  'Cash',
  'Check',
  'Credit Memo',
]);

/** Payment methods that were imported from a customer's accounting system. Their ids continue after the standard ones. */
export const fetchedMethods = (store: Store) => store.collection<OwnedRecord & { name: string }>('paymentMethods');

export const paymentMethodsOf = ({ store, user }: Asker): PaymentMethodEntry[] => [
  ...standard,
  ...fetchedMethods(store)
    .by('customerId', user.customerId)
    .map(({ id, name }) => ({ paymentmethodId: standard.length + id, paymentmethodname: name })),
];

export const paymentMethodName = (store: Store, id: number): string =>
  standard[id - 1]?.paymentmethodname ?? fetchedMethods(store).get(id - standard.length)?.name ?? '';

export const paymentMethodField = field
  .id()
  .must('one of its choices', (id, asker) =>
    paymentMethodsOf(asker).some(({ paymentmethodId }) => paymentmethodId === id),
  );
