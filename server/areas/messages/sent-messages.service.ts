import { messageMarks } from '../../../src/app/guest-messages/stored-message.model.ts';
import { hangsOn, inField, inList } from '../../platform/dependents.ts';
import type { Store, Stored } from '../../platform/store.ts';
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
  /** The contacts who have really got it. Older records stand for their guest, and for whose address they name. */
  reached?: (number | null)[];
  /** In the customer's time zone. */
  day: string;
  addresses: string[];
  /** A hash of each letter: its words, its files and its address. */
  letters?: string[];
  /** It was about a stay that was cancelled, and then merged into this one, which has not had it. */
  isOfCancelled?: true;
}

export const sentMessages = (store: Store) => store.collection<SentMessage>('sentMessages');
hangsOn('stay', sentMessages, inField('stayId'), 'remove');
hangsOn('contact', sentMessages, inField('contactId'), 'remove');
hangsOn('contact', sentMessages, inList('reached'), 'let go');
hangsOn('room', sentMessages, inField('roomId'), 'remove');

/** Call it before a cancelled stay is merged into another one. */
export function leaveSent(store: Store, stayId: number): void {
  for (const { id } of sentMessages(store).by('stayId', stayId))
    sentMessages(store).update(id, { isOfCancelled: true });
}

export const plainAddress = (address: string): string =>
  address.includes('@') ? address.toLowerCase() : address.replace(/\D/g, '');

export const markOf = (message: StoredMessage | undefined) => messageMarks[(message?.workflowId ?? 0) - 1];
