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

/** A message template of the customer. Its placeholders are replaced for each record. */
export interface StoredMessage extends Stored, MessageFields, MessageSaveForm {
  customerId: number;
  /** The position in the customer's list. */
  order: number;
  lastModifiedDate: string;
  modifiedByUserId: number | null;
  /** When its schedule was last changed. Nothing that was due before this time is sent. */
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

/** Declares that the records of a collection send messages automatically. Use the field `automaticMessage` in their forms. */
export function sendsMessages<T extends Stored>(
  collection: (store: Store) => Collection<T>,
  messagesOf: (record: T) => unknown[],
): void {
  senders.push((store, messageId) =>
    Boolean(collection(store).find((record) => messagesOf(record).includes(messageId))),
  );
}

/** Whether another record sends this message automatically, for example an automation rule. */
export const isSentByItself = (store: Store, { id, transactionworkflowname }: StoredMessage): boolean =>
  Boolean(transactionworkflowname) || senders.some((isSent) => isSent(store, id));

/** The field for a message that is sent automatically. Messages with a "[Manual]" placeholder are refused. */
export const automaticMessage = field.idOf(ownMessages).map((id, asker) => {
  const problem = needsHand(ownMessages.get(asker, id));
  if (problem) throw new Refusal(400, problem);
  return id;
});

holdsPlaceholders(storedMessages, ({ Description }) => `the message "${Description}"`);

export const orderedMessages = (asker: Asker): StoredMessage[] =>
  ownMessages.list(asker).toSorted((a, b) => a.order - b.order || a.id - b.id);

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

/** The chosen sender in the form's notation. Undefined for the default sender. */
export const senderChoice = ({ emailFromType, emailFromId }: MessageFields): string | undefined =>
  [emailFromType, emailFromId].filter(Boolean).join(':') || undefined;

/** A message in the list. It has all members of a preview, because the dialog for many stays shows it instead of one. */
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
