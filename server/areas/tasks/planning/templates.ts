/*
 * Handles the requests that list, read, create, edit and reorder task templates, and serves the
 * option lists from which their due dates and reminders are set up. A sent form goes through
 * `entered`, which turns it into the fields to store. The endpoint writes these, and `saved` then
 * settles which template is the default and builds the answer. On the way out, `sentTemplate`
 * turns a stored template back into what the client reads.
 */
import { type TaskTemplate, TaskTemplateLinkType } from '../../../../src/app/tasks/task-template.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field, type FieldsOf } from '../../../platform/fields.ts';
import type { Asker } from '../../../platform/owned.ts';
import { inOrder, nextPosition, putInOrder } from '../../../platform/positions.ts';
import type { Server } from '../../../platform/server.ts';
import { storedMessages } from '../../guest-messages/stored-messages.service.ts';
import { unlimitedUsers } from '../../record-views/record-view.service.ts';
import { checked, scheduleField } from '../series.ts';
import { taskFields } from '../task-fields.ts';
import { defaultTaskTemplate, ownTaskTemplates, type StoredTaskTemplate, taskTemplates } from '../templates.service.ts';
import { Anchor, dueAnchors, inDays, offsetField, reminderAnchors, timeframeField, timeframes } from './dates.ts';
import { memberFields } from './people.ts';

/** Not only tasks use templates: stored messages and automation rules do too. */
const readers = ['taskManager', 'manage', 'admin'] as const;
const anchor = field.oneOf(Object.values(Anchor)).optional();
/**
 * The request carries an id, but the handlers get the stored template itself.
 */
const template = field.record(ownTaskTemplates).sentAs('tasktemplateId');

/**
 * Creating and editing share these fields. `satisfies` checks them against `TaskTemplate` but
 * keeps their exact types, on which `entered` relies.
 */
const form = {
  ...memberFields,
  departmentId: taskFields.departmentId,
  colorvalue: taskFields.colorvalue,
  privacyflag: taskFields.privacyflag,
  tasksurveyId: taskFields.tasksurveyId,
  createinvoiceitem: taskFields.createinvoiceitem,
  schedule: scheduleField,
  templatename: field.text(200).titled('Template Name'),
  taskname: field.text(10_000).titled('Task Description'),
  tasktemplatelinktypeId: field.oneOf(Object.values(TaskTemplateLinkType)).titled('Link Type'),
  defaultTaskTemplate: field.flag(),
  dueAfter: offsetField,
  dueAfterTypeId: timeframeField,
  dueAfterDynamicId: anchor,
  reminderBefore: offsetField,
  reminderBeforeTypeId: timeframeField,
  reminderBeforeDynamicId: anchor,
  hasSchedule: field.flag(),
  active: field.flag(),
} satisfies FieldsOf<
  TaskTemplate,
  'tasktemplateId' | 'fullUsers' | 'dueAfterType' | 'dueAfterDynamic' | 'reminderTemplateChanged'
>;

export function addTemplateEndpoints(server: Server): void {
  const { store } = server;
  const unlimited = unlimitedUsers(server);
  server.get('/taskTemplate/getTimeframe', readers, () => timeframes);
  server.get('/taskTemplate/getTaskDynamicRelation', readers, () => dueAnchors);
  server.get('/dateTypes', readers, () =>
    dueAnchors.map((anchor) => ({ dateTypeId: anchor.reftaskdynamicrelationId, dateType: anchor.taskdynamicrelation })),
  );
  server.get('/taskTemplate/getTaskReminderRelation', readers, () => reminderAnchors);

  // Sorting comes before the conversion because `sentTemplate` drops the position.
  server.get('/taskTemplates/:customerId', readers, (call) => inOrder(ownTaskTemplates.list(call)).map(sentTemplate));
  server.get('/taskTemplates/:customerId/:tasktemplateId', readers, { template }, ({ sent }) => [
    sentTemplate(sent.template),
  ]);

  // Everybody who can send messages needs to know whether a reminder is possible.
  server.post('/taskTemplate/getDefaultTaskTemplate', 'everyone', ({ customer }) => {
    const found = defaultTaskTemplate(store, customer.id);
    return found ? { tasktemplateId: found.id } : { err: 'There is no default task template' };
  });

  unlimited.post('/taskTemplate', 'taskManager', form, (call) => {
    const position = nextPosition(ownTaskTemplates.list(call));
    return saved(call, taskTemplates(store).insert({ ...entered(call.sent), customerId: call.customer.id, position }));
  });

  unlimited.post('/taskTemplate/edit', 'taskManager', { template, ...form }, (call) => {
    const { template: before, ...sent } = call.sent;
    // Stored messages may stay linked only while the template is a reminder. The old link type
    // decides together with the sent one, so other edits leave the links alone.
    if (isReminder(before) && !isReminder(sent)) {
      const linked = storedMessages(store).by('tasktemplateId', before.id);
      for (const { id } of linked) storedMessages(store).update(id, { tasktemplateId: null });
    }
    // The entered fields include neither position nor customer, so an edit leaves both as they
    // are.
    return saved(call, taskTemplates(store).update(before.id, entered(sent)));
  });

  // The request contains only the visible templates. Those hidden by a filter keep their positions.
  const order = { taskTemplates: field.list({ template }) };
  unlimited.post('/taskTemplate/saveTaskTemplateOrder', 'taskManager', order, (call) => {
    const moved = call.sent.taskTemplates.map((entry) => entry.template);
    putInOrder(taskTemplates(store), ownTaskTemplates.list(call), moved);
    return { status: 200, message: 'Task Template Order Saved' };
  });
}

const isReminder = (template: { tasktemplatelinktypeId: number }) =>
  template.tasktemplatelinktypeId === TaskTemplateLinkType.reminder;

/**
 * Later entries override the sent ones: a reminder gets a fixed timeframe and anchor for its due
 * date, and any other template loses the default flag. A schedule sent without `hasSchedule` is
 * dropped unchecked. With the flag, a missing or incomplete one is refused. The flag itself isn't
 * stored, as a schedule that isn't null says the same.
 */
function entered({ userRespIds, userMemberIds, hasSchedule, schedule, ...sent }: Call<typeof form>['sent']) {
  return {
    ...sent,
    ...(isReminder(sent)
      ? { dueAfterTypeId: inDays, dueAfterDynamicId: Anchor.own }
      : { defaultTaskTemplate: 0 as const }),
    people: [...userRespIds, ...userMemberIds],
    schedule: hasSchedule ? checked(schedule) : null,
  };
}

/**
 * Must run after the write, with the stored template. Its own id is left out, since the search for
 * defaults finds it too: if 4 was the default and 7 is saved as one, both are found and only 4 is
 * reset.
 */
function saved(asker: Asker, { id, defaultTaskTemplate, schedule }: StoredTaskTemplate) {
  const rivals = defaultTaskTemplate ? ownTaskTemplates.by(asker, 'defaultTaskTemplate', 1) : [];
  for (const rival of rivals)
    if (rival.id !== id) taskTemplates(asker.store).update(rival.id, { defaultTaskTemplate: 0 });
  // A schedule has no id of its own, so it goes by its template's. Without a schedule, the key is
  // left out.
  return { tasktemplateId: id, ...(schedule && { schedule: { taskScheduleId: id } }) };
}

/**
 * Undoes what `entered` has folded together: `hasSchedule` is derived from the schedule. An entry
 * in `people` with neither a user nor a tag stands for whoever is logged in, so `loggedinuser` is
 * 1 just for that one.
 */
const sentTemplate = ({
  id,
  people,
  schedule,
  position: _position,
  ...template
}: StoredTaskTemplate): TaskTemplate => ({
  ...template,
  tasktemplateId: id,
  hasSchedule: schedule ? 1 : 0,
  schedule: schedule && { ...schedule, taskScheduleId: id },
  fullUsers: people.map((person) => ({ ...person, loggedinuser: person.userId || person.tagId ? 0 : 1 })),
});
