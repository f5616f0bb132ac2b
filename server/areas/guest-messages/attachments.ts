/*
 * Turns an attachment that a message asks for into a stored attachment row, and answers with its
 * id and file name. The source can be an existing attachment, a document filled with the data of
 * the record, or a file kept under a label. attachedFor chooses between them while a message is
 * made, and the two endpoints do the same work on request from the console. Files, documents and
 * attachments of another customer are treated as if they didn't exist.
 */
import type { MessageAttachment } from '../../../src/app/guest-messages/message.model.ts';
import { LabelValueType } from '../../../src/app/labels/label.model.ts';
import { field } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { documents, filledDocument, longestDocument, onPaper } from '../documents/documents.service.ts';
import { attachPage, messageAttachments } from '../files/attachments.service.ts';
import { labels, ownLabels } from '../labels/labels.service.ts';
import { contactRights } from '../records/records.service.ts';
import type { About } from './render.service.ts';
import { aboutTarget, target } from './target.service.ts';
import { labelValueOf } from './tokens/label-tokens.service.ts';

interface Attached {
  messageAttachmentId: number;
  fileName: string;
}

function labelFile({ store, files }: Server, tagId: number, about: About): Attached | undefined {
  const holdsFile = labels(store).get(tagId)?.tagValueTypeId === LabelValueType.document;
  const address = (holdsFile && labelValueOf(store, tagId, about)?.valuestring) || '';
  // The stored file is found by the last part of the address: "/files/ab12.pdf" gives "ab12.pdf".
  // Without a slash, lastIndexOf gives -1 and the whole text is used.
  const file = files.find(address.slice(address.lastIndexOf('/') + 1));
  // This also ends the search if no file was found, since undefined never equals the customer's
  // id.
  if (file?.customerId !== about.customer.id) return undefined;
  const { customerId, fileName: storedName, originalName: fileName } = file;
  // The new row points to the same stored file under its original name. The content isn't copied.
  const { id } = messageAttachments(store).insert({ customerId, userId: about.sender?.id, storedName, fileName });
  return { messageAttachmentId: id, fileName };
}

/** The file for an attachment of a message about this record. Undefined if there is none. */
export function attachedFor(server: Server, entry: MessageAttachment, about: About): Attached | undefined {
  const { store } = server;
  const customerId = about.customer.id;
  if (entry.messageAttachmentId) {
    const stored = messageAttachments(store).get(entry.messageAttachmentId);
    return stored?.customerId === customerId
      ? { messageAttachmentId: stored.id, fileName: stored.fileName }
      : undefined;
  }
  const document = documents(store).get(entry.documentId ?? 0);
  // The label is used only if the customer has no such document, so an entry with both ids gets
  // the document.
  if (document?.customerId !== customerId) return entry.tagId ? labelFile(server, entry.tagId, about) : undefined;
  const html = filledDocument(server, document, about);
  return attachPage(store, { customerId, userId: about.sender?.id, fileName: document.documentName, html });
}

export function addAttachmentMaking(server: Server): void {
  const filled = {
    fileName: field.text(200).sentAs('documentName'),
    html: field.html(longestDocument).map(onPaper).sentAs('documentHTML'),
  };
  server.post('/messageAttachment/attachDocument', contactRights, filled, ({ store, user, sent }) =>
    attachPage(store, { ...sent, customerId: user.customerId, userId: user.id }),
  );

  const ofLabel = { ...target, label: field.record(ownLabels).sentAs('tagId') };
  // attachedFor passes on undefined for a missing file, but here the user asked for this very file
  // and gets a refusal that names the label.
  server.post('/messageAttachment/createLabelAttachment', contactRights, ofLabel, (call) => {
    const { label } = call.sent;
    return (
      labelFile(server, label.id, aboutTarget(call, call.sent)) ??
      new Refusal(400, `This record has no file under "${label.tagName}"`)
    );
  });
}
