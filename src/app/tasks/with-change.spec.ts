/*
 * Checks how a board of task columns follows changes without a full reload, and when a reload is
 * needed. Boards are built from bare ids by `column`, and the results are compared as text such as
 * "Desk 1,2", so one string shows the column, its tasks and their order. The functions return
 * boards instead of altering the given one, so a test that makes several changes must pass each
 * result on.
 */
import type { Task } from './task.model';
import type { TaskChange } from './task.service';
import { countOf, mayMove, withChange, withKept } from './with-change';

/**
 * The cast allows tasks with just an id and a department. Other fields are undefined, which is why
 * the new column in the third case below is named "General": the task has no description to name
 * it after.
 */
const column = (departmentId: number, groupName: string, ...ids: number[]) => ({
  departmentId,
  groupName,
  tasks: ids.map((maintenanceId) => ({ maintenanceId, departmentId }) as Task),
});

// In the second case task 2 lands before task 3, because a moved task goes to the top. In the
// third, Repairs loses its only task and disappears.
it.each<[string, TaskChange, string[]]>([
  ['keeps its position if its department is the same', { maintenanceId: 2, archived: 1 }, ['Desk 1,2', 'Repairs 3']],
  ['moves to the column of its new department', { maintenanceId: 2, departmentId: 8 }, ['Desk 1', 'Repairs 2,3']],
  [
    'gets a new column if necessary, and an empty column is removed',
    { maintenanceId: 3, departmentId: 0 },
    ['Desk 1,2', 'General 3'],
  ],
  ["is not added if it wasn't on the board", { maintenanceId: 9, departmentId: 8 }, ['Desk 1,2', 'Repairs 3']],
])('after a change, a task %s', (_what, change, expected) => {
  const board = withChange([column(7, 'Desk', 1, 2), column(8, 'Repairs', 3)], change);
  expect(board.map(({ groupName, tasks }) => `${groupName} ${tasks.map((task) => task.maintenanceId).join()}`)).toEqual(
    expected,
  );
});

// Each call works on the board that the previous one left. Of four tasks, completing 1 and 2
// leaves 3, then 2; status 5 on task 3 changes nothing; completing it leaves 1; reopening task 1
// gives 2.
it('the count of open tasks excludes closed tasks until they are reopened', () => {
  let board = [column(7, 'Desk', 1, 2, 3, 4)];
  const change = (maintenanceId: number, maintenancestatusId: number) =>
    countOf((board = withChange(board, { maintenanceId, maintenancestatusId })));
  expect([change(1, 3), change(2, 3), change(3, 5), change(3, 3), change(1, 1)]).toEqual([3, 2, 2, 1, 2]);
});

it.each<[string, TaskChange, boolean[]]>([
  ['on the board is started', { maintenanceId: 2, maintenancestatusId: 5 }, [false, false]],
  ['on the board is assigned to another user', { maintenanceId: 2, fullUsers: [{ userId: 7 }] }, [true, true]],
  ['on the board is cancelled', { maintenanceId: 2, maintenancestatusId: 4 }, [true, true]],
  ['that is not on the board is open', { maintenanceId: 9, maintenancestatusId: 1 }, [true, true]],
  ['that is not on the board is completed', { maintenanceId: 9, maintenancestatusId: 3 }, [false, true]],
])('if a task %s, by this user or by a colleague, the board is reloaded: %s', (_what, change, expected) => {
  // The first expected value is for the user's own change, the second for a colleague's. They
  // differ only for a completed task that isn't on the board.
  expect([false, true].map((hasTold) => mayMove([column(7, 'Desk', 1, 2)], change, hasTold))).toEqual(expected);
});

it.each<[string, number[], number[][], string[]]>([
  ['stays after the same card', [2, 5], [[9, 1, 3], [4]], ['Desk 9,1,2,3', 'Repairs 4,5']],
  ['stays at the top', [1], [[3], [4]], ['Desk 1,3', 'Repairs 4']],
  ['keeps its column, even if the column has no other tasks', [5], [[1, 2, 3], []], ['Desk 1,2,3', 'Repairs 5']],
  ['moves to its new column if it was assigned to another department', [1, 2], [[], [1, 4]], ['Desk 2', 'Repairs 1,4']],
])('when the board is reloaded, a card that the user is working on %s', (_what, kept, [desk, repairs], expected) => {
  const shown = [column(7, 'Desk', 1, 2, 3), column(8, 'Repairs', 4, 5)];
  // An empty id list stands for a column that the answer leaves out, so `withKept` must put the
  // whole column back. With card 5 kept and Repairs left out, Repairs returns at its old index 1
  // with only card 5.
  const answer = [column(7, 'Desk', ...desk!), column(8, 'Repairs', ...repairs!)].filter(({ tasks }) => tasks.length);
  const board = withKept(answer, shown, ({ maintenanceId }) => kept.includes(maintenanceId));
  expect(board.map(({ groupName, tasks }) => `${groupName} ${tasks.map((task) => task.maintenanceId).join()}`)).toEqual(
    expected,
  );
});
