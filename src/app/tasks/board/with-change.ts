import type { Task, TaskGroup } from '../task.model';
import type { TaskChange } from '../task.service';

/** The board after one of its tasks has changed. A task that is given to another department goes to the top of that column. */
export function withChange(groups: TaskGroup[], change: TaskChange): TaskGroup[] {
  const isIt = ({ maintenanceId }: Task) => maintenanceId === change.maintenanceId;
  const from = groups.find(({ tasks }) => tasks.some(isIt));
  if (!from) return groups;
  const before = from.tasks.find(isIt)!;
  const task = { ...before, ...change };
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
