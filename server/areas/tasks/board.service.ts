import { type Task, type TaskGroup, TaskStatus } from '../../../src/app/tasks/task.model.ts';
import { users } from '../../platform/accounts.ts';
import type { Asker } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { departments, ownDepartments } from '../core/employee.service.ts';
import { contacts, stays } from '../records/records.service.ts';
import { rooms } from '../rooms/rooms.service.ts';
import { ownTasks, type StoredTask, tasks } from './tasks.service.ts';

const statusNames: Record<number, string> = {
  [TaskStatus.unassigned]: 'Unassigned',
  [TaskStatus.assigned]: 'Assigned',
  [TaskStatus.complete]: 'Complete',
  [TaskStatus.canceled]: 'Cancel',
  [TaskStatus.inProgress]: 'In Progress',
  [TaskStatus.hold]: 'Hold',
};

const closed: number[] = [TaskStatus.complete, TaskStatus.canceled];

/** The customer's open tasks, a group for each department. */
export function board(asker: Asker): TaskGroup[] {
  const { store } = asker;
  const open = ownTasks.list(asker).filter((task) => !task.archived && !closed.includes(task.maintenancestatusId));
  const names = new Map(ownDepartments.list(asker).map(({ id, departmentName }) => [id, departmentName]));
  return [...Map.groupBy(open, ({ departmentId }) => departmentId)].map(([departmentId, group]) => ({
    departmentId,
    groupName: names.get(departmentId) ?? 'No department',
    tasks: group.map((task) => shownTask(store, task, names.get(departmentId) ?? '')),
  }));
}

/** The tasks of these stays, done and archived ones too. */
export function tasksOf(store: Store, stayIds: number[]): Task[] {
  return stayIds
    .flatMap((id) => tasks(store).by('stayId', id))
    .map((task) => shownTask(store, task, departments(store).get(task.departmentId)?.departmentName ?? ''));
}

function shownTask(store: Store, task: StoredTask, department: string): Task {
  const guest = task.stayId ? contacts(store).get(stays(store).get(task.stayId)!.contactId) : undefined;
  const overdue = task.due !== null && Date.parse(task.due) < Date.now();
  return {
    maintenanceId: task.id,
    issueDesc: task.issueDesc,
    departmentId: task.departmentId,
    Description: department,
    maintenancestatusId: task.maintenancestatusId,
    statusname: statusNames[task.maintenancestatusId]!,
    archived: task.archived,
    chatStatus: task.chatStatus,
    taskStatus: overdue ? 1 : 0,
    customerGuestInstanceId: task.stayId,
    displayName: guest ? `${guest.firstName} ${guest.lastName}` : null,
    customerTabletId: task.roomId,
    roomNum: task.roomId ? rooms(store).get(task.roomId)!.LocationNumber : null,
    duedate: task.due,
    createDate: task.createdAt,
    fullUsers: task.people.map(({ userId, responsible }) => {
      const { username, firstName, lastName } = users(store).get(userId)!;
      return { userId, userName: username, firstName, lastName, responsible };
    }),
  };
}
