/*
 * Tests the endpoints for stored messages and keyword responses against one test server with
 * sample data. Most tests save a message with `add`, then read it back by its id or in the list
 * and compare. The server and its store are shared, so what one test adds is still there for the
 * next, and tests that depend on the list read it afresh instead of expecting fixed ids. Some
 * tests write rows straight into the store, to set up what the endpoints under test don't create.
 */
import { afterAll, expect, test } from 'vitest';

import type { CustomerMessage } from '../../../src/app/guest-messages/stored-message.model.ts';
import type { KeywordResponse } from '../../../src/app/message-templates/keywords/keyword.model.ts';
import { customers } from '../../platform/accounts.ts';
import { releaseDependents } from '../../platform/dependents.ts';
import type { Letter } from '../../platform/outbox.ts';
import type { Stored } from '../../platform/store.ts';
import { startTestServer } from '../../test-client.ts';
import { ownDocuments } from '../documents/documents.service.ts';
import { guestMessages, guestWrites } from '../guest-chat/guest-chat.service.ts';
import { ownMessages } from '../guest-messages/stored-messages.service.ts';
import { labels } from '../labels/labels.service.ts';
import { systemLabel } from '../labels/system-labels.service.ts';
import { contactOf, contacts, stays, type Stay } from '../records/records.service.ts';
import { keywords } from './keywords.service.ts';

const running = await startTestServer();
afterAll(running.close);

interface Messages {
  customerMessages: CustomerMessage[];
}
const manager = () => running.as('manager@demo.test');
/**
 * The pair of store and user that the `own…` collections take. With it a test finds the rows that
 * this user would see.
 */
const asker = (username = 'manager@demo.test') => ({ store: running.server.store, user: running.as(username).user });
/**
 * Enough for a form to be accepted. Tests add only the fields that they are about, and these may
 * replace the ones here.
 */
const least = { Description: 'Test', refCustomerMessageTypeId: 1, refNotificationTypeId: 1 };
/**
 * Gives back the whole response and not just its data, because tests also look at `status`,
 * `error` and `remarks`.
 */
const add = (message: object) =>
  manager().call<{ customerMessageId: number }>('/customerMessage/addMessage/', { ...least, ...message });
const read = async (id: number) =>
  (await manager().call<Messages>(`/customerMessage/getMessageById/${id}`)).data.customerMessages[0]!;
const list = async (filter = {}) =>
  (await manager().call<Messages>('/customerMessage/getMessagesByCustomer', filter)).data.customerMessages;
const ids = async () => (await list()).map(({ CustomerMessageId }) => CustomerMessageId!);

test('a message with an unknown placeholder is saved, and the user is told which one is unknown', async () => {
  // One of the two placeholders exists and the other doesn't, so exactly one remark is expected. A
  // remark doesn't stop the save, which the reading afterwards proves.
  const mistyped = { messageText: 'Dear [guest.fullname]', emailText: 'Dear [guest.name]' };
  const added = await add(mistyped);
  expect(added).toMatchObject({
    remarks: ['[guest.fullname] is no placeholder, so the reader will see it unchanged. The text was saved.'],
  });
  expect(await read(added.data.customerMessageId)).toMatchObject(mistyped);
  expect(await add({ messageText: 'Dear [guest.name]' })).not.toHaveProperty('remarks');
});

test('the texts of a message are stored exactly as entered, and the form gets back what it has sent', async () => {
  // Each part would be damaged by a different mistake: the spaces at both ends by trimming, `$&`
  // and `$1` by use as a replacement in `String.replace`, the joined emoji and the direction mark
  // by cleaning of invisible characters, and the line break by conversion of \r\n.
  const text = '  $& $1 Grüße 👩‍👩‍👧 \u200fשלום مرحبا\r\n[guest.firstName] ';
  const texts = { Description: text, messageText: text, emailSubject: text, emailText: text, conciergeText: text };
  const { store, user } = asker();
  const label = labels(store).insert({
    customerId: user.customerId,
    tagName: 'Agent',
    moduleId: [3],
    tagValueTypeId: 6,
  });
  const documentId = ownDocuments.list(asker())[0]!.id;
  // Sent twice below, but expected once in `messageRecipients`.
  const guest = { id: '0', type: 'guest', messagerecipienttypeId: 1 };
  const { data } = await add({
    ...texts,
    recipientList: [
      guest,
      guest,
      { id: '-1', type: 'lastsender', messagerecipienttypeId: 1 },
      { id: `${label.id}`, type: 'tag', isdeal: 1, messagerecipienttypeId: 2 },
      { id: `${user.id}`, type: 'user', messagerecipienttypeId: 3 },
    ],
    emailFromType: 'user',
    emailFromId: `${user.id}`,
    attachments: [
      { documentId, fileName: 'Kept', action: 'add' },
      { documentId: 99_999, fileName: 'Dropped', action: 'remove' },
    ],
    rateCodeList: [{ rateCodeId: 2, part: 1 }],
    tagFilterLines: [{ tagId: label.id, tagValueTypeId: 6, valueOperatorId: 0, valuestring: 'Ann@Example.test' }],
  });

  // The codes come from the type and the id: "c" for the guest and the last sender, "d" for a
  // label with `isdeal`, "u" for a user. Arrays must agree in length here, so this also proves
  // that the second guest and the removed attachment are gone, although document 99999 was never
  // looked up successfully.
  expect(await read(data.customerMessageId)).toMatchObject({
    ...texts,
    messageRecipients: ['c0', 'c-1'],
    messageCC: [`d${label.id}`],
    messageBCC: [`u${user.id}`],
    emailFrom: `user:${user.id}`,
    attachments: [{ documentId, fileName: 'Kept' }],
    rateCodeList: [2],
    tagFilterLines: { labels: [{ valuestring: 'Ann@Example.test' }] },
  });
  // A new message goes to the end of the list.
  expect((await ids()).at(-1)).toBe(data.customerMessageId);
  // The label is in use as a recipient and in the filter, and either would be enough to block its
  // deletion.
  expect(() => releaseDependents(store, 'label value', label.id)).toThrow('A stored message uses this label');

  // `data` holds the id of the message, so this updates it. With no sender type, the sender must
  // vanish and not keep its old value.
  await manager().call('/customerMessage/updateMessage/', { ...least, ...data, emailFromType: null });
  expect((await read(data.customerMessageId)).emailFrom).toBeUndefined();
});

test('a message can be filtered by system labels, but not by labels of another customer', async () => {
  const row = { tagId: systemLabel.returningGuest, tagValueTypeId: 1, valueOperatorId: 0, valueint: 1 };
  const { data } = await add({ tagFilterLines: [row] });
  expect((await read(data.customerMessageId)).tagFilterLines).toMatchObject({ labels: [row] });
  // The same filter row must also be accepted where guests are counted, because both places read
  // filters of this form.
  const counted = await manager().call<{ guestCount: number }>('/tagging/getGuestCountForTagFilters/', {
    tagFilterLines: [row],
  });
  expect(counted.data.guestCount).toBeGreaterThan(0);

  const { store, user } = asker('admin@other.test');
  // Apart from the owner of its label, the refused row below equals the accepted one above, so the
  // status 400 can only come from the label.
  const foreign = labels(store).insert({
    customerId: user.customerId,
    tagName: 'Pet',
    moduleId: [1],
    tagValueTypeId: 1,
  });
  expect((await add({ tagFilterLines: [{ ...row, tagId: foreign.id }] })).status).toBe(400);
});

test('a message that could never be sent is refused', async () => {
  const stranger = running.as('admin@other.test').user.id;
  const tagId = labels(running.server.store).by('customerId', asker().user.customerId)[0]!.id;
  // Pairs of the fields to send and a part of the expected error. The odd spelling "[mAnual]"
  // shows that case doesn't matter, 1501 characters are one more than allowed, and the filter row
  // opens a bracket that it never closes. The last attachment names neither a file nor a document
  // nor a label.
  const cases: [object, string][] = [
    [{ isAutomaticMessage: true, conciergeText: '[mAnual]' }, '[Manual] Placeholders'],
    [{ messageText: 'x'.repeat(1501) }, 'longer than 1500'],
    [{ tagFilterLines: [{ tagId, numberOpenBrackets: 1 }] }, 'brackets'],
    [{ recipientList: [{ id: stranger, type: 'user', messagerecipienttypeId: 1 }] }, 'Recipients'],
    [{ emailFromType: 'user', emailFromId: stranger }, "This sender doesn't exist"],
    [{ attachments: [{ fileName: 'Nothing' }] }, 'attachments'],
  ];
  for (const [message, sentence] of cases) expect((await add(message)).error).toContain(sentence);
  // The same placeholder is fine in a message that a user sends by hand, so the first case was
  // refused because of `isAutomaticMessage`.
  expect((await add({ conciergeText: '[manual]' })).status).toBe(200);
});

test('the message filter needs a match in every list, but only one value of each', async () => {
  const all = await list();
  const found = await list({ refCustomerMessageTypeId: [1, 3], messageStatus: [1], departmentIds: [] });
  // The expected list is worked out from the unfiltered one. The empty `departmentIds` must not
  // exclude anything.
  expect(found).toEqual(
    all.filter((message) => [1, 3].includes(message.refCustomerMessageTypeId) && message.messageStatus === 1),
  );
  // Without these two checks, the test would also pass if the samples held just one of the two
  // types, or if the filter let everything through.
  expect(new Set(found.map((message) => message.refCustomerMessageTypeId)).size).toBe(2);
  expect(found.length).toBeLessThan(all.length);
});

test('the filter lists a message without a setting for international numbers as sent to all numbers', async () => {
  const { customerMessageId } = (await add({ sendInternational: null })).data;
  expect((await read(customerMessageId)).sendInternational).toBeNull();
  // The filter takes a list for every field, so a single value is wrapped. A message whose setting
  // is null has to appear under 1 and not under 0.
  const isListed = async (value: number) =>
    (await list({ sendInternational: [value] })).some((message) => message.CustomerMessageId === customerMessageId);
  expect([await isListed(0), await isListed(1)]).toEqual([false, true]);
});

test('sorting messages in a filtered list changes only their places, not those of the others', async () => {
  const before = await ids();
  // The position in the arguments becomes `index`, so the call names the messages in their new
  // order.
  const order = (...named: number[]) =>
    manager().call('/customerMessage/updateMessageOrder', {
      messageOrderList: named.map((customerMessageId, index) => ({ index, customerMessageId })),
    });
  // Names the message at place 7 before the one at place 2. The two trade places, and the messages
  // between them stay where they are.
  await order(before[7]!, before[2]!);
  const after = before.with(2, before[7]!).with(7, before[2]!);
  expect(await ids()).toEqual(after);

  const foreign = ownMessages.list(asker('admin@other.test'))[0]!.id;
  // One message of another customer fails the whole request. The list is compared again at the
  // end, so the own message that was named with it must not have moved either.
  expect((await order(foreign, before[0]!)).status).toBe(404);
  expect((await order()).status).toBe(200);
  expect(await ids()).toEqual(after);
});

test('a keyword can have only one response and belongs to its customer', async () => {
  const [customerMessageId] = await ids();
  // `keyword` is spread last and can bring another `customerMessageId`, which the last step of
  // this test uses.
  const save = (keyword: object, as = manager()) =>
    as.call<KeywordResponse>('/keywordResponses/saveCustomerKeyword', { customerMessageId, ...keyword });
  const { data } = await save({
    keyword: 'GYM',
    placeholders: [{ keywordPlaceholderId: 1, placeholderText: '$& 🏋' }],
  });
  expect(data.placeholders[0]).toMatchObject({ placeholderName: 'Answer', placeholderText: '$& 🏋' });
  // "gym" and "GYM" are the same keyword, so a second response is refused. The next line sends the
  // id of the first response too, which makes it an update that doesn't collide with itself.
  expect((await save({ keyword: 'gym' })).status).toBe(400);
  expect((await save({ ...data, keyword: 'gym' })).data.customerKeywordId).toBe(data.customerKeywordId);
  expect((await save(data, running.as('admin@other.test'))).status).toBe(404);
  const { data: byHand } = await add({ messageText: 'We come on [manual]' });
  expect((await save({ keyword: 'REPAIR', ...byHand })).error).toContain('[Manual] Placeholders can not be used');
});

test('a guest who writes only a keyword gets its message each time, in the chat and by its channel', () => {
  const { server } = running;
  const { store } = server;
  const letters = () => store.collection<Letter>('outbox').all().toArray();
  // Switches on the automatic answer of the chat. A text that is no keyword then gets an answer of
  // its own, and the test can tell the two apart.
  const config = { ...customers(store).get(1)!.config, CHAT_AUTO_ACTIVE: 1, CHAT_AUTO_START: '', CHAT_AUTO_END: '' };
  customers(store).update(1, { config });
  // A stay with an empty chat, so that no earlier message influences whether the automatic answer
  // is sent.
  const quiet = ({ id, customerId }: Stay) => customerId === 1 && !guestMessages(store).by('stayId', id).length;
  const stay = stays(store).find(quiet)!;
  contacts(store).update(stay.contactId, { MobilePhone: '+1 212 555 0147', sendMessages: 1 });
  const { id: keywordId, placeholders } = keywords(store).by('keyword', 'WIFI')[0]!;
  const [answer, more] = placeholders;
  // Puts a placeholder into the text of a keyword. It must be filled in as well, after the text
  // itself has taken the place of the keyword's placeholder in the message.
  const named = { ...answer!, placeholderText: 'For [guest.firstName]' };
  keywords(store).update(keywordId, { placeholders: [named, more!] });
  const text = `For ${contactOf(store, stay).firstName} ${more!.placeholderText}`;

  // Lets the guest write and returns what came of it: the channels of the new letters and the new
  // texts in the chat. Both are found by counting before and cutting off that many afterwards. The
  // `+ 1` also skips the guest's own text.
  const answersTo = (written: string) => {
    const [before, messages] = [letters().length, guestMessages(store).by('stayId', stay.id).length];
    guestWrites(server, stay, written);
    return {
      sent: letters()
        .slice(before)
        .map(({ channel }) => channel),
      chat: guestMessages(store)
        .by('stayId', stay.id)
        .slice(messages + 1)
        .map((message) => message.text),
    };
  };
  const automatic = { sent: ['Push'], chat: [config.CHAT_AUTO_MESSAGE] };
  // Case and surrounding spaces don't matter, and the second time is answered like the first.
  for (const written of ['wifi', ' WiFi ']) expect(answersTo(written)).toEqual({ sent: ['SMS'], chat: [text] });
  expect(answersTo('The wifi is down')).toEqual(automatic);
  // Without a phone number, the message arrives in the chat.
  contacts(store).update(stay.contactId, { MobilePhone: null });
  // "Push" stands for the notice that something new is in the chat, where the answer now is.
  expect(answersTo('wifi')).toEqual({ sent: ['Push'], chat: [text] });
  // A second text without a keyword gets no automatic answer, whereas keywords were answered each
  // time.
  expect(answersTo('Thanks')).toEqual({ sent: [], chat: [] });
});

// Each row names a collection, its field that holds the id of a message, and what else the row
// needs. A widget setting keeps values of many kinds in `value`, so it also needs the name of its
// property.
test.each([
  ['keywords', 'customerMessageId', {}],
  ['surveys', 'customerMessageId', {}],
  ['serviceItems', 'orderOverdueMessageId', {}],
  ['widgetSettings', 'value', { propertyname: 'confirmationMessage' }],
  ['invoiceSchedules', 'sendinvoicemessageId', {}],
])("a message that is sent by one of the %s can't contain a [manual] placeholder", async (name, member, more) => {
  const { customerMessageId } = (await add({ messageText: 'Hello' })).data;
  // Resolves to the error of the update, or to undefined if the message was saved.
  const edit = async () =>
    (
      await manager().call('/customerMessage/updateMessage/', {
        ...least,
        customerMessageId,
        messageText: 'We come on [manual]',
      })
    ).error;
  const senders = running.server.store.collection<Stored & Record<string, unknown>>(name);
  const { id } = senders.insert({ customerId: 1, ...more, [member]: customerMessageId });
  expect(await edit()).toContain('[Manual] Placeholders can not be used');
  // The same edit works once the sender is gone, so it was the reference that blocked it and not
  // the text alone.
  senders.remove(id);
  expect(await edit()).toBeUndefined();
});
