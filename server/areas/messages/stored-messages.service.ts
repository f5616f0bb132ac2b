import type { MessageTexts } from '../../../src/app/guest-messages/message.model.ts';
import {
  channelParts,
  type CustomerMessage,
  type MessageFields,
  type MessageSaveForm,
  needsHand,
} from '../../../src/app/guest-messages/stored-message.model.ts';
import { field } from '../../platform/fields.ts';
import { Owned, type Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Collection, Store, Stored } from '../../platform/store.ts';
import { holdsPlaceholders } from '../labels/texts.service.ts';
import { fullName } from '../staff/staff.service.ts';

/** A message that is written once and filled in for each record. */
export interface StoredMessage extends Stored, MessageFields, MessageSaveForm {
  customerId: number;
  /** Its place in the customer's list. */
  order: number;
  lastModifiedDate: string;
  modifiedByUserId: number | null;
  /** The moment since which its schedule is as it is now: it sends nothing that was due before. */
  scheduledSince?: string;
  /** The automation rule that sends it. */
  transactionworkflowname?: string | null;
  /** The invitation to a background check. */
  backgroundMessage?: 0 | 1;
}

export const storedMessages = (store: Store) => store.collection<StoredMessage>('storedMessages');
export const ownMessages = new Owned('message', storedMessages, { name: ({ Description }) => Description });

type IsSent = (store: Store, messageId: number) => boolean;
const senders: IsSent[] = [];

/** Says, right below a collection, which messages its records send by themselves. Their forms take an `automaticMessage`. */
export function sendsMessages<T extends Stored>(
  collection: (store: Store) => Collection<T>,
  messagesOf: (record: T) => unknown[],
): void {
  senders.push((store, messageId) =>
    Boolean(collection(store).find((record) => messagesOf(record).includes(messageId))),
  );
}

/** Whether something other than its own schedule sends it while nobody looks. */
export const isSentByItself = (store: Store, { id, transactionworkflowname }: StoredMessage): boolean =>
  Boolean(transactionworkflowname) || senders.some((isSent) => isSent(store, id));

/** For a form that names a message which goes out by itself: nobody is there to fill in what it leaves open. */
export const automaticMessage = field.idOf(ownMessages).map((id, asker) => {
  const problem = needsHand(ownMessages.get(asker, id));
  if (problem) throw new Refusal(400, problem);
  return id;
});

holdsPlaceholders(storedMessages, ({ Description }) => `the message "${Description}"`);

export const orderedMessages = (asker: Asker): StoredMessage[] =>
  ownMessages.list(asker).toSorted((one, other) => one.order - other.order || one.id - other.id);

export function channelFlags(channelId: number) {
  const { text, email, fax, push } = channelParts(channelId);
  return { sendTextMessage: +text, sendEmailMessage: +email, sendFaxMessage: +fax, sendConciergeMessage: +push };
}

export function sentTexts(channelId: number, texts: MessageTexts): string[] {
  const parts = channelParts(channelId);
  return [parts.text && texts.messageText, parts.email && texts.emailText, parts.push && texts.conciergeText].filter(
    (text) => typeof text === 'string',
  );
}

/** The sender as a form chooses it; nothing for the default. */
export const senderChoice = ({ emailFromType, emailFromId }: MessageFields): string | undefined =>
  [emailFromType, emailFromId].filter(Boolean).join(':') || undefined;

/** An entry of the list. A send to many stays shows it in place of a preview, so it says what a preview says. */
export function listedMessage(store: Store, stored: StoredMessage): CustomerMessage & { attachmentList: unknown } {
  const {
    id,
    order: _order,
    modifiedByUserId,
    recipientList: _to,
    rateCodeList: _rates,
    tagFilterLines: _filter,
    scheduledSince: _since,
    ...message
  } = stored;
  return {
    ...message,
    ...channelFlags(message.refNotificationTypeId),
    CustomerMessageId: id,
    // A message has one schedule at most.
    customerEventId: message.isAutomaticMessage ? id : null,
    emailFrom: senderChoice(message),
    attachmentList: message.attachments ?? [],
    weruleassigned: message.transactionworkflowname ? 1 : 0,
    modifiedBy: fullName(store, modifiedByUserId),
  };
}
