import type { ScheduleControls } from '../../../src/app/tasks/form/schedule-form.ts';
import type { TaskValues } from '../../../src/app/tasks/form/task-form.ts';
import { field, type FieldsOf, type Sent } from '../../platform/fields.ts';
import { channel } from '../core/lists.service.ts';
import { ownDepartments } from '../staff/staff.service.ts';
import { ownSurveys } from '../surveys/surveys.service.ts';
import type { planningFields } from './planning/task-form.ts';
import { ownTaskTemplates } from './templates.service.ts';

/**
 * The fields of a task that are stored as the form sends them. One line says how a field is read and, with `titled`, how the
 * history names it. The tasks of a repetition and the replies get the field too.
 */
export const taskFields = {
  issueDesc: field.text(10_000).titled('Issue'),
  /** 0: no department. */
  departmentId: field.idOf(ownDepartments).or(0).titled('Department'),
  colorvalue: field
    .text(9)
    .must('a colour', (colour) => /^#[\da-f]{3,8}$/i.test(colour))
    .like('#336699')
    .optional(),
  privacyflag: field.flag().titled('Private'),
  tasktemplateId: field.idOf(ownTaskTemplates).optional(),
  tasksurveyId: field.idOf(ownSurveys).optional().titled('Checklist'),
  createinvoiceitem: field.flag(),
  notification: field.flag(),
  /** 0: each member is notified by the channel in their own settings. */
  notificationTypeId: channel.or(0),
} satisfies FieldsOf<
  Omit<TaskValues, keyof typeof planningFields | keyof ScheduleControls>,
  'customerGuestInstanceId' | 'customerTabletId' | 'guestMasterId' | 'linkGuest' | 'reminderTime'
>;

export type TaskFields = Sent<typeof taskFields>;

export const taskFieldNames = Object.keys(taskFields) as (keyof TaskFields)[];

/** Only these fields of a task, of a plan or of the form. */
export const taskFieldsOf = (record: TaskFields): TaskFields =>
  Object.fromEntries(taskFieldNames.map((name) => [name, record[name]])) as TaskFields;
