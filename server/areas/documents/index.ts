import type { Area } from '../../platform/area.ts';
import { addCounterSigning } from './counter-signing.ts';
import { addEncryptedDocuments } from './encrypted-documents.service.ts';
import { addInstances } from './instances.ts';
import { addDocumentLink, addReminders } from './invitations.ts';
import { addSignerLookup } from './people.ts';
import { addDocumentPdfs } from './pdfs.ts';
import { addSigning } from './public/signing.ts';
import { addViewing } from './public/viewing.ts';
import { addSampleInstances } from './sample-instances.ts';
import { addSampleDocuments } from './sample.ts';
import { addTemplates } from './templates.ts';

/** The document templates. Companies, surveys and messages refer to them. */
export const documentsArea: Area = {
  name: 'documents',
  setUp(server) {
    addTemplates(server);
    addDocumentPdfs(server);
  },
  sample: addSampleDocuments,
};

/**
 * Documents that are sent to guests and others for signing. Each signer and viewer gets a personal link. To get the link for a
 * document of the sample data, send it again from the panel of the stay. The journey keeps the invitation without the link. The
 * signers' input is stored in encrypted files, with the keys in the store.
 */
export const documentInstancesArea: Area = {
  name: 'document instances',
  setUp(server) {
    addInstances(server);
    addSignerLookup(server);
    addDocumentLink(server);
    addReminders(server);
    addSigning(server);
    addViewing(server);
    addCounterSigning(server);
    addEncryptedDocuments(server);
  },
  sample: addSampleInstances,
};
