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

/** The templates, which companies, surveys and messages name. */
export const documentsArea: Area = {
  name: 'documents',
  setUp(server) {
    addTemplates(server);
    addDocumentPdfs(server);
  },
  sample: addSampleDocuments,
};

/**
 * Templates that are put on a stay and sent to be signed; they build on stays and messages. Each signer and viewer gets a
 * link of their own: for a document of the sample data, send it again from the stay's panel. The journey keeps the
 * invitation without the link, and what signers enter lies in encrypted files, whose keys are in the store.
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
