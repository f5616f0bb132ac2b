import { TaskStatus } from '../../../../src/app/tasks/task.model.ts';
import { customers } from '../../../platform/accounts.ts';
import { zoneOf } from '../../../platform/days.ts';
import type { Asker } from '../../../platform/owned.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { type Stay, stays } from '../../records/records.service.ts';
import { departments } from '../../staff/staff.service.ts';
import { changeTask } from '../doing/work.service.ts';
import { type StoredTask, tasks, workPeriods } from '../tasks.service.ts';
import { notifyMembers } from '../telling.ts';
import { type Counted, countedAgain, inZone } from './dates.ts';
import { peopleOn } from './people.ts';
import { withPeople } from './unstarted.ts';

/**
 * Call it after every change of a stay's dates, room or labels, with the stay as it was: the tasks for the stay that nobody has begun go with it, to its
 * room and to the dates that they are counted from. A date that was set by hand stands.
 */
export function followStay(server: Server, asker: Asker, before: Stay): void {
  const { store, user } = asker;
  const changed = tasks(store)
    .by('stayId', before.id)
    .filter((task) => isUntouched(store, task))
    .flatMap((task) => {
      const changes = { ...placeNow(store, task, before), ...datesNow(store, task) };
      return Object.keys(changes).length ? changeTask(server, asker, task, changes) : [];
    });
  notifyMembers(server, user, changed, 'Task updated');
}

/** One that was reopened goes on where it was done. */
const isUntouched = (store: Store, { id, archived, maintenancestatusId }: StoredTask) =>
  !archived && maintenancestatusId < TaskStatus.complete && !workPeriods(store).by('taskId', id).length;

function placeNow(store: Store, task: StoredTask, before: Stay): Partial<StoredTask> {
  const { roomId } = stays(store).get(before.id)!;
  if (roomId === before.roomId || task.roomId !== before.roomId || isRepair(store, task)) return {};
  return { roomId, ...withPeople(task, peopleOn(store, { ...task, roomId }, task.people, task.created.userId)) };
}

/** What is broken stays where it is. Which departments repair, only the customer knows. */
function isRepair(store: Store, { customerId, departmentId }: StoredTask): boolean {
  const named = String(customers(store).get(customerId)!.config['SETTINGS_TASK_REPAIRS'] ?? '').split('\n');
  return named.some((name) => name.trim() === departments(store).get(departmentId)?.departmentName);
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
