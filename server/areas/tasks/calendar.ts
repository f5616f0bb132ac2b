import type { TaskCalendarReply } from '../../../src/app/tasks/calendar/task-calendar.model.ts';
import { MemberOption } from '../../../src/app/tasks/filter/task-filter.model.ts';
import { isClosed } from '../../../src/app/tasks/task.model.ts';
import { ownUsers } from '../../platform/accounts.ts';
import { isAtWork } from '../../platform/credentials.ts';
import { dayPlus } from '../../platform/days.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type Sent } from '../../platform/fields.ts';
import { compareNames } from '../../platform/lists.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { fullName, listedEmployees } from '../staff/staff.service.ts';
import { taskShower } from './board.service.ts';
import { selectTasks, taskFilter } from './filter/task-filter.service.ts';
import { inZone, storedMoment } from './planning/dates.ts';
import { keepSeriesUp } from './planning/repeating.ts';
import type { Person, StoredTask } from './tasks.service.ts';
import { changeAndTell, withPeople } from './work/work.service.ts';
import { task } from './work/work.ts';

const period = {
  ...taskFilter,
  memberOptions: field.oneOf(Object.values(MemberOption)).optional(),
  overdueDate: field.day(),
  beforeDate: field.day(),
  taskStartDate: field.day().optional(),
  endStartDate: field.day().optional(),
  startDate: field.day().optional(),
};

const row = field.group({ userData: field.group({ user: field.record(ownUsers).optional().sentAs('userId') }) });
const moment = field
  .text(40)
  .must('a date and time', (text) => inZone(text, 'utc').isValid)
  .like('2030-01-15T12:00:00Z')
  .optional();

const operation = {
  actions: field.list(field.oneOf(['respChange', 'dateChange']), 2).must('a change', (actions) => actions.length),
  drop: field
    .group({
      respChange: field.group({ addUser: row, removeUser: row }),
      dateChange: field.group({ newDueDate: moment, newReminderDate: moment }),
      taskDetails: field.group({ task, duedate: moment }),
    })
    .sentAs('taskCalendarActionOp'),
};

type Drop = Sent<typeof operation>['drop'];

export function addCalendar(server: Server): void {
  server.post('/maintenance/getReqsGroupedByUser', 'taskManager', period, (call) => {
    keepSeriesUp(call.store, call.customer.id);
    return groupedByUser(call);
  });

  server.post('/maintenance/taskCalendarOp', 'taskManager', operation, (call) => {
    const { actions, drop } = call.sent;
    const before = drop.taskDetails.task;
    if (isClosed(before)) throw new Refusal(409, 'This task is closed already');
    const after = changeAndTell(server, call, before, {
      ...(actions.includes('respChange') && withPeople(call.store, before, handedOver(call, drop))),
      ...(actions.includes('dateChange') && movedDates(drop, call.customer.timeZone)),
    });
    return { fulltask: taskShower(call)(after) };
  });
}

const dayAfter = (day: string) => dayPlus(day, { days: 1 });

function groupedByUser(call: Call<typeof period>): TaskCalendarReply {
  const { store, sent } = call;
  const { memberOptions, taskUsers, overdueDate, beforeDate, taskStartDate, endStartDate } = sent;
  // In time zones east of UTC, the console sends each day one day too early. So the period includes one more day.
  const until = dayAfter(beforeDate);
  // The user filter only chooses the rows. Unassigned tasks are always included, so that they can be dragged to a user.
  const found = selectTasks(call, { ...sent, taskUsers: [] }, { withClosed: true }).filter(
    ({ due }) => due && due >= overdueDate && due < until,
  );
  const shown = found.map(taskShower(call));
  const isEarly = taskStartDate && sent.startDate === dayAfter(taskStartDate);
  const [first, end] = [taskStartDate, endStartDate].map((day) => day && (isEarly ? dayAfter(day) : day));

  const rows = listedEmployees(call).flatMap(({ userId, userName, firstName, lastName }) => {
    if ((taskUsers.length || memberOptions === MemberOption.chosen) && !taskUsers.includes(userId)) return [];
    const mappedTasks = shown.filter(({ fullUsers }) => fullUsers.some((user) => user.userId === userId));
    const isActive = isAtWork(store, ownUsers.get(call, userId));
    const isListed = {
      [MemberOption.withTasks]: mappedTasks.some(
        ({ duedate }) => !first || !end || (duedate! >= first && duedate! < end),
      ),
      [MemberOption.all]: true,
      [MemberOption.active]: isActive,
      [MemberOption.chosen]: true,
      // A user who has left is listed while tasks are assigned to them, so that these can be given to others.
      unsaid: isActive || mappedTasks.length > 0,
    }[memberOptions ?? 'unsaid'];
    return isListed ? { userId, userName, firstName, lastName, mappedTasks } : [];
  });
  return {
    filteredTasks: rows.sort((a, b) => compareNames(fullName(store, a.userId), fullName(store, b.userId))),
    unassignedTasks: shown.filter(({ fullUsers }) => !fullUsers.some(({ userId }) => userId)),
  };
}

const outdated = () => new Refusal(409, 'Somebody else has just changed this task');

/** Replaces the user from whose row the card was dragged by the one on whose row it was dropped. */
function handedOver({ store }: Asker, { respChange, taskDetails }: Drop): Person[] {
  const { people } = taskDetails.task;
  const [added, removed] = [respChange.addUser.userData.user, respChange.removeUser.userData.user];
  if (!added) throw new Refusal(400, 'Say who is to take the task');
  if (!isAtWork(store, added)) throw new Refusal(409, `${fullName(store, added.id)} is no longer active`);
  const places = people.filter(({ userId }) => userId && (!removed || userId === removed.id));
  if (Boolean(removed) !== places.length > 0 || people.some(({ userId }) => userId === added.id)) throw outdated();
  const responsible = !removed || places.some((place) => place.responsible) ? 1 : 0;
  return [...people.filter((person) => !places.includes(person)), { userId: added.id, responsible }];
}

function movedDates({ dateChange, taskDetails }: Drop, zone: string): Pick<StoredTask, 'due' | 'reminder'> {
  const { task, duedate } = taskDetails;
  if (!dateChange.newDueDate) throw new Refusal(400, 'Say when the task is due');
  if (duedate && Date.parse(duedate) !== Date.parse(task.due ?? '')) throw outdated();
  // Midnight with an offset stands for a day. It is the same day at the property, whatever the offset.
  const stored = (text: string) => storedMoment(inZone(/T00:00:00[+-]/.test(text) ? text.slice(0, 10) : text, zone));
  const { newDueDate, newReminderDate } = dateChange;
  return { due: stored(newDueDate), reminder: newReminderDate ? stored(newReminderDate) : task.reminder };
}
