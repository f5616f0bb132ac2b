/*
 * Registers one operation that reads document templates and one that saves them. Reading takes the
 * first case that fits: the PDF of a survey, the list, a single template, or a template filled in
 * for a stay, contact or room. Stored templates leave both operations through shown, which renames
 * the ids and leaves out what the user may not see.
 */
import { may } from '../../../src/app/core/session/rights.model.ts';
import type { CustomerDocument } from '../../../src/app/documents/document.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type FieldsOf } from '../../platform/fields.ts';
import type { Server } from '../../platform/server.ts';
import { savingTexts } from '../guest-messages/saved-texts.service.ts';
import { aboutTarget, target } from '../guest-messages/target.service.ts';
import { fullName } from '../staff/staff.service.ts';
import { documents, filledDocument, longestDocument, ownDocuments, type StoredDocument } from './documents.service.ts';
import { surveyPdf } from './pdfs.ts';
import { signaturePicture } from './signature-fields.ts';

/**
 * Looked up among ownDocuments, so the handlers receive the stored template itself and not its id.
 */
const document = field.record(ownDocuments).optional().sentAs('customerDocumentId').like(null);

/**
 * A single request for four things: the list of templates, one template, a template filled in for a record, and the PDF of a
 * survey.
 */
const asked = {
  docStatus: field.flag().optional(),
  document,
  responsegroupId: field.id().optional().like(null),
  isAttachment: field.flag(),
  ...target,
  contactOfPage: target.contactId.sentAs('GuestMasterId'),
};

const form = {
  document,
  documentName: field.text(200).titled('Document Name'),
  documentHTML: field.html(longestDocument),
  active: field.flag(),
  requireSignature: field.flag(),
  multipleSigners: field.flag(),
  requirePrintedName: field.flag(),
  requireDate: field.flag(),
  counterSign: field.flag(),
  counterSignManually: field.flag(),
  counterSignature: signaturePicture.optional(),
  counterSignatureData: field.text(2_000_000).optional(),
  counterSignaturePrint: field.text(200).optional(),
  encryptDocument: field.flag(),
  includeUnencrypted: field.flag(),
} satisfies FieldsOf<CustomerDocument, 'customerDocumentId' | 'documentId' | 'modifiedDated' | 'modifiedBy'>;

export function addTemplates(server: Server): void {
  server.post('/documents/getCustomerDocuments', 'everyone', asked, (call) => {
    const { docStatus, document, stayId, roomId, contactOfPage, responsegroupId, isAttachment } = call.sent;
    if (responsegroupId) return surveyPdf(server, call, responsegroupId, Boolean(isAttachment));
    // Without docStatus, each template is compared with its own active value and so passes. The ??
    // keeps a sent 0 as a filter.
    if (!document)
      return ownDocuments
        .list(call)
        .filter(({ active }) => active === (docStatus ?? active))
        .map((template) => shown(call, template));
    // The page's contact counts only if contactId wasn't sent.
    const contactId = call.sent.contactId ?? contactOfPage;
    // One template is returned as a list too, so callers read the same shape in each of these
    // cases.
    if (!stayId && !contactId && !roomId) return [shown(call, document)];
    const about = aboutTarget(call, { stayId, contactId, roomId });
    // Comes after the spread, so the filled text replaces the template's own.
    return [{ ...shown(call, document), documentHTML: filledDocument(server, document, about) }];
  });

  savingTexts(server).post('/documents/saveDocument', 'manage', form, (call) => {
    const { document, ...sent } = call.sent;
    const { store, user } = call;
    // Customer, time and editor follow the sent values and come from the server, so a request
    // can't set them.
    const values = {
      ...sent,
      customerId: user.customerId,
      modifiedDated: new Date().toISOString(),
      modifiedByUserId: user.id,
    };
    return shown(call, document ? documents(store).update(document.id, values) : documents(store).insert(values));
  });
}

/** Only users who may edit templates get the drawn counter-signature. */
function shown({ store, user }: Call, stored: StoredDocument): CustomerDocument {
  // Taking the counter-signature out of the rest matters: left in template, it would reach every
  // user through the spread below.
  const { id, customerId: _customer, modifiedByUserId, counterSignature, counterSignatureData, ...template } = stored;
  return {
    ...template,
    ...(may(user, 'manage') && { counterSignature, counterSignatureData }),
    customerDocumentId: id,
    documentId: id,
    modifiedBy: fullName(store, modifiedByUserId),
  };
}
