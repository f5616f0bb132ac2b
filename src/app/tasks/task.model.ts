import type { ExLinkRequest } from '../core/data-share.service';
import type { Flag, Label, LabelValue } from '../labels/label.model';

/** Below 3 a task waits; 3 and 4 are closed. */
export const TaskStatus = { unassigned: 1, assigned: 2, complete: 3, canceled: 4, inProgress: 5, hold: 6 } as const;

export const statusNames: Record<number, string> = {
  [TaskStatus.unassigned]: 'Unassigned',
  [TaskStatus.assigned]: 'Assigned',
  [TaskStatus.complete]: 'Complete',
  [TaskStatus.canceled]: 'Cancel',
  [TaskStatus.inProgress]: 'In Progress',
  [TaskStatus.hold]: 'Hold',
};

type WithStatus = Pick<Task, 'maintenancestatusId'>;

export const isClosed = ({ maintenancestatusId: status }: WithStatus): boolean =>
  status === TaskStatus.complete || status === TaskStatus.canceled;
/** Closed or put away: work on it goes on only after "Undo". */
export const isPutAside = (task: Pick<Task, 'maintenancestatusId' | 'archived'>): boolean =>
  isClosed(task) || Boolean(task.archived);
/** Whether it needs attention: it did when it was loaded, or it has fallen due or its reminder has come since. */
export const isPressing = (task: Task, now: number): boolean =>
  Boolean(task.taskStatus) ||
  (!task.archived && !isClosed(task) && [task.duedate, task.reminderDate].some((at) => Date.parse(at ?? '') <= now));

export const isRunning = (task: WithStatus): boolean => task.maintenancestatusId === TaskStatus.inProgress;
export const canStart = (task: WithStatus): boolean => !isClosed(task) && !isRunning(task);

/** Somebody on a task: a user, or with `tagId` whoever a label of the stay or room names. */
export interface TaskUser {
  userId?: number | null;
  tagId?: number | null;
  userName?: string | null;
  firstName?: string | null;
  lastName?: string | null;
  /** 1: responsible for it; else a member. */
  responsible?: Flag;
  member?: Flag;
  /** In a template: whoever makes the task. */
  loggedinuser?: Flag;
}

export const isResponsible = ({ responsible }: TaskUser): boolean => Number(responsible) === 1;

/** Somebody on a task, as requests name them: `id` is a user's or a label's. */
export interface TaskMemberRef {
  id: number | null;
  type: 'user' | 'tag';
  userId?: number | null;
  userName?: string | null;
  loggedinuser?: Flag;
}

/** A period of work; it runs while it has no end. */
export interface TaskWorklogEntry {
  maintenanceWorklogId: number;
  maintenanceId: number;
  userId: number;
  userName: string;
  startTime: string;
  endTime?: string | null;
  worklogComment?: string | null;
}

/** The newest period without an end, in whatever order the log stands. */
export const runningEntry = ({ worklog = [] }: Pick<Task, 'worklog'>): TaskWorklogEntry | undefined =>
  worklog
    .filter(({ endTime }) => !endTime)
    .sort((one, other) => Date.parse(one.startTime) - Date.parse(other.startTime))
    .at(-1);

export interface TaskComment {
  maintenanceId: number;
  /** HTML. */
  comment: string | null;
  /** The stored name of a file, and what its sender called it. */
  attachment?: string | null;
  filename?: string | null;
  attachmentType?: string | null;
  userName: string;
  createdDate: string;
}

export interface TaskTag extends LabelValue {
  tagName: string;
  tagTypeId?: number;
  color?: string | null;
  updateGuestDisplay?: number;
  /** The value in words. */
  value?: string | number | null;
  valuename?: string | null;
  username?: string | null;
  companyname?: string | null;
}

export const weekdays = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'] as const;

/** How a task repeats. The values of the choices not taken stay in it. */
export interface TaskSchedule {
  taskScheduleId?: number;
  repeatCount?: number | null;
  repeatType?: 'day' | 'week' | 'month' | null;
  repeatWeekdays?: (typeof weekdays)[number][] | null;
  endType?: 'on' | 'after' | 'departure' | null;
  endDate?: string | null;
  endCount?: number | null;
}

export interface TaskAcknowledgement {
  acknowledgedate?: string | null;
  acknowledgeuserId?: number | null;
  acknowledgeusername?: string | null;
}

/** A piece of staff work. */
export interface Task extends TaskAcknowledgement {
  maintenanceId: number;
  /** How many changes the server had stored by then: a change that is based on this task hands it back. */
  asOf?: number;
  /** May hold HTML. */
  issueDesc: string;
  /** 0: no department. */
  departmentId: number;
  /** The department's name. */
  Description: string;
  colorvalue?: string | null;
  privacyflag?: Flag;
  tasktemplateId?: number | null;
  tasksurveyId?: number | null;
  createinvoiceitem?: Flag;
  maintenancestatusId: number;
  statusname: string;
  archived: Flag;
  /** Either one makes the task count as needing attention. */
  chatStatus: Flag;
  taskStatus: Flag;

  customerGuestInstanceId?: number | null;
  guestMasterId?: number | null;
  displayName?: string | null;
  companyId?: number | null;
  companyname?: string | null;
  customerTabletId?: number | null;
  roomNum?: string | null;
  /** The number of the room that it was made for, where it has moved to another one with its guest. */
  madeForRoom?: string | null;
  buildingName?: string | null;
  buildingLocation?: string | null;
  buildingtagId?: number | null;
  /** The guest's request that it came from. */
  orderId?: number | null;
  orderGuestId?: number | null;
  orderComment?: string | null;
  reqcustomerGuestInstanceId?: number | null;
  displayNameRequest?: string | null;
  /** The sent message that it reminds of. */
  guestinstancemessagegroupId?: number | null;
  messageSentOn?: string | null;

  duedate?: string | null;
  reminderDate?: string | null;
  reccurring?: Flag;
  schedule?: TaskSchedule | null;
  fullUsers: TaskUser[];
  notification?: Flag;
  notificationTypeId?: number | null;

  createDate: string;
  lastModifiedUserId?: number | null;
  lastModifiedBy?: string | null;
  lastModifiedDate?: string | null;
  completedBy?: string | null;
  timeCompleted?: string | null;
  /** Oldest first. */
  worklog?: TaskWorklogEntry[];
  tags?: TaskTag[];
  totalChecklist?: number | null;
  answeredChecklist?: number | null;

  /** On an open board only: it was put aside since the board has come, and can still be reopened there. */
  isOver?: boolean;
}

/** The users on a task, by their ids. */
export function userIdsOf({ fullUsers }: Pick<Task, 'fullUsers'>) {
  const ids = (responsible: boolean) =>
    (fullUsers ?? []).flatMap((user) =>
      user.userId && isResponsible(user) === responsible ? Number(user.userId) : [],
    );
  return { userRespIds: ids(true), userMemberIds: ids(false) };
}

/** One column of the board. */
export interface TaskGroup {
  departmentId: number;
  groupName: string;
  tasks: Task[];
}

/** A label's value as the task form sends it. */
export interface TaskLabelEntry {
  tag: Label;
  value: unknown;
  valuename?: string;
}

/** A due or a reminder may hang on a date label of the stay: its anchor is this text, followed by the label's id. */
export const labelAnchor = 'tagId-';

/** What the task form sends. The flags say which of the dates apply. */
export interface TaskFormModel extends Partial<Omit<Task, 'customerTabletId' | 'tags'>> {
  customerTabletId?: number | number[] | null;
  customerGuestInstanceArray?: number[];
  linkGuest?: boolean;
  exLink?: ExLinkRequest;
  userRespIds: TaskMemberRef[];
  userMemberIds: TaskMemberRef[];
  tags?: (TaskTag | TaskLabelEntry)[];
  additionalFields?: TaskLabelEntry[];
  acknowledge?: boolean;

  dueDate?: string | null;
  dueTime?: string | null;
  dynamicDue?: boolean;
  duedatedynamicoffset?: number | null;
  dueAfterTypeId?: number | null;
  dueAfterDynamicId?: number | string | null;
  reminder?: boolean;
  useDue?: boolean;
  reminderTime?: string | null;
  dynamicReminder?: boolean;
  reminderdynamicoffset?: number | null;
  reminderBeforeTypeId?: number | null;
  reminderBeforeDynamicId?: number | string | null;
}

/** Addresses of the requests about one task, where console and server have to agree on one. */
export const taskAddresses = {
  start: '/maintenance/startWorklog/',
  complete: '/maintenance/completeWorklog/',
  pause: '/maintenance/stopWorklog/',
  undo: '/maintenance/undoTask/',
  archive: '/maintenance/archiveTask/',
  cancel: '/maintenance/cancelTask/',
  acknowledge: '/maintenance/acknowledgeTask/',
  close: '/maintenance/closeTask/',
  labelUsers: '/maintenance/getTagValues/',
} as const;
