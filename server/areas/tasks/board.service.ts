/*
 * Turns stored tasks into the shape that the console shows and groups them by department. The work
 * is done by the function that taskShower returns: what holds for the whole list is looked up when
 * it is made, and the rest, such as guest, room and series, for each task. It also remembers
 * checklist totals, so one such function should serve one list and not be kept, or later changes
 * to a survey would not show. Nothing is written to the store.
 */
import { LabelValueType, type LabelValue } from '../../../src/app/labels/label.model.ts';
import { isClosed, statusNames, type Task, type TaskGroup } from '../../../src/app/tasks/task.model.ts';
import { users } from '../../platform/accounts.ts';
import { compareNames } from '../../platform/lists.ts';
import type { Asker } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { companies } from '../companies/companies.service.ts';
import { journeyEntries } from '../journey/journey.service.ts';
import { buildingLabel, labels, listValues } from '../labels/labels.service.ts';
import { companyLimit } from '../record-views/record-view.service.ts';
import { shownValue } from '../records/label-values.service.ts';
import { contacts, personName, stays } from '../records/records.service.ts';
import { realRoom, rooms } from '../rooms/rooms.service.ts';
import { departments, fullName } from '../staff/staff.service.ts';
import { groupsOf, surveys } from '../surveys/surveys.service.ts';
import { allSeries } from './series.ts';
import { taskFieldsOf } from './task-fields.ts';
import { isPressing, type StoredTask, workPeriods } from './tasks.service.ts';

/** Groups tasks by department, sorted by its name. Tasks without a department come last. */
export function board(asker: Asker, selected: StoredTask[]): TaskGroup[] {
  // The function is made once for the whole list, so its lookups are shared. Grouping goes by id,
  // so two departments with the same name stay apart. A group exists only if it has a task, which
  // is why the first one can be read for the name; an empty name becomes "General".
  return [...Map.groupBy(selected.map(taskShower(asker)), ({ departmentId }) => departmentId)]
    .map(([departmentId, tasks]) => ({ departmentId, groupName: tasks[0]!.Description || 'General', tasks }))
    .sort((a, b) => Number(!a.departmentId) - Number(!b.departmentId) || compareNames(a.groupName, b.groupName));
}

/** Returns a function that turns stored tasks into those of the console. It looks up what several tasks share only once. */
export function taskShower(asker: Asker): (task: StoredTask) => Task {
  const { store, user } = asker;
  const structure = buildingLabel(store, user.customerId);
  // Users who are limited to a company don't see the login names of staff.
  const hidesLogins = Boolean(companyLimit(asker));
  // Limited users get the full name instead of the login name. An empty or missing name becomes
  // null either way.
  const loginOf = (id: number | null | undefined) =>
    (hidesLogins ? fullName(store, id) : users(store).get(id ?? 0)?.username) || null;
  const totals = new Map<number, number>();
  const totalOf = (surveyId: number) => {
    // Asks whether the survey is known, not whether its total is above 0, so that a total of 0 is
    // remembered as well.
    if (!totals.has(surveyId)) totals.set(surveyId, questionCount(store, surveyId));
    return totals.get(surveyId);
  };

  return (task) => {
    // The guest of the stay comes first. The task's own contact is used only if there is no stay
    // or the stay has no contact.
    const guest = contacts(store).get(stays(store).get(task.stayId ?? 0)?.contactId ?? task.contactId ?? 0);
    const guestName = guest ? personName(guest) : null;
    const room = rooms(store).get(task.roomId ?? 0);
    // Goes from the room to its value for the building label, and from there to the entry in the
    // list of buildings. If a step finds nothing, the building's fields are null.
    const building = listValues(store).get(room?.labels.find(({ tagId }) => tagId === structure?.id)?.valuelist ?? 0);
    // A stopped series is found here too, but the task is then shown as not recurring and without
    // a schedule.
    const series = allSeries(store).get(task.seriesId ?? 0);
    // Archived and closed tasks show neither a chat status nor that they are pressing.
    const isOpen = !task.archived && !isClosed(task);
    // A field that comes after taskFieldsOf wins over one of the same name from it. Description
    // holds the name of the department, which board uses for its groups, and is empty if there is
    // none.
    return {
      maintenanceId: task.id,
      ...taskFieldsOf(task),
      Description: departments(store).get(task.departmentId)?.departmentName ?? '',
      maintenancestatusId: task.maintenancestatusId,
      statusname: statusNames[task.maintenancestatusId]!,
      archived: task.archived,
      chatStatus: isOpen ? task.chatStatus : 0,
      taskStatus: isOpen && isPressing(task) ? 1 : 0,
      customerGuestInstanceId: task.stayId,
      guestMasterId: task.contactId,
      displayName: guestName,
      companyId: guest?.companyId ?? null,
      companyname: companies(store).get(guest?.companyId ?? 0)?.companyname ?? null,
      customerTabletId: task.roomId,
      roomNum: room?.LocationNumber ?? null,
      madeForRoom: realRoom(store, { roomId: task.madeForRoomId ?? null })?.LocationNumber ?? null,
      buildingtagId: building?.id ?? null,
      buildingName: building?.valuename ?? null,
      buildingLocation: building?.address?.streetAddress1 ?? null,
      ...(task.orderId && {
        orderId: task.orderId,
        orderGuestId: task.stayId,
        orderComment: journeyEntries(store).get(task.orderId)?.details.message ?? null,
        reqcustomerGuestInstanceId: task.stayId,
        displayNameRequest: guestName,
      }),
      ...(task.messageGroupId && {
        guestinstancemessagegroupId: task.messageGroupId,
        messageSentOn: task.messageSentOn,
      }),
      duedate: task.due,
      reminderDate: task.reminder,
      reccurring: series && !series.stopped ? 1 : 0,
      schedule: series && !series.stopped ? { ...series.schedule, taskScheduleId: series.id } : null,
      fullUsers: task.people.map(({ userId, tagId, responsible }) => {
        // An entry without a user gets undefined names instead of failing.
        const { firstName, lastName } = users(store).get(userId ?? 0) ?? {};
        // For a label, member is the opposite of responsible: responsible 1 gives 0, and
        // responsible 0 gives 1. Without a label, nothing is added to the entry.
        const label = tagId && { tagId, member: responsible ? 0 : 1 };
        return { userId, userName: loginOf(userId), firstName, lastName, responsible, ...label };
      }),
      createDate: task.created.at,
      acknowledgedate: task.acknowledged?.at ?? null,
      acknowledgeuserId: task.acknowledged?.userId ?? null,
      acknowledgeusername: fullName(store, task.acknowledged?.userId) || null,
      lastModifiedUserId: task.modified?.userId ?? null,
      lastModifiedBy: fullName(store, task.modified?.userId) || null,
      lastModifiedDate: task.modified?.at ?? null,
      completedBy: fullName(store, task.completed?.userId) || null,
      timeCompleted: task.completed?.at ?? null,
      worklog: workPeriods(store)
        .by('taskId', task.id)
        .map(({ id, userId, startTime, endTime, comment }) => ({
          maintenanceWorklogId: id,
          maintenanceId: task.id,
          userId,
          userName: fullName(store, userId),
          startTime,
          endTime,
          worklogComment: comment,
        })),
      tags: task.labels.flatMap((value) => shownTag(store, value)),
      totalChecklist: task.tasksurveyId && totalOf(task.tasksurveyId),
      answeredChecklist: task.answered,
    };
  };
}

/**
 * Counts the active questions of all groups: with one active and one inactive question in the
 * first group and one active in the second, the total is 2. Sub-questions count only if a group
 * lists them itself. A survey that isn't found counts as 0.
 */
function questionCount(store: Store, surveyId: number): number {
  const survey = surveys(store).get(surveyId);
  return survey
    ? groupsOf(store, survey).flatMap(({ questions }) => questions.filter(({ active }) => active)).length
    : 0;
}

const customLabel = 3;

/**
 * Returns an empty list if the label is gone, which flatMap then drops, so the task shows only
 * labels that still exist.
 */
function shownTag(store: Store, value: LabelValue) {
  const label = labels(store).get(value.tagId);
  if (!label) return [];
  const { tagName, color, updateGuestDisplay, tagValueTypeId } = label;
  // A yes or no label gets no text. The result is put after the spread stored value and so
  // replaces a value that came with it.
  const text = tagValueTypeId === LabelValueType.yesNo ? null : shownValue(store, value, tagValueTypeId);
  return { ...value, tagName, color, updateGuestDisplay, tagTypeId: customLabel, value: text };
}
