/*
 * Connects the requests for working on a task to the functions of the work service. A request
 * names a task by its id, the handler gets the stored record, and a service function makes the
 * change. The result goes through `outcome`, so the actions reply with the same fields. Pausing
 * and completing first go through `commentOnPeriod`, which checks the work period and stores the
 * comment.
 */
import { taskAddresses, TaskStatus } from '../../../../src/app/tasks/task.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import type { Asker } from '../../../platform/owned.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import { taskShower } from '../board.service.ts';
import { deedOf, ownTasks, type StoredTask, workPeriods, workRights } from '../tasks.service.ts';
import { archiveTask, cancelTask, changeTask, closeTask, pauseTask, reopenTask, startTask } from './work.service.ts';

export const task = field.record(ownTasks).sentAs('maintenanceId');
/**
 * `maintenanceWorklogId` is the id of a work period, the one that starting the task returned as
 * `insertId`.
 */
const ending = { task, maintenanceWorklogId: field.id(), worklogComment: field.text(10_000).optional() };
const reminder = { task: task.optional(), guestinstancemessagegroupId: field.id().optional() };

/** The reply to each action contains the task as it is now, because a colleague may have changed it. */
function outcome(asker: Asker, stored: StoredTask) {
  const fulltask = taskShower(asker)(stored);
  const { maintenanceId, departmentId, acknowledgedate, acknowledgeuserId, acknowledgeusername } = fulltask;
  return { maintenanceId, departmentId, acknowledgedate, acknowledgeuserId, acknowledgeusername, fulltask };
}

export function addWorkEndpoints(server: Server): void {
  server.post(taskAddresses.start, workRights, { task }, (call) => {
    const started = startTask(server, call, call.sent.task);
    return { insertId: started.periodId, ...outcome(call, started.task) };
  });

  server.post(taskAddresses.pause, workRights, ending, (call) => {
    const { task } = call.sent;
    // The comment is stored in both cases, but a period that has already ended leaves the task
    // alone. `pauseTask` ends every open period of the task, so otherwise it would stop a
    // colleague who has started since.
    return outcome(call, commentOnPeriod(call).endTime ? task : pauseTask(server, call, task));
  });

  server.post(taskAddresses.complete, workRights, ending, (call) => {
    // This comes before the comment, so a refused request stores nothing.
    if (call.sent.task.maintenancestatusId === TaskStatus.canceled) throw new Refusal(409, 'This task was canceled');
    commentOnPeriod(call);
    return outcome(call, closeTask(server, call, call.sent.task));
  });

  const changes = { undo: reopenTask, archive: archiveTask, cancel: cancelTask };
  for (const name of ['undo', 'archive', 'cancel'] as const) {
    server.post(taskAddresses[name], 'taskManager', { task }, (call) =>
      outcome(call, changes[name](server, call, call.sent.task)),
    );
  }

  // A second acknowledgement keeps the person and time of the first.
  server.post(taskAddresses.acknowledge, 'taskManager', { task }, (call) => {
    const { task } = call.sent;
    return [outcome(call, task.acknowledged ? task : changeTask(server, call, task, { acknowledged: deedOf(call) }))];
  });

  server.post(taskAddresses.close, [...workRights, 'recordJourney'], reminder, (call) => {
    const { task, guestinstancemessagegroupId: groupId } = call.sent;
    // If both are sent, the task wins. Of the tasks of a message group, only the first one found
    // is closed.
    const found = task ?? (groupId ? ownTasks.by(call, 'messageGroupId', groupId)[0] : undefined);
    if (!found) throw new Refusal(404, 'There is no such task');
    return outcome(call, closeTask(server, call, found));
  });
}

/** Adds a comment to a work period. If two users end the same period, both comments are kept. */
function commentOnPeriod({ store, sent }: Call<typeof ending>) {
  const period = workPeriods(store).get(sent.maintenanceWorklogId);
  // An unknown period gives undefined here, so it is refused just like a period of another task.
  if (period?.taskId !== sent.task.id) throw new Refusal(404, 'There is no such period of work');
  // The set drops a comment that equals the whole stored text. "Leak fixed" followed by "Tap
  // replaced" becomes two lines.
  const comments = new Set([period.comment, sent.worklogComment].filter(Boolean));
  return workPeriods(store).update(period.id, { comment: [...comments].join('\n') || null });
}
