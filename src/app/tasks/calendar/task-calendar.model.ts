import type { Task } from '../task.model';

/** A user with the tasks that they are on; `userId` 0 has those that nobody is on. */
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

/** The calendar's settings, kept in one record with the task filter. */
export interface TaskCalendarControls {
  searchStr: string;
  periodLength: number;
  taskOverdueLimit: OverdueLimit;
  showTaskOverdue: boolean;
  /** Its first ten characters are the first day. */
  startDate: string;
  showUnassignedTasks: boolean;
}

type UserData = Partial<Omit<TaskCalendarRow, 'mappedTasks'>>;

/** What a dropped card changes. A date that doesn't change is the empty text. */
export interface TaskCalendarOperation {
  actions: ('respChange' | 'dateChange')[];
  taskCalendarActionOp: {
    respChange: { addUser: { userData: UserData }; removeUser: { userData: UserData } };
    dateChange: { newDueDate: string; newReminderDate: string };
    taskDetails: Task;
  };
}
