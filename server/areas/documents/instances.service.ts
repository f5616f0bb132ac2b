import type { DocumentInstance } from '../../../src/app/documents/document-instance.model.ts';
import { hangsOn, inField } from '../../platform/dependents.ts';
import { Owned } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { ownStays } from '../records/records.service.ts';

export interface StoredInstance
  extends Stored, Omit<DocumentInstance, 'documentInstanceId' | 'customerGuestInstanceId'> {
  customerId: number;
  stayId: number;
  /** Once everybody has signed: the text as they saw it, with their entries and signatures. */
  submittedHTML: string | null;
}

export const documentInstances = (store: Store) => store.collection<StoredInstance>('documentInstances');
hangsOn('stay', documentInstances, inField('stayId'), 'remove');

export const ownInstances = new Owned('document', documentInstances, {
  name: ({ documentName }) => documentName,
  reach:
    (asker) =>
    ({ stayId }) =>
      ownStays.find(asker, stayId) !== undefined,
});
