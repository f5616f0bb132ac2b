import { hash } from 'node:crypto';

import { isOn } from '../../../src/app/core/stored-values.model.ts';
import {
  type AdditionalRecipient,
  alreadySent,
  type MessageAttachment,
  type MessagePreview,
  type MessageTexts,
  type PreviewRecipient,
  type RecipientOutcome,
  type SendOutcomes,
} from '../../../src/app/guest-messages/message.model.ts';
import { MessageRecipientType } from '../../../src/app/guest-messages/stored-message.model.ts';
import { holdsManualTag } from '../../../src/app/placeholders/placeholder.model.ts';
import { dayIn } from '../../platform/days.ts';
import { htmlAsText } from '../../platform/html.ts';
import type { Letter } from '../../platform/outbox.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { messageAttachments } from '../files/attachments.service.ts';
import { addToJourney } from '../journey/journey.service.ts';
import { pointSettled, tellStaff } from '../journey/open-points.service.ts';
import { lastDayOf, personName, stays } from '../records/records.service.ts';
import { addReminderTask } from '../tasks/planning/planning.service.ts';
import { attachedFor } from './attachments.ts';
import { missedIn, planDelivery, ways, type Delivery } from './delivery.ts';
import { admitted } from './limits.service.ts';
import { addresseeOf, previewRecipients, senderOf } from './recipients.ts';
import { render, type About } from './render.service.ts';
import { markOf, plainAddress, sentMessages } from './sent-messages.service.ts';
import { channelFlags, senderChoice, sentTexts, type StoredMessage } from './stored-messages.service.ts';

/** A message to send. Its placeholders aren't replaced yet. */
export interface Outgoing extends MessageTexts {
  name: string;
  channelId: number;
  recipients: (PreviewRecipient & AdditionalRecipient)[];
  attachments?: MessageAttachment[];
  emailFromType?: string | null;
  emailFromId?: string | null;
  /** The stored message from which it was made. */
  source?: StoredMessage;
  /** Who handles an answer to the e-mail, and the hint that the outbox shows about it. */
  answer?: { to: Letter['answer']; hint: string };
  /** Adds a reminder task, which is due after this number of days, or as its template says. */
  reminder?: { dueAfter?: number | null };
  /** The secret part of a link for the recipient. The copy in the journey, which staff can read, doesn't contain this link. */
  secret?: string;
  /** Called with the details of the sent message, as the journey stores them. */
  onSent?: (details: object) => void;
  /** Shared by all messages that one request sends. */
  press?: Press;
  /** Sent while no user looks on. */
  isByItself?: boolean;
}

/** Marks the letters in the outbox to which a tester can reply in the guest's place. The reply arrives in the chat of the stay. */
export const guestChatAnswer = 'guest chat';

interface Press {
  /** How many characters the request may still send. All copies are held in memory. */
  characters: number;
  /** The letters that were sent. An identical letter goes to the same address only once. */
  gone: Set<string>;
}

export const newPress = (): Press => ({ characters: 100_000_000, gone: new Set() });

function filledTexts(server: Server, texts: MessageTexts, about: About) {
  return {
    messageText: render(server, texts.messageText, about, 'text'),
    emailSubject: render(server, texts.emailSubject, about, 'text'),
    emailText: render(server, texts.emailText, about, 'html'),
    conciergeText: render(server, texts.conciergeText, about, 'text'),
  };
}

/** The message for the preview dialog. It doesn't check whether the message may be sent; see `demandAdmitted`. */
export function previewOf(
  server: Server,
  message: StoredMessage,
  about: About,
  edits: Partial<Outgoing> = {},
): MessagePreview {
  return {
    customerMessageId: message.id,
    ...channelFlags(edits.channelId ?? message.refNotificationTypeId),
    ...filledTexts(server, { ...message, ...edits }, about),
    emailFrom: senderChoice(message),
    setRecipients: edits.recipients ?? previewRecipients(server.store, message.recipientList, about),
    attachmentList: message.attachments ?? [],
    tasktemplateId: message.tasktemplateId ?? null,
  };
}

/** Refuses a message that may not be sent to this record, for example because of its send limit. */
export function demandAdmitted(
  server: Server,
  message: StoredMessage,
  about: About,
  how: { recipients?: Outgoing['recipients']; overrideSendLimit?: boolean } = {},
): void {
  const wanted = how.recipients ?? previewRecipients(server.store, message.recipientList, about);
  const { recipients, leftOut } = admitted(server, message, wanted, about, how);
  if (leftOut.length && !recipients.length) throw new Refusal(400, leftOut[0]!.message);
}

interface SendOptions {
  overrideSendLimit?: boolean;
  /** Replaces parts of the stored message. */
  edits?: Partial<Outgoing>;
  /** Further attachments, besides those of the stored message. */
  attachments?: MessageAttachment[];
}

/** Sends a stored message to its recipients. The result also names those who got nothing. */
export function sendStored(server: Server, message: StoredMessage, about: About, how: SendOptions = {}): SendOutcomes {
  const { leftOut, ...outcomes } = sendAdmitted(server, message, about, how);
  return { ...outcomes, fail: [...outcomes.fail, ...leftOut] };
}

/** Names those apart for whom the message isn't meant at present, for example because of its send limit. */
function sendAdmitted(
  server: Server,
  message: StoredMessage,
  about: About,
  how: SendOptions,
): SendOutcomes & { leftOut: RecipientOutcome[] } {
  const { messageText, emailSubject, emailText, conciergeText, emailFromType, emailFromId } = message;
  const outgoing: Outgoing = {
    messageText,
    emailSubject,
    emailText,
    conciergeText,
    emailFromType,
    emailFromId,
    name: message.Description,
    channelId: message.refNotificationTypeId,
    recipients: previewRecipients(server.store, message.recipientList, about),
    attachments: message.attachments,
    source: message,
    ...how.edits,
  };
  const { recipients, leftOut } = admitted(server, message, outgoing.recipients, about, how);
  if (leftOut.length && !recipients.length) return { success: [], undefined: [], fail: [], leftOut };
  const attachments = [...(outgoing.attachments ?? []), ...(how.attachments ?? [])];
  const outcomes = send(server, { ...outgoing, recipients, attachments }, about);
  // If only recipients of copies are left, nothing is sent.
  const isCopied = !how.edits?.recipients && recipients.length && !outgoing.recipients.some(isMainOne);
  if (isCopied && message.recipientList.some(isMainOne)) outcomes.fail.push(noRecipient(outgoing, about));
  const [kind, id] = recordOf(about) ?? [];
  if (kind && outcomes.success.length && !missedIn(outcomes).length) pointSettled(server, kind, id!, pointOf(message));
  return { ...outcomes, leftOut };
}

/**
 * Sends a stored message while no user looks on. If somebody who should have got it can't be reached, the journey gets an open
 * entry with the reason and `advice`, until the message has gone out. Returns "unreached" if nobody has got it for such a reason.
 */
export function sendByItself(
  server: Server,
  message: StoredMessage,
  about: About,
  { advice, ...how }: SendOptions & { advice: string },
): 'sent' | 'not meant' | 'unreached' {
  const outcomes = sendAdmitted(server, message, about, { ...how, edits: { ...how.edits, isByItself: true } });
  const missed = missedIn(outcomes);
  const reasons = missed.map((one) => `${one.contact}: ${one.message.replace('Not sent: ', '')}`).join('; ');
  if (missed.length) tellUnsent(server, message, about, `${reasons}. ${advice}`);
  if (outcomes.success.length) return 'sent';
  return missed.length ? 'unreached' : 'not meant';
}

/** Opens an entry in the journey about a message that should have gone out by itself. */
function tellUnsent(server: Server, message: StoredMessage, about: About, why: string): void {
  const text = `The message "${message.Description}" was not sent. ${why}`;
  const [kind, id] = recordOf(about) ?? [];
  if (kind) tellStaff(server, kind, id!, { customerId: about.customer.id, about: pointOf(message), text });
  else console.warn(text);
}

/**
 * For a message that was due while the server was off, and would come too late now. Staff read nothing about guests who have left,
 * or who have already received the message and may not get it twice.
 */
export function tellTooLate(server: Server, message: StoredMessage, about: About): void {
  const isOver = about.stay && lastDayOf(about.stay) < dayIn(about.customer.timeZone);
  const wanted = previewRecipients(server.store, message.recipientList, about);
  const { recipients, leftOut } = admitted(server, message, wanted, about);
  const isRepetition = !recipients.length && leftOut.some((one) => one.message === alreadySent);
  if (!isOver && !isRepetition)
    tellUnsent(
      server,
      message,
      about,
      'The server was off when it was due. Please send it yourself, if it is still of use.',
    );
}

const pointOf = ({ id }: StoredMessage) => `message ${id}`;

/** The record whose journey tells of the message. */
const recordOf = ({ stay, contact }: About) =>
  stay ? (['stay', stay.id] as const) : contact ? (['contact', contact.id] as const) : undefined;

const isMainOne = ({ messagerecipienttypeId: type }: PreviewRecipient) => Number(type) === MessageRecipientType.to;

const noRecipient = ({ name }: Outgoing, { contact }: About): RecipientOutcome => ({
  contact: contact ? personName(contact) : name,
  message: 'Not sent: it has no recipient',
});

/**
 * Sends a message. All messages use this function: it replaces the placeholders, puts a letter for each recipient into the
 * outbox, and adds an entry to the journey. If nobody can be reached, there is no entry, and the send limit isn't used up.
 */
export function send(server: Server, outgoing: Outgoing, about: About): SendOutcomes {
  const { store, outbox } = server;
  const texts = filledTexts(server, outgoing, about);
  if (sentTexts(outgoing.channelId, texts).some(holdsManualTag))
    throw new Refusal(400, 'Please replace all [manual] tags');

  const { deliveries, outcomes } = planDelivery(
    outgoing.recipients.map((one) => addresseeOf(store, one, about)),
    about,
    { channelId: outgoing.channelId, international: outgoing.source?.sendInternational !== 0 },
  );
  if (!outgoing.recipients.length) outcomes.fail.push(noRecipient(outgoing, about));
  // By itself, no copy goes out of a letter that reaches nobody.
  const isCopyOnly =
    outgoing.isByItself && outgoing.recipients.some(isMainOne) && !deliveries.some(({ to }) => to.copy === 1);
  if (isCopyOnly) outcomes.success = [];
  if (!deliveries.length || isCopyOnly) return outcomes;

  const isLetter = ({ way }: Delivery) => way === 'email' || way === 'fax';
  const attachments = (outgoing.attachments ?? []).flatMap((entry) => {
    const attached = deliveries.some(isLetter) ? attachedFor(server, entry, about) : undefined;
    const why = deliveries.some(isLetter) ? 'this record has no such file' : 'files go with e-mails and faxes only';
    if (!attached) outcomes.undefined.push({ contact: entry.fileName, message: `Not attached: ${why}` });
    return attached ?? [];
  });
  const from = senderOf(store, about, outgoing.emailFromType, outgoing.emailFromId);

  const mail = deliveries.some(isLetter)
    ? { from: from.email ?? from.name, subject: texts.emailSubject, text: htmlAsText(texts.emailText), attachments }
    : { text: '' };
  const { press = newPress() } = outgoing;
  if (outgoing.isByItself) for (const letter of lettersForOtherRooms(store, about)) press.gone.add(letter);
  const take = ({ length }: string) => {
    press.characters -= length;
    if (press.characters >= 0) return;
    throw new Refusal(400, 'This message is too long for so many recipients. Shorten it, or send it to fewer at once.');
  };
  take(texts.emailText);
  const files = attachments.map(({ messageAttachmentId }) => {
    const { fileName, storedName, html = '' } = messageAttachments(store).get(messageAttachmentId)!;
    take(html);
    return { fileName, storedName, page: hash('sha256', html) };
  });
  const { stay } = about;
  const hasChat = stay && isOn(about.customer.config['SETTINGS_GUESTCHAT']);
  const letters: string[] = [];
  const isNew = deliveries.map((delivery) => {
    const { way, address, to } = delivery;
    const contents = isLetter(delivery) ? mail : { text: way === 'text' ? texts.messageText : texts.conciergeText };
    const reader = way === 'push' ? to.contactId : plainAddress(address);
    const words = { ...contents, attachments: isLetter(delivery) && files };
    const letter = hash('sha256', JSON.stringify([way, reader, words]));
    if (press.gone.has(letter)) return false;
    press.gone.add(letter);
    letters.push(letter);
    take(contents.text);
    const isForChat = hasChat && way !== 'fax' && to.contactId === stay.contactId;
    const answering = outgoing.answer
      ? { answer: outgoing.answer.to, text: `${contents.text}\n\n(${outgoing.answer.hint})` }
      : isForChat && { answer: { kind: guestChatAnswer, stayId: stay.id } };
    outbox.send({ channel: ways[way].letter, to: address, ...contents, ...answering });
    return true;
  });
  outcomes.success = outcomes.success.filter((_one, index) => isNew[index]);

  const went = (way: Delivery['way']) => deliveries.some((one) => one.way === way);
  const listed = (test: (one: Delivery) => boolean) =>
    deliveries
      .filter(test)
      .map(({ address }) => address)
      .join(',') || null;
  const mailed = (copy: number) => listed(({ way, to }) => way === 'email' && to.copy === copy);
  const now = new Date().toISOString();
  const kept = (text: string) => (outgoing.secret ? withoutLink(text, outgoing.secret) : text);
  note(
    server,
    outgoing,
    about,
    { deliveries, letters },
    {
      message: outgoing.name,
      sendAsName: from.name,
      senderemail: from.email,
      messageText: went('text') ? kept(texts.messageText) : null,
      conciergeText: went('push') ? kept(texts.conciergeText) : null,
      ...(deliveries.some(isLetter) && { emailSubject: kept(texts.emailSubject), emailText: kept(texts.emailText) }),
      toGuest: deliveries.some(({ to }) => to.isGuest) ? 1 : 0,
      textRecipients: listed(({ way }) => way === 'text' || way === 'fax'),
      emailRecipients: mailed(1),
      emailCCRecipients: mailed(2),
      emailBCCRecipients: mailed(3),
      attachments,
      messageDelivered: went('email') ? now : null,
      history: [...new Set(deliveries.map(({ way }) => ways[way].name))].map((name) => ({
        messageEventTypeDescription: name,
        actionTypeDescription: 'Sent',
        createdDate: now,
      })),
    },
  );
  return outcomes;
}

/** The letters that the guest got today about other stays. A guest with two rooms gets an identical letter only once a day. */
function lettersForOtherRooms(store: Store, { customer, contact, stay }: About): string[] {
  if (!stay || !contact) return [];
  const today = dayIn(customer.timeZone);
  return sentMessages(store)
    .by('contactId', contact.id)
    .filter((sent) => sent.day === today && sent.stayId !== stay.id)
    .flatMap((sent) => sent.letters ?? []);
}

function withoutLink(text: string, secret: string): string {
  const hidden = (part: string) => (part.includes(secret) ? '(personal link)' : part);
  return text.replace(/<a href="([^"<>]*)">\1<\/a>/g, hidden).replace(/[^\s"<>]+/g, hidden);
}

function note(
  server: Server,
  { name, source, reminder, onSent }: Outgoing,
  about: About,
  { deliveries, letters }: { deliveries: Delivery[]; letters: string[] },
  details: object,
): void {
  const { store } = server;
  const { customer, sender, stay, contact, payee, room } = about;
  const addresses = deliveries.filter(({ way }) => way !== 'push').map(({ address }) => plainAddress(address));
  // Add the guest or payee if one of these addresses is theirs: it may have been typed, or belong to somebody else too.
  const readers = [contact, payee].filter((person) =>
    [person?.email, person?.MobilePhone].some((own) => own && addresses.includes(plainAddress(own))),
  );
  const reached = [
    ...new Set([...readers.map((one) => one!.id), ...deliveries.flatMap(({ to }) => to.contactId ?? [])]),
  ];
  const { id } = sentMessages(store).insert({
    customerId: customer.id,
    messageId: source?.id ?? null,
    stayId: stay?.id ?? null,
    contactId: contact?.id ?? null,
    roomId: contact ? null : (room?.id ?? null),
    senderId: sender?.id ?? null,
    reached,
    day: dayIn(about.customer.timeZone),
    addresses,
    letters,
  });
  onSent?.(details);
  const mark = markOf(source);
  if (stay && mark && hasArrived(store, source!, reached, about)) stays(store).update(stay.id, { [mark]: 1 });

  const record = stay ?? contact ?? room;
  if (!record) return;
  if (reminder && sender)
    addReminderTask(
      server,
      { store, user: sender },
      {
        ...(stay ? { stayId: stay.id } : contact ? { contactId: contact.id } : { roomId: record.id }),
        templateId: source?.tasktemplateId,
        dueAfterDays: reminder.dueAfter,
        text: `Follow up: ${name}`,
        messageGroupId: id,
        messageSentOn: new Date().toISOString(),
      },
    );
  const entry = { ...details, guestinstancemessagegroupId: id };
  const kind = stay ? 'stay' : contact ? 'contact' : 'room';
  addToJourney(server, kind, record.id, { customerId: customer.id, type: 'message', details: entry }, sender);
}

/** Whether the message has reached a main recipient. A copy to a colleague doesn't count. */
function hasArrived(store: Store, { recipientList }: StoredMessage, reached: number[], about: About): boolean {
  const meant = previewRecipients(store, recipientList, about).flatMap(
    (one) => addresseeOf(store, one, about).contactId ?? [],
  );
  return !meant.length || meant.some((id) => reached.includes(id));
}
