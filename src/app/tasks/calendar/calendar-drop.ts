import type { DateTime } from 'luxon';

import { dayAndTime, dayText, localMidnight, nights, utcDaysLater } from '../../shared/dates/days';
import type { Task } from '../task.model';
import { belongsTo } from './calendar-grid';
import type { TaskCalendarOperation, TaskCalendarRow } from './task-calendar.model';

export interface TaskCalendarCell {
  row: TaskCalendarRow;
  /** The day of the cell. Null in the overdue column. */
  day: DateTime | null;
}

export interface Drop {
  task: Task;
  from: TaskCalendarCell;
  to: TaskCalendarCell;
}

const isSameDay = ({ from, to }: Drop) => Boolean(from.day && to.day && !nights(from.day, to.day));

/** Whether a card can be dropped here. It needs a user and a day, and must not be the cell that it came from. */
export const isTarget = (drop: Drop): boolean =>
  Boolean(drop.to.day && drop.to.row.userId) && !(isSameDay(drop) && drop.from.row.userId === drop.to.row.userId);

const userData = ({ userId, userName, type }: TaskCalendarRow) => ({ userData: { userId, userName, type } });

export function operationOf(drop: Drop): TaskCalendarOperation {
  const { task, from, to } = drop;
  const [isHandedOver, isMoved] = [!belongsTo(task, to.row.userId), !isSameDay(drop)];
  const nobody = { userData: {} };
  return {
    actions: [...(isHandedOver ? ['respChange' as const] : []), ...(isMoved ? ['dateChange' as const] : [])],
    taskCalendarActionOp: {
      respChange: isHandedOver
        ? { addUser: userData(to.row), removeUser: userData(from.row) }
        : { addUser: nobody, removeUser: nobody },
      dateChange: isMoved ? newDates(drop) : { newDueDate: '', newReminderDate: '' },
      taskDetails: task,
    },
  };
}

/**
 * The new due date and reminder. The time between them stays the same. An overdue task is then due at 00:00, any other task
 * keeps its time of day.
 */
function newDates({ task: { duedate, reminderDate }, from, to }: Drop) {
  if (from.day) {
    const later = (moment?: string | null) => (moment ? utcDaysLater(moment, nights(from.day!, to.day!)) : '');
    return { newDueDate: later(duedate), newReminderDate: later(reminderDate) };
  }
  const [due, reminder] = [dayAndTime(duedate).day!, dayAndTime(reminderDate).day];
  return {
    newDueDate: localMidnight(to.day!),
    newReminderDate: reminder ? localMidnight(to.day!.plus({ days: nights(due, reminder) })) : '',
  };
}

/** The task after the drop. It is shown at once, before the server has answered (optimistic update). */
export function droppedTask({ task, from, to }: Drop, { actions, taskCalendarActionOp }: TaskCalendarOperation): Task {
  const { newDueDate, newReminderDate } = taskCalendarActionOp.dateChange;
  const { userId, userName, firstName, lastName } = to.row;
  const staying = task.fullUsers.filter((user) => Number(user.userId) !== from.row.userId);
  return {
    ...task,
    ...(actions.includes('respChange') && {
      fullUsers: [...staying, { userId, userName, firstName, lastName, responsible: 1 }],
    }),
    ...(newDueDate && {
      duedate: from.day ? dayText(to.day!) + task.duedate!.slice(10) : newDueDate,
      reminderDate: newReminderDate || task.reminderDate,
    }),
  };
}
