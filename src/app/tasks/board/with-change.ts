import { isPutAside, type Task, type TaskGroup, TaskStatus } from '../task.model';
import type { TaskChange } from '../task.service';

/** What decides about a task's place on the boards of who narrows them by a filter. */
const placing = [
  'fullUsers',
  'departmentId',
  'duedate',
  'customerTabletId',
  'customerGuestInstanceId',
  'tags',
] as const;

/** How many tasks there are, without those that were put aside meanwhile. */
export const countOf = (groups: readonly TaskGroup[]): number =>
  groups.reduce((sum, { tasks }) => sum + tasks.filter(({ isOver }) => !isOver).length, 0);

/**
 * Whether a change may bring a task onto the board, or take it away. What is put aside comes only when a colleague `hasTold`.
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

/** A newer board, on which the cards that somebody still needs stand behind the same ones as before. */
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

/** The board after one of its tasks has changed. A task that is given to another department goes to the top of that column. */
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
    .map((group) => (group === from ? { ...from, tasks: from.tasks.filter((one) => !isIt(one)) } : group))
    .map((group) => (group === to ? { ...to, tasks: [task, ...to.tasks] } : group))
    .filter(({ tasks }) => tasks.length);
}
