import type { CustomerDocument } from '../../../src/app/documents/document.model.ts';
import { field } from '../../platform/fields.ts';
import type { Area } from '../../platform/area.ts';
import { render } from '../messages/render.service.ts';
import { aboutTarget, target } from '../messages/target.service.ts';
import { addCounterSigning } from './counter-signing.ts';
import { ownDocuments, type StoredDocument } from './documents.service.ts';
import { addEncryptedDocuments } from './encrypted-documents.service.ts';
import { addDocumentPdfs, surveyPdf } from './pdfs.ts';
import { addSampleDocuments } from './sample.ts';

/** Asks for the list, for one template filled for a record, or for the PDF of a filled-out survey. */
const asked = {
  docStatus: field.flag().optional(),
  document: field.record(ownDocuments).optional().sentAs('customerDocumentId').like(null),
  responsegroupId: field.id().optional().like(null),
  isAttachment: field.flag(),
  ...target,
  contactOfPage: target.contactId.sentAs('GuestMasterId'),
};

const sentDocument = ({ id, customerId: _customer, ...document }: StoredDocument): CustomerDocument => ({
  ...document,
  customerDocumentId: id,
  documentId: id,
});

export const documentsArea: Area = {
  name: 'documents',
  setUp(server) {
    server.post('/documents/getCustomerDocuments', 'everyone', asked, (call) => {
      const { docStatus, document, contactId, contactOfPage, responsegroupId, isAttachment } = call.sent;
      if (responsegroupId) return surveyPdf(server, call, responsegroupId, Boolean(isAttachment));
      if (document) {
        const about = aboutTarget(call, { ...call.sent, contactId: contactId ?? contactOfPage });
        return [{ ...sentDocument(document), documentHTML: render(server, document.documentHTML, about, 'html') }];
      }
      return ownDocuments
        .list(call)
        .filter(({ active }) => active === (docStatus ?? active))
        .map(sentDocument);
    });
    addEncryptedDocuments(server);
    addCounterSigning(server);
    addDocumentPdfs(server);
  },
  sample: addSampleDocuments,
};
