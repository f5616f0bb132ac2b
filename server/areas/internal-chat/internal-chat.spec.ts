/*
 * Drives the chat events through signed-in test consoles against one server that the tests share.
 * A console sends an event, checks the answer to that send, and reads what the server pushes with
 * `next`, while events that nobody has taken stay in `heard`. The store isn't reset between tests,
 * so a group that one test adds or a member that it brings in is still there for the next one.
 */
import { afterAll, expect, test } from 'vitest';

import type { ChatMessage, ChatTopic } from '../../../src/app/internal-chat/internal-chat.model.ts';
import { startTestServer } from '../../test-client.ts';

const running = await startTestServer();
afterAll(running.close);

/** A signed-in console that can send events, with the events that it has received. */
async function consoleOf(username: string) {
  const { user, call, connect } = running.as(username);
  const { heard, next, send } = await connect();
  // The list comes back as an event of its own and not as the answer to `send`. It is asked for
  // anew on each call, so the unread counts are those of that moment.
  const topics = async () => {
    await send('getChatTopics', { userTopics: true });
    return next<ChatTopic[]>('sendChatTopics');
  };
  const topic = async (name: string) => (await topics()).find(({ topicName }) => topicName === name)!;
  return { user, call, heard, next, send, topics, topic };
}

test('a message reaches every member once and is unread until they read it', async () => {
  // Nadia isn't a member of "Maintenance" in the sample data. She is here to show that an outsider
  // hears nothing.
  const [admin, milo, nadia] = await Promise.all(['admin@demo.test', 'milo@demo.test', 'new@demo.test'].map(consoleOf));
  const { communicationtopicId, unreadCount } = await milo!.topic('Maintenance');
  expect(unreadCount).toBe(0);
  expect(
    await admin!.send('newcommunication', {
      communicationtopicId,
      message: ' Boiler 2 is off ',
      userId: milo!.user.id,
    }),
  ).toEqual({});

  const received = await milo!.next<ChatMessage>('newcommunication');
  expect(received).toMatchObject({
    message: 'Boiler 2 is off',
    userId: admin!.user.id,
    userName: 'Ada Lindqvist',
    senderActorId: 2,
  });
  // The sender gets the message as well, with the same id. Their own read mark moves with it,
  // which is why their count stays at 0 below.
  expect((await admin!.next<ChatMessage>('newcommunication')).communicationId).toBe(received.communicationId);
  expect((await milo!.topic('Maintenance')).unreadCount).toBe(1);
  expect((await admin!.topic('Maintenance')).unreadCount).toBe(0);

  // The id is sent as a string here but comes back as a number.
  await milo!.send('setlastreadcommunicationIdToMax', { communicationtopicId: String(communicationtopicId) });
  expect(await milo!.next('setlastreadcommunicationIdToMax')).toEqual({ communicationtopicId });
  expect((await milo!.topic('Maintenance')).unreadCount).toBe(0);
  // Each expected message was already taken by `next`, so one that is left over would be a second
  // delivery, or one to Nadia.
  for (const { heard } of [admin!, milo!, nadia!])
    expect(heard.filter(({ event }) => event === 'newcommunication')).toEqual([]);
});

test('only members have access to a group', async () => {
  const [frontDesk, hana, other, noChat] = await Promise.all(
    ['frontdesk@demo.test', 'hana@demo.test', 'admin@other.test', 'contacts@demo.test'].map(consoleOf),
  );
  await frontDesk!.send('addChatTopic', { topicName: 'Lost property' });
  const { communicationtopicId, topicUsers } = await frontDesk!.next<ChatTopic>('newTopic');
  expect(topicUsers.map(({ userId }) => userId)).toEqual([frontDesk!.user.id]);
  // Names that differ only in case count as the same name.
  await hana!.send('addChatTopic', { topicName: 'lost PROPERTY' });
  await hana!.next('newTopicNameExists');

  const denied = { error: 'You do not have access to this group' };
  // One outsider works for the same customer and one for another. Both get the same refusal.
  for (const outsider of [hana!, other!]) {
    expect(
      await outsider.call('/checkTopicUser/', { topicId: communicationtopicId, userId: frontDesk!.user.id }),
    ).toMatchObject({ status: 403 });
    expect(await outsider.send('communicationrequest', { communicationtopicId })).toEqual(denied);
    expect(await outsider.send('newcommunication', { communicationtopicId, message: 'Hello' })).toEqual(denied);
    expect(
      await outsider.send('addUserToTopic', { topicId: communicationtopicId, addUserId: outsider.user.id }),
    ).toEqual(denied);
  }
  expect(
    await frontDesk!.send('addUserToTopic', { topicId: communicationtopicId, addUserId: other!.user.id }),
  ).toHaveProperty('error');
  expect(await noChat!.topics()).toEqual([]);
  expect(await noChat!.send('addChatTopic', { topicName: 'Mine' })).toHaveProperty('error');

  await frontDesk!.send('newcommunication', { communicationtopicId, message: 'One umbrella, blue' });
  await frontDesk!.send('addUserToTopic', { topicId: communicationtopicId, addUserId: hana!.user.id });
  // Hana joins after the message was written, so it doesn't count as unread for her, although she
  // can read it.
  expect(await hana!.next<ChatTopic>('topicUsersUpdated')).toMatchObject({
    topicName: 'Lost property',
    unreadCount: 0,
  });
  expect(await hana!.call('/checkTopicUser/', { topicId: communicationtopicId })).toMatchObject({ status: 200 });
  await hana!.send('communicationrequest', { communicationtopicId });
  expect(await hana!.next<ChatMessage[]>('communication')).toMatchObject([{ message: 'One umbrella, blue' }]);

  await frontDesk!.send('removeUserFromTopic', { topicId: communicationtopicId, removeUserId: hana!.user.id });
  // The removed member still hears of the new list of members, and loses access at once.
  expect((await hana!.next<ChatTopic>('topicUsersUpdated')).topicUsers).toHaveLength(1);
  expect(await hana!.send('communicationrequest', { communicationtopicId })).toEqual(denied);
});

test('a member without the right to chat gets no messages', async () => {
  const [admin, conrad] = [await consoleOf('admin@demo.test'), await consoleOf('contacts@demo.test')];
  const { communicationtopicId } = await admin.topic('Maintenance');
  // Membership alone is accepted without the right to chat. The right is checked again when
  // messages are delivered.
  expect(await admin.send('addUserToTopic', { topicId: communicationtopicId, addUserId: conrad.user.id })).toEqual({});
  expect(await admin.send('newcommunication', { communicationtopicId, message: 'The safe is open' })).toEqual({});
  // This reply arrives after all earlier events.
  expect(await conrad.topics()).toEqual([]);
  expect(conrad.heard.map(({ event }) => event).filter((event) => event !== 'customerId')).toEqual([]);
});
