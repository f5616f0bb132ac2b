import { isClosed, statusNames, TaskStatus } from '../../../../src/app/tasks/task.model.ts';
import type { Asker } from '../../../platform/owned.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { tellStillCharged } from '../../invoices/charges/order-charges.service.ts';
import { acceptedLabels } from '../../records/label-values.service.ts';
import { fullName } from '../../staff/staff.service.ts';
import { deedOf, type Person, type StoredTask, tasks, workPeriods } from '../tasks.service.ts';
import { announceTask, notifyMembers, refreshRecords, type TaskEvent, writeTaskHistory } from '../telling.ts';
import { reopened, waitingStatus } from '../unstarted.ts';

type Changes = Partial<Omit<StoredTask, 'id'>>;

/**
 * Stores a change of a task, writes it to the history and sends the events. With an `event`, the user gets it too; without one,
 * only colleagues get "taskUpdated".
 */
export function changeTask(server: Server, asker: Asker, before: StoredTask, changes: Changes, event?: TaskEvent) {
  const labels = changes.labels && { labels: acceptedLabels(asker, before.labels, changes.labels) };
  const after = tasks(server.store).update(before.id, { ...changes, ...labels, modified: deedOf(asker) });
  writeTaskHistory(asker, before, after);
  announceTask(server, after, event ?? 'taskUpdated', event ? undefined : asker.user);
  refreshRecords(server, asker, [before, after]);
  if (after.maintenancestatusId !== before.maintenancestatusId) {
    notifyMembers(server, asker.user, [after], `Task status "${statusNames[after.maintenancestatusId]}"`);
    if (after.orderId && after.maintenancestatusId === TaskStatus.canceled) tellStillCharged(server, after.orderId);
  }
  return after;
}

/** Like `changeTask`, and also notifies the people on the task, even of a small change. */
export function changeAndTell(...[server, asker, before, changes, event]: Parameters<typeof changeTask>): StoredTask {
  const after = changeTask(server, asker, before, changes, event);
  notifyMembers(server, asker.user, [after], 'Task updated');
  return after;
}

export const openPeriods = (store: Store, { id }: StoredTask) =>
  workPeriods(store)
    .by('taskId', id)
    .filter(({ endTime }) => !endTime);

export function endPeriods(store: Store, task: StoredTask): void {
  for (const { id } of openPeriods(store, task)) workPeriods(store).update(id, { endTime: new Date().toISOString() });
}

/**
 * The changes for a task that gets these people. If somebody who is working on it is removed, their work period ends and the
 * task is on hold.
 */
export function withPeople(
  store: Store,
  task: StoredTask,
  people: Person[],
): Pick<StoredTask, 'people' | 'maintenancestatusId'> {
  const isOn = ({ userId }: { userId: number | null }) => !userId || people.some((person) => person.userId === userId);
  const status = task.maintenancestatusId;
  if (status < TaskStatus.complete) return { people, maintenancestatusId: waitingStatus({ people }) };
  const running = openPeriods(store, task);
  if (!running.length || running.some(isOn) || task.people.every(isOn)) return { people, maintenancestatusId: status };
  endPeriods(store, task);
  return { people, maintenancestatusId: TaskStatus.hold };
}

/** Starts a work period. A task can have only one at a time, so the second of two users gets an error. */
export function startTask(server: Server, asker: Asker, task: StoredTask): { periodId: number; task: StoredTask } {
  const { store, user } = asker;
  if (isClosed(task)) throw new Refusal(409, 'This task is closed already');
  const [running] = openPeriods(store, task);
  if (running?.userId === user.id) return { periodId: running.id, task };
  if (running) throw new Refusal(409, `${fullName(store, running.userId)} has already started this task`);

  const deed = deedOf(asker);
  const period = { taskId: task.id, userId: user.id, startTime: deed.at, endTime: null, comment: null };
  const periodId = workPeriods(store).insert(period).id;
  const isInCharge = task.people.some(({ userId, responsible }) => userId === user.id && responsible);
  const others = task.people.filter(({ userId, tagId }) => tagId || userId !== user.id);
  return {
    periodId,
    task: changeTask(server, asker, task, {
      maintenancestatusId: TaskStatus.inProgress,
      // An archived task comes back to the board. Otherwise nobody would see that its clock is running.
      archived: 0,
      acknowledged: task.acknowledged ?? deed,
      people: isInCharge ? task.people : [...others, { userId: user.id, responsible: 1 }],
    }),
  };
}

export function pauseTask(server: Server, asker: Asker, task: StoredTask): StoredTask {
  endPeriods(server.store, task);
  return changeTask(server, asker, task, { maintenancestatusId: TaskStatus.hold });
}

/** Completes a task. If a colleague has already closed it, nothing changes. */
export function closeTask(server: Server, asker: Asker, task: StoredTask): StoredTask {
  if (isClosed(task)) return task;
  endPeriods(server.store, task);
  return changeTask(server, asker, task, { maintenancestatusId: TaskStatus.complete, completed: deedOf(asker) });
}

export function cancelTask(server: Server, asker: Asker, task: StoredTask): StoredTask {
  if (isClosed(task)) throw new Refusal(409, 'This task is closed already');
  endPeriods(server.store, task);
  return changeTask(server, asker, task, { maintenancestatusId: TaskStatus.canceled }, 'taskCanceled');
}

/** Archives a task and ends its running work period. */
export function archiveTask(server: Server, asker: Asker, task: StoredTask): StoredTask {
  const wasRunning = task.maintenancestatusId === TaskStatus.inProgress;
  endPeriods(server.store, task);
  const changes = { archived: 1, ...(wasRunning && { maintenancestatusId: TaskStatus.hold }) } as const;
  return changeTask(server, asker, task, changes, 'taskArchived');
}

export function reopenTask(server: Server, asker: Asker, task: StoredTask): StoredTask {
  if (!task.archived && !isClosed(task)) return task;
  return changeTask(server, asker, task, isClosed(task) ? reopened(task) : { archived: 0 });
}
