import { TaskStatus } from '../../../src/app/tasks/task.model.ts';
import type { Store } from '../../platform/store.ts';
import { type StoredTask, taskComments, type TaskPlan, workPeriods } from './tasks.service.ts';

/** The status of a task that nobody works on yet. */
export const waitingStatus = ({ people }: Pick<TaskPlan, 'people'>): number =>
  people.some(({ userId, responsible }) => userId && responsible) ? TaskStatus.assigned : TaskStatus.unassigned;

/** Whether nobody has worked on the task yet. A reopened task has work periods, so it counts as started. */
export const isUnstarted = (store: Store, { id, archived, maintenancestatusId }: StoredTask): boolean =>
  !archived && maintenancestatusId < TaskStatus.complete && !workPeriods(store).by('taskId', id).length;

/**
 * The values of a task that the server cancels because its stay doesn't include the day any more. If the stay includes it
 * again, the task is restored.
 */
export const calledOff = { maintenancestatusId: TaskStatus.canceled, archived: 1, calledOff: 1 } as const;

export const isCalledOff = (task: StoredTask): boolean =>
  Boolean(task.calledOff) && task.maintenancestatusId === TaskStatus.canceled;

/** The values of a closed task that is opened again. */
export const reopened = (task: Pick<TaskPlan, 'people'>) =>
  ({ maintenancestatusId: waitingStatus(task), archived: 0, calledOff: 0, completed: null }) as const;

/** Whether the server may cancel the task. Tasks with comments are kept, so that somebody reads these. */
export const mayCallOff = (store: Store, task: StoredTask): boolean =>
  isUnstarted(store, task) && !taskComments(store).by('taskId', task.id).length;

/** The values of a new task that nobody has touched. */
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

/** A task plan with only a description. */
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
