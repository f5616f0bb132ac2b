/*
 * Answers the task form's events for new and changed tasks, and a request for the users that
 * labels hold. Both events first settle the link, because the dates, people and labels in planned
 * depend on it. New tasks then go to addTasks as one plan for each link, while a changed task is
 * written here, its repetition is adjusted and the result is announced.
 */
import { DateTime } from 'luxon';

import type { LabelValue } from '../../../../src/app/labels/label.model.ts';
import { taskAddresses } from '../../../../src/app/tasks/task.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import { ownRequests } from '../../journey/journey.service.ts';
import { labels } from '../../labels/labels.service.ts';
import { companyLimit } from '../../record-views/record-view.service.ts';
import { acceptedLabels } from '../../records/label-values.service.ts';
import { linkableContacts, linkableStays, type Stay, stays } from '../../records/records.service.ts';
import { ownRooms } from '../../rooms/rooms.service.ts';
import { checked } from '../series.ts';
import { taskFieldsOf } from '../task-fields.ts';
import { taskLabelValue } from '../task-labels.ts';
import { deedOf, type StoredTask, type TaskLink, tasks } from '../tasks.service.ts';
import { addedEvent } from '../telling.ts';
import { barePlan } from '../unstarted.ts';
import { task } from '../work/work.ts';
import { changeAndTell, withPeople } from '../work/work.service.ts';
import { inZone, type RelativeDate, relativeMoment, storedMoment, withDue } from './dates.ts';
import { peopleOn, valuesAround } from './people.ts';
import { addTasks } from './planning.service.ts';
import { reschedule } from './repeating.ts';
import { taskForm } from './task-form.ts';

const newTask = {
  ...taskForm,
  contactId: field.idOf(linkableContacts).optional().sentAs('guestMasterId'),
  stays: field.list(field.record(linkableStays), 1000).sentAs('customerGuestInstanceArray'),
  linkedorders: field.list(field.record(ownRequests), 1),
};

const labelQuestion = {
  tagids: field.list(field.id()),
  guestid: field.idOf(linkableStays).optional(),
  unitId: field.list(field.idOf(ownRooms), 1000),
};

type FormCall = Call<typeof taskForm>;

export function addPlanning(server: Server): void {
  const { store, events } = server;
  for (const event of ['newTask', 'updateTask']) events.refusals.set(event, 'taskError');

  events.on('newTask', 'taskManager', newTask, (call) => {
    const { sent } = call;
    const orderId = sent.linkedorders[0]?.id ?? null;
    const plans = newLinks(call).map((link) => ({ ...barePlan(''), ...planned(call, link), orderId }));
    // The switch decides, not the schedule: the form may send one while the repetition is off.
    const schedule = sent.reccurring ? checked(sent.schedule) : null;
    const { scheduleOffset, acknowledge } = sent;
    const making = { schedule, scheduleOffset, acknowledge: Boolean(acknowledge), sessionId: call.session.id };
    const [first] = addTasks(server, call, plans, making);
    // The reply waits for the commit, so the client doesn't hear of a task that is rolled back. It
    // describes the first task only, however many links there were.
    store.afterCommit(() => call.reply('taskAdded', addedEvent(first!, 1)));
  });

  events.on('updateTask', 'taskManager', { task, ...taskForm }, (call) => {
    const { task: before, acknowledge, reccurring, schedule, scheduleOffset } = call.sent;
    // The entries after the plan override it: another room clears madeForRoomId, an
    // acknowledgement is stamped only once, and another survey sets answered back to 0.
    const plan = planned(call, changedLink(call, before), before);
    const changes = {
      ...plan,
      // Status and work periods are changed by the work on the task. The form may hold older ones.
      ...withPeople(store, before, plan.people),
      ...(plan.roomId !== before.roomId && { madeForRoomId: null }),
      ...(acknowledge && !before.acknowledged && { acknowledged: deedOf(call) }),
      ...(plan.tasksurveyId !== before.tasksurveyId && { answered: 0 }),
    };
    const changed = tasks(store).update(before.id, changes);
    // This needs the row from before the update as well as the new one, to see what has changed.
    // Null means that the task is not to repeat.
    reschedule(store, before, changed, reccurring ? checked(schedule) : null, scheduleOffset);
    changeAndTell(server, call, before, {}, 'taskUpdated');
  });

  // The stay and the rooms are looked up separately, so one label can come back with several
  // users. Labels without a user are left out.
  server.post(taskAddresses.labelUsers, 'taskManager', labelQuestion, ({ sent }) =>
    [{ stayId: sent.guestid, roomId: null }, ...sent.unitId.map((roomId) => ({ stayId: null, roomId }))]
      .flatMap((link) => valuesAround(store, link))
      .flatMap(({ tagId, valueuser }) =>
        valueuser && sent.tagids.includes(tagId) ? { tagId, userId: valueuser } : [],
      ),
  );
}

const nothing: TaskLink = { stayId: null, contactId: null, roomId: null };
const toStay = ({ id, roomId }: Stay): TaskLink => ({ ...nothing, stayId: id, roomId });

/** What the new tasks are about. The form creates a task for each of these links. */
function newLinks(call: Call<typeof newTask>): TaskLink[] {
  const { stay, stays: several, contactId, roomIds, linkedorders } = call.sent;
  // A subject is a kind and an id with a space between: "stay 12" gives "stay" and "12". Without a
  // linked request both are undefined, and the form's own fields decide.
  const [kind, id] = linkedorders[0]?.subject.split(' ') ?? [];
  if (kind === 'stay') return [toStay(stays(call.store).get(Number(id))!)];
  if (kind) return [{ ...nothing, [kind === 'room' ? 'roomId' : 'contactId']: Number(id) }];
  if (several.length) return [...new Set(several)].map(toStay);
  if (stay) return [toStay(stay)];
  if (contactId) return [{ ...nothing, contactId }];
  if (companyLimit(call)) throw new Refusal(403, 'Link the task to a stay of your company');
  // Empty entries and duplicates go: 3, null, 3, 5 gives two tasks, for rooms 3 and 5. If nothing
  // is left, there is still one task, without a link.
  const chosen = [...new Set(roomIds.filter(Boolean))];
  return chosen.length ? chosen.map((roomId) => ({ ...nothing, roomId })) : [nothing];
}

function changedLink(call: FormCall, { stayId, contactId, roomId }: StoredTask): TaskLink {
  const { stay, roomIds } = call.sent;
  // With the same stay, the task keeps its stored room, even if the stay has another one by now. A
  // different stay brings its own room.
  if (stay) return stay.id === stayId ? { stayId, contactId, roomId } : toStay(stay);
  if (companyLimit(call) && !contactId) throw new Refusal(403, 'Link the task to a stay of your company');
  // An existing task stays a single task, so only the first room counts.
  return { stayId: null, contactId, roomId: roomIds[0] ?? null };
}

function planned(call: FormCall, link: TaskLink, before?: StoredTask) {
  const { store, user, sent } = call;
  // A list that the form doesn't send keeps the stored people of that kind. An empty list removes
  // them.
  const stored = (responsible: 0 | 1) => before?.people.filter((person) => person.responsible === responsible) ?? [];
  const people = [...(sent.userRespIds ?? stored(1)), ...(sent.userMemberIds ?? stored(0))];
  return {
    ...taskFieldsOf(sent),
    ...link,
    ...datesOf(call, link, before),
    people: peopleOn(store, link, people, user.id),
    labels: acceptedLabels(call, before?.labels ?? [], labelsOf(call, before?.labels ?? [])),
  };
}

function datesOf({ store, customer, sent }: FormCall, { stayId }: TaskLink, before?: StoredTask) {
  const zone = customer.timeZone;
  const around = { store, zone, stayId, time: sent.dueTime };
  const fixed = (moment: string | null) => (moment ? inZone(moment, zone) : null);
  const dueAfter = {
    offset: sent.duedatedynamicoffset,
    timeframe: sent.dueAfterTypeId,
    anchor: sent.dueAfterDynamicId,
  };
  const remindBefore = {
    offset: sent.reminderdynamicoffset,
    timeframe: sent.reminderBeforeTypeId,
    anchor: sent.reminderBeforeDynamicId,
  };

  // A changed task still counts from its creation. Counting from now would move its due date with
  // each save.
  const created = before ? inZone(before.created.at, zone) : DateTime.local({ zone });
  const due = sent.dynamicDue ? relativeMoment(dueAfter, 1, { ...around, own: created }) : fixed(sent.dueDate);
  // A calculated reminder comes first, then one at the due moment, then a fixed date.
  const reminderOf = () => {
    if (sent.dynamicReminder) return relativeMoment(remindBefore, -1, { ...around, own: due });
    return sent.useDue ? due : fixed(sent.reminderDate);
  };
  const reminder = sent.reminder ? reminderOf() : null;
  const dates = { due: due && storedMoment(due), reminder: reminder && storedMoment(reminder) };

  // The form shows a calculated date like a fixed one. If the user hasn't changed it, it stays a calculated date.
  const known = before?.stayId === stayId ? before.counted : null;
  // A rule is recorded together with the moment it gave. Without a rule or a moment the result is
  // undefined, which lets the stored rule through, but only if the task keeps its stay.
  const counted = (gave: string | null, by: RelativeDate | false) =>
    by && gave ? { ...by, time: sent.dueTime, gave } : undefined;
  // A reminder at the due moment is recorded as a rule too, not as a fixed date.
  const reminding = sent.dynamicReminder ? remindBefore : Boolean(sent.useDue) && withDue;
  return {
    ...dates,
    counted: {
      due: counted(dates.due, Boolean(sent.dynamicDue) && dueAfter) ?? known?.due,
      reminder: counted(dates.reminder, reminding) ?? known?.reminder,
    },
  };
}

/** Labels that are fields of the form are replaced by `additionalFields`, all other labels by `tags`. */
function labelsOf(call: FormCall, stored: readonly LabelValue[]): LabelValue[] {
  const { tags, additionalFields } = call.sent;
  // A missing list leaves its stored labels alone, while an empty one removes them. An inactive
  // label of the form keeps its value even when additionalFields is sent.
  const isKept = ({ tagId }: LabelValue) => {
    const label = labels(call.store).get(tagId);
    if (label?.updateGuestDisplay === 1) return !additionalFields || !label.active;
    return !tags || tags.some((entry) => entry.tagId === tagId);
  };
  const entered = [...(tags ?? []), ...(additionalFields ?? [])].flatMap(({ tag, value }) =>
    tag ? taskLabelValue(call, tag.taskLabel, value) : [],
  );
  // The last value for a label wins but takes the place of the first: stored 5=a, 7=b and entered
  // 5=c give 5=c, 7=b.
  return [...new Map([...stored.filter(isKept), ...entered].map((value) => [value.tagId, value])).values()];
}
