import { TaskStatus } from '../../../../src/app/tasks/task.model.ts';
import type { Person, StoredTask, TaskPlan } from '../tasks.service.ts';

/** The status of a task that nobody works on yet. */
export const waitingStatus = ({ people }: Pick<TaskPlan, 'people'>): number =>
  people.some(({ userId, responsible }) => userId && responsible) ? TaskStatus.assigned : TaskStatus.unassigned;

/** The changes that put other people on a task; one that still waits is assigned or unassigned by them. */
export const withPeople = ({ maintenancestatusId: status }: StoredTask, people: Person[]) => ({
  people,
  maintenancestatusId: status < TaskStatus.complete ? waitingStatus({ people }) : status,
});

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
    occurrence: 0,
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
