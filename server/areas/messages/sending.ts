/*
 * Registers the routes by which staff preview a message, send a stored or a freely written one
 * about one record, and send a stored one to a selection of stays. Each handler turns its form
 * into the record that the texts are filled in for and a set of edits, and hands both to
 * `sendStored`, or to `send` for a free message. Checks that refuse stand before that handover,
 * because a letter that has gone out can't be called back. The bulk send gathers all its occasions
 * before the first letter leaves.
 */
import type { SendOutcomes } from '../../../src/app/guest-messages/message.model.ts';
import { channelParts, longestTextMessage } from '../../../src/app/guest-messages/stored-message.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { channel } from '../core/lists.service.ts';
import { contactOf, contactRights, ownStays, personName, stayRights } from '../records/records.service.ts';
import {
  allowed,
  attachmentList,
  editedTexts,
  messageEdits,
  reminder,
  reminderIn,
  sender,
  texts,
} from './edits.service.ts';
import { occasionsOf, type Occasion } from './occasions.service.ts';
import type { About } from './render.service.ts';
import { demandAdmitted, invoiceSending, previewOf, roomForSending, send, sendStored } from './send.service.ts';
import { ownMessages } from './stored-messages.service.ts';
import { aboutTarget, target } from './target.service.ts';

export const senders = [...contactRights, 'invoices', 'manage', 'admin'] as const;

/**
 * Both the stored and the free message take this list. `sendOne` joins two of them into one, so an
 * entry needs the same shape whichever list it came in.
 */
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

/**
 * `message` may be missing here, because a preview for a background check finds its message by
 * itself. The handler refuses when neither way yields one.
 */
const previewForm = {
  ...target,
  message: field.record(ownMessages).optional().sentAs('customerMessageId'),
  messageSentOn: field.text(40).optional(),
  overrideSendLimit: field.flag(),
  backgroundMessage: field.flag().like(0),
};

const storedForm = {
  ...target,
  ...messageEdits,
  message: field.record(ownMessages).sentAs('customerMessageId'),
  invoiceId: field.id().optional().like(null),
  /** What the user knew of when sending it. */
  timesSent: field.wholeNumber().optional().sentAs('sentMessages'),
  overrideSendLimit: field.flag(),
  overrideRecipients: recipients,
  additionalRecipients: recipients,
};

/**
 * The words and their channel are apart from the target and the recipients, since `sendCustom`
 * spreads all of `messageData` into the outgoing message. A field added to that group therefore
 * goes along to `send`.
 */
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

/**
 * `emailFrom` is one string here, type and id joined by a colon as `senderChoice` writes it, where
 * the other forms take two fields. An empty selection of stays is refused by the form.
 */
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

export function addSending(server: Server): void {
  server.post('/guestMessages/previewMessage', senders, previewForm, (call) => {
    const { sent } = call;
    const about = aboutTarget(call, sent);
    // For a background check the first message that carries the flag is taken, and one that the
    // form names as well is ignored.
    const message = sent.backgroundMessage ? ownMessages.list(call).find((one) => one.backgroundMessage) : sent.message;
    if (!message)
      throw new Refusal(400, sent.backgroundMessage ? 'No message is set for background checks' : 'Choose a message');
    // Every applicant of a stay gets an invitation.
    if (!sent.overrideSendLimit && !sent.backgroundMessage) demandAdmitted(server, message, about);
    const preview = previewOf(server, message, about);
    return { result: { ...preview, messageSentOn: sent.messageSentOn, customerguestinstanceId: about.stay?.id } };
  });

  server.post('/guestMessages/pushMessageToGuest', senders, storedForm, (call) => ({ result: sendOne(server, call) }));
  server.post('/guestMessages/pushCustomMessageToGuest', senders, customForm, (call) => ({
    result: sendCustom(server, call),
  }));
  // Only stays can be selected in this form, so it asks for the rights to stays instead of the
  // wider `senders`.
  server.post('/guestMessages/pushMessageToSelectedGuests', stayRights, bulkForm, (call) => ({
    result: sendToMany(server, call),
  }));
}

function sendOne(server: Server, call: Call<typeof storedForm>): SendOutcomes {
  const { message, invoiceId, emailFromType, emailFromId, ...sent } = call.sent;
  const invoices = invoiceSending(server);
  // The invoice's own record comes first. Without an invoice id, or where the invoice area gives
  // no answer, the target in the form decides. `sent` still holds `timesSent` and the attachments,
  // so that the invoice area can compare them with what it has now.
  const about = (invoiceId && invoices.about?.(call, invoiceId, sent)) || aboutTarget(call, sent);
  const overrideSendLimit = Boolean(sent.overrideSendLimit);
  const recipients = [...sent.overrideRecipients, ...sent.additionalRecipients];
  // Its result isn't used: it stops a send only by throwing, so it has to stand before
  // `sendStored`.
  demandAdmitted(server, message, about, { recipients, overrideSendLimit });
  return sendStored(server, message, about, {
    overrideSendLimit,
    edits: {
      ...editedTexts(message, sent),
      emailFromType,
      emailFromId,
      reminder: reminderIn(sent),
      recipients,
      attachments: allowed(call, sent.attachmentList, message),
      // Lets the invoice area record the send, with the details that are known only then. Without
      // an invoice id it does nothing.
      onSent: (details) => invoiceId && invoices.sent?.(call, invoiceId, message, details),
    },
  });
}

function sendCustom(server: Server, call: Call<typeof customForm>): SendOutcomes {
  const { messageData, sendData } = call.sent;
  const { emailFromType, emailFromId, excludeGuest, roomId } = sendData;
  if (!messageData.messageText?.trim()) throw new Refusal(400, 'Write a message first');
  // Applies only where the channel includes a text message. The length is that of the text as
  // typed, before tokens are filled in: "[guest.email]" counts as 13 characters here.
  if (channelParts(messageData.channelId).text && messageData.messageText.length > longestTextMessage)
    throw new Refusal(400, `A text message has at most ${longestTextMessage} characters`);
  // A room's page sends the data of whichever record was open last along.
  const about: About = aboutTarget(call, roomId && excludeGuest ? { stayId: null, contactId: null, roomId } : sendData);
  // The guest is an ordinary entry in the list of recipients. A room without a contact, or a
  // message that excludes the guest, goes to the additional recipients alone.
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

/** Each stay gets what would go out from its own page; one that is left out is named and holds up nobody else. */
function sendToMany(server: Server, call: Call<typeof bulkForm>): SendOutcomes {
  const { store } = call;
  const { setRecipients, emailFrom, ...sent } = call.sent;
  // A copy with the edited texts laid over it, so this send uses the new words while the object
  // from the form stays as it was.
  const message = { ...sent.message, ...editedTexts(sent.message, sent) };
  // "user:7" gives "user" and "7". The empty default gives an empty type and an undefined id.
  const [emailFromType, emailFromId] = emailFrom.split(':');
  const edits = {
    emailFromType,
    emailFromId,
    reminder: reminderIn(sent),
    room: roomForSending(),
    attachments: allowed(call, sent.attachmentList, message),
  };
  const all: SendOutcomes = { success: [], undefined: [], fail: [] };
  const occasions = new Map<string, Occasion>();
  for (const stay of new Set(setRecipients.map((one) => one.stay))) {
    try {
      for (const one of occasionsOf(server, call, stay, message)) occasions.set(one.name, one);
    } catch (failure) {
      // Only a refusal becomes a line in the result. Any other error ends the request, and does so
      // before a letter has left, as sending starts after this loop.
      if (!(failure instanceof Refusal)) throw failure;
      all.fail.push({ contact: personName(contactOf(store, stay)), message: failure.message });
    }
  }
  // An occasion's own edits win over the shared ones. Its attachments are handed over beside the
  // edits, so they don't replace those that the user chose.
  for (const { about, attachments, edits: own } of occasions.values()) {
    const outcomes = sendStored(server, message, about, { edits: { ...edits, ...own }, attachments });
    for (const kind of ['success', 'undefined', 'fail'] as const) all[kind].push(...outcomes[kind]);
  }
  return all;
}
