import type { Flag } from '../../labels/label.model';
import type { TaskMemberRef, TaskSchedule, TaskUser } from '../task.model';

/** What a task made from a template is about; a reminder follows a sent message. */
export const TaskTemplateLinkType = { guest: 1, room: 2, reminder: 3 } as const;

/** A pattern for new tasks. It holds no fixed dates. */
export interface TaskTemplate {
  tasktemplateId: number;
  templatename: string;
  /** The description that its tasks get. */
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
  /** "days" after "created", for a reminder. */
  dueAfterType?: string;
  dueAfterDynamic?: string;
  reminderBefore?: number | null;
  reminderBeforeTypeId?: number | null;
  reminderBeforeDynamicId?: number | null;
  createinvoiceitem?: Flag;
  hasSchedule?: Flag;
  schedule?: TaskSchedule | null;
  active: Flag;
  /** It has been a reminder while its form was open. */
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
