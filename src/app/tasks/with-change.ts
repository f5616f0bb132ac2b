import { isPutAside, type Task, type TaskGroup, TaskStatus } from './task.model';
import type { TaskChange } from './task.service';

/** The fields that decide in which filtered boards a task appears. If one of them changes, the board must be reloaded. */
const placing = [
  'fullUsers',
  'departmentId',
  'duedate',
  'customerTabletId',
  'customerGuestInstanceId',
  'tags',
] as const;

/** The number of tasks on the board, without those that were closed or archived since it was loaded. */
export const countOf = (groups: readonly TaskGroup[]): number =>
  groups.reduce((sum, { tasks }) => sum + tasks.filter(({ isOver }) => !isOver).length, 0);

/**
 * Whether a change may add a task to the board or remove it, so that the board must be reloaded. A closed task that isn't on
 * the board matters only if the event came from a colleague (`hasTold`).
 */
export function mayMove(groups: readonly TaskGroup[], change: TaskChange, hasTold = false): boolean {
  const isIt = ({ maintenanceId }: Task) => maintenanceId === change.maintenanceId;
  const before = groups.find(({ tasks }) => tasks.some(isIt))?.tasks.find(isIt);
  if (!before) return hasTold || !isPutAside({ maintenancestatusId: TaskStatus.complete, archived: 0, ...change });
  const after = { ...before, ...change };
  const isCanceled = ({ maintenancestatusId: status }: Task) => status === TaskStatus.canceled;
  if (isCanceled(after) !== isCanceled(before)) return true;
  return placing.some((member) => JSON.stringify(before[member]) !== JSON.stringify(after[member]));
}

/**
 * Adds cards to a reloaded board that the user is still working with, although the server no longer lists them. Each card stays
 * after the same card as before.
 */
export function withKept(
  groups: TaskGroup[],
  shown: readonly TaskGroup[],
  isKept: (task: Task) => unknown,
): TaskGroup[] {
  const listed = new Set(groups.flatMap(({ tasks }) => tasks.map(({ maintenanceId }) => maintenanceId)));
  return shown.reduce((board, before, column) => {
    const now = board.find(({ departmentId }) => departmentId === before.departmentId);
    const own = new Set(now?.tasks.map(({ maintenanceId }) => maintenanceId));
    const behind = new Map<number, Task[]>();
    let last = 0;
    for (const task of before.tasks) {
      if (own.has(task.maintenanceId)) last = task.maintenanceId;
      else if (!listed.has(task.maintenanceId) && isKept(task)) behind.set(last, [...(behind.get(last) ?? []), task]);
    }
    if (!behind.size) return board;
    const following = (id: number) => behind.get(id) ?? [];
    const tasks = [...following(0), ...(now?.tasks.flatMap((task) => [task, ...following(task.maintenanceId)]) ?? [])];
    const group = { ...before, tasks };
    return now ? board.with(board.indexOf(now), group) : board.toSpliced(column, 0, group);
  }, groups);
}

/** Applies a change of a task to the board. A task that gets another department moves to the top of its column. */
export function withChange(groups: TaskGroup[], change: TaskChange): TaskGroup[] {
  const isIt = ({ maintenanceId }: Task) => maintenanceId === change.maintenanceId;
  const from = groups.find(({ tasks }) => tasks.some(isIt));
  if (!from) return groups;
  const before = from.tasks.find(isIt)!;
  const changed = { ...before, ...change };
  const task = { ...changed, isOver: isPutAside(changed) && (before.isOver || !isPutAside(before)) };
  const departmentId = task.departmentId || 0;
  if (departmentId === (before.departmentId || 0)) {
    return groups.map((group) =>
      group === from ? { ...from, tasks: from.tasks.with(from.tasks.indexOf(before), task) } : group,
    );
  }

  const known = groups.find((group) => (group.departmentId || 0) === departmentId);
  const to = known ?? { departmentId, groupName: task.Description || 'General', tasks: [] };
  return (known ? groups : [...groups, to])
    .map((group) => (group === from ? { ...from, tasks: from.tasks.filter((other) => !isIt(other)) } : group))
    .map((group) => (group === to ? { ...to, tasks: [task, ...to.tasks] } : group))
    .filter(({ tasks }) => tasks.length);
}
