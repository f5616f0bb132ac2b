import { messageMarks, MessageSendLimit as limit } from '../../../src/app/guest-messages/stored-message.model.ts';
import { dayIn } from '../../platform/days.ts';
import { hangsOn, inField } from '../../platform/dependents.ts';
import type { Store, Stored } from '../../platform/store.ts';
import type { About } from './render.service.ts';
import type { StoredMessage } from './stored-messages.service.ts';

/** That a message went out: the send limits count these. What it said stands in the journey. */
export interface SentMessage extends Stored {
  customerId: number;
  /** Null for a free message. */
  messageId: number | null;
  stayId: number | null;
  contactId: number | null;
  roomId: number | null;
  senderId: number | null;
  /** In the customer's time zone. */
  day: string;
  addresses: string[];
}

export const sentMessages = (store: Store) => store.collection<SentMessage>('sentMessages');
hangsOn('stay', sentMessages, inField('stayId'), 'remove');
hangsOn('contact', sentMessages, inField('contactId'), 'remove');
hangsOn('room', sentMessages, inField('roomId'), 'remove');

export const plainAddress = (address: string): string =>
  address.includes('@') ? address.toLowerCase() : address.replace(/\D/g, '');

export const markOf = (message: StoredMessage | undefined) => messageMarks[(message?.workflowId ?? 0) - 1];

/** Only messages to guests have a limit. */
export function isOverLimit(store: Store, message: StoredMessage, about: About): boolean {
  const { stay, contact } = about;
  const rule = message.sentAfterManual ?? limit.none;
  if (!contact || rule === limit.none || message.refCustomerMessageTypeId !== 1) return false;

  const toPerson = sentMessages(store)
    .by('contactId', contact.id)
    .filter(({ messageId }) => messageId === message.id);
  const toRecord = toPerson.filter(({ stayId }) => stayId === (stay?.id ?? null));
  if (rule === limit.perDay) return toRecord.some(({ day }) => day === dayIn(about.customer.timeZone));

  if (toRecord.length) return true;
  if (rule === limit.perGuest) return toPerson.length > 0;
  if (rule !== limit.perAddress) return false;
  const own = [contact.email, contact.MobilePhone].flatMap((address) => (address ? plainAddress(address) : []));
  return sentMessages(store)
    .by('messageId', message.id)
    .some(({ addresses }) => addresses.some((address) => own.includes(address)));
}
