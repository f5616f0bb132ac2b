import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { zoneOf } from '../../../platform/days.ts';
import type { Asker } from '../../../platform/owned.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { type Stay, stays } from '../../records/records.service.ts';
import { type StoredTask, tasks } from '../tasks.service.ts';
import { announceTask, notifyMembers } from '../telling.ts';
import { calledOff, isCalledOff, isUnstarted, mayCallOff, reopened } from '../unstarted.ts';
import { changeTask } from '../work/work.service.ts';
import { type Counted, countedAgain, inZone, isOfPeriod } from './dates.ts';
import { placeNow } from './place.ts';
import { joinSeries, keepStayUp, restartSeries, stopEnded } from './repeating.ts';

/**
 * Updates the tasks of a stay after a change of its status, dates, room or labels. Tasks that nobody has started get the stay's
 * new room, and their relative dates are calculated again. Dates that were set by hand are kept. `before` is the former stay.
 */
export function updateTasks(server: Server, asker: Asker, before: Stay): void {
  const { store, user } = asker;
  const isCancelled = ({ statusFlag }: Stay) => statusFlag === StayStatus.cancelled;
  const now = isCancelled(stays(store).get(before.id)!);
  if (now !== isCancelled(before)) followCancelling(server, asker, before.id, now);
  const repeatedNow = restartSeries(store, before.id);
  const changed = tasks(store)
    .by('stayId', before.id)
    .filter((task) => isUnstarted(store, task))
    .flatMap((task) => {
      const place = task.roomId === before.roomId ? placeNow(store, task) : {};
      const changes = { ...place, ...datesNow(store, task), ...repeatedNow(task) };
      return Object.keys(changes).length ? changeTask(server, asker, task, changes) : [];
    });
  notifyMembers(server, user, changed, 'Task updated');
  for (const task of keepStayUp(store, before.id)) announceTask(server, task, 'taskUpdated', user);
}

/** Call it before a stay is merged into another one. It ends repetitions and tasks that the other stay has too. */
export function leaveBehind(server: Server, { user }: Asker, merged: Stay, targetId: number): void {
  const { store } = server;
  if (merged.statusFlag !== StayStatus.cancelled) {
    for (const task of joinSeries(store, merged.id, targetId)) announceTask(server, task, 'taskUpdated', user);
    return;
  }
  stopEnded(store, merged.id);
  for (const task of tasks(store).by('stayId', merged.id))
    if (isCalledOff(task)) tasks(store).update(task.id, { calledOff: 0 });
}

/**
 * Cancels the tasks that depend on the arrival or departure when the stay is cancelled, and restores them if that is undone.
 */
function followCancelling(server: Server, asker: Asker, stayId: number, isCancelled: boolean): void {
  const { store } = server;
  for (const task of tasks(store).by('stayId', stayId)) {
    if (task.seriesId || !isOfPeriod(task.counted?.due)) continue;
    if (isCancelled && mayCallOff(store, task)) changeTask(server, asker, task, calledOff);
    if (!isCancelled && isCalledOff(task)) changeTask(server, asker, task, reopened(task));
  }
}

function datesNow(store: Store, { customerId, stayId, created, counted, ...task }: StoredTask): Partial<StoredTask> {
  const zone = zoneOf(store, customerId);
  const around = { store, zone, stayId };
  const due = countedAgain(task.due, counted?.due, 1, { ...around, own: inZone(created.at, zone) });
  const own = due ? inZone(due, zone) : null;
  const reminder = countedAgain(task.reminder, counted?.reminder, -1, { ...around, own });
  if (due === task.due && reminder === task.reminder) return {};
  const kept = (counting: Counted | undefined, before: string | null, gave: string | null) =>
    counting?.gave === before && gave ? { ...counting, gave } : undefined;
  return {
    due,
    reminder,
    counted: { due: kept(counted?.due, task.due, due), reminder: kept(counted?.reminder, task.reminder, reminder) },
  };
}
