import {
  alreadySent,
  type MessageAttachment,
  type SendOutcomes,
} from '../../../src/app/guest-messages/message.model.ts';
import { channelParts, longestTextMessage } from '../../../src/app/guest-messages/stored-message.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type Sent } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { channel } from '../core/lists.service.ts';
import { ownAttachments } from '../core/message-attachments.service.ts';
import { contactRights, ownStays, personName, stayRights } from '../records/records.service.ts';
import { aboutRecord, type About } from './render.service.ts';
import { invoiceSending, keepLimit, previewOf, send, sendStored } from './send.service.ts';
import { isOverLimit } from './sent-messages.ts';
import { ownMessages, type StoredMessage } from './stored-messages.service.ts';
import { aboutTarget, target } from './target.service.ts';

export const senders = [...contactRights, 'invoices', 'manage', 'admin'] as const;

const [short, html] = [field.exactText(20_000).optional(), field.exactText(2_000_000).optional()];
const subject = field.text(1000).optional();
const sender = { emailFromType: field.text(20).optional(), emailFromId: field.text(20).optional() };
const reminder = { reminder: field.flag().like(0), dueAfter: field.number(0, 3650).optional() };

const recipients = field.list(
  {
    recipientIsGuest: field.flag(),
    recipientisguestphone2: field.flag().like(0),
    recipientisguestphone3: field.flag().like(0),
    recipientispayee: field.flag(),
    username: field.text(320).optional(),
    mobile: field.text(60).optional(),
    guestmasterId: field.id().optional(),
    messagerecipienttypeId: field.oneOf([1, 2, 3]).optional(),
  },
  200,
);

const attachmentList = field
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

/** A caller attaches what they reach, and what the stored message brings. */
function allowed(call: Call, list: MessageAttachment[], message?: StoredMessage): MessageAttachment[] {
  for (const { messageAttachmentId: id } of list) {
    if (id && !message?.attachments?.some((own) => own.messageAttachmentId === id)) ownAttachments.get(call, id);
  }
  return list;
}

const previewForm = {
  ...target,
  message: field.record(ownMessages).optional().sentAs('customerMessageId'),
  messageSentOn: field.text(40).optional(),
  overrideSendLimit: field.flag(),
  backgroundMessage: field.flag().like(0),
};

const storedForm = {
  ...target,
  ...sender,
  ...reminder,
  message: field.record(ownMessages).sentAs('customerMessageId'),
  invoiceId: field.id().optional().like(null),
  overrideSendLimit: field.flag(),
  messageText: short.sentAs('messageTextEdited'),
  emailSubject: subject.sentAs('emailSubjectEdited'),
  emailText: html.sentAs('emailTextEdited'),
  conciergeText: short.sentAs('conciergeTextEdited'),
  overrideRecipients: recipients,
  additionalRecipients: recipients,
  attachmentList,
};

const texts = { messageText: html, emailSubject: subject, emailText: html, conciergeText: html };

const customForm = {
  messageData: field.group({ ...texts, channelId: channel.sentAs('refNotificationTypeId') }),
  sendData: field.group({
    ...target,
    ...sender,
    additionalRecipients: recipients,
    excludeGuest: field.flag().like(0),
    attachmentList,
  }),
};

const bulkForm = {
  ...texts,
  ...reminder,
  message: field.record(ownMessages).sentAs('CustomerMessageId'),
  emailFrom: field.text(50).or(''),
  setRecipients: field
    .list({ stay: field.record(ownStays).sentAs('customerguestinstanceId') })
    .must('one stay or more', (list) => list.length),
  attachmentList,
};

/** The texts that were sent; the stored ones stand for those that weren't. */
function editedTexts(message: StoredMessage, sent: Sent<typeof texts>) {
  return {
    messageText: sent.messageText ?? message.messageText,
    emailSubject: sent.emailSubject ?? message.emailSubject,
    emailText: sent.emailText ?? message.emailText,
    conciergeText: sent.conciergeText ?? message.conciergeText,
  };
}

export function addSending(server: Server): void {
  server.post('/guestMessages/previewMessage', senders, previewForm, (call) => {
    const { sent } = call;
    const about = aboutTarget(call, sent);
    const message = sent.backgroundMessage ? ownMessages.list(call).find((one) => one.backgroundMessage) : sent.message;
    if (!message)
      throw new Refusal(400, sent.backgroundMessage ? 'No message is set for background checks' : 'Choose a message');
    if (!sent.overrideSendLimit) keepLimit(server, message, about);
    const preview = previewOf(server, message, about);
    return { result: { ...preview, messageSentOn: sent.messageSentOn, customerguestinstanceId: about.stay?.id } };
  });

  server.post('/guestMessages/pushMessageToGuest', senders, storedForm, (call) => ({ result: sendOne(server, call) }));
  server.post('/guestMessages/pushCustomMessageToGuest', senders, customForm, (call) => ({
    result: sendCustom(server, call),
  }));
  server.post('/guestMessages/pushMessageToSelectedGuests', stayRights, bulkForm, (call) => ({
    result: sendToMany(server, call),
  }));
}

function sendOne(server: Server, call: Call<typeof storedForm>): SendOutcomes {
  const { message, invoiceId, emailFromType, emailFromId, ...sent } = call.sent;
  const invoices = invoiceSending(server);
  const about = (invoiceId && invoices.about?.(call, invoiceId)) || aboutTarget(call, sent);
  const outcomes = sendStored(server, message, about, {
    overrideSendLimit: Boolean(sent.overrideSendLimit),
    edits: {
      ...editedTexts(message, sent),
      emailFromType,
      emailFromId,
      recipients: [...sent.overrideRecipients, ...sent.additionalRecipients],
      attachments: allowed(call, sent.attachmentList, message),
    },
  });
  if (invoiceId && outcomes.success.length) invoices.sent?.(call, invoiceId, message);
  return outcomes;
}

function sendCustom(server: Server, call: Call<typeof customForm>): SendOutcomes {
  const { messageData, sendData } = call.sent;
  const { emailFromType, emailFromId, excludeGuest, roomId } = sendData;
  if (!messageData.messageText?.trim()) throw new Refusal(400, 'Write a message first');
  if (channelParts(messageData.channelId).text && messageData.messageText.length > longestTextMessage)
    throw new Refusal(400, `A text message has at most ${longestTextMessage} characters`);
  // A room's page sends the data of whichever record was open last along.
  const about: About = aboutTarget(call, roomId && excludeGuest ? { stayId: null, contactId: null, roomId } : sendData);
  const guest = about.contact && !excludeGuest ? [{ recipientIsGuest: 1 }] : [];
  const outgoing = {
    ...messageData,
    name: 'Custom Message',
    emailFromType,
    emailFromId,
    recipients: [...guest, ...sendData.additionalRecipients],
    attachments: allowed(call, sendData.attachmentList),
  };
  return send(server, outgoing, about);
}

/** Each stay gets the texts filled for it; one that is over the limit is named and holds up nobody else. */
function sendToMany(server: Server, call: Call<typeof bulkForm>): SendOutcomes {
  const { message, setRecipients, emailFrom, ...sent } = call.sent;
  const [emailFromType, emailFromId] = emailFrom.split(':');
  const edits = {
    ...editedTexts(message, sent),
    emailFromType,
    emailFromId,
    recipients: [{ recipientIsGuest: 1 }],
    attachments: allowed(call, sent.attachmentList, message),
  };
  const all: SendOutcomes = { success: [], undefined: [], fail: [] };
  for (const stay of new Set(setRecipients.map((one) => one.stay))) {
    const about = aboutRecord(call.store, call, stay);
    if (isOverLimit(call.store, message, about)) {
      all.fail.push({ contact: personName(about.contact!), message: alreadySent });
      continue;
    }
    const outcomes = sendStored(server, message, about, { overrideSendLimit: true, edits });
    for (const kind of ['success', 'undefined', 'fail'] as const) all[kind].push(...outcomes[kind]);
  }
  return all;
}
