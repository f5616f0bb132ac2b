import type { ExLinkRequest } from '../core/data-share.service';
import type { Flag, Label, LabelValue } from '../labels/label.model';

/** The states of a task. Complete and canceled tasks are closed. */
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
/** Whether a task is closed or archived. To work on it again, the user has to press "Undo" first. */
export const isPutAside = (task: Pick<Task, 'maintenancestatusId' | 'archived'>): boolean =>
  isClosed(task) || Boolean(task.archived);
/** Whether a task needs attention: the server has said so, or its due date or reminder has passed since it was loaded. */
export const isPressing = (task: Task, now: number): boolean =>
  Boolean(task.taskStatus) ||
  (!task.archived && !isClosed(task) && [task.duedate, task.reminderDate].some((at) => Date.parse(at ?? '') <= now));

export const isRunning = (task: WithStatus): boolean => task.maintenancestatusId === TaskStatus.inProgress;
export const canStart = (task: WithStatus): boolean => !isClosed(task) && !isRunning(task);

/** A person on a task: a user, or with `tagId` the user in a label of the stay or room. */
export interface TaskUser {
  userId?: number | null;
  tagId?: number | null;
  userName?: string | null;
  firstName?: string | null;
  lastName?: string | null;
  /** 1: responsible for the task. Otherwise a member. */
  responsible?: Flag;
  member?: Flag;
  /** In a template: the user who creates the task from it. */
  loggedinuser?: Flag;
}

export const isResponsible = ({ responsible }: TaskUser): boolean => Number(responsible) === 1;

/** A person on a task, as requests name them. `id` is the id of a user or of a label. */
export interface TaskMemberRef {
  id: number | null;
  type: 'user' | 'tag';
  userId?: number | null;
  userName?: string | null;
  loggedinuser?: Flag;
}

/** A period of work on a task. It is still running while it has no end. */
export interface TaskWorklogEntry {
  maintenanceWorklogId: number;
  maintenanceId: number;
  userId: number;
  userName: string;
  startTime: string;
  endTime?: string | null;
  worklogComment?: string | null;
}

/** The newest period that is still running. The log may be in any order. */
export const runningEntry = ({ worklog = [] }: Pick<Task, 'worklog'>): TaskWorklogEntry | undefined =>
  worklog
    .filter(({ endTime }) => !endTime)
    .sort((a, b) => Date.parse(a.startTime) - Date.parse(b.startTime))
    .at(-1);

export interface TaskComment {
  maintenanceId: number;
  /** The comment as HTML. */
  comment: string | null;
  /** The name of the attached file on the server. `filename` is its original name. */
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
  /** The value as text for the user. */
  value?: string | number | null;
  valuename?: string | null;
  username?: string | null;
  companyname?: string | null;
}

export const weekdays = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'] as const;

/** How a task repeats. It also keeps the values of fields that the form hides at the moment. */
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

/** A task for the staff. */
export interface Task extends TaskAcknowledgement {
  maintenanceId: number;
  /** The version for optimistic locking. A change of the task sends it back. */
  asOf?: number;
  /** The description. It can contain HTML. */
  issueDesc: string;
  /** The id of the department. 0 means no department. */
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
  /** The number of the room for which the task was created, if the guest has moved to another one since. */
  madeForRoom?: string | null;
  buildingName?: string | null;
  buildingLocation?: string | null;
  buildingtagId?: number | null;
  /** The guest's request from which the task was created. */
  orderId?: number | null;
  orderGuestId?: number | null;
  orderComment?: string | null;
  reqcustomerGuestInstanceId?: number | null;
  displayNameRequest?: string | null;
  /** The sent message of which this task is the reminder. */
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
  /** The periods of work on the task, oldest first. */
  worklog?: TaskWorklogEntry[];
  tags?: TaskTag[];
  totalChecklist?: number | null;
  answeredChecklist?: number | null;

  /** Set on the open board when a task was closed or archived after the board was loaded. It can be reopened there. */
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

/** A due date or reminder can depend on a date label of the stay. It is then stored as this text followed by the label's id. */
export const labelAnchor = 'tagId-';

/** The request of the task form. The flags say which of the dates are used. */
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

/** Addresses of requests about a task, shared by console and server. */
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
