/*
 * Adds sample task templates for one customer, each showing another mix of link, people, due date,
 * reminder and repetition. A local helper holds the defaults, and each call names only what
 * differs. Departments, users, surveys and labels are looked up by name and have to exist already,
 * since a missing one throws.
 */
import { TaskTemplateLinkType as linkType } from '../../../../src/app/tasks/task-template.model.ts';
import { users } from '../../../platform/accounts.ts';
import type { Store } from '../../../platform/store.ts';
import { labels } from '../../labels/labels.service.ts';
import { departments } from '../../staff/staff.service.ts';
import { surveys } from '../../surveys/surveys.service.ts';
import { Anchor, inDays } from '../planning/dates.ts';
import { type StoredTaskTemplate, taskTemplates } from '../templates.service.ts';

/**
 * The counterpart of `inDays`, for due dates and reminders alike.
 */
const inHours = 2;

export function addSampleTemplates(store: Store, customerId: number): void {
  // By default a template is for a room, is due after one day, has no reminder and doesn't repeat.
  // `more` is spread last, so it can replace any of this. The position is read before the insert,
  // so the templates are numbered in the order of the calls below.
  const add = (templatename: string, taskname: string, department: string, more: Partial<StoredTaskTemplate>) =>
    taskTemplates(store).insert({
      customerId,
      templatename,
      taskname,
      departmentId: departments(store).by('departmentName', department)[0]!.id,
      tasktemplatelinktypeId: linkType.room,
      colorvalue: null,
      defaultTaskTemplate: 0,
      privacyflag: 0,
      people: [],
      tasksurveyId: null,
      dueAfter: 1,
      dueAfterTypeId: inDays,
      dueAfterDynamicId: Anchor.own,
      reminderBefore: null,
      reminderBeforeTypeId: null,
      reminderBeforeDynamicId: null,
      createinvoiceitem: 0,
      schedule: null,
      active: 1,
      position: taskTemplates(store).size + 1,
      ...more,
    });
  const inCharge = (name: string) =>
    ({ userId: users(store).by('username', `${name}@demo.test`)[0]!.id, responsible: 1 }) as const;
  const checklist = (name: string) => surveys(store).by('surveyName', name)[0]!.id;
  // A person entry with neither a user nor a label: the template itself names nobody here.
  const maker = { userId: null, responsible: 1 } as const;

  add('Room inspection', 'Inspect the room before it is released', 'Housekeeping', {
    colorvalue: '#0b6e6e',
    people: [inCharge('hana'), { ...maker, responsible: 0 }],
    tasksurveyId: checklist('Room Inspection'),
    reminderBefore: 2,
    reminderBeforeTypeId: inHours,
    reminderBeforeDynamicId: Anchor.own,
  });
  // Due two hours after the departure, as both the amount and the unit are replaced.
  add('Departure clean', 'Clean the room after the departure', 'Housekeeping', {
    tasktemplatelinktypeId: linkType.guest,
    people: [inCharge('hana')],
    tasksurveyId: checklist('Departure Clean'),
    dueAfter: 2,
    dueAfterTypeId: inHours,
    dueAfterDynamicId: Anchor.departure,
  });
  // Keeps the default of one day, but counts it from the arrival. The repetition is weekly on two
  // weekdays and ends with the departure.
  add('Linen change', 'Change linen and towels', 'Housekeeping', {
    tasktemplatelinktypeId: linkType.guest,
    people: [inCharge('hana')],
    dueAfterDynamicId: Anchor.arrival,
    schedule: { repeatCount: 1, repeatType: 'week', repeatWeekdays: ['mon', 'thu'], endType: 'departure' },
  });
  add('Air filter', 'Replace the filter of the air conditioning', 'Maintenance', {
    colorvalue: '#2563ae',
    people: [inCharge('milo')],
    schedule: { repeatCount: 3, repeatType: 'month', endType: 'after', endCount: 4 },
  });
  // The person comes from a label, so the user is left null and only the label's id is stored.
  add('Welcome call', 'Call and ask whether everything is in order', 'Front Desk', {
    tasktemplatelinktypeId: linkType.guest,
    people: [{ userId: null, tagId: labels(store).by('tagName', 'Account Manager')[0]!.id, responsible: 1 }],
    dueAfterDynamicId: Anchor.arrival,
  });
  add('Follow up on a message', 'Check whether the message has been answered', 'Front Desk', {
    tasktemplatelinktypeId: linkType.reminder,
    defaultTaskTemplate: 1,
    people: [maker],
    dueAfter: 2,
  });
  add('Winter check of the terrace', 'Drain the taps and store the furniture', 'Maintenance', { active: 0 });
}
