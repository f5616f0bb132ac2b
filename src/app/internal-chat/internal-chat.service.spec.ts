/*
 * Checks how the staff chat reacts to socket events, using the real service with a replaced
 * socket, server, sound and login. Each test calls setUp, which starts with groups 12 and 13 fully
 * read and group 12 open, and then plays events to the service with receive. What the service
 * sends ends up in emitSocket, whose third argument is the callback with which a test answers as
 * the server. Stored values and the calls of emitSocket are shared between tests, so they are
 * reset around each one.
 */
import { TestBed } from '@angular/core/testing';
import { Preferences } from '@capacitor/preferences';
import { of, Subject } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { AudioService } from '../shared/sound/audio.service';
import { EventSocket } from '../core/requests/event-socket';
import { NoticeService } from '../core/notices/notice.service';
import { keyOfInput } from '../core/stored-input/preferences';
import { LoginService } from '../core/session/login.service';
import type { ChatMessage, ChatTopic } from './internal-chat.model';
import { InternalChatService } from './internal-chat.service';

/**
 * One mock serves all tests, because the hook after each test must reach the callbacks of requests
 * that are still open.
 */
const emitSocket = vi.fn();

// In a browser environment, Preferences keeps its values in localStorage. A group or an unsent
// message of an earlier test would otherwise be restored in the next one.
beforeEach(() => localStorage.clear());

// Without an answer, a message counts as failed some seconds later. During another test, that would store a draft or open a
// question.
afterEach(async () => {
  // Some events are sent without a callback, such as setlastreadcommunicationIdToMax, so the
  // answer may be missing.
  for (const [, , answer] of emitSocket.mock.calls as [string, unknown, ((reply: object) => void)?][]) answer?.({});
  emitSocket.mockReset();
  // Lets promise callbacks that the answers have triggered run before the next test starts.
  await new Promise((resolve) => setTimeout(resolve));
});

const me = 7;
const colleague = 8;

/**
 * All members get the same last read id. A list without `me` makes a group to which the user
 * doesn't belong.
 */
const topic = (
  communicationtopicId: number,
  maxcommunicationId: number | null,
  lastRead: number | null,
  userIds = [me, colleague],
) =>
  ({
    communicationtopicId,
    topicName: `Group ${communicationtopicId}`,
    maxcommunicationId,
    unreadCount: 0,
    topicUsers: userIds.map((userId) => ({
      userId,
      communicationtopicId,
      lastreadcommunicationId: lastRead,
      onlinestatus: false,
    })),
  }) as ChatTopic;

/**
 * The default id 50 is above the 40 that setUp gives its groups, so the message counts as new
 * there.
 */
const message = (communicationtopicId: number, userId: number, communicationId = 50) =>
  ({ communicationId, communicationtopicId, userId, message: 'Hello' }) as ChatMessage;

async function setUp(lastChatId = '12') {
  // This must come before the service is created, because its constructor starts reading the
  // stored group.
  await Preferences.set({ key: 'lastChatId', value: lastChatId });
  // Holds a list for each event, because the service can listen to the same one several times:
  // permanently, and again while it waits for an answer.
  const listeners = new Map<string, ((payload: unknown) => void)[]>();
  const login = {
    user: { userId: me, customerId: 1 },
    sessionEnded: new Subject<void>(),
    sessionStarted: new Subject<void>(),
  };
  const playAudio = vi.fn();
  // Stands for the state of the connection. A test emits true here to let the service load its
  // data again after a disconnect.
  const listening = new Subject<boolean>();
  TestBed.configureTestingModule({
    providers: [
      {
        provide: EventSocket,
        useValue: {
          on: (event: string, listen: () => void) => listeners.set(event, [...(listeners.get(event) ?? []), listen]),
          off: () => undefined,
        },
      },
      { provide: AppServerService, useValue: { emitSocket, accepted: of(undefined), listening } },
      { provide: AudioService, useValue: { playAudio } },
      { provide: LoginService, useValue: login },
    ],
  });
  const service = TestBed.inject(InternalChatService);
  // Until the stored id is read, no group is open, and a message to group 12 would be handled as
  // one for a closed group.
  await service.restored;
  const announced = vi.fn();
  // Throws if the service has no listener for the event, so a misspelled event name can't pass
  // unnoticed.
  const receive = (event: string, payload: unknown) => listeners.get(event)!.forEach((listen) => listen(payload));
  receive('sendChatTopics', [topic(12, 40, 40), topic(13, 40, 40)]);
  service.topicsReceived.subscribe(announced);
  // The BehaviorSubject emits its current value on subscription. That call must not count as an
  // announcement.
  announced.mockClear();
  // Searches again on each call, because the service replaces a group's object when it changes.
  const inList = (id: number) => service._topics.find(({ communicationtopicId }) => communicationtopicId === id);
  return { service, login, receive, listening, announced, playAudio, inList };
}

// A missing id counts as 0. So newest 5 and nothing read gives 0 < 5, which is unread, while a
// newest id of 0 is never unread.
test.each([
  ['with no messages is not marked as unread', topic(1, null, null), false],
  ['whose newest message has the id 0 is not marked as unread', topic(1, 0, null), false],
  ['of which the user has read nothing is marked as unread', topic(1, 5, null), true],
  ['with a newer message than the last read one is marked as unread', topic(1, 5, 4), true],
  ['with only read messages is not marked as unread', topic(1, 5, 5), false],
  ['without the user as a member is not marked as unread', topic(1, 5, null, [colleague]), false],
])('a listed group %s', async (_case, listed, alert) => {
  const { inList, receive } = await setUp();
  receive('sendChatTopics', [listed]);
  expect(inList(1)!.alert).toBe(alert);
});

// The sound depends on whether the conversation is visible, not on the sender: the user's own
// message to group 13 plays it too, but adds nothing to the unread count.
test.each([
  { from: colleague, to: 12, shown: 1, sounds: 0, unread: 0, alert: false, announcements: 0 },
  { from: colleague, to: 12, away: true, shown: 1, sounds: 1, unread: 1, alert: true, announcements: 1 },
  { from: colleague, to: 13, shown: 0, sounds: 1, unread: 1, alert: true, announcements: 1 },
  { from: me, to: 12, shown: 1, sounds: 0, unread: 0, alert: false, announcements: 0 },
  { from: me, to: 13, shown: 0, sounds: 1, unread: 0, alert: false, announcements: 0 },
])(
  'handles a message from $from to group $to while group 12 is open (user absent: $away)',
  async ({ from, to, away = false, shown, sounds, unread, alert, announcements }) => {
    const { service, receive, announced, playAudio, inList } = await setUp();
    service.inSight.set(!away);
    receive('newcommunication', message(to, from));
    expect(service._currentTopicMessages).toHaveLength(shown);
    expect(playAudio).toHaveBeenCalledTimes(sounds);
    // The newest id rises from 40 to 50 in every case, even if the message counts as read.
    expect(inList(to)).toMatchObject({ unreadCount: unread, alert, maxcommunicationId: 50 });
    expect(announced).toHaveBeenCalledTimes(announcements);

    // Marking as read copies the newest id, 50, to the user's own entry, which is the first
    // member. The empty object leaves the colleague's entry unchecked.
    receive('setlastreadcommunicationIdToMax', { communicationtopicId: to });
    expect(inList(to)).toMatchObject({
      unreadCount: 0,
      alert: false,
      topicUsers: [{ lastreadcommunicationId: 50 }, {}],
    });
  },
);

test('lists only the groups to which the user belongs', async () => {
  const { service, receive, inList } = await setUp();
  receive('newTopic', topic(14, null, null, [colleague]));
  receive('topicUsersUpdated', topic(15, null, null, [colleague]));
  receive('topicUsersUpdated', topic(16, null, null));
  receive('topicUsersUpdated', topic(12, null, null, [colleague]));
  // Groups 14 and 15 are ignored because the user isn't a member, 16 is added, and 12 disappears
  // because its new member list lacks the user.
  expect(service._topics.map(({ communicationtopicId }) => communicationtopicId)).toEqual([13, 16]);
  expect(service.activeTopic()).toBeUndefined();

  receive('userStatus', { userId: colleague, status: 1 });
  // Status 2 is neither online nor offline, so the colleague stays online from the event before.
  receive('userStatus', { userId: colleague, status: 2 });
  expect(inList(13)!.topicUsers.map(({ onlinestatus }) => onlinestatus)).toEqual([false, true]);
});

test('ignores messages for a group that is no longer open, and clears everything when the session ends', async () => {
  const { service, login, receive } = await setUp();
  service.setTopicId('13');
  // This is what happens if the answer for group 12 arrives only after the user has changed to
  // group 13.
  receive('communication', [message(12, colleague)]);
  expect(service._currentTopicMessages).toEqual([]);
  receive('communication', [message(13, colleague)]);
  expect(service._currentTopicMessages).toHaveLength(1);

  login.sessionEnded.next();
  expect([service._topics, service._currentTopicMessages, service._currentTopicId]).toEqual([[], [], undefined]);
  expect(service.topicsReceived.value).toEqual([]);
});

test("a message is pending until the server has it, and another message with the same text doesn't count", async () => {
  const { service, receive, listening } = await setUp();
  // Replaces the notice, so that none opens and its text can be checked.
  const told = vi.spyOn(TestBed.inject(NoticeService), 'showUntilSeen').mockResolvedValue();
  const send = (text: string) => service.sendTopicChat({ message: text, senderActorId: 2 });
  const waiting = () => service.outgoing.in(12).map(({ message: text, failure }) => [text, failure]);
  // Answers only the latest request, so it must be called before anything else is sent.
  const answer = (reply: object) => (emitSocket.mock.lastCall![2] as (reply: object) => void)(reply);

  send('Echoed');
  receive('newcommunication', { ...message(12, me), message: 'Echoed' });
  send('Confirmed');
  answer({});
  expect(waiting()).toEqual([]);

  // The echo above raised the newest id of the group to 50, so both messages are sent with 50 as
  // their starting point.
  send('Arrived');
  send('Lost');
  receive('disconnect', 'transport close');
  listening.next(true);
  expect(emitSocket.mock.calls.slice(-2).map(([event]) => event)).toEqual(['getChatTopics', 'communicationrequest']);
  send('New');
  // Only id 52 proves an arrival: 40 is older than the sending of "Lost", and 51 comes from the
  // colleague.
  receive('communication', [
    { ...message(12, me, 40), message: 'Lost' },
    { ...message(12, colleague, 51), message: 'Lost' },
    { ...message(12, me, 52), message: 'Arrived' },
  ]);
  expect(waiting()).toEqual([
    ['Lost', expect.stringContaining("hasn't confirmed this")],
    ['New', undefined],
  ]);

  // Sending again removes the entry and adds it anew, so "Lost" moves behind "New" and has index 1
  // further below.
  service.sendAgain(service.outgoing.in(12)[0]!);
  answer({ error: 'You do not have access to this group' });
  expect(waiting()).toEqual([
    ['New', undefined],
    ['Lost', 'Not sent: You do not have access to this group'],
  ]);
  // No notice is shown if the user already sees the error in the conversation.
  expect(told).toHaveBeenLastCalledWith('Your message to Group 12: Not sent: You do not have access to this group');
  told.mockClear();
  service.inSight.set(true);
  service.sendAgain(service.outgoing.in(12)[1]!);
  answer({ error: 'Too long' });
  expect(told).not.toHaveBeenCalled();
  // The unsent messages are stored asynchronously, so the test waits until the new error text is
  // there.
  await vi.waitFor(async () =>
    expect((await Preferences.get({ key: keyOfInput('chatUnsent') })).value).toContain('Too long'),
  );
});

test("a message that was pending at a restart is restored, and sent again only if it hasn't arrived", async () => {
  const kept = { message: 'Towels', senderActorId: 2, communicationtopicId: 13, userId: me, after: 40 };
  // The second entry belongs to the colleague. The count of 1 below shows that the user doesn't
  // get it.
  await Preferences.set({
    key: keyOfInput('chatUnsent'),
    value: JSON.stringify([kept, { ...kept, userId: colleague }]),
  });
  const { service, receive } = await setUp();
  await vi.waitFor(() => expect(service.outgoing.hasFailed(13)).toBe(true));
  expect([service.outgoing.in(13).length, service.outgoing.hasFailed(12)]).toEqual([1, false]);
  const sent = () => emitSocket.mock.calls.map(([event]) => event);

  service.sendAgain(service.outgoing.in(13)[0]!);
  // The exact list shows that the service asks for the conversation first and hasn't sent the text
  // yet.
  expect(sent()).toEqual(['communicationrequest']);
  // The conversation contains only "Hello" and not "Towels", so the message is sent now.
  receive('communication', [message(13, me)]);
  expect(sent()).toEqual(['communicationrequest', 'newcommunication']);
  (emitSocket.mock.lastCall![2] as (reply: object) => void)({});
  expect(service.outgoing.in(13)).toEqual([]);
  await vi.waitFor(async () =>
    expect((await Preferences.get({ key: keyOfInput('chatUnsent') })).value).not.toContain(`"userId":${me}`),
  );
});

test('each tab stores its own unsent messages and keeps those of others', async () => {
  const { service } = await setUp();
  vi.spyOn(TestBed.inject(NoticeService), 'showUntilSeen').mockResolvedValue();
  const key = keyOfInput('chatUnsent');
  service.sendTopicChat({ message: 'From here', senderActorId: 2 });
  const kept = async () => (await Preferences.get({ key })).value;
  await vi.waitFor(async () => expect(await kept()).toContain('From here'));
  const other = { message: 'From there', senderActorId: 2, communicationtopicId: 12, userId: me, after: 40 };
  // Acts as another tab that adds an entry of its own to the stored ones, without this service
  // knowing of it.
  await Preferences.set({ key, value: JSON.stringify({ ...JSON.parse((await kept())!), 7: other }) });

  service.sendTopicChat({ message: 'And another', senderActorId: 2 });
  await vi.waitFor(async () => expect(await kept()).toContain('And another'));
  // The second message was saved after the foreign entry was written. Both older texts are still
  // there, so saving doesn't overwrite what others stored.
  expect(await kept()).toMatch(/From there.*From here/);
});

// Both events must end in the same state, and the removal must be reported exactly once, with the
// id 12.
test.each([
  ['gets an event about it', 'topicUsersUpdated', topic(12, 40, 40, [colleague])],
  ['gets a list without the group', 'sendChatTopics', [topic(13, 40, 40)]],
])('a user who was removed from the open group and %s no longer sees its messages', async (_case, event, payload) => {
  const { service, receive } = await setUp();
  const removed = vi.fn();
  service.removedFrom.subscribe(removed);
  receive('communication', [message(12, colleague)]);
  receive(event, payload);
  expect([service._currentTopicId, service._currentTopicMessages, removed.mock.calls]).toEqual([undefined, [], [[12]]]);
  // Without the stored id, a restart doesn't open the group again.
  expect(await Preferences.get({ key: 'lastChatId' })).toEqual({ value: null });
});
