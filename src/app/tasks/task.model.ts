import type { Flag } from '../labels/label.model';

/** Below 3 a task waits; 3 and 4 are closed. */
export const TaskStatus = { unassigned: 1, assigned: 2, complete: 3, canceled: 4, inProgress: 5, hold: 6 } as const;

/** Somebody on a task. */
export interface TaskUser {
  userId: number | null;
  tagId?: number | null;
  userName: string;
  firstName: string;
  lastName: string;
  /** 1: responsible for it; else a member. */
  responsible?: Flag;
}

/** A piece of staff work. */
export interface Task {
  maintenanceId: number;
  issueDesc: string;
  /** 0: no department. */
  departmentId: number;
  /** The department's name. */
  Description: string;
  maintenancestatusId: number;
  statusname: string;
  archived: Flag;
  /** Either one makes the task count as needing attention. */
  chatStatus: Flag;
  taskStatus: Flag;
  customerGuestInstanceId: number | null;
  displayName: string | null;
  customerTabletId: number | null;
  roomNum: string | null;
  duedate: string | null;
  createDate: string;
  fullUsers: TaskUser[];
  userRespIds?: number[];
  userMemberIds?: number[];
}

/** One column of the board. */
export interface TaskGroup {
  departmentId: number;
  groupName: string;
  tasks: Task[];
}
