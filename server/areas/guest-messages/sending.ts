/*
 * Serves four POST routes with which users preview a message or send it: a stored message, a free
 * text, or a stored message for many stays. The form turns the request into typed fields,
 * aboutTarget or aboutRecord finds the data, and occasionsOf gives the occasions, each of which
 * becomes a letter. Stored messages then pass through sendEach, which puts the letters of a
 * request into one batch and merges their outcomes, while a free text goes straight to send. A
 * refusal thrown before sendEach or send leaves nothing sent, so checks belong ahead of those
 * calls.
 */
import type { MessagePreview, RecipientOutcome, SendOutcomes } from '../../../src/app/guest-messages/message.model.ts';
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
import { invoiceOccasion, occasionsOf, type Occasion } from './occasions.service.ts';
import { aboutRecord, type About } from './render.service.ts';
import { demandAdmitted, newBatch, previewOf, send, sendStored, type Outgoing } from './send.service.ts';
import { ownMessages, type StoredMessage } from './stored-messages.service.ts';
import { aboutTarget, target } from './target.service.ts';

export const senders = [...contactRights, 'invoices', 'manage', 'admin'] as const;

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

const previewForm = {
  ...target,
  message: field.record(ownMessages).optional().sentAs('customerMessageId'),
  messageSentOn: field.text(40).optional(),
  overrideSendLimit: field.flag(),
  backgroundMessage: field.flag().like(0),
};

/**
 * Unlike in previewForm, the message is required. If invoiceId leads to an occasion, sendOne uses
 * that one and doesn't look up the stay, contact or room of the target.
 */
const storedForm = {
  ...target,
  ...messageEdits,
  message: field.record(ownMessages).sentAs('customerMessageId'),
  invoiceId: field.id().optional().like(null),
  /** How often the invoice had been sent when the user opened the dialog. */
  timesSent: field.wholeNumber().optional().sentAs('sentMessages'),
  overrideSendLimit: field.flag(),
  overrideRecipients: recipients,
  additionalRecipients: recipients,
};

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
 * Has no target, because the stays come from setRecipients, which must hold at least one. The list
 * has no contacts or rooms, so sendToMany can treat every entry as a stay.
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
    // A background check ignores the message in the request and takes the first marked one from
    // the customer's own list. Either way the result can be undefined, hence the check that
    // follows.
    const message = sent.backgroundMessage
      ? ownMessages.list(call).find((message) => message.backgroundMessage)
      : sent.message;
    if (!message)
      throw new Refusal(
        400,
        sent.backgroundMessage ? 'Choose a message for background checks first' : 'Choose a message',
      );
    // No send limit, because every applicant of a stay gets an invitation.
    if (!sent.overrideSendLimit && !sent.backgroundMessage) demandAdmitted(server, message, about);
    // waitingFor comes after the send limit check, so a message over its limit is refused before
    // its occasions are worked out.
    const preview = previewOfAll(server, message, waitingFor(server, call, message, about));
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

/** The occasions for a preview. With `overrideSendLimit`, the message can be viewed even if there is no occasion to send it. */
function waitingFor(server: Server, call: Call<typeof previewForm>, message: StoredMessage, about: About): Occasion[] {
  try {
    return occasionsOf(server, call, about, message);
  } catch (failure) {
    // Failures other than a Refusal are passed on even with the override, so that real errors
    // aren't hidden behind a preview.
    if (!(failure instanceof Refusal) || !call.sent.overrideSendLimit) throw failure;
    return [{ name: '', about }];
  }
}

/**
 * A single preview for several letters. Texts that differ keep their placeholders, which are replaced when each letter is sent.
 */
function previewOfAll(server: Server, message: StoredMessage, occasions: Occasion[]): MessagePreview {
  // An occasion can carry separate data for the preview in `shown`. Sending ignores it and uses
  // `about`.
  const all = occasions.map(({ about, shown, edits }) => previewOf(server, message, shown ?? about, edits));
  // Needs at least one occasion, since the first preview supplies everything that isn't merged
  // below.
  const [first, ...others] = all;
  const preview = { ...first! };
  // One differing letter is enough to fall back to the unfilled text, taken from the first
  // occasion's edits or else from the stored message. With "Hello A" and "Hello B", the preview
  // shows "Hello [guest.firstName]"; a subject that is equal in both stays filled in.
  for (const name of ['messageText', 'emailSubject', 'emailText', 'conciergeText'] as const)
    if (others.some((other) => other[name] !== preview[name]))
      preview[name] = occasions[0]!.edits?.[name] ?? message[name];
  // Objects are compared by identity in a Map, so the JSON text serves as the key. A recipient of
  // three letters is listed once, provided that the members are equal and in the same order.
  const recipients = new Map(
    all.flatMap((shown) => shown.setRecipients!).map((recipient) => [JSON.stringify(recipient), recipient]),
  );
  return {
    ...preview,
    setRecipients: [...recipients.values()],
    attachmentList: [...preview.attachmentList!, ...occasions.flatMap(({ attachments }) => attachments ?? [])],
  };
}

function sendOne(server: Server, call: Call<typeof storedForm>): SendOutcomes {
  const { message, invoiceId, emailFromType, emailFromId, ...sent } = call.sent;
  const edited = editedTexts(message, sent);
  // Stays falsy without an invoiceId, and also if `of` is missing or finds nothing. The ordinary
  // occasions are used then.
  const invoice = invoiceId && invoiceOccasion(server).of?.(call, invoiceId, message, sent);
  const occasions = invoice
    ? [invoice]
    : occasionsOf(server, call, aboutTarget(call, sent), { ...message, ...edited }, sent.attachmentList);
  const overrideSendLimit = Boolean(sent.overrideSendLimit);
  const recipients = [...sent.overrideRecipients, ...sent.additionalRecipients];
  // Checks all occasions before the first letter leaves. If the check were part of the sending
  // loop, a refusal for the second occasion would come after the first had been sent.
  for (const { about, edits } of occasions) {
    // The occasion's own recipients replace the common ones in sendEach, so added recipients would
    // be dropped without notice. Refusing tells the user instead.
    if (edits?.recipients && sent.additionalRecipients.length)
      throw new Refusal(400, 'This message contains a personal link. Remove the recipients that you have added');
    demandAdmitted(server, message, about, { recipients, overrideSendLimit });
  }
  const edits = {
    ...edited,
    emailFromType,
    emailFromId,
    reminder: reminderIn(sent),
    recipients,
    attachments: allowed(call, sent.attachmentList, message),
  };
  return sendEach(server, message, occasions, { overrideSendLimit, edits });
}

function sendEach(
  server: Server,
  message: StoredMessage,
  occasions: Iterable<Occasion>,
  { overrideSendLimit, edits, areMany }: { overrideSendLimit?: boolean; edits: Partial<Outgoing>; areMany?: boolean },
): SendOutcomes {
  const all: SendOutcomes = { success: [], undefined: [], fail: [] };
  const batch = newBatch();
  // The order of the spreads matters: an occasion's own edits win over the common ones, and the
  // shared batch wins over both.
  for (const { about, attachments, edits: own } of occasions) {
    const how = { overrideSendLimit, edits: { ...edits, ...own, batch }, attachments };
    const { success, ...missed } = sendStored(server, message, about, how);
    all.success.push(...success);
    // With many stays, a missed recipient alone doesn't tell which stay is affected, so the
    // guest's name is added. Successes are left as they are.
    for (const kind of ['undefined', 'fail'] as const)
      all[kind].push(...(areMany ? missed[kind].map((outcome) => withGuest(outcome, about)) : missed[kind]));
  }
  return all;
}

/** Adds the guest's name to a result if the letter went to somebody else. */
function withGuest({ contact, message }: RecipientOutcome, about: About): RecipientOutcome {
  // Without a contact the guest equals the recipient, so the result stays unchanged. For "Guest
  // A", both "Guest A" and "Guest A (mobile)" are kept, whereas "Payee B" becomes "Payee B, for
  // Guest A".
  const guest = about.contact ? personName(about.contact) : contact;
  const isGuest = contact === guest || contact.startsWith(`${guest} (`);
  return { contact: isGuest ? contact : `${contact}, for ${guest}`, message };
}

function sendCustom(server: Server, call: Call<typeof customForm>): SendOutcomes {
  const { messageData, sendData } = call.sent;
  const { emailFromType, emailFromId, excludeGuest, roomId } = sendData;
  // Text that consists of spaces is refused too, but the length limit below counts the untrimmed
  // text, and applies only if the channel includes text messages.
  if (!messageData.messageText?.trim()) throw new Refusal(400, 'Write a message first');
  if (channelParts(messageData.channelId).text && messageData.messageText.length > longestTextMessage)
    throw new Refusal(400, `A text message has at most ${longestTextMessage} characters`);
  // The page of a room also sends the ids of the record that was open before. Ignore them.
  const about: About = aboutTarget(call, roomId && excludeGuest ? { stayId: null, contactId: null, roomId } : sendData);
  // With excludeGuest, or if the target has no contact, just the additional recipients are left.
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

/** Sends a message to several stays, each with its own text. If one of them can't get it, the others still do. */
function sendToMany(server: Server, call: Call<typeof bulkForm>): SendOutcomes {
  const { store } = call;
  const { setRecipients, emailFrom, ...sent } = call.sent;
  // The edited texts are merged into a copy, so occasionsOf and sendEach both work with them and
  // the stored template stays as it is. That is why `edits` below holds no texts.
  const message = { ...sent.message, ...editedTexts(sent.message, sent) };
  // Reverses the notation of senderChoice, which joins type and id with a colon: "user:12" gives
  // "user" and "12".
  const [emailFromType, emailFromId] = emailFrom.split(':');
  const edits = {
    emailFromType,
    emailFromId,
    reminder: reminderIn(sent),
    attachments: allowed(call, sent.attachmentList, message),
  };
  const leftOut: RecipientOutcome[] = [];
  // Keyed by name, so occasions that several stays have in common are sent once. A later one
  // replaces the earlier one but keeps its place in the order.
  const occasions = new Map<string, Occasion>();
  for (const stay of new Set(setRecipients.map((recipient) => recipient.stay))) {
    try {
      const about = aboutRecord(store, call, stay);
      for (const occasion of occasionsOf(server, call, about, message)) occasions.set(occasion.name, occasion);
    } catch (failure) {
      // A refusal drops just this stay and is reported under its contact. Other errors end the
      // request, and since sending starts after the loop, no letter has left by then.
      if (!(failure instanceof Refusal)) throw failure;
      leftOut.push({ contact: personName(contactOf(store, stay)), message: failure.message });
    }
  }
  // Has no overrideSendLimit, as the bulk form doesn't offer it.
  const outcomes = sendEach(server, message, occasions.values(), { edits, areMany: true });
  return { ...outcomes, fail: [...leftOut, ...outcomes.fail] };
}
