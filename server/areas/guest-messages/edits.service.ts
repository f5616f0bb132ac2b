import type { MessageAttachment } from '../../../src/app/guest-messages/message.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type Sent } from '../../platform/fields.ts';
import { ownAttachments } from '../files/attachments.service.ts';
import type { StoredMessage } from './stored-messages.service.ts';

const [short, html] = [field.exactText(20_000).optional(), field.html(2_000_000).optional()];
const subject = field.text(1000).optional();
export const sender = { emailFromType: field.text(20).optional(), emailFromId: field.text(20).optional() };
export const texts = { messageText: html, emailSubject: subject, emailText: html, conciergeText: html };

export const attachmentList = field
  .list(
    {
      messageAttachmentId: field.id().optional(),
      documentId: field.id().optional(),
      tagId: field.id().optional(),
      fileName: field.text(300).or('Attachment'),
    },
    100,
  )
  .like([]);

/** Refuses attachments that the user may not see, except those of the stored message itself. */
export function allowed(call: Call, list: MessageAttachment[], message?: StoredMessage): MessageAttachment[] {
  for (const { messageAttachmentId: id } of list) {
    if (id && !message?.attachments?.some((own) => own.messageAttachmentId === id)) ownAttachments.get(call, id);
  }
  return list;
}

export const reminder = { reminder: field.flag().like(0), dueAfter: field.number(0, 3650).optional() };

/** The parts of a stored message that staff can change in the preview. */
export const messageEdits = {
  ...sender,
  ...reminder,
  messageText: short.sentAs('messageTextEdited'),
  emailSubject: subject.sentAs('emailSubjectEdited'),
  emailText: html.sentAs('emailTextEdited'),
  conciergeText: short.sentAs('conciergeTextEdited'),
  attachmentList,
};

/** The reminder task that the user asked for. Undefined if there is none. */
export const reminderIn = (sent: Sent<typeof reminder>) => (sent.reminder ? { dueAfter: sent.dueAfter } : undefined);

/** The texts of a message, with the user's changes. */
export function editedTexts(message: StoredMessage, sent: Sent<typeof texts>) {
  return {
    messageText: sent.messageText ?? message.messageText,
    emailSubject: sent.emailSubject ?? message.emailSubject,
    emailText: sent.emailText ?? message.emailText,
    conciergeText: sent.conciergeText ?? message.conciergeText,
  };
}
