import type { Task } from '../task.model';

/** A user and their tasks. The row with the `userId` 0 contains the unassigned tasks. */
export interface TaskCalendarRow {
  userId: number;
  userName?: string;
  firstName?: string | null;
  lastName?: string | null;
  type?: 'unassigned';
  mappedTasks: Task[];
}

export interface TaskCalendarReply {
  filteredTasks: TaskCalendarRow[];
  unassignedTasks: Task[];
}

export type OverdueLimit = 'lweek' | 'lmonth' | 'l6month' | 'lyear';

/** The settings of the calendar. They are stored together with the task filter. */
export interface TaskCalendarControls {
  searchStr: string;
  periodLength: number;
  taskOverdueLimit: OverdueLimit;
  showTaskOverdue: boolean;
  /** The first day of the period. Only the first ten characters count. */
  startDate: string;
  showUnassignedTasks: boolean;
}

type UserData = Partial<Omit<TaskCalendarRow, 'mappedTasks'>>;

/** The changes that dropping a card causes. Unchanged dates are sent as an empty text. */
export interface TaskCalendarOperation {
  actions: ('respChange' | 'dateChange')[];
  taskCalendarActionOp: {
    respChange: { addUser: { userData: UserData }; removeUser: { userData: UserData } };
    dateChange: { newDueDate: string; newReminderDate: string };
    taskDetails: Task;
  };
}
