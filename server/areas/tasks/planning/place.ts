import { customers } from '../../../platform/accounts.ts';
import type { Store } from '../../../platform/store.ts';
import { stays } from '../../records/records.service.ts';
import { realRoom } from '../../rooms/rooms.service.ts';
import { departments } from '../../staff/staff.service.ts';
import type { StoredTask } from '../tasks.service.ts';
import { waitingStatus } from '../unstarted.ts';
import { peopleOn } from './people.ts';

type Placed = Pick<
  StoredTask,
  'customerId' | 'departmentId' | 'stayId' | 'contactId' | 'roomId' | 'people' | 'created'
>;

/** The changes for a task that nobody has started, after its stay has moved to another room. */
export function placeNow(store: Store, task: Placed & Pick<StoredTask, 'madeForRoomId'>): Partial<StoredTask> {
  const stay = stays(store).get(task.stayId ?? 0);
  if (!stay || stay.roomId === task.roomId || isRepair(store, task)) return {};
  const { roomId } = stay;
  const madeFor = realRoom(store, { roomId: task.madeForRoomId ?? task.roomId })?.id ?? null;
  const people = peopleOn(store, { ...task, roomId }, task.people, task.created.userId);
  const madeForRoomId = madeFor === roomId ? null : madeFor;
  return { roomId, madeForRoomId, people, maintenancestatusId: waitingStatus({ people }) };
}

/** Whether a task is a repair. Repairs stay with their room. It depends on the department, which the customer configures. */
function isRepair(store: Store, { customerId, departmentId }: Placed): boolean {
  const named = String(customers(store).get(customerId)!.config['SETTINGS_TASK_REPAIRS'] ?? '').split('\n');
  return named.some((name) => name.trim() === departments(store).get(departmentId)?.departmentName);
}
