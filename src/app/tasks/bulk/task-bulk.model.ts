import type { TaskLabelEntry, TaskMemberRef } from '../task.model';

export type BulkContext = 'status' | 'standard' | 'additional' | 'archive';

/** The fields that a bulk update changes. Missing fields stay unchanged. */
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
