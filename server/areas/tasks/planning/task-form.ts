import { type LabelValue, LabelValueType, ModuleId } from '../../../../src/app/labels/label.model.ts';
import { timeOfDay } from '../../../platform/days.ts';
import { field } from '../../../platform/fields.ts';
import type { Asker } from '../../../platform/owned.ts';
import { Refusal } from '../../../platform/refusal.ts';
import { channel } from '../../core/lists.service.ts';
import { ownLabels, type StoredLabel } from '../../labels/labels.service.ts';
import { readLabelValue } from '../../records/label-values.service.ts';
import { linkableStays } from '../../records/records.service.ts';
import { ownRooms } from '../../rooms/rooms.service.ts';
import { ownDepartments } from '../../staff/staff.service.ts';
import { ownSurveys } from '../../surveys/surveys.service.ts';
import { offsetField, timeframeField } from './dates.ts';
import { memberFields } from './people.ts';
import { scheduleField, scheduleOffset } from './series.ts';
import { ownTaskTemplates } from './templates.service.ts';

/** The fields that tasks and task templates share. */
export const commonFields = {
  ...memberFields,
  departmentId: field.idOf(ownDepartments).or(0).titled('Department'),
  colorvalue: field
    .text(9)
    .must('a colour', (colour) => /^#[\da-f]{3,8}$/i.test(colour))
    .like('#336699')
    .optional(),
  privacyflag: field.flag(),
  tasksurveyId: field.idOf(ownSurveys).optional().titled('Checklist'),
  createinvoiceitem: field.flag(),
  schedule: scheduleField,
};

export const taskLabel = field.record(ownLabels).sentAs('tagId');

/** Reads a value for a task label. Adding a yes/no label means "yes". */
export function taskLabelValue(asker: Asker, label: StoredLabel, sent: unknown): LabelValue {
  if (!label.moduleId.includes(ModuleId.task)) throw new Refusal(400, `"${label.tagName}" is no label for tasks`);
  const value = label.tagValueTypeId === LabelValueType.yesNo ? 1 : sent;
  return readLabelValue(asker, label.id, value) ?? { tagId: label.id };
}

/**
 * The labels of a task as the form sends them. Entries with `tag` have a new value. Those with only a `tagId` are unchanged.
 */
const labelEntries = field
  .list({ tagId: field.id().optional(), tag: field.group({ taskLabel }).optional(), value: field.unread() }, 1000)
  .like([]);

const anchor = field.text(30).optional().like('1');

export const taskForm = {
  ...commonFields,
  userRespIds: memberFields.userRespIds.ifSent(),
  userMemberIds: memberFields.userMemberIds.ifSent(),
  scheduleOffset,
  issueDesc: field.text(10_000).titled('Issue'),
  tasktemplateId: field.idOf(ownTaskTemplates).optional(),
  notification: field.flag(),
  notificationTypeId: channel.or(0),
  acknowledge: field.flag(),
  reccurring: field.flag(),
  tags: labelEntries.ifSent(),
  additionalFields: labelEntries.ifSent(),
  stay: field.record(linkableStays).optional().sentAs('customerGuestInstanceId'),
  roomIds: field.list(field.idOf(ownRooms).optional(), 1000).sentAs('customerTabletId'),

  dueDate: field.moment().optional(),
  dueTime: field.text(8).map(timeOfDay).optional(),
  dynamicDue: field.flag(),
  duedatedynamicoffset: offsetField,
  dueAfterTypeId: timeframeField,
  dueAfterDynamicId: anchor,
  reminder: field.flag(),
  useDue: field.flag(),
  reminderDate: field.moment().optional(),
  dynamicReminder: field.flag(),
  reminderdynamicoffset: offsetField,
  reminderBeforeTypeId: timeframeField,
  reminderBeforeDynamicId: anchor,
};
