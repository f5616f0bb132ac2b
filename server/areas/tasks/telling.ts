import { notificationChannels } from '../../../src/app/core/channels.model.ts';
import { may } from '../../../src/app/core/rights.model.ts';
import { statusNames, userIdsOf } from '../../../src/app/tasks/task.model.ts';
import { type User, users } from '../../platform/accounts.ts';
import { isAtWork } from '../../platform/credentials.ts';
import { field } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { writeChanges } from '../history/history.service.ts';
import { labels } from '../labels/labels.service.ts';
import { announceChange } from '../records/announce.service.ts';
import { contacts, stays } from '../records/records.service.ts';
import { ownRooms, rooms } from '../rooms/rooms.service.ts';
import { fullName, ownDepartments } from '../staff/staff.service.ts';
import { ownSurveys } from '../surveys/surveys.service.ts';
import { taskShower } from './board.service.ts';
import { type Deed, ownTasks, type Person, type StoredTask } from './tasks.service.ts';

const minute = (moment: string) => moment.slice(0, 16).replace('T', ' ');
const memberName = (store: Store, { userId, tagId, responsible }: Person) =>
  (fullName(store, userId) || labels(store).get(tagId ?? 0)?.tagName) + (responsible ? ' (responsible)' : '');

/** What the history names. */
const kept = {
  issueDesc: field.text().titled('Issue'),
  departmentId: field.idOf(ownDepartments).titled('Department'),
  maintenancestatusId: field.id().titled('Status', (status) => statusNames[status]),
  archived: field.flag().titled('Archived'),
  privacyflag: field.flag().titled('Private'),
  tasksurveyId: field.idOf(ownSurveys).titled('Checklist'),
  stayId: field.id().titled('Stay', (id, store) => stays(store).get(id)?.confirmationNumber),
  roomId: field.idOf(ownRooms).titled('Room'),
  due: field.text().titled('Due', minute),
  reminder: field.text().titled('Reminder', minute),
  people: field
    .unread()
    .titled('Members', (people, store) => (people as Person[]).map((one) => memberName(store, one)).join(', ')),
  acknowledged: field.unread().titled('Acknowledged By', (deed, store) => fullName(store, (deed as Deed).userId)),
};

export const writeTaskHistory = (asker: Asker, before: StoredTask | undefined, after: StoredTask): void =>
  writeChanges(asker, 'task', kept, before, after);

/** Sends an event to those who follow tasks and may see this one; nothing to those for whom there is no payload. */
export function tellFollowers(
  { store, events }: Server,
  task: StoredTask,
  event: string,
  payloadFor: (listener: Asker & { sessionId: number }) => unknown,
): void {
  events.toEach(task.customerId, event, ({ user, session }) =>
    may(user, ['taskManager', 'dashboard']) && ownTasks.reachedBy({ store, user })(task)
      ? payloadFor({ store, user, sessionId: session.id })
      : undefined,
  );
}

export type TaskEvent = 'taskUpdated' | 'taskArchived' | 'taskCanceled';

/** Tells the consoles what a task is now, but for a user who has it from the reply. */
export function announceTask(server: Server, task: StoredTask, event: TaskEvent, except?: User): void {
  tellFollowers(server, task, event, (listener) => {
    if (listener.user.id === except?.id) return undefined;
    const fulltask = taskShower(listener)(task);
    return { fulltask, ...userIdsOf(fulltask), maintenanceId: task.id, customerGuestInstanceId: task.stayId };
  });
}

/** Open pages of the tasks' records ask for them again. */
export function refreshRecords(server: Server, { user, store }: Asker, changed: StoredTask[]): void {
  const records = changed.flatMap(
    ({ stayId, contactId }) => stays(store).get(stayId ?? 0) ?? contacts(store).get(contactId ?? 0) ?? [],
  );
  announceChange(server, [...new Set(records)], { by: user });
}

/** Writes to the people on a task that asks for it, by its channel or by their own. */
export function notifyMembers({ store, outbox }: Server, by: User, task: StoredTask, subject: string): void {
  if (!task.notification) return;
  const room = rooms(store).get(task.roomId ?? 0)?.LocationNumber;
  const text = `${subject}${room ? ` (${room})` : ''}: ${task.issueDesc}`;
  for (const id of new Set(task.people.map(({ userId }) => userId))) {
    const user = users(store).get(id ?? 0);
    if (!user || !isAtWork(store, user) || user.id === by.id) continue;
    const chosen = notificationChannels[(task.notificationTypeId || user.channelPref) - 1];
    // Of "Text, then Email" the first gets through here.
    const [ways = 'Email'] = chosen?.refNotificationTypeDescription.split(', then') ?? [];
    if (/All|Text/.test(ways) && user.mobile) outbox.send({ channel: 'SMS', to: user.mobile, text });
    if (/All|Email|Fax/.test(ways)) outbox.send({ channel: 'E-mail', to: user.username, subject, text });
    if (/All|Push/.test(ways)) outbox.send({ channel: 'Push', to: user.username, subject, text });
  }
}
