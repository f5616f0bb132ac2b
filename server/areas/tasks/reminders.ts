import { isClosed } from '../../../src/app/tasks/task.model.ts';
import { customers } from '../../platform/accounts.ts';
import { shownDay } from '../../platform/days.ts';
import { systemCall } from '../../platform/house.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { type StoredTask, tasks } from './tasks.service.ts';
import { alertMembers } from './telling.ts';

const aMinute = 60_000;
const aDay = 24 * 60 * aMinute;

/** The job that reminds the people on a task. Each reminder time is used only once. */
export function addReminders(server: Server): void {
  const { store } = server;
  server.jobs.add('task reminders', function* () {
    for (const { id } of customers(store).all()) if (dueReminders(store, id).length) yield () => remind(server, id);
  });
}

/**
 * The reminders to send now. Leaves out those that are more than a day late, and those that were already past when the task was
 * created.
 */
const dueReminders = (store: Store, customerId: number): StoredTask[] =>
  tasks(store)
    .by('customerId', customerId)
    .filter((task) => {
      const { reminder, reminded, archived, created } = task;
      if (!reminder || reminder === reminded || archived || isClosed(task)) return false;
      const [time, now] = [Date.parse(reminder), Date.now()];
      return time <= now && time > now - aDay && time > Date.parse(created.at) - aMinute;
    });

function remind(server: Server, customerId: number): void {
  const { store } = server;
  const due = dueReminders(store, customerId);
  for (const { id, reminder } of due) tasks(store).update(id, { reminded: reminder });
  const about = due.map((task) => ({
    task,
    text: task.due ? `Due ${shownDay(task.due)} at ${task.due.slice(11, 16)}` : '',
  }));
  alertMembers(server, systemCall(store, customerId).user, 'Reminder', about);
}
