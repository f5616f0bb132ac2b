/*
 * Tests previewing and sending of messages through the requests that the app makes, against one
 * running server. All tests share its store and outbox, so they create their own guests and look
 * at the newest letters instead of totals. The helpers at the top create guests and copies of
 * stored messages, and send as the front desk; the tests then compare the answer with the outbox,
 * the journey and the marks on the stay. A test that changes a shared record, such as the
 * customer's settings, has to restore it.
 */
import { afterAll, expect, test } from 'vitest';

import type { MessagePreview, SendOutcomes } from '../../../src/app/guest-messages/message.model.ts';
import { linkToken } from '../../../src/app/placeholders/placeholder.model.ts';
import { bookedOption } from '../../../src/app/records/open-record.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { customers, users } from '../../platform/accounts.ts';
import { dayPlus } from '../../platform/days.ts';
import { startTestServer } from '../../test-client.ts';
import { fixtures } from '../../test-fixtures.ts';
import { chatOf } from '../guest-chat/guest-chat.service.ts';
import { journeyOf } from '../journey/journey.service.ts';
import { labels } from '../labels/labels.service.ts';
import { type Option, options } from '../records/options.service.ts';
import { contacts, ownStays, stays, type Contact, type Stay } from '../records/records.service.ts';
import { noRoom, type Room, rooms } from '../rooms/rooms.service.ts';
import { tasks } from '../tasks/tasks.service.ts';
import { sentMessages } from './sent-messages.service.ts';
import { storedMessages, type StoredMessage } from './stored-messages.service.ts';

const running = await startTestServer();
afterAll(running.close);

const { model, newContact, newStay } = fixtures(running);
/** Creates a stay with a new guest, who has got no messages yet. */
function newGuest(person: Partial<Contact> = {}, contactId?: number): Stay {
  // With a given contactId, the stay belongs to that contact and person is ignored. This is how
  // tests give one guest a second stay.
  contactId ??= newContact({ firstName: 'Ann', lastName: 'Bell', ...person });
  const unsent = { welcomeMessage: 0, readyroomMessage: 0 } as const;
  // Both marks start at 0, so a 1 found later must come from the message that the test sent.
  return stays(running.server.store).get(newStay(model.arrival, model.departure, { contactId, ...unsent }))!;
}

/**
 * Copies made by like keep the Description unless it is changed, so this relies on the original
 * being listed first.
 */
const named = (name: string) => storedMessages(running.server.store).by('Description', name)[0]!;
function like(name: string, changes: Partial<StoredMessage>) {
  // The copy needs an id of its own. Send limits compare message ids, so nobody has reached the
  // limit of a new copy yet.
  const { id: _id, ...message } = named(name);
  return storedMessages(running.server.store).insert({ ...message, ...changes });
}

const desk = <T>(path: string, body: object) =>
  running.as('frontdesk@demo.test').call<{ result: T }>(`/guestMessages/${path}/`, body);
/**
 * The extra fields come last, so a test can replace the recipients as well as add to the request.
 * By default only the guest is asked for, as chosen in the dialog.
 */
const sendTo = ({ id }: { id: number }, message: StoredMessage, more: object = {}) =>
  desk<SendOutcomes>('pushMessageToGuest', {
    customerGuestInstanceId: id,
    customerMessageId: message.id,
    overrideRecipients: [{ recipientIsGuest: 1 }],
    ...more,
  });
/**
 * The same text goes into the fields of all channels, so a test doesn't depend on which of them is
 * used.
 */
const custom = (sendData: object, refNotificationTypeId = 3, text = 'Hello [guest.firstName]') => ({
  messageData: {
    messageText: text,
    conciergeText: text,
    emailText: text,
    emailSubject: 'Hello',
    refNotificationTypeId,
  },
  sendData,
});
/**
 * The guest as the main recipient, and a colleague who gets a copy. Tests use it to check that the
 * copy doesn't count as reaching the guest.
 */
const copied = [
  { type: 'guest', id: '0', messagerecipienttypeId: 1 },
  { type: 'user', id: '2', messagerecipienttypeId: 2 },
] as const;
const journey = ({ id }: { id: number }) => journeyOf(running.server.store, ['stay', id]);

test('a stored message is sent as edited, with its document and reminder, and appears in the journey', async () => {
  const { outbox, store } = running.server;
  const stay = newGuest();
  const ids = { customerGuestInstanceId: stay.id, customerMessageId: named('Welcome').id };
  const preview = (await desk<MessagePreview>('previewMessage', ids)).data.result;
  expect(preview).toMatchObject({ sendTextMessage: 1, sendEmailMessage: 1, setRecipients: [{ name: 'Ann Bell' }] });
  expect(preview.messageText).toContain(stay.confirmationNumber);

  // The text is edited, but the attachments are passed on as the preview listed them, the way the
  // dialog does it.
  const { data } = await sendTo(stay, named('Welcome'), {
    messageTextEdited: 'See you, [guest.firstName]',
    attachmentList: preview.attachmentList,
    additionalRecipients: [{ username: 'boss@example.com', messagerecipienttypeId: '2' }],
    emailFromType: 'sender',
    reminder: true,
    dueAfter: 2,
  });
  // The guest gets a text and a mail, and the additional recipient gets a mail.
  expect(data.result.success).toHaveLength(3);
  // The newest letter comes first, so the copy, posted last, leads. The guest's own mail in the
  // middle is skipped.
  const [copy, , text] = outbox.newestFirst();
  expect(text).toMatchObject({ channel: 'SMS', text: 'See you, Ann' });
  expect(copy).toMatchObject({
    to: 'boss@example.com',
    from: 'frontdesk@demo.test',
    attachments: [{ fileName: 'Short Stay Terms.pdf' }],
  });
  const file = await fetch(
    `${running.address}/outbox/${copy!.id}/attachments/${copy!.attachments![0]!.messageAttachmentId}`,
  );
  expect(await file.text()).toMatch(/^%PDF-/);

  const [entry] = journey(stay);
  expect(entry).toMatchObject({ message: 'Welcome', toGuest: 1, emailCCRecipients: 'boss@example.com' });
  expect(stays(store).get(stay.id)!.welcomeMessage).toBe(1);
  // The reminder has become a task that holds the id of the sent message. With that id, the task
  // list must find the same entry that the journey shows.
  const task = tasks(store).by('stayId', stay.id)[0]!;
  const found = await desk('getTaskMessages', { guestinstancemessagegroupId: task.messageGroupId });
  expect(Object.values((found.data.result as { guestMessages: object }).guestMessages)).toMatchObject([
    [{ id: entry!.id }],
  ]);
});

test('a guest answers a mail or a text in the chat of the stay, if the property has one', async () => {
  const { outbox, store } = running.server;
  const stay = newGuest();
  const additionalRecipients = [{ username: 'boss@example.com', messagerecipienttypeId: '2' }];
  await sendTo(stay, named('Welcome'), { additionalRecipients });
  const [copy, mail, text] = outbox.newestFirst();
  outbox.answer(mail!.id, 'By mail');
  outbox.answer(text!.id, 'As a text');
  // The copy went to an address that isn't the contact of the stay, so it carries no answer.
  // Otherwise a colleague's reply would appear in the chat as the guest's.
  expect(() => outbox.answer(copy!.id, 'Me too')).toThrow("You can't answer this message");
  expect(chatOf(store, stay).map(({ message }) => message)).toEqual(['By mail', 'As a text']);

  const { config } = customers(store).get(1)!;
  customers(store).update(1, { config: { ...config, SETTINGS_GUESTCHAT: 0 } });
  await sendTo(newGuest(), named('Welcome'));
  // Customer 1 is used by other tests too. The settings are restored before the check, so that a
  // failure there can't leave the chat switched off.
  customers(store).update(1, { config });
  expect(outbox.newestFirst()[0]).not.toHaveProperty('answer');
});

// The rows stand for the limits per stay (0), per day (1), none (2), per guest (3) and per address
// (4). The last two columns are checked after the earlier messages were moved to another day, so
// the daily limit refuses neither, although on the same day it would also cover the guest's next
// stay.
test.each([
  // Each row has the limit, and whether it refuses: the same stay, the same stay a day later, the guest's next stay, and
  // another guest with the same address.
  [0, [true, true, false, false]],
  [1, [true, false, false, false]],
  [2, [false, false, false, false]],
  [3, [true, true, true, false]],
  [4, [true, true, true, true]],
])('send limit %i refuses the expected repetitions: %j', async (sentAfterManual, refused) => {
  const { store } = running.server;
  const message = like('Parcel at the desk', { sentAfterManual });
  const stay = newGuest();
  // Asks for a preview only, so a check sends nothing and can't influence the checks after it.
  const isRefused = async ({ id }: { id: number }) =>
    (await desk('previewMessage', { customerGuestInstanceId: id, customerMessageId: message.id })).error ===
    'Message already sent to guest';
  await sendTo(stay, message);
  const again = await isRefused(stay);
  // Sending must decide as the preview did. The next line shows that the override gets past any
  // limit.
  expect((await sendTo(stay, message)).status).toBe(again ? 400 : 200);
  expect((await sendTo(stay, message, { overrideSendLimit: true })).status).toBe(200);
  // Moves the messages into the past instead of changing the clock. A daily limit looks only at
  // messages of today, so it no longer finds them.
  for (const { id } of sentMessages(store).by('stayId', stay.id)) sentMessages(store).update(id, { day: '2020-01-01' });
  // A different contact with the same mobile number. This message goes out as a text, so the
  // number is the address that the limit per address compares.
  const sharing = newGuest({ MobilePhone: contacts(store).get(stay.contactId)!.MobilePhone });
  expect([
    again,
    await isRefused(stay),
    await isRefused(newGuest({}, stay.contactId)),
    await isRefused(sharing),
  ]).toEqual(refused);
});

test('a message and its copy have separate send limits', async () => {
  const [first, copy] = [named('Welcome'), like('Welcome', { Description: 'Welcome, in short' })];
  // Both directions are tried, because either message could wrongly count for the other. In each,
  // the repetition is refused and the other message still goes out.
  for (const [sent, other] of [
    [first, copy],
    [copy, first],
  ] as const) {
    const stay = newGuest();
    const statuses = [];
    for (const message of [sent, sent, other]) statuses.push((await sendTo(stay, message)).status);
    expect(statuses).toEqual([200, 400, 200]);
  }
});

test('the send limit counts who has got a message, not copies for colleagues, and survives a merge', async () => {
  const { store } = running.server;
  const message = like('Welcome', { recipientList: [...copied] });
  // Returns the refusal, or else the number of letters that were sent.
  const answers = async (stay: Stay) => {
    // Sends to those whom the preview proposes, as the dialog does. A refused preview has no
    // recipients, so the guest is asked for instead, and the refusal then comes from sending.
    const { error, data } = await sendTo(stay, message, {
      overrideRecipients: (await previewed(stay)) ?? [{ recipientIsGuest: 1 }],
    });
    return error ?? data.result.success.length;
  };
  const previewed = async ({ id }: Stay) =>
    (await desk<MessagePreview>('previewMessage', { customerGuestInstanceId: id, customerMessageId: message.id })).data
      ?.result.setRecipients;
  const stay = newGuest({ email: null, MobilePhone: null });
  const isMarked = ({ id }: Stay) => stays(store).get(id)!.welcomeMessage;

  // The guest has no address, so both letters go to the colleague. The guest has not been reached,
  // so the stay isn't marked and the limit stays open.
  expect([await answers(stay), isMarked(stay)]).toEqual([2, 0]);
  contacts(store).update(stay.contactId, { email: 'late@example.com' });
  // Now the guest can get a mail, which makes three letters with the two for the colleague. Only
  // this time does the message count as sent.
  expect([await answers(stay), isMarked(stay)]).toEqual([3, 1]);
  expect(await answers(stay)).toBe('Message already sent to guest');

  const typed = newGuest();
  const { email: username } = contacts(store).get(typed.contactId)!;
  // The guest isn't chosen, but the guest's own address is typed in as an additional recipient.
  // This must count as reaching the guest, or the same person would get the message twice.
  await sendTo(typed, message, { overrideRecipients: [], additionalRecipients: [{ username }] });
  expect([await answers(typed), isMarked(typed)]).toEqual(['Message already sent to guest', 1]);
  const billed = newGuest();
  // The payee is a contact of another stay. The limit must recognise the payee on the second
  // attempt, although the message is about the billed guest.
  stays(store).update(billed.id, { payeeId: newGuest({ email: 'payer@example.com' }).contactId });
  const toPayee = like('Card for payments', { sentAfterManual: 0 });
  await sendTo(billed, toPayee, { overrideRecipients: [{ recipientispayee: 1 }] });
  const again = await sendTo(billed, toPayee, { overrideRecipients: [{ recipientispayee: 1 }] });
  expect(again.error).toBe('Message already sent to guest');

  const target = newGuest();
  // The first stay, whose guest has got the message, is merged into a stay whose guest hasn't. The
  // limit treats the former guest as the present one, so the message is refused, and the mark has
  // moved along.
  const merge = { masterGuestId: target.id, guestList: [stay.id] };
  await running.as('frontdesk@demo.test').call('/management/mergeGuestRecords/', merge);
  expect([await answers(target), isMarked(target)]).toEqual(['Message already sent to guest', 1]);
});

test("messages to a cancelled stay don't count for the new booking into which it is merged", async () => {
  const { store } = running.server;
  const ready = named('Room ready');
  const [cancelled, booking] = [newGuest(), newGuest()];
  await sendTo(cancelled, ready);
  // The stay has to be cancelled before the merge, because its messages are left out of the count
  // only if they belong to a cancelled stay.
  stays(store).update(cancelled.id, { statusFlag: StayStatus.cancelled });
  const merge = { masterGuestId: booking.id, guestList: [cancelled.id] };
  await running.as('frontdesk@demo.test').call('/management/mergeGuestRecords/', merge);
  const isMarked = () => stays(store).get(booking.id)!.readyroomMessage;
  // The entries are evaluated from left to right: the mark is read after the merge, then the
  // message is sent, then the mark is read again.
  expect([isMarked(), (await sendTo(booking, ready)).status, isMarked()]).toEqual([0, 200, 1]);
  expect((await sendTo(booking, ready)).error).toBe('Message already sent to guest');
});

test('an invalid recipient is reported, and the other four get the message', async () => {
  const additionalRecipients = ['a@example.com', 'b@example.com', 'c@example', 'd@example.com'].map((username) => ({
    username,
  }));
  const stay = newGuest();
  const { data } = await desk<SendOutcomes>(
    'pushCustomMessageToGuest',
    custom({ customerGuestInstanceId: stay.id, additionalRecipients }),
  );
  // One letter to the guest and three to the valid addresses. The failed address must not appear
  // in the journey as if it had got the message.
  expect(data.result.success).toHaveLength(4);
  expect(data.result.fail).toEqual([{ contact: 'c@example', message: 'Not sent: this is not an e-mail address' }]);
  expect(journey(stay)[0]!['emailRecipients']).not.toContain('c@example');
});

// Each row has a message, changes to the guest, and the expected outcomes. "Room ready" uses mail
// only if there is no mobile number, while "Welcome" uses both ways and reports the one that is
// missing.
test.each<[string, Partial<Contact>, string[]]>([
  ['Room ready', {}, ['Text message sent']],
  ['Room ready', { MobilePhone: null }, ['Email sent']],
  ['Welcome', { MobilePhone: null }, ['Email sent', 'No mobile number']],
  ['Welcome', { sendMessages: 0 }, ['Not sent: messages are switched off for this contact']],
  ['Parcel at the desk', { MobilePhone: null }, ['Not sent: no mobile number']],
  [
    'Parcel at the desk',
    { MobilePhone: '+44 20 7946 0000' },
    ['Not sent: this message is not sent to international numbers'],
  ],
])('sending "%s" to a guest with %o gives the results %j', async (name, person, outcomes) => {
  const stay = newGuest(person);
  const { result } = (await sendTo(stay, named(name))).data;
  // Joins the three groups of outcomes, so a row lists successes first, whatever the order of
  // sending.
  expect([...result.success, ...result.undefined, ...result.fail].map(({ message }) => message)).toEqual(outcomes);
  // An attempt that reached nobody leaves no entry in the journey.
  expect(journey(stay)).toHaveLength(result.success.length ? 1 : 0);
});

test('a contact who wants no messages gets none as an additional recipient either', async () => {
  const { contactId: guestmasterId } = newGuest({ sendMessages: 0 });
  // The typed address is not the contact's own, but guestmasterId ties it to the contact, whose
  // wish decides.
  const additionalRecipients = [{ username: 'other@example.com', guestmasterId }];
  const { result } = (await sendTo(newGuest(), named('Welcome'), { additionalRecipients })).data;
  expect(result.fail).toMatchObject([{ message: 'Not sent: messages are switched off for this contact' }]);
});

/**
 * One request for all stays. It carries the texts of the stored message unless more replaces them,
 * and names only the stays, so the server works out the recipients of each.
 */
const toMany = async (message: StoredMessage, chosen: { id: number }[], more: object = {}) => {
  const setRecipients = chosen.map(({ id }) => ({ customerguestinstanceId: id }));
  const { messageText, emailSubject, emailText } = message;
  const request = { CustomerMessageId: message.id, messageText, emailSubject, emailText, setRecipients, ...more };
  return (await desk<SendOutcomes>('pushMessageToSelectedGuests', request)).data.result;
};
/** Sends the message from the page of each stay, and returns the errors that the user sees there. */
async function fromOwnPages(message: StoredMessage, chosen: { id: number }[]): Promise<Pick<SendOutcomes, 'fail'>> {
  const fail = [];
  for (const stay of chosen) {
    const ids = { customerGuestInstanceId: stay.id, customerMessageId: message.id };
    const preview = await desk<MessagePreview>('previewMessage', ids);
    // A refused preview ends the attempt for this stay, as it would for a user, who has nothing to
    // send then.
    const answer = preview.error
      ? preview
      : await sendTo(stay, message, { overrideRecipients: preview.data.result.setRecipients });
    // A refusal of the whole request is turned into the same form as a failed recipient, so that
    // both ways of sending can be compared. The contact stays empty, because the table checks only
    // the reasons.
    fail.push(...(answer.error ? [{ contact: '', message: answer.error }] : (answer.data.result as SendOutcomes).fail));
  }
  return { fail };
}

/** Each row: the message, changes to it, the selected stays, who gets it, and the reasons for the others. */
const audiences: [string, Partial<StoredMessage>, Ticked[], string[], string[]][] = [
  ['Thank you', {}, ['guest', 'payee'], ['guest', 'guest'], []],
  ['Card for payments', {}, ['guest', 'payee'], ['guest', 'payee'], []],
  ['Card for payments', { sentAfterManual: 1 }, ['payee', 'same payee'], ['payee', 'payee'], []],
  ['Card for payments', { sentAfterManual: 3 }, ['payee', 'same payee'], ['payee', 'payee'], []],
  ['Room needs inspection', {}, ['guest', 'no room'], ['manager'], ['about a room']],
  ['Room ready', {}, ['guest', 'no room', 'room 0'], ['guest'], ['guests who have a room', 'guests who have a room']],
  ['Thank you', { guestassignedstatusId: 2 }, ['guest', 'no room'], ['guest'], ['guests without a room']],
  ['Thank you', {}, ['guest', 'no address'], ['guest'], ['no e-mail address']],
  ['Thank you', { recipientList: [...copied] }, ['no address'], ['manager'], ['no e-mail address']],
  ['Thank you', { sentAfterManual: 0, emailText: '[guest.departure]' }, ['guest', 'two stays'], ['guest', 'guest'], []],
  ['Thank you', { sentAfterManual: 1 }, ['guest', 'two stays'], ['guest'], ['already sent']],
  [
    'Thank you',
    { sentAfterManual: 1, recipientList: [...copied] },
    ['guest', 'two stays'],
    ['guest', 'manager'],
    ['already sent'],
  ],
];
/**
 * "same payee" and "two stays" borrow the payee or the contact of the first stay in the row, so
 * they can't come first themselves.
 */
type Ticked = 'guest' | 'payee' | 'same payee' | 'no room' | 'room 0' | 'no address' | 'two stays';

test.each(audiences)('"%s" with %o, sent to %j, reaches %j, together as well as one by one', async (...row) => {
  const [name, changes, ticked, reached, reasons] = row;
  const { outbox, store } = running.server;
  const message = like(name, changes);
  // Both ways must give the same result. Each gets new guests, because the first has already used
  // up the limits of its own.
  for (const send of [toMany, fromOwnPages]) {
    const chosen: Stay[] = [];
    for (const kind of ticked) {
      // Without a mobile number a guest can get only mail, so each person stands for at most one
      // letter per stay.
      const person = { MobilePhone: null, ...(kind === 'no address' && { email: null }) };
      const stay = newGuest(person, kind === 'two stays' ? chosen[0]!.contactId : undefined);
      const own = { ...person, email: `payee${stay.id}@example.com` };
      const payeeId = kind === 'payee' ? newGuest(own).contactId : kind === 'same payee' ? chosen[0]!.payeeId : null;
      // The customer's first room stands for having no room. A stay in it is treated like one
      // whose roomId is null.
      const [roomZero, room] = rooms(store).by('customerId', 1);
      const roomId = kind === 'no room' ? null : (kind === 'room 0' ? roomZero! : room!).id;
      // Makes the two letters different.
      const departure = dayPlus(stay.departure, { days: kind === 'two stays' ? 1 : 0 });
      // For "two stays", the departure is a day later than the first one. With equal texts, the
      // second letter to the same address would be dropped as identical, and the row would expect
      // one letter too many.
      chosen.push(stays(store).update(stay.id, { roomId, payeeId, departure }));
    }
    const last = outbox.newestFirst()[0]!.id;
    const { fail } = await send(message, chosen);
    const letters = outbox.newestFirst().filter(({ id }) => id > last);
    const people = letters.map(({ to }) => to.replace(/^contact/, 'guest').replace(/\d*@.*/, '')).sort();
    expect([people, fail.map((outcome) => outcome.message)]).toEqual([
      reached,
      reasons.map((reason) => expect.stringContaining(reason)),
    ]);
  }
});

test('identical letters of one request are sent to an address only once, but appear in the journey of each stay', async () => {
  const { outbox } = running.server;
  const lettersOf = async (...[message, chosen, more]: Parameters<typeof toMany>) => {
    const last = outbox.newestFirst()[0]!.id;
    const { success } = await toMany(message, chosen, more);
    const letters = outbox.newestFirst().filter(({ id }) => id > last);
    // A letter that was dropped as identical must not be reported as a success.
    expect(success).toHaveLength(letters.length);
    return letters.length;
  };
  const ann = newGuest({ MobilePhone: null });
  // Two stays of Ann and one of Bo. The number of different letters depends on whether the text
  // varies by nothing, by guest or by stay.
  const chosen = [ann, newGuest({}, ann.contactId), newGuest({ firstName: 'Bo', MobilePhone: null })];
  const toManager = named('Room needs inspection');
  // The text is equal for all three stays, so the manager gets one letter. With the first name in
  // it, there are two, one for Ann and one for Bo. With a check-in link, which differs for each
  // stay, there are three.
  expect(await lettersOf(toManager, chosen)).toBe(1);
  expect(await lettersOf(toManager, chosen, { emailText: '<p>[guest.firstName] has moved out</p>' })).toBe(2);
  expect(
    await lettersOf(toManager, chosen, {
      emailText: `<p>[url]${linkToken('Checkin')}</p>`,
    }),
  ).toBe(3);
  expect(await lettersOf(named('Thank you'), chosen)).toBe(2);
  // Only 1 + 2 + 3 + 2 = 8 letters went out for the four messages, but each stay shows all four.
  expect(chosen.map((stay) => journey(stay).length)).toEqual([4, 4, 4]);
});

test('a message to many names each guest who gets none, also if it goes to somebody else', async () => {
  const { store } = running.server;
  const leader = labels(store).by('tagName', 'Group Leader')[0]!;
  // The payee has no address at all, so a message to the payee must fail for both stays.
  const payee = newGuest({ firstName: 'Pat', email: null, MobilePhone: null }).contactId;
  const chosen = ['Bo', 'Cy'].map((firstName) => newGuest({ firstName }));
  // Without labels, a message to the group leader finds nobody for these stays.
  for (const { id } of chosen) stays(store).update(id, { payeeId: payee, labels: [] });
  const to = (type: 'tag' | 'payee', id: number) => ({
    recipientList: [{ type, id: String(id), messagerecipienttypeId: 1 }],
  });
  // Hides the outer helper of the same name. This one sends a changed copy to both stays and
  // returns the names in the failures.
  const named = async (changes: object) =>
    (await toMany(like('Thank you', changes), chosen)).fail.map(({ contact }) => contact);
  expect(await named(to('tag', leader.id))).toEqual(['Bo Bell', 'Cy Bell']);
  // The person who can't be reached is named together with the guest, since the same payee fails
  // for two stays.
  expect(await named(to('payee', 1))).toEqual(['Pat Bell, for Bo Bell', 'Pat Bell, for Cy Bell']);
  const { recipientList } = to('tag', leader.id);
  // A copy for a colleague doesn't replace the missing recipient, so the guests are still
  // reported.
  expect(await named({ recipientList: [...recipientList, copied[1]] })).toEqual(['Bo Bell', 'Cy Bell']);
});

test('a message with options offers a lead only available rooms, and is not sent if none is left', async () => {
  const { store, outbox } = running.server;
  const [arrival, departure] = ['2041-03-01', '2041-03-05'];
  const lead = (firstName: string) =>
    stays(store).update(newGuest({ firstName }).id, { statusFlag: StayStatus.lead, roomId: null, arrival, departure });
  const [taken, ...free] = rooms(store).filter(
    ({ customerId, TabletStatus, LocationNumber }) =>
      customerId === 1 && TabletStatus === 1 && LocationNumber !== noRoom,
  );
  // This reservation covers the same nights as the leads, which makes the room unavailable to
  // them.
  stays(store).update(newGuest().id, { statusFlag: StayStatus.reserved, roomId: taken!.id, arrival, departure });
  const { id: _id, ...option } = options(store).get(1)!;
  const offer = (to: Stay, room: Room, changes: Partial<Option> = {}) =>
    options(store).insert({ ...option, stayId: to.id, statusId: 1, expirationDate: null, ...changes, roomId: room.id });
  const [ann, bo, cy] = ['Ann', 'Bo', 'Cy'].map(lead) as [Stay, Stay, Stay];
  // None of these may be offered to a lead: the room is taken, the option is booked but its room
  // is taken, the status is another one, or the option has expired.
  for (const stay of [ann, bo]) {
    offer(stay, taken!);
    offer(stay, taken!, { statusId: bookedOption });
    offer(stay, free[0]!, { statusId: 5 });
    offer(stay, free[1]!, { expirationDate: '2020-01-01' });
  }
  // Only Ann gets an option that can still be offered. Bo has unusable ones and Cy has none, and
  // both must be refused alike.
  offer(ann, free[2]!);

  const message = named('Rooms on offer');
  const { fail } = await toMany(message, [ann, bo, cy]);
  expect(fail).toEqual(
    ['Bo Bell', 'Cy Bell'].map((contact) => ({ contact, message: expect.stringContaining('none left') })),
  );
  const numbers = [taken!, ...free.slice(0, 3)].map(({ LocationNumber }) => LocationNumber);
  // The two spaces after the number keep room 10 from being found in 101. Only Ann's letter was
  // sent, so it is the newest.
  expect(numbers.filter((number) => outbox.newestFirst()[0]!.text.includes(`${number}  `))).toEqual([
    free[2]!.LocationNumber,
  ]);

  // Once Bo's stay is a reservation, the booked option is what the message lists, even though its
  // room counts as taken.
  stays(store).update(bo.id, { statusFlag: StayStatus.reserved });
  expect((await toMany(message, [bo])).fail).toEqual([]);
  expect(outbox.newestFirst()[0]!.text).toContain(`${taken!.LocationNumber}  `);

  const { refNotificationTypeId, emailText } = message;
  // The condition isn't met for Cy, so the list is left out of the text. A message that lists
  // nothing must go out even without options.
  const hidden = like('Rooms on offer', {
    refNotificationTypeId,
    emailText: `[if|guest.minimumUpgradeRate]${emailText}[endif]Hello`,
  });
  expect((await toMany(hidden, [cy])).fail).toEqual([]);
});

test("in a message to many, each stay gets its own text, and one over the limit doesn't block the others", async () => {
  const [first, second] = [newGuest({ firstName: 'Bo' }), newGuest({ firstName: 'Cy' })];
  const message = named('Parcel at the desk');
  // Only Bo's guest has reached the limit when the message goes to both.
  await sendTo(first, message);
  const { fail } = await toMany(message, [first, second], { messageText: 'For [guest.firstName]' });
  expect(fail).toEqual([{ contact: 'Bo Bell', message: 'Message already sent to guest' }]);
  expect(journey(second)).toMatchObject([{ messageText: 'For Cy' }]);
});

test('a message with a task for many stays is announced to colleagues only once', async () => {
  const colleague = await running.as('manager@demo.test').connect();
  const before = tasks(running.server.store).size;
  await desk('pushMessageToSelectedGuests', {
    CustomerMessageId: named('Parcel at the desk').id,
    messageText: 'Hello',
    reminder: true,
    setRecipients: [newGuest(), newGuest(), newGuest()].map(({ id }) => ({ customerguestinstanceId: id })),
  });
  // Each stay gets its own task. Only the announcement is shared.
  expect(tasks(running.server.store).size).toBe(before + 3);
  // This event arrives after all events of the first message.
  await sendTo(newGuest(), named('Parcel at the desk'));
  // Each of the two requests sends this event once. After the second one has arrived, nothing of
  // the first can still be on its way.
  await colleague.next('sendUpdatedGuestIds');
  await colleague.next('sendUpdatedGuestIds');
  // The two awaited events are no longer among those heard. A second announcement of the tasks, or
  // one update for each stay, would show up here.
  const further = colleague.heard.filter(({ event }) => ['taskAdded', 'sendUpdatedGuestIds'].includes(event));
  expect(further.map(({ event }) => event)).toEqual(['taskAdded']);
});

test("users can't write to a record, or read it in a preview, if they may not open it", async () => {
  const { store } = running.server;
  const stay = newGuest();
  const upload = { fileName: 'plan.txt', fileData: 'YQ==' };
  // A file that belongs to another customer. It is used below to try to attach it to a message.
  const { data: foreign } = await running
    .as('admin@other.test')
    .call<object>('/messageAttachment/addMessageAttachment', upload);
  const ids = { customerGuestInstanceId: stay.id };
  for (const username of ['contacts@demo.test', 'travel@northwind.test', 'admin@other.test']) {
    const { call, user } = running.as(username);
    // Makes sure that the user really can't open the stay. Otherwise the answers below would prove
    // nothing.
    expect(ownStays.find({ store, user }, stay.id)).toBeUndefined();
    const answers = await Promise.all([
      call('/guestMessages/previewMessage/', { ...ids, customerMessageId: named('Welcome').id }),
      call('/guestMessages/pushCustomMessageToGuest/', custom(ids)),
      call('/documents/getCustomerDocuments', { ...ids, customerDocumentId: 1 }),
      call(`/customerMessage/getTagRecipient/?tagId=1&customerGuestInstanceId=${stay.id}&guestMasterId=null`),
    ]);
    expect(answers.map(({ status }) => status)).toEqual([404, 404, 404, 404]);
  }
  // The front desk may open this stay, so here the refusal is due to the file alone.
  expect((await desk('pushCustomMessageToGuest', custom({ ...ids, attachmentList: [foreign] }))).status).toBe(404);
  expect((await sendTo(stay, named('Maintenance visit'))).error).toBe('Please replace all [manual] tags');
  // None of the refused attempts, nor the one with an open tag, has left an entry in the journey.
  expect(journey(stay)).toEqual([]);
});

test('a colleague who has left gets no messages', async () => {
  const { user } = running.as('milo@demo.test');
  // The colleague is the only recipient of this message, so the preview is empty afterwards and
  // doesn't fall back to the guest.
  const recipientList = [{ type: 'user', id: String(user.id), messagerecipienttypeId: 1, isdeal: 0 } as const];
  const asked = { customerGuestInstanceId: newGuest().id, customerMessageId: like('Welcome', { recipientList }).id };
  const recipients = async () => (await desk<MessagePreview>('previewMessage', asked)).data.result.setRecipients;
  expect(await recipients()).toMatchObject([{ username: user.username }]);
  // The account still exists and only its expiration has passed, which is enough to leave the
  // colleague out.
  users(running.server.store).update(user.id, { expiration: '2020-01-01' });
  expect(await recipients()).toEqual([]);
});

test('a user who is limited to a company has no access to messages about a room', async () => {
  const { store } = running.server;
  const [manager, limited] = [running.as('manager@demo.test'), running.as('travel@northwind.test')];
  // The limited user gets the same rights as the manager, so that the company limit is what tells
  // the two apart.
  users(store).update(limited.user.id, { security: manager.user.security });
  const message = {
    messageData: { messageText: 'The lock is broken', refNotificationTypeId: 3 },
    sendData: { customerTabletId: 2, excludeGuest: 1, additionalRecipients: [{ username: 'locks@example.com' }] },
  };
  const statuses = async ({ call }: typeof manager) => [
    (await call('/guestMessages/pushCustomMessageToGuest', message)).status,
    (await call('/guestMessages/getTaskMessages', { guestinstancemessagegroupId: sentMessages(store).nextId - 1 }))
      .status,
  ];
  expect(await statuses(manager)).toEqual([200, 200]);
  expect(await statuses(limited)).toEqual([404, 404]);
});
