import { timeOfDay } from '../../../platform/days.ts';
import { field, partial } from '../../../platform/fields.ts';
import { linkableStays } from '../../records/records.service.ts';
import { ownRooms } from '../../rooms/rooms.service.ts';
import { scheduleField, scheduleOffset } from '../series.ts';
import { taskFields } from '../task-fields.ts';
import { taskLabel } from '../task-labels.ts';
import { offsetField, timeframeField } from './dates.ts';
import { memberFields } from './people.ts';

/**
 * The labels of a task as the form sends them. Entries with `tag` have a new value. Those with only a `tagId` are unchanged.
 */
const labelEntries = field
  .list({ tagId: field.id().optional(), tag: field.group({ taskLabel }).optional(), value: field.unread() }, 1000)
  .like([]);

const anchor = field.text(30).optional().like('1');

/**
 * The server works out the members, the place, the labels and the dates of a task from these fields. A field that is stored as
 * the form sends it belongs in `taskFields`. Here, it would be read and then lost.
 */
export const planningFields = {
  ...partial(memberFields),
  acknowledge: field.flag(),
  reccurring: field.flag(),
  scheduleOffset,
  schedule: scheduleField,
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

export const taskForm = { ...taskFields, ...planningFields };
