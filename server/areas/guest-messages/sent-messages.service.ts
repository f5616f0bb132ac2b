import { messageMarks } from '../../../src/app/guest-messages/stored-message.model.ts';
import { foreignKey, inField, inList } from '../../platform/dependents.ts';
import type { Store, Stored } from '../../platform/store.ts';
import type { StoredMessage } from './stored-messages.service.ts';

/** A sent message, for the send limits. Its text is in the journey. */
export interface SentMessage extends Stored {
  customerId: number;
  /** Null for a free message. */
  messageId: number | null;
  stayId: number | null;
  contactId: number | null;
  roomId: number | null;
  senderId: number | null;
  /** The contacts who have got it. */
  reached: (number | null)[];
  /** The day on which it was sent, in the customer's time zone. */
  day: string;
  addresses: string[];
  /** A hash of each letter: its text, attachments and address. Finds identical letters. */
  letters?: string[];
  /** Set if the message belongs to a cancelled stay that was merged into this one. It doesn't count for the new booking. */
  isOfCancelled?: true;
}

export const sentMessages = (store: Store) => store.collection<SentMessage>('sentMessages');
foreignKey('stay', sentMessages, inField('stayId'), 'remove');
foreignKey('contact', sentMessages, inField('contactId'), 'remove');
foreignKey('contact', sentMessages, inList('reached'), 'set null');
foreignKey('room', sentMessages, inField('roomId'), 'remove');

/** Call it before a cancelled stay is merged into another one. */
export function leaveSent(store: Store, stayId: number): void {
  for (const { id } of sentMessages(store).by('stayId', stayId))
    sentMessages(store).update(id, { isOfCancelled: true });
}

export const plainAddress = (address: string): string =>
  address.includes('@') ? address.toLowerCase() : address.replace(/\D/g, '');

export const markOf = (message: StoredMessage | undefined) => messageMarks[(message?.workflowId ?? 0) - 1];
