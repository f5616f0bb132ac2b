/*
 * Tests the record page and the guest chat against one running test server, through real
 * connections and directly on its store. All tests share that server and its sample data, so a
 * change made by one is seen by those after it. The chat tests therefore look for a stay in a
 * suitable state instead of using a fixed number, and the last one restores the customer's
 * settings.
 */
import { afterAll, expect, test } from 'vitest';

import type { GuestChatMessage, RecordDetails, UpdatedRecord } from '../../../src/app/records/open-record.model.ts';
import { customers } from '../../platform/accounts.ts';
import { startTestServer } from '../../test-client.ts';
import { guestMessages, guestWrites, staffWrites } from '../guest-chat/guest-chat.service.ts';
import { journeyEntries } from '../journey/journey.service.ts';
import { contacts, stays } from '../records/records.service.ts';

const running = await startTestServer();
afterAll(running.close);

/**
 * Sends both ids, with null for the one that isn't given, so a request looks the same for a stay
 * and for a contact.
 */
const part = (
  datatype: number,
  record: { guestId?: number | string | null; guestMasterId?: number | string | null },
) => ({
  guestId: null,
  guestMasterId: null,
  ...record,
  datatype,
});

const heardOf = ({ heard }: { heard: { event: string }[] }) => heard.map(({ event }) => event);

test('a stay and a contact with the same number are not mixed up', async () => {
  const desk = await running.as('frontdesk@demo.test').connect();
  // Number 42 exists in both collections, so a mix-up of the two kinds would show.
  const [stay, contact] = [stays(running.server.store).get(42)!, contacts(running.server.store).get(42)!];

  // The id goes out as text here, and the reply must still contain the number 42.
  await desk.send('getGuestDetails', part(1, { guestId: '42' }));
  const ofStay = await desk.next<RecordDetails>('sendGuestDetails');
  const guestdata = { customerGuestInstanceId: 42, GuestMasterId: stay.contactId };
  expect(ofStay).toMatchObject({ guestId: 42, generalinfotab: { guestdata } });
  // `toMatchObject` ignores additional properties, so the absence of `guestMasterId` needs its own
  // checks.
  expect(ofStay).not.toHaveProperty('guestMasterId');
  expect(ofStay).not.toHaveProperty('generalinfotab.guestdata.guestMasterId');
  // The list may contain more than the stay's labels, because those of the contact are added to
  // it.
  expect(ofStay.generalinfotab!.addfields.map(({ tagId }) => tagId)).toEqual(
    expect.arrayContaining(stay.labels.map(({ tagId }) => tagId)),
  );

  await desk.send('getGuestDetails', part(1, { guestMasterId: 42 }));
  const ofContact = await desk.next<RecordDetails>('sendGuestDetails');
  expect(ofContact).toMatchObject({
    guestMasterId: 42,
    generalinfotab: { guestdata: { firstName: contact.firstName } },
  });
  expect(ofContact.generalinfotab!.guestdata).not.toHaveProperty('customerGuestInstanceId');

  // A stay of another customer gets the same answer as one that doesn't exist, so the reply
  // doesn't reveal it.
  const foreign = stays(running.server.store).find(({ customerId }) => customerId === 2)!;
  expect(await desk.send('getGuestDetails', part(1, { guestId: foreign.id }))).toEqual({
    error: 'There is no such stay',
  });
  await desk.send('getGuestDetails', part(1, {}));
  // `next` has taken both earlier replies out of `heard`, so only an answer to this last request
  // could appear here.
  expect(heardOf(desk)).not.toContain('sendGuestDetails');
});

test('in the sample data, the alert marks match the open entries and unread messages', () => {
  const { store } = running.server;
  for (const { id, guestAlert, chatAlert } of stays(store).all()) {
    const open = journeyEntries(store)
      .by('subject', `stay ${id}`)
      .some(({ status }) => !status);
    // A stay without messages gives undefined, which `=== true` turns into false. The id is in
    // both arrays so that a failure names the stay.
    expect([id, open, guestMessages(store).by('stayId', id).at(-1)?.fromGuest === true], String(id)).toEqual([
      id,
      guestAlert === 1,
      chatAlert === 1,
    ]);
  }
});

test('a guest and the front desk chat with each other, and an unread message raises an alert', async () => {
  const { store, outbox } = running.server;
  const desk = await running.as('frontdesk@demo.test').connect();
  const colleague = await running.as('admin@demo.test').connect();
  // Connected only to check at the end that neither the messages nor the alerts reach this user.
  const maintenance = await running.as('milo@demo.test').connect();
  // The stay must have no chat alert yet, or the guest's answer couldn't be seen to raise one.
  const stay = stays(store).find(
    ({ customerId, chatAlert, statusFlag }) => customerId === 1 && !chatAlert && statusFlag === 3,
  )!;
  const ofStay = { customerguestinstanceId: stay.id };

  await desk.send('gueststatusrequest', ofStay);
  expect(await desk.next('gueststatus')).toEqual({ ...ofStay, status: 0 });
  await desk.send('customermessage', { ...ofStay, message: 'Is 5 < 6?', senderActorId: 2 });
  expect((await colleague.next<GuestChatMessage[]>('message')).at(-1)).toMatchObject({
    userName: 'Fiona Castellanos',
    message: 'Is 5 &#60; 6?',
  });
  // Takes the desk's own copy of the sent message, so that the next one it waits for is the
  // guest's answer.
  await desk.next('message');

  const letter = outbox.newestFirst()[0]!;
  // The letter contains the text as typed, while the chat gets the "<" escaped.
  expect(letter.text).toBe('Is 5 < 6?');
  // Answers the letter over HTTP, in the guest's place.
  await fetch(`${running.address}/outbox/${letter.id}/answer`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ text: 'Yes' }),
  });
  const { communicationId, message } = (await desk.next<GuestChatMessage[]>('message')).at(-1)!;
  expect(message).toBe('Yes');
  // One answer marks two records, the stay and its contact, as lists may show either.
  expect(await desk.next<UpdatedRecord[]>('sendUpdatedGuestIds')).toEqual([
    { guestId: stay.id, alertstatus: 1 },
    { guestMasterId: stay.contactId, alertstatus: 1 },
  ]);
  expect(await desk.next('gueststatus')).toEqual({ ...ofStay, status: 1 });
  expect(stays(store).get(stay.id)!.chatAlert).toBe(1);
  expect(heardOf(maintenance)).not.toContain('message');
  expect(heardOf(maintenance)).not.toContain('sendUpdatedGuestIds');

  // Reading up to the message before the answer leaves the answer unread, so the alert stays.
  await desk.send('setlastreadguestcommunicationId', { ...ofStay, lastreadcommunicationId: communicationId - 1 });
  expect(stays(store).get(stay.id)!.chatAlert).toBe(1);
  await desk.send('setlastreadguestcommunicationId', { ...ofStay, lastreadcommunicationId: communicationId });
  expect(stays(store).get(stay.id)!.chatAlert).toBe(0);
  // A lower number arriving late must not move the mark back: the next request still returns the
  // higher one.
  await desk.send('setlastreadguestcommunicationId', { ...ofStay, lastreadcommunicationId: communicationId - 1 });
  expect(await desk.send('getlastreadguestcommunicationId', ofStay)).toEqual({
    ...ofStay,
    lastreadcommunicationId: communicationId,
  });
  const [read] = await desk.next<UpdatedRecord[]>('sendUpdatedGuestIds');
  expect(read).toEqual({ guestId: stay.id, alertstatus: 0 });

  await desk.send('getGuestDetails', part(2, { guestId: stay.id }));
  const [newest] = (await desk.next<RecordDetails>('sendGuestDetails')).guestjourneytab!;
  // Only the last two entries are compared, since the group may contain earlier messages.
  expect(newest!.group!.slice(-2).map(({ senderType }) => senderType)).toEqual(['user', 'guest']);
});

test('the automatic chat reply is sent once, and again only after staff have answered or some hours have passed', () => {
  const { server } = running;
  const { store } = server;
  // A stay without any messages, so no earlier reply can hold back the first automatic one.
  const stay = stays(store).find(
    ({ id, customerId }) => customerId === 1 && !guestMessages(store).by('stayId', id).length,
  )!;
  const before = customers(store).get(1)!;
  customers(store).update(1, {
    config: { ...before.config, CHAT_AUTO_ACTIVE: 1, CHAT_AUTO_START: '', CHAT_AUTO_END: '' },
  });
  // Returns how many messages not from the guest were added while the lines were written. A staff
  // message would count too, so `staffWrites` is called outside of it.
  const answersTo = (...lines: string[]) => {
    const count = () =>
      guestMessages(store)
        .by('stayId', stay.id)
        .filter(({ fromGuest }) => !fromGuest).length;
    const earlier = count();
    for (const line of lines) guestWrites(server, stay, line);
    return count() - earlier;
  };
  expect(answersTo('Hi', 'the tap drips', 'in the bathroom')).toBe(1);
  staffWrites(server, stay, running.as('frontdesk@demo.test').user, 'Somebody comes.');
  expect(answersTo('Thanks', 'When?')).toBe(1);
  // Moves every message of the stay back by 10 hours (10 × 3,600,000 ms), including the staff's
  // answer and the automatic replies, so the pause has passed without waiting.
  for (const { id } of guestMessages(store).by('stayId', stay.id))
    guestMessages(store).update(id, { sentAt: new Date(Date.now() - 10 * 3_600_000).toISOString() });
  expect(answersTo('Hello?')).toBe(1);
  // The server is shared, so the customer gets the earlier settings back.
  customers(store).update(1, { config: before.config });
});
