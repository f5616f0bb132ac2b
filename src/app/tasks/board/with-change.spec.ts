import type { Task } from '../task.model';
import type { TaskChange } from '../task.service';
import { withChange } from './with-change';

const column = (departmentId: number, groupName: string, ...ids: number[]) => ({
  departmentId,
  groupName,
  tasks: ids.map((maintenanceId) => ({ maintenanceId, departmentId }) as Task),
});

it.each<[string, TaskChange, string[]]>([
  ['keeps its place in its department', { maintenanceId: 2, archived: 1 }, ['Desk 1,2', 'Repairs 3']],
  ['follows its department', { maintenanceId: 2, departmentId: 8 }, ['Desk 1', 'Repairs 2,3']],
  ['opens a column, and leaves no empty one', { maintenanceId: 3, departmentId: 0 }, ['Desk 1,2', 'General 3']],
  ['stays off a board that it is not on', { maintenanceId: 9, departmentId: 8 }, ['Desk 1,2', 'Repairs 3']],
])('a changed task %s', (_what, change, expected) => {
  const board = withChange([column(7, 'Desk', 1, 2), column(8, 'Repairs', 3)], change);
  expect(board.map(({ groupName, tasks }) => `${groupName} ${tasks.map((task) => task.maintenanceId).join()}`)).toEqual(
    expected,
  );
});
