import type { CustomerDocument } from '../../../src/app/documents/document.model.ts';
import { isOn } from '../../platform/read.ts';
import type { Area } from '../../platform/area.ts';
import { documents } from './documents.service.ts';
import { openWithCode, sendAccessCode } from './encrypted-documents.service.ts';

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
    server.post('/documents/getCustomerDocuments', 'everyone', ({ body, customer }): CustomerDocument[] => {
      const wanted = body['docStatus'] ?? null;
      return documents(server.store)
        .by('customerId', customer.id)
        .filter(({ active }) => wanted === null || active === Number(isOn(wanted)))
        .map(({ id, documentName, active }) => ({ customerDocumentId: id, documentName, active }));
    });
    server.post('/documents/createEncrpytCode', 'encryptedDocuments', (call) => sendAccessCode(server, call));
    server.post('/documents/getDecryptedDocument', 'encryptedDocuments', (call) => openWithCode(server, call));
  },
  sample({ store }) {
    for (const [documentName, active] of templates) documents(store).insert({ customerId: 1, documentName, active });
  },
};
