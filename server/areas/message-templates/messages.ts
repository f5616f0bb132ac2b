/*
 * Registers the endpoints with which managers list, read, add, change and sort the stored messages
 * of their customer. Saving passes the form through `checked` and adds what the server decides:
 * who changed it, when, and since when its schedule counts. Reading turns a stored row into the
 * shape of the list and, for a single message, further into that of the form. When the module
 * loads, it also ties messages to labels, so that a label in use can't be deleted.
 */
import {
  type CustomerMessage,
  type MessageRecipient,
  MessageRecipientType,
} from '../../../src/app/guest-messages/stored-message.model.ts';
import type { MessageListFilter } from '../../../src/app/message-templates/template-lists.model.ts';
import { arranged } from '../../../src/app/shared/lists/order.model.ts';
import { foreignKey } from '../../platform/dependents.ts';
import { field, type FieldsOf, type Sent } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { savingTexts } from '../guest-messages/saved-texts.service.ts';
import {
  listedMessage,
  orderedMessages,
  ownMessages,
  type StoredMessage,
  storedMessages,
} from '../guest-messages/stored-messages.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { checked, messageForm, scheduledSince } from './message-form.ts';

// Without the label, the message would go to other guests or on another day. So the label can't be deleted.
foreignKey(
  'label value',
  storedMessages,
  { holders: (all, id) => all.filter((message) => labelsOf(message).includes(id)), repoint: () => ({}) },
  { refuse: 'A stored message uses this label' },
);

const codes = field.list(field.wholeNumber(), 200);
const listFilter = {
  refCustomerMessageTypeId: codes,
  messageStatus: codes,
  departmentIds: codes,
  refNotificationTypeId: codes,
  sendInternational: codes,
} satisfies FieldsOf<MessageListFilter>;
/**
 * The client sends an id under the name `customerMessageId`, and the handlers get the stored row.
 * A message of another customer therefore fails before a handler runs.
 */
const message = field.record(ownMessages).sentAs('customerMessageId');
const messageOrderList = field.list({ index: field.wholeNumber(), message });

export function addMessageEndpoints(server: Server): void {
  const { store } = server;
  const unlimited = unlimitedUsers(server);
  const texts = savingTexts(server);
  const changedBy = ({ user }: Asker) => ({ lastModifiedDate: new Date().toISOString(), modifiedByUserId: user.id });

  server.post('/customerMessage/getMessagesByCustomer', 'manage', listFilter, (call) => ({
    customerMessages: orderedMessages(call)
      .filter((message) => fits(message, call.sent))
      .map((message) => listedMessage(store, message)),
  }));

  server.get('/customerMessage/getMessageById/:customerMessageId', 'manage', { message }, ({ sent }) => ({
    customerMessages: [inFormShape(store, sent.message)],
  }));

  texts.post('/customerMessage/addMessage', 'manage', messageForm, (call) => {
    // One more than the order of the last message, so 7 after 6. For a customer without messages
    // it is -1 + 1 = 0.
    const order = (orderedMessages(call).at(-1)?.order ?? -1) + 1;
    const form = checked(call, call.sent);
    // Goes into the row after the form, so that these values win over fields of the same name.
    const own = { ...changedBy(call), scheduledSince: scheduledSince(form), order, customerId: call.customer.id };
    const added = storedMessages(store).insert({ ...form, ...own });
    return { customerMessageId: added.id };
  });

  texts.post('/customerMessage/updateMessage', 'manage', { message, ...messageForm }, (call) => {
    // Takes the stored row out of the sent fields. Otherwise it would be saved as a field inside
    // the message.
    const { message: before, ...sent } = call.sent;
    const form = checked(call, sent, before);
    // Neither `order` nor `customerId` is set here, so an update leaves the message at its place
    // and with its customer.
    const own = { ...changedBy(call), scheduledSince: scheduledSince(form, before) };
    storedMessages(store).update(before.id, { ...form, ...own });
    return { customerMessageId: before.id };
  });

  // The list may be filtered, so its positions aren't those of all messages. The sorted messages exchange the places that they
  // had.
  unlimited.post('/customerMessage/updateMessageOrder', 'manage', { messageOrderList }, (call) => {
    // The client's `index` says only which of the named messages comes first, not its place among
    // all messages.
    const named = call.sent.messageOrderList.sort((a, b) => a.index - b.index).map((message) => message.message);
    // If A, B, C, D are stored and D, B are named, the result is A, D, C, B: the places 1 and 3
    // are dealt out anew. Only rows whose place has changed are written.
    for (const [order, placed] of arranged(orderedMessages(call), [...new Set(named)]).entries())
      if (placed.order !== order) storedMessages(store).update(placed.id, { order });
  });

  server.get('/customerMessage/workflowList', 'manage', (call) =>
    orderedMessages(call).flatMap(({ id, workflowId, Description }) =>
      workflowId ? { customerMessageId: id, workflowId, Description } : [],
    ),
  );
}

/** Whether a message matches the filter: one value of each list must match. Empty lists don't count. */
function fits(stored: StoredMessage, filter: Sent<typeof listFilter>): boolean {
  // Null means that there is no limit, which the filter knows as 1.
  const values = { ...stored, sendInternational: stored.sendInternational ?? 1 };
  return Object.entries(filter).every(([name, wanted]) => {
    // Makes a list of whatever is stored, so that `departmentIds` and single values are compared
    // alike. Departments [2, 5] match a wanted [5]. A field that isn't set counts as 0.
    const held = [values[name as keyof typeof filter] ?? 0].flat();
    return !wanted.length || held.some((value) => wanted.includes(value));
  });
}

/**
 * Builds on the shape of the list, but the form wants the id under another spelling, recipients in
 * three lists of short codes, plain ids of rate codes, and the filter lines wrapped in `labels`.
 */
function inFormShape(store: Store, stored: StoredMessage): CustomerMessage {
  const { CustomerMessageId: _id, attachmentList: _list, ...listed } = listedMessage(store, stored);
  const chosenAs = (type: number) =>
    stored.recipientList.filter(({ messagerecipienttypeId }) => messagerecipienttypeId === type).map(choiceValue);
  return {
    ...listed,
    customerMessageId: stored.id,
    messageRecipients: chosenAs(MessageRecipientType.to),
    messageCC: chosenAs(MessageRecipientType.cc),
    messageBCC: chosenAs(MessageRecipientType.bcc),
    rateCodeList: stored.rateCodeList?.map(({ rateCodeId }) => rateCodeId) ?? [],
    tagFilterLines: { labels: stored.tagFilterLines ?? [] },
  };
}

/**
 * Joins a letter for the type and the id. Label 12 becomes "d12" with `isdeal` and "t12" without,
 * and types that have no letter of their own share "c", so a guest with id "0" becomes "c0".
 */
function choiceValue({ id, type, isdeal }: MessageRecipient): string {
  const letters: Partial<Record<typeof type, string>> = { payee: 'p', user: 'u', tag: isdeal ? 'd' : 't' };
  return (letters[type] ?? 'c') + id;
}

/**
 * Collects the labels from every place where a message can name one: recipients, attachments,
 * filter lines, sender and both anchors of the schedule. Entries that name no label turn into 0 or
 * NaN, so the result serves to look for an id and not as a clean list. A new field that can hold a
 * label must be added here, or that label could be deleted while in use.
 */
function labelsOf(stored: StoredMessage): number[] {
  return [
    ...stored.recipientList.map(({ type, id }) => type === 'tag' && id),
    ...[...(stored.attachments ?? []), ...(stored.tagFilterLines ?? [])].map(({ tagId }) => tagId),
    stored.emailFromType === 'tag' && stored.emailFromId,
    stored.isTag === '1' && stored.refScheduledDayId,
    stored.isTagEnd === '1' && stored.refScheduledDayIdEnd,
  ].map(Number);
}
