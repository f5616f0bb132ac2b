import { notificationChannels } from '../../../src/app/core/channels.model.ts';
import { may } from '../../../src/app/core/session/rights.model.ts';
import { statusNames, userIdsOf } from '../../../src/app/tasks/task.model.ts';
import { type User, users } from '../../platform/accounts.ts';
import { isAtWork } from '../../platform/credentials.ts';
import { field } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { writeChanges } from '../history/history.service.ts';
import { labels } from '../labels/labels.service.ts';
import { isReached, isSnoozed, pushDevices } from '../push/push.service.ts';
import { announceChange } from '../records/announce.service.ts';
import { contacts, stays } from '../records/records.service.ts';
import { ownRooms, rooms } from '../rooms/rooms.service.ts';
import { fullName } from '../staff/staff.service.ts';
import { taskShower } from './board.service.ts';
import { taskFields } from './task-fields.ts';
import { type Deed, ownTasks, type Person, type StoredTask } from './tasks.service.ts';

const minute = (moment: string) => moment.slice(0, 16).replace('T', ' ');
const memberName = (store: Store, { userId, tagId, responsible }: Person) =>
  (fullName(store, userId) || labels(store).get(tagId ?? 0)?.tagName) + (responsible ? ' (responsible)' : '');

/** The fields whose changes are written to the history. */
const kept = {
  ...taskFields,
  maintenancestatusId: field.id().titled('Status', (status) => statusNames[status]),
  archived: field.flag().titled('Archived'),
  stayId: field.id().titled('Stay', (id, store) => stays(store).get(id)?.confirmationNumber),
  roomId: field.idOf(ownRooms).titled('Room'),
  due: field.text().titled('Due', minute),
  reminder: field.text().titled('Reminder', minute),
  people: field
    .unread()
    .titled('Members', (people, store) => (people as Person[]).map((person) => memberName(store, person)).join(', ')),
  acknowledged: field.unread().titled('Acknowledged By', (deed, store) => fullName(store, (deed as Deed).userId)),
};

export const writeTaskHistory = (asker: Asker, before: StoredTask | undefined, after: StoredTask): void =>
  void writeChanges(asker, 'task', kept, before, after);

type Listener = Asker & { sessionId: number };

const follows = (listener: Listener, task: StoredTask): boolean =>
  may(listener.user, ['taskManager', 'dashboard']) && ownTasks.reachedBy(listener)(task);

/**
 * Sends an event about a task to all users who follow tasks and may see this one, except where `payloadFor` returns undefined.
 */
export function tellFollowers(
  { store, events }: Server,
  task: StoredTask,
  event: string,
  payloadFor: (listener: Listener) => unknown,
): void {
  events.toEach(task.customerId, event, ({ user, session }) => {
    const listener = { store, user, sessionId: session.id };
    return follows(listener, task) ? payloadFor(listener) : undefined;
  });
}

export const addedEvent = ({ id, seriesId, stayId }: StoredTask, created: 0 | 1) => ({
  created,
  scheduled: seriesId ? 1 : 0,
  maintenanceId: id,
  customerGuestInstanceId: stayId,
});

/** Tells colleagues of new tasks. Each one gets a single event, with the first task that they may see. */
export function tellOfNew(
  { store, events }: Server,
  added: StoredTask[],
  isMaker: (listener: Listener) => boolean,
): void {
  const { customerId } = added[0]!;
  events.together(`new tasks ${customerId}`, { added, isMaker }, (all) =>
    events.toEach(customerId, 'taskAdded', ({ user, session }) => {
      const listener = { store, user, sessionId: session.id };
      const news = all.flatMap((entry) => (entry.isMaker(listener) ? [] : entry.added));
      const first = news.find((task) => follows(listener, task));
      return first && addedEvent(first, 0);
    }),
  );
}

export type TaskEvent = 'taskUpdated' | 'taskArchived' | 'taskCanceled';

/**
 * Tells open consoles that a task has changed. The user who made the change (`by`) gets it as `sendTask`, which shows no
 * notice.
 */
export function announceTask(server: Server, task: StoredTask, event: TaskEvent, by?: User): void {
  tellFollowers(server, task, event, (listener) => {
    if (listener.user.id === by?.id) return undefined;
    const fulltask = taskShower(listener)(task);
    return { fulltask, ...userIdsOf(fulltask), maintenanceId: task.id, customerGuestInstanceId: task.stayId };
  });
  if (by) {
    tellFollowers(server, task, 'sendTask', (listener) =>
      listener.user.id === by.id ? shownTask(listener, task) : undefined,
    );
  }
}

/** The payload of the event `sendTask`. */
export const shownTask = (asker: Asker, task: StoredTask) => [{ ...taskShower(asker)(task), asOf: asker.store.writes }];

/** Makes open pages of stays and contacts load their tasks again. */
export function refreshRecords(server: Server, { user, store }: Asker, changed: StoredTask[]): void {
  const records = changed.flatMap(
    ({ stayId, contactId }) => stays(store).get(stayId ?? 0) ?? contacts(store).get(contactId ?? 0) ?? [],
  );
  announceChange(server, [...new Set(records)], { by: user });
}

interface News {
  task: StoredTask;
  subject: string;
}

/**
 * Notifies the people on tasks that have notifications switched on, by the channel of the task or of the user. Several changes
 * in one request lead to a single message. If a task is changed twice, the first change counts.
 */
export function notifyMembers(server: Server, by: User, changed: StoredTask[], subject: string): void {
  const news = changed.map((task): News => ({ task, subject }));
  server.events.together(`members told by ${by.id}`, news, (all) => {
    const ofEach = Map.groupBy(all.flat(), ({ task }) => task.id).values();
    writeToMembers(server, by, ofEach.map(([first]) => first!).toArray());
  });
}

/**
 * Notifies the people on these tasks, even if the tasks have notifications switched off. `text` is added below the description.
 * The messages are sent with the caller's transaction.
 */
export function alertMembers(
  server: Server,
  by: User,
  subject: string,
  about: { task: StoredTask; text: string }[],
): void {
  const news = about.map(({ task, text }): News => {
    const issueDesc = [task.issueDesc, text].filter(Boolean).join('\n');
    return { task: { ...task, notification: 1, issueDesc }, subject };
  });
  writeToMembers(server, by, news);
}

function writeToMembers({ store, outbox }: Server, by: User, news: News[]): void {
  const told = news.flatMap((entry) => {
    const { notification, notificationTypeId, people } = entry.task;
    const userIds = notification ? [...new Set(people.map(({ userId }) => userId ?? 0))] : [];
    return userIds.map((userId) => ({ ...entry, userId, channel: notificationTypeId || userChannel(store, userId) }));
  });
  for (const letters of Map.groupBy(told, ({ userId, channel }) => `${userId} ${channel}`).values()) {
    const [{ userId, channel }] = letters as [(typeof letters)[0]];
    const user = users(store).get(userId);
    if (!user?.notificationFlag || !isAtWork(store, user) || user.id === by.id) continue;
    const subject = [...new Set(letters.map((letter) => letter.subject))].join(', ');
    const text = textAbout(store, letters);
    const chosen = notificationChannels[channel - 1];
    const [first = 'Email', second = first] = chosen?.refNotificationTypeDescription.split(', then ') ?? [];
    const devices = pushDevices(store).by('userId', userId);
    const hasAddress = { Text: Boolean(user.mobile), Push: devices.some(isReached) }[first] ?? true;
    const ways = hasAddress ? first : second;
    if (/All|Text/.test(ways) && user.mobile) outbox.send({ channel: 'SMS', to: user.mobile, text });
    if (/All|Email|Fax/.test(ways)) outbox.send({ channel: 'E-mail', to: user.username, subject, text });
    // Snoozed push messages are not sent by another channel instead.
    if (/All|Push/.test(ways) && !isSnoozed(devices))
      outbox.send({ channel: 'Push', to: user.username, subject, text });
  }
}

const userChannel = (store: Store, userId: number): number => users(store).get(userId)?.channelPref ?? 0;

/** One line for each description, such as "New task (101, 102): Clean". */
function textAbout(store: Store, news: News[]): string {
  return [...Map.groupBy(news, ({ subject, task }) => `${subject}\n${task.issueDesc}`).values()]
    .map((alike) => {
      const { subject, task } = alike[0]!;
      const numbers = alike.flatMap((entry) => rooms(store).get(entry.task.roomId ?? 0)?.LocationNumber ?? []);
      return `${subject}${numbers.length ? ` (${numbers.join(', ')})` : ''}: ${task.issueDesc}`;
    })
    .join('\n');
}
