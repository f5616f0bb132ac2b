import { DateTime } from 'luxon';

import { fold } from '../../../../src/app/core/fold.model.ts';
import { Dates, ShowMe, Sort, type TaskFilter } from '../../../../src/app/tasks/filter/task-filter.model.ts';
import { isClosed, TaskStatus } from '../../../../src/app/tasks/task.model.ts';
import { users } from '../../../platform/accounts.ts';
import { isAtWork } from '../../../platform/credentials.ts';
import { withinDays, zoneOf } from '../../../platform/days.ts';
import { field, type FieldsOf, type Sent } from '../../../platform/fields.ts';
import { compareNames, passes, type TestsOf } from '../../../platform/lists.ts';
import type { Asker } from '../../../platform/owned.ts';
import type { Store } from '../../../platform/store.ts';
import { labelFilter, labelTest } from '../../labels/label-filter.service.ts';
import { nameTest, wordsOf } from '../../records/names.service.ts';
import { contacts, stays } from '../../records/records.service.ts';
import { rooms, roomsInBuildings } from '../../rooms/rooms.service.ts';
import { isPressing, ownTasks, type StoredTask } from '../tasks.service.ts';

/** The filter fields of task lists. To add a criterion, add a line here and its test in `selectTasks`. */
export const taskFilter = {
  customertabletId: field.id().optional(),
  /** Shows closed and archived tasks too. The page of a room uses it. */
  roomArchivedTask: field.flag(),
  generalFilter: field.list(field.oneOf(Object.values(ShowMe))),
  taskStatusFilter: field.list(field.oneOf(Object.values(TaskStatus))),
  showArchived: field.flag(),
  dateFilter: field
    .text(1)
    .must('one of its choices', (code) => Object.values<string>(Dates).includes(code))
    .like(Dates.today)
    .optional(),
  customStartDate: field.day().optional(),
  customEndDate: field.day().optional(),
  /** The time zone in which the user sees the tasks. */
  timeZone: field.timeZone().optional(),
  taskSort: field.oneOf(Object.values(Sort)).or(Sort.dueFirst),
  confirmationNum: field.text(200).optional(),
  nameSearch: field.text(200).optional(),
  roomTypeId: field.id().optional(),
  taskUsers: field.list(field.id()),
  /** 0 finds tasks without a department. */
  taskDepartments: field.list(field.id()),
  building: field.list(field.id()),
  rooms: field.list(field.id()),
  labels: labelFilter,
} satisfies FieldsOf<TaskFilter, 'memberOptions' | 'selectedFilterId'>;

type Filter = Sent<typeof taskFilter>;
type Test = (task: StoredTask) => unknown;
/** Fields that only say how another field is tested, and the order. */
type OtherField = 'roomArchivedTask' | 'customStartDate' | 'customEndDate' | 'timeZone' | 'taskSort';

/**
 * The tasks that match the filter and that the user may see, sorted. Closed tasks are included only `withClosed` or if the
 * filter names their status.
 */
export function selectTasks(asker: Asker, filter: Filter, { withClosed = false } = {}): StoredTask[] {
  const { store } = asker;
  const { generalFilter, taskUsers, taskDepartments, roomArchivedTask } = filter;
  const statuses: number[] = filter.taskStatusFilter;
  const [shown, labelled] = [showMeTests(asker), labelTest(filter.labels)];
  const inBuildings = roomsInBuildings(asker, filter.building);
  const confirmation = filter.confirmationNum?.toLowerCase() ?? '';
  const numberOf = ({ stayId }: StoredTask) =>
    stays(store)
      .get(stayId ?? 0)
      ?.confirmationNumber.toLowerCase();

  const tests: TestsOf<typeof taskFilter, Test, OtherField> = {
    showArchived: !roomArchivedTask && !filter.showArchived && (({ archived }) => !archived),
    taskStatusFilter: statuses.length
      ? ({ maintenancestatusId }) => statuses.includes(maintenancestatusId)
      : !roomArchivedTask && !withClosed && ((task) => task.archived || !isClosed(task)),
    customertabletId: filter.customertabletId && (({ roomId }) => roomId === filter.customertabletId),
    generalFilter: generalFilter.length && ((task) => generalFilter.some((code) => shown[code](task))),
    dateFilter: filter.dateFilter && dueTest(asker, filter),
    taskUsers: taskUsers.length && (({ people }) => people.some(({ userId }) => taskUsers.includes(userId ?? 0))),
    taskDepartments: taskDepartments.length && (({ departmentId }) => taskDepartments.includes(departmentId)),
    roomTypeId: filter.roomTypeId && (({ roomId }) => rooms(store).get(roomId ?? 0)?.roomTypeId === filter.roomTypeId),
    building: filter.building.length && (({ roomId }) => inBuildings.has(roomId ?? 0)),
    rooms: filter.rooms.length && (({ roomId }) => filter.rooms.includes(roomId ?? 0)),
    confirmationNum: confirmation && ((task) => numberOf(task)?.includes(confirmation)),
    nameSearch: filter.nameSearch && wordTest(store, filter.nameSearch),
    labels: labelled && (({ labels }) => labelled(labels)),
  };
  return sorted(store, ownTasks.list(asker).filter(passes(tests)), filter.taskSort);
}

/** The contact of a task: its own, or the guest of its stay. */
export const contactIdOf = (store: Store, { stayId, contactId }: StoredTask): number | null =>
  stays(store).get(stayId ?? 0)?.contactId ?? contactId;

/** Tests whether nobody who still works here is responsible for a task. */
function nobodysTest(store: Store, customerId: number): (task: StoredTask) => boolean {
  const staff = users(store).by('customerId', customerId);
  const atWork = new Set(staff.flatMap((user) => (isAtWork(store, user) ? user.id : [])));
  return ({ people }) => !people.some(({ userId, responsible }) => responsible && atWork.has(userId ?? 0));
}

/** The open tasks for which nobody is responsible any more after this user has left. */
export function tasksLeftBy(asker: Asker, userId: number): StoredTask[] {
  const isNobodys = nobodysTest(asker.store, asker.user.customerId);
  const isTheirs = ({ people }: StoredTask) => people.some((person) => person.responsible && person.userId === userId);
  return ownTasks.list(asker).filter((task) => !task.archived && !isClosed(task) && isTheirs(task) && isNobodys(task));
}

function showMeTests({ store, user }: Asker): Record<Filter['generalFilter'][number], Test> {
  return {
    [ShowMe.mine]: ({ people }) => people.some(({ userId }) => userId === user.id),
    [ShowMe.myDepartments]: ({ departmentId }) => user.departmentIds.includes(departmentId),
    [ShowMe.madeByMe]: ({ created }) => created.userId === user.id,
    [ShowMe.nobodys]: nobodysTest(store, user.customerId),
    [ShowMe.attention]: (task) => !task.archived && !isClosed(task) && (task.chatStatus || isPressing(task)),
  };
}

/**
 * Tests the due date. "Today" is the day at the property, but a task's day is the one that its row shows. The first and the
 * last day are included.
 */
function dueTest({ store, user }: Asker, { dateFilter, customStartDate, customEndDate, timeZone }: Filter): Test {
  const zone = zoneOf(store, user.customerId);
  const now = DateTime.local({ zone });
  if (dateFilter === Dates.none) return ({ due }) => !due;
  const isOverdue = (task: StoredTask) => !isClosed(task) && Date.parse(task.due ?? '') < now.toMillis();
  if (dateFilter === Dates.overdue) return isOverdue;
  const spans: Record<string, number[]> = {
    [Dates.today]: [0, 0],
    [Dates.tomorrow]: [1, 1],
    [Dates.coming]: [0, 6],
    [Dates.past]: [-7, -1],
  };
  const span = spans[dateFilter ?? '']?.map((days) => now.plus({ days }).toISODate());
  const [first, last] = span ?? [customStartDate, customEndDate];
  const isWithin = withinDays(timeZone ?? zone, first, last);
  // Overdue tasks also belong to today's work.
  return (task) => (task.due && isWithin(task.due)) || (dateFilter === Dates.today && isOverdue(task));
}

/** Finds tasks by the guest's name or by words in the description. */
function wordTest(store: Store, typed: string | null): Test {
  const [words, named] = [wordsOf(typed), nameTest(typed)];
  return (task) => {
    const [guest, text] = [contacts(store).get(contactIdOf(store, task) ?? 0), fold(task.issueDesc)];
    return (guest && named?.(guest)) || words.every((word) => text.includes(word));
  };
}

const { inProgress, hold, unassigned, assigned, complete, canceled } = TaskStatus;
const statusOrder: number[] = [inProgress, hold, unassigned, assigned, complete, canceled];

/** Sorts tasks as requested. Tasks that are equal by this order are sorted by due date. */
function sorted(store: Store, found: StoredTask[], order: Filter['taskSort']): StoredTask[] {
  const entries = found.map((task) => ({
    task,
    due: task.due ? Date.parse(task.due) : Number.MAX_SAFE_INTEGER,
    room: rooms(store).get(task.roomId ?? 0)?.LocationNumber ?? '',
  }));
  type Entry = (typeof entries)[number];
  const age = ({ task }: Entry) => Date.parse(task.created.at);
  const stage = ({ task }: Entry) => statusOrder.indexOf(task.maintenancestatusId);
  const orders: Record<typeof order, (a: Entry, b: Entry) => number> = {
    [Sort.dueFirst]: () => 0,
    [Sort.dueLast]: (a, b) => Number(!a.task.due) - Number(!b.task.due) || b.due - a.due,
    [Sort.newest]: (a, b) => age(b) - age(a),
    [Sort.oldest]: (a, b) => age(a) - age(b),
    [Sort.room]: (a, b) => Number(!a.room) - Number(!b.room) || compareNames(a.room, b.room),
    [Sort.status]: (a, b) => stage(a) - stage(b),
  };
  return entries.sort((a, b) => orders[order](a, b) || a.due - b.due).map(({ task }) => task);
}
