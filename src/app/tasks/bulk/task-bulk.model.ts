import type { TaskLabelEntry, TaskMemberRef } from '../task.model';

export type BulkContext = 'status' | 'standard' | 'additional' | 'archive';

/** What is left out stays as each task has it. */
export interface TaskBulkFieldValues {
  issueDesc?: string;
  tasksurveyId?: number;
  respMembers?: TaskMemberRef[];
  sendNotificationToNewRespUsers?: boolean;
  dueDate?: string;
  reminder?: boolean;
  useDue?: boolean;
  reminderDate?: string;
  schedule: object;
  additionalFields?: TaskLabelEntry[];
}
