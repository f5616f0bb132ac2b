import { isClosed } from '../../../src/app/tasks/task.model.ts';
import type { User } from '../../platform/accounts.ts';
import type { Server } from '../../platform/server.ts';
import { onResolved } from '../journey/journey.service.ts';
import { addToEntries } from '../journey/timeline.service.ts';
import { ownTasks, tasks } from './tasks.service.ts';
import { closeTask } from './work/work.service.ts';

/**
 * In the journey, shows the task that belongs to a guest's request, and the reminder task of a sent message. Resolving a
 * request closes its task.
 */
export function showTasksInJourney(server: Server): void {
  const { store } = server;
  // Looks for the task first, because most entries have none. Checking the user's access takes longer.
  const taskOf = (user: User, link: 'orderId' | 'messageGroupId', id: unknown) =>
    tasks(store)
      .by(link, Number(id))
      .findLast((task) => ownTasks.find({ store, user }, task.id));

  addToEntries(server, ({ type, id, guestinstancemessagegroupId: messageId }, { user }) => {
    if (type === 'order') {
      const task = taskOf(user, 'orderId', id);
      return task && { taskId: task.id, taskComplete: isClosed(task) ? 0 : 1 };
    }
    const task = messageId && taskOf(user, 'messageGroupId', messageId);
    if (!task) return undefined;
    // The console treats every status from 3 on as closed, also "on hold". But such a task is still open.
    const maintenancestatusId = isClosed(task) ? task.maintenancestatusId : Math.min(task.maintenancestatusId, 2);
    return { taskId: task.id, maintenanceId: task.id, maintenancestatusId, duedate: task.due };
  });

  onResolved(server, ({ id }, how) => {
    const asker = { store, user: how.by };
    if (how.closeTask) for (const task of ownTasks.by(asker, 'orderId', id)) closeTask(server, asker, task);
  });
}
