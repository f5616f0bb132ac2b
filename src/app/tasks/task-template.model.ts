import type { Flag } from '../labels/label.model';
import type { TaskMemberRef, TaskSchedule, TaskUser } from './task.model';

/** To what the tasks of a template are linked. Reminder tasks belong to a sent message. */
export const TaskTemplateLinkType = { guest: 1, room: 2, reminder: 3 } as const;

/** A template for new tasks. It contains only relative dates. */
export interface TaskTemplate {
  tasktemplateId: number;
  templatename: string;
  /** The text that its tasks get. */
  taskname: string;
  colorvalue?: string | null;
  tasktemplatelinktypeId: number;
  defaultTaskTemplate?: Flag;
  privacyflag?: Flag;
  departmentId: number;
  fullUsers?: TaskUser[];
  userRespIds?: TaskMemberRef[];
  userMemberIds?: TaskMemberRef[];
  tasksurveyId?: number | null;
  dueAfter?: number | null;
  dueAfterTypeId?: number | null;
  dueAfterDynamicId?: number | null;
  /** Always "days" after "created" for reminder templates. */
  dueAfterType?: string;
  dueAfterDynamic?: string;
  reminderBefore?: number | null;
  reminderBeforeTypeId?: number | null;
  reminderBeforeDynamicId?: number | null;
  createinvoiceitem?: Flag;
  hasSchedule?: Flag;
  schedule?: TaskSchedule | null;
  active: Flag;
  /** Whether the template was a reminder template when its form was opened. */
  reminderTemplateChanged?: boolean;
}

export interface TaskTimeframe {
  reftasktimetypeId: number;
  tasktimetype: string;
}

export interface TaskDueAnchor {
  reftaskdynamicrelationId: number;
  taskdynamicrelation: string;
}

export interface TaskReminderAnchor {
  reftaskreminderrelationId: number;
  taskreminderrelation: string;
}
