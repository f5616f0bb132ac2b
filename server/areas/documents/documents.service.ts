import type { CustomerDocument } from '../../../src/app/documents/document.model.ts';
import { Owned } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';

export type StoredDocument = Stored &
  Omit<CustomerDocument, 'customerDocumentId' | 'modifiedBy'> & { customerId: number; modifiedByUserId?: number };

export const documents = (store: Store) => store.collection<StoredDocument>('documents');
export const ownDocuments = new Owned('document', documents, { name: ({ documentName }) => documentName });
