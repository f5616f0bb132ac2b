import {
  type AdditionalRecipient,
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
import type { Letter } from '../../platform/outbox.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { pointSettled, tellStaff } from '../journey/open-points.service.ts';
import { lastDayOf, personName } from '../records/records.service.ts';
import { attachedFor } from './attachments.ts';
import { isMail, missedIn, planDelivery, ways } from './delivery.ts';
import { recordSent } from './journey-entry.ts';
import { type LetterBatch, lettersForOtherRooms, postLetters } from './letters.service.ts';
import { admitted } from './limits.service.ts';
import { addresseeOf, previewRecipients, senderOf } from './recipients.ts';
import { render, type About } from './render.service.ts';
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
  /** Shared by all messages of one request or job. By default, the message has a batch of its own. */
  batch?: LetterBatch;
  /** Whether the server sends it by itself, so that no user reads the result. */
  isByItself?: boolean;
}

export const newBatch = (): LetterBatch => ({ charactersLeft: 100_000_000, sent: new Set() });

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

/**
 * Like `sendStored`. `leftOut` lists the recipients for whom the message isn't meant now, for example because of its send
 * limit.
 */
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
  // No main recipient was found, so the message would only be sent as a copy. While no user looks on, it isn't sent at all.
  const lacksMain =
    !how.edits?.recipients && message.recipientList.some(isMainOne) && !outgoing.recipients.some(isMainOne);
  const reached = lacksMain && outgoing.isByItself ? [] : recipients;
  const outcomes = send(server, { ...outgoing, recipients: reached, attachments }, about);
  if (lacksMain && reached.length) outcomes.fail.push(noRecipient(outgoing, about));
  const [kind, id] = recordOf(about) ?? [];
  if (kind && outcomes.success.length && !missedIn(outcomes).length) pointSettled(server, kind, id!, pointOf(message));
  return { ...outcomes, leftOut };
}

/**
 * Sends a stored message automatically, so that no user reads the result. If somebody who should have got it can't be reached,
 * the journey gets an open entry with the reason and `advice`, until the message has gone out. Returns "unreached" if nobody
 * has got it for such a reason.
 */
export function sendByItself(
  server: Server,
  message: StoredMessage,
  about: About,
  { advice, ...how }: SendOptions & { advice: string },
): 'sent' | 'not meant' | 'unreached' {
  const outcomes = sendAdmitted(server, message, about, { ...how, edits: { ...how.edits, isByItself: true } });
  const missed = missedIn(outcomes);
  const reasons = missed
    .map((outcome) => `${outcome.contact}: ${outcome.message.replace('Not sent: ', '')}`)
    .join('; ');
  const isSent = outcomes.success.length > 0;
  const news = isSent
    ? `did not reach everybody. ${reasons}. Please correct this, and send it to them yourself.`
    : `was not sent. ${reasons}. ${advice}`;
  if (missed.length) tellUnsent(server, message, about, news);
  if (isSent) return 'sent';
  return missed.length ? 'unreached' : 'not meant';
}

/** Opens an entry in the journey about a message that should have gone out by itself. */
function tellUnsent(server: Server, message: StoredMessage, about: About, news: string): void {
  const text = `The message "${message.Description}" ${news}`;
  const [kind, id] = recordOf(about) ?? [];
  if (kind) tellStaff(server, kind, id!, { about: pointOf(message), text });
  else console.warn(text);
}

/**
 * For a message that was due while the server was off, and would come too late now. Staff read nothing about guests who have
 * left, or to whom the message may not go, for example because of its send limit.
 */
export function tellTooLate(server: Server, message: StoredMessage, about: About): void {
  const isOver = about.stay && lastDayOf(about.stay) < dayIn(about.customer.timeZone);
  const wanted = previewRecipients(server.store, message.recipientList, about);
  const { recipients, leftOut } = admitted(server, message, wanted, about);
  const isMeant = recipients.length || !leftOut.length;
  if (!isOver && isMeant)
    tellUnsent(
      server,
      message,
      about,
      'was not sent. The server was off when it was due. Please send it yourself if it is still useful.',
    );
}

const pointOf = ({ id }: StoredMessage) => `message ${id}`;

/** The record whose journey tells of the message. */
const recordOf = ({ stay, contact }: About) =>
  stay ? (['stay', stay.id] as const) : contact ? (['contact', contact.id] as const) : undefined;

const isMainOne = ({ messagerecipienttypeId: type }: PreviewRecipient) => Number(type) === MessageRecipientType.to;

const noRecipient = ({ name }: Outgoing, { contact }: About): RecipientOutcome => ({
  contact: contact ? personName(contact) : name,
  message: 'Not sent: no recipient was found',
});

/**
 * Sends a message. All messages use this function: it replaces the placeholders, puts a letter for each recipient into the
 * outbox, and adds an entry to the journey. If nobody can be reached, there is no entry, and the send limit isn't used up.
 */
export function send(server: Server, outgoing: Outgoing, about: About): SendOutcomes {
  const { store } = server;
  const { channelId, source, isByItself, batch = newBatch() } = outgoing;
  const texts = filledTexts(server, outgoing, about);
  if (sentTexts(channelId, texts).some(holdsManualTag)) throw new Refusal(400, 'Please replace all [manual] tags');

  const addressees = outgoing.recipients.map((recipient) => addresseeOf(store, recipient, about));
  const { deliveries, ...outcomes } = planDelivery(addressees, about, {
    channelId,
    international: source?.sendInternational !== 0,
  });
  if (!addressees.length) outcomes.fail.push(noRecipient(outgoing, about));
  // If an automatic message doesn't reach its main recipients, colleagues get no copy of it.
  const isCopyOnly = isByItself && outgoing.recipients.some(isMainOne) && !deliveries.some(({ to }) => to.copy === 1);
  if (!deliveries.length || isCopyOnly) return { ...outcomes, success: [] };

  const hasMail = deliveries.some(isMail);
  const attachments = (outgoing.attachments ?? []).flatMap((entry) => {
    const attached = hasMail ? attachedFor(server, entry, about) : undefined;
    const why = hasMail ? 'this record has no such file' : 'files go with e-mails and faxes only';
    if (!attached) outcomes.undefined.push({ contact: entry.fileName, message: `Not attached: ${why}` });
    return attached ?? [];
  });
  const sender = senderOf(store, about, outgoing.emailFromType, outgoing.emailFromId);
  const content = { sender, texts, attachments };
  if (isByItself) for (const letter of lettersForOtherRooms(store, about)) batch.sent.add(letter);
  const posted = postLetters(server, deliveries, content, about, { batch, answer: outgoing.answer });
  const letters = posted.map(({ letter }) => letter);
  recordSent(server, outgoing, about, deliveries, letters, content);
  return { ...outcomes, success: posted.map(({ contact, way }) => ({ contact, message: `${ways[way].name} sent` })) };
}
