import { isOn } from '../../../src/app/core/stored-values.model.ts';
import type { GuestChatMessage, JourneyChatItem } from '../../../src/app/records/open-record.model.ts';
import { customers, type Customer, type User } from '../../platform/accounts.ts';
import { foreignKey, inField } from '../../platform/dependents.ts';
import { textAsHtml } from '../../platform/html.ts';
import type { Server } from '../../platform/server.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { guestChatAnswer } from '../guest-messages/letters.service.ts';
import { answerKeyword } from '../message-templates/keywords.service.ts';
import { announceChange, tellAboutStay } from '../records/announce.service.ts';
import { contactOf, personName, stays, type Stay } from '../records/records.service.ts';
import { fullName } from '../staff/staff.service.ts';

export interface GuestMessage extends Stored {
  stayId: number;
  /** The staff user who wrote the message. Null for the guest's messages and automatic replies. */
  userId: number | null;
  fromGuest: boolean;
  text: string;
  /** The name of an uploaded file. */
  attachment: string | null;
  sentAt: string;
  /** Set for an automatic reply to a keyword. */
  keyword?: true;
  /** The staff users who have read the chat up to this message. */
  readBy?: number[];
}

export const guestMessages = (store: Store) => store.collection<GuestMessage>('guestMessages');
foreignKey('stay', guestMessages, inField('stayId'), 'remove');

const staffActor = 2;
const guestActor = 1;
/** Guests count as online for this time after their last message. */
const onlineFor = 5 * 60_000;
/** The automatic reply is not repeated within this time. */
const answeredFor = 6 * 3_600_000;

/** The messages of a stay, sorted by time: after a merge, the ids of two chats are mixed. */
const messagesOf = (store: Store, stayId: number): GuestMessage[] =>
  guestMessages(store)
    .by('stayId', stayId)
    .toSorted((a, b) => Date.parse(a.sentAt) - Date.parse(b.sentAt) || a.id - b.id);

/** Whether the guest has written after this message, which is the last one that staff have read. */
export function hasUnread(store: Store, stayId: number, lastRead: number): boolean {
  const messages = messagesOf(store, stayId);
  return messages
    .slice(messages.findIndex(({ id }) => id === lastRead) + 1)
    .some(({ id, fromGuest }) => fromGuest && id > lastRead);
}

export function markRead(store: Store, stayId: number, userId: number, messageId: number): void {
  const message = guestMessages(store).get(messageId);
  if (message?.stayId !== stayId || message.readBy?.includes(userId)) return;
  guestMessages(store).update(messageId, { readBy: [...(message.readBy ?? []), userId] });
}

export const lastReadId = (store: Store, stayId: number, userId: number): number | null =>
  messagesOf(store, stayId).findLast(({ readBy }) => readBy?.includes(userId))?.id ?? null;

/** The chat of a stay as the console gets it, newest last. */
export function chatOf(store: Store, stay: Stay): GuestChatMessage[] {
  const guest = contactOf(store, stay);
  return messagesOf(store, stay.id).map(({ id, userId, fromGuest, text, attachment, sentAt }) => ({
    communicationId: id,
    customerguestinstanceId: stay.id,
    senderActorId: fromGuest ? guestActor : staffActor,
    ...(fromGuest
      ? { firstname: guest.firstName, lastname: guest.lastName }
      : { userName: fullName(store, userId) || 'Auto Reply' }),
    message: textAsHtml(text),
    attachment,
    createdDate: sentAt,
    languageCode: 'en',
  }));
}

export const journeyItem = (message: GuestChatMessage): JourneyChatItem => ({
  type: 'chat',
  id: message.communicationId,
  timestamp: message.createdDate,
  message: message.message,
  documentFile: message.attachment,
  sentBy: message.userName ?? `${message.firstname} ${message.lastname}`.trim(),
  senderType: message.senderActorId === staffActor ? 'user' : 'guest',
  status: 1,
  languageCode: message.languageCode,
});

export function isGuestOnline(store: Store, stayId: number): boolean {
  const last = messagesOf(store, stayId).findLast(({ fromGuest }) => fromGuest);
  return last !== undefined && Date.parse(last.sentAt) > Date.now() - onlineFor;
}

/** Stores a guest's message and alerts the open consoles. The alert stays until somebody has read the message. */
export function guestWrites(server: Server, stay: Stay, text: string): void {
  const { store } = server;
  const customer = customers(store).get(stay.customerId)!;
  add(server, stay, { userId: null, fromGuest: true, text, attachment: null });
  stays(store).update(stay.id, { chatAlert: 1 });
  announceChange(server, [stay], { raisesAlert: true });
  tellAboutStay(server, stay, 'recordChat', 'gueststatus', { customerguestinstanceId: stay.id, status: 1 });
  const asked = answerKeyword(server, stay, text);
  if (asked) {
    const answer = { userId: null, fromGuest: false, text: asked.text, attachment: null, keyword: true } as const;
    const added = add(server, stay, answer);
    if (!asked.isDelivered) sendToGuest(server, stay, added);
    return;
  }
  const answer = messagesOf(store, stay.id).findLast(({ fromGuest, keyword }) => !fromGuest && !keyword);
  const isAnswered = answer?.userId === null && Date.parse(answer.sentAt) > Date.now() - answeredFor;
  if (!isAnswered && answersByItself(customer))
    staffWrites(server, stay, null, String(customer.config['CHAT_AUTO_MESSAGE']));
}

export function staffWrites(
  server: Server,
  stay: Stay,
  user: User | null,
  text: string,
  attachment: string | null = null,
): void {
  sendToGuest(server, stay, add(server, stay, { userId: user?.id ?? null, fromGuest: false, text, attachment }));
}

/** Sends a chat message to the guest. It arrives in the outbox, where a tester can reply in the guest's place. */
export function sendToGuest({ store, outbox }: Server, stay: Stay, { id, text, attachment }: GuestMessage): void {
  const guest = contactOf(store, stay);
  outbox.send({
    channel: 'Push',
    to: `${personName(guest)}, guest chat`,
    text: [text, attachment && `(with a file)`].filter(Boolean).join('\n'),
    // The message id leads to the right chat even if the stay is merged into another one.
    answer: { kind: guestChatAnswer, stayId: stay.id, messageId: id },
  });
}

function add(
  server: Server,
  stay: Stay,
  message: Pick<GuestMessage, 'userId' | 'fromGuest' | 'text' | 'attachment' | 'keyword'>,
): GuestMessage {
  const added = guestMessages(server.store).insert({ ...message, stayId: stay.id, sentAt: new Date().toISOString() });
  tellAboutStay(server, stay, 'recordChat', 'message', chatOf(server.store, stay));
  return added;
}

/** Whether the automatic reply is on at this time of day at the property. */
function answersByItself({ config, timeZone }: Customer): boolean {
  if (!isOn(config['CHAT_AUTO_ACTIVE']) || !config['CHAT_AUTO_MESSAGE']) return false;
  const [start, end] = [config['CHAT_AUTO_START'], config['CHAT_AUTO_END']].map((time) =>
    time ? String(time).slice(0, 5) : '',
  );
  if (!start || !end) return true;
  const now = new Date().toLocaleTimeString('en-GB', { timeZone, hour: '2-digit', minute: '2-digit' });
  return start <= end ? now >= start && now < end : now >= start || now < end;
}
