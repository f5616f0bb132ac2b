import { customers } from '../../../platform/accounts.ts';
import type { Store } from '../../../platform/store.ts';
import { stays } from '../../records/records.service.ts';
import { departments } from '../../staff/staff.service.ts';
import type { StoredTask } from '../tasks.service.ts';
import { peopleOn } from './people.ts';
import { waitingStatus } from './unstarted.ts';

/** What changes on a task that nobody has begun, for a stay that has moved to another room since. */
export function placeNow(store: Store, task: StoredTask): Partial<StoredTask> {
  const stay = stays(store).get(task.stayId ?? 0);
  if (!stay || stay.roomId === task.roomId || isRepair(store, task)) return {};
  const { roomId } = stay;
  const madeFor = task.madeForRoomId ?? task.roomId;
  const people = peopleOn(store, { ...task, roomId }, task.people, task.created.userId);
  const madeForRoomId = madeFor === roomId ? null : madeFor;
  return { roomId, madeForRoomId, people, maintenancestatusId: waitingStatus({ people }) };
}

/** What is broken stays where it is. Which departments repair, only the customer knows. */
function isRepair(store: Store, { customerId, departmentId }: StoredTask): boolean {
  const named = String(customers(store).get(customerId)!.config['SETTINGS_TASK_REPAIRS'] ?? '').split('\n');
  return named.some((name) => name.trim() === departments(store).get(departmentId)?.departmentName);
}
