/*
 * Checks the pure functions that patch a task board in memory: placing a changed task, counting
 * what is left, deciding whether a change calls for a new board, and merging still needed cards
 * into a newer one. Boards are built from bare ids and compared as texts such as "Desk 1,2", so
 * both the columns' order and the cards' order count.
 */
import type { Task } from '../task.model';
import type { TaskChange } from '../task.service';
import { countOf, mayMove, withChange, withKept } from './with-change';

/**
 * The tasks carry nothing but an id and a department. Other members are undefined, so a change
 * counts as a difference only in what it names itself.
 */
const column = (departmentId: number, groupName: string, ...ids: number[]) => ({
  departmentId,
  groupName,
  tasks: ids.map((maintenanceId) => ({ maintenanceId, departmentId }) as Task),
});

// Task 3 is the only one in Repairs. Moving it to department 0 removes that column and appends one
// called "General", as the task has no description to name it.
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

it('what is done meanwhile is not counted, until it is reopened', () => {
  let board = [column(7, 'Desk', 1, 2, 3, 4)];
  // Each call works on the board that the previous one left, so the order of the calls in the
  // expectation matters.
  const change = (maintenanceId: number, maintenancestatusId: number) =>
    countOf((board = withChange(board, { maintenanceId, maintenancestatusId })));
  expect([change(1, 3), change(2, 3), change(3, 5), change(3, 3), change(1, 1)]).toEqual([3, 2, 2, 1, 2]);
});

it.each<[string, TaskChange, boolean[]]>([
  ['is started', { maintenanceId: 2, maintenancestatusId: 5 }, [false, false]],
  ['is given to a colleague', { maintenanceId: 2, fullUsers: [{ userId: 7 }] }, [true, true]],
  ['is cancelled', { maintenanceId: 2, maintenancestatusId: 4 }, [true, true]],
  ['is open, and elsewhere', { maintenanceId: 9, maintenancestatusId: 1 }, [true, true]],
  ['is done, and elsewhere', { maintenanceId: 9, maintenancestatusId: 3 }, [false, true]],
])('whether the board is asked for again after a task %s, here or by a colleague: %s', (_what, change, expected) => {
  expect([false, true].map((hasTold) => mayMove([column(7, 'Desk', 1, 2)], change, hasTold))).toEqual(expected);
});

// In the first case, 2 stood behind 1, so it follows 1 in the newer 9,1,3 and gives 9,1,2,3.
it.each<[string, number[], number[][], string[]]>([
  ['stays behind the same one', [2, 5], [[9, 1, 3], [4]], ['Desk 9,1,2,3', 'Repairs 4,5']],
  ['stays first', [1], [[3], [4]], ['Desk 1,3', 'Repairs 4']],
  ['keeps its column', [5], [[1, 2, 3], []], ['Desk 1,2,3', 'Repairs 5']],
  ['goes to the column that it is given to', [1, 2], [[], [1, 4]], ['Desk 2', 'Repairs 1,4']],
])('a card that somebody needs %s on a newer board', (_what, kept, [desk, repairs], expected) => {
  const shown = [column(7, 'Desk', 1, 2, 3), column(8, 'Repairs', 4, 5)];
  // A column without tasks is missing from the answer, so the kept card has to bring its column
  // back at the old position.
  const answer = [column(7, 'Desk', ...desk!), column(8, 'Repairs', ...repairs!)].filter(({ tasks }) => tasks.length);
  const board = withKept(answer, shown, ({ maintenanceId }) => kept.includes(maintenanceId));
  expect(board.map(({ groupName, tasks }) => `${groupName} ${tasks.map((task) => task.maintenanceId).join()}`)).toEqual(
    expected,
  );
});
