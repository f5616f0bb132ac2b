import { TaskStatus } from '../../../../src/app/tasks/task.model.ts';
import type { Store } from '../../../platform/store.ts';
import { type StoredTask, taskComments, type TaskPlan, workPeriods } from '../tasks.service.ts';

/** The status of a task that nobody works on yet. */
export const waitingStatus = ({ people }: Pick<TaskPlan, 'people'>): number =>
  people.some(({ userId, responsible }) => userId && responsible) ? TaskStatus.assigned : TaskStatus.unassigned;

/** One that was reopened goes on where it was done. */
export const isUnstarted = (store: Store, { id, archived, maintenancestatusId }: StoredTask): boolean =>
  !archived && maintenancestatusId < TaskStatus.complete && !workPeriods(store).by('taskId', id).length;

/** What a task holds whose day has gone from its stay. Should the day come back, so does the task. */
export const calledOff = { maintenancestatusId: TaskStatus.canceled, archived: 1, calledOff: 1 } as const;

export const isCalledOff = (task: StoredTask): boolean =>
  Boolean(task.calledOff) && task.maintenancestatusId === TaskStatus.canceled;

/** What a closed task holds when it is to be done after all. */
export const reopened = (task: Pick<TaskPlan, 'people'>) =>
  ({ maintenancestatusId: waitingStatus(task), archived: 0, calledOff: 0, completed: null }) as const;

/** What somebody has written about stays to be read. */
export const mayCallOff = (store: Store, task: StoredTask): boolean =>
  isUnstarted(store, task) && !taskComments(store).by('taskId', task.id).length;

/** What a task holds before anybody has touched it. */
export const unstarted = (plan: Pick<TaskPlan, 'people'>) =>
  ({
    maintenancestatusId: waitingStatus(plan),
    archived: 0,
    chatStatus: 0,
    modified: null,
    acknowledged: null,
    completed: null,
    seriesId: null,
    day: null,
    calledOff: 0,
    madeForRoomId: null,
    answered: 0,
  }) as const;

/** A plan in which nothing is decided but the description. */
export const barePlan = (issueDesc: string): TaskPlan => ({
  issueDesc,
  departmentId: 0,
  colorvalue: null,
  privacyflag: 0,
  tasktemplateId: null,
  tasksurveyId: null,
  createinvoiceitem: 0,
  notification: 0,
  notificationTypeId: 0,
  stayId: null,
  contactId: null,
  roomId: null,
  due: null,
  reminder: null,
  people: [],
  labels: [],
  orderId: null,
  messageGroupId: null,
  messageSentOn: null,
});
