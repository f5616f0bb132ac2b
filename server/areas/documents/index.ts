import type { CustomerDocument } from '../../../src/app/documents/document.model.ts';
import { field } from '../../platform/fields.ts';
import type { Area } from '../../platform/area.ts';
import { documents, ownDocuments } from './documents.service.ts';
import { addEncryptedDocuments } from './encrypted-documents.service.ts';

const templates: [name: string, active: 0 | 1][] = [
  ['Corporate Lease Agreement', 1],
  ['Student Housing Agreement', 1],
  ['Short Stay Terms', 1],
  ['Parking Agreement', 1],
  ['Lease Agreement 2019', 0],
];

export const documentsArea: Area = {
  name: 'documents',
  setUp(server) {
    server.post(
      '/documents/getCustomerDocuments',
      'everyone',
      { docStatus: field.flag().optional() },
      (call): CustomerDocument[] =>
        ownDocuments
          .list(call)
          .filter(({ active }) => active === (call.sent.docStatus ?? active))
          .map(({ id, documentName, active }) => ({ customerDocumentId: id, documentName, active })),
    );
    addEncryptedDocuments(server);
  },
  sample({ store }) {
    for (const [documentName, active] of templates) documents(store).insert({ customerId: 1, documentName, active });
  },
};
