import type { TaskSchedule } from '../../../../src/app/tasks/task.model.ts';
import { todayOf, zoneOf } from '../../../platform/days.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Store } from '../../../platform/store.ts';
import { allSeries, changedPlan, planOf, type Series } from '../series.ts';
import { type StoredTask, tasks } from '../tasks.service.ts';
import { calledOff, isCalledOff, isUnstarted, mayCallOff, reopened, unstarted } from '../unstarted.ts';
import { countedAgain, inZone, isOfPeriod, movedWith, storedMoment } from './dates.ts';
import { withoutLeavers } from './people.ts';
import { placeNow } from './place.ts';
import { allDates, datesAt, endingBy, isWithin, lastDayOf, noDay, rhythmOf } from './series-days.ts';

/** The first 30 tasks of a repetition are created at once, all later ones 30 days before they are due. */
const ahead = { tasks: 30, days: 30 };

export const tooShort = () => new Refusal(400, 'The repetition ends before this task is due');

/**
 * Makes a task the first one of a new repetition, which starts on the day `from` or later, and adds the next tasks. If the
 * repetition has no such day yet, the task is removed. It is created again if the stay gets longer.
 */
export function startSeries(store: Store, task: StoredTask, schedule: TaskSchedule, offset?: string, from?: string) {
  const planned = { ...planOf(task), ...startOf(task), customerId: task.customerId };
  const ending = endingBy(store, planned, schedule, offset);
  const series = allSeries(store).insert({ ...planned, ...ending, made: 0, next: planned.start, stopped: false });
  const first = putFirst(store, series, task, from);
  if (!first) tasks(store).remove(task.id);
  return first;
}

/** The start of a repetition, taken from its first task. The dates of all other tasks are calculated from it. */
function startOf({ due, counted, reminder }: StoredTask): Pick<Series, 'start' | 'counted' | 'reminder'> {
  if (!due) throw new Refusal(400, 'A repeating task needs a due date');
  return { start: due, counted: counted?.due, reminder };
}

/** Puts the task on the first free day of the repetition, if there is one, and adds the next tasks. */
function putFirst(store: Store, series: Series, task: StoredTask, from = noDay): StoredTask | undefined {
  const taken = new Set(tasksOf(store, series).flatMap(({ id, day }) => (id === task.id ? [] : day)));
  const first = allDates(store, series).find(({ day }) => day >= from && !taken.has(day));
  if (!first) return undefined;
  const started = tasks(store).update(task.id, { ...first, counted: null, seriesId: series.id });
  addComing(store, fromStart(store, series));
  return started;
}

/** Cancels the later tasks of a repetition for good: they don't come back when the stay gets longer. */
function letGo(store: Store, series: Series, { day: last }: StoredTask): void {
  const isLater = ({ day }: StoredTask) => day! > last!;
  callOff(store, series.id, isLater);
  for (const task of tasks(store).by('seriesId', series.id))
    if (isLater(task) && isCalledOff(task)) tasks(store).update(task.id, { seriesId: null });
}

/**
 * Changes a repetition as entered in the form of one of its tasks. With a new end, the repetition continues. With a new rhythm,
 * a new one starts with this task.
 */
export function reschedule(
  store: Store,
  before: StoredTask,
  task: StoredTask,
  schedule: TaskSchedule | null,
  offset?: string,
): void {
  const found = allSeries(store).get(task.seriesId ?? 0);
  const series = found?.stopped ? undefined : found;
  if (JSON.stringify(series?.schedule ?? null) === JSON.stringify(schedule)) return;
  if (series && schedule && rhythmOf(series.schedule) === rhythmOf(schedule)) {
    const ended = { ...series, ...endingBy(store, series, schedule, offset) };
    const isLeftOut = settle(store, ended).some(({ id, calledOff }) => calledOff && id === task.id);
    if (isLeftOut || allDates(store, ended).next().done) throw tooShort();
    return;
  }
  if (series) letGo(store, series, task);
  if (!schedule) return void allSeries(store).update(series!.id, { stopped: true });
  const planned = series && { ...series, ...changedPlan(series, before, task), ...startOf(task) };
  const first = planned
    ? putFirst(store, { ...planned, ...endingBy(store, planned, schedule, offset) }, task)
    : startSeries(store, task, schedule, offset);
  if (!first) throw tooShort();
}

/** The repetitions of which all waiting tasks are selected. A single task doesn't stand for its repetition. */
export function wholeSeries(store: Store, chosen: readonly StoredTask[]): Series[] {
  const waits = (task: StoredTask) => isUnstarted(store, task) && (task.due ?? '') >= todayOf(store, task.customerId);
  return [...Map.groupBy(chosen.filter(waits), ({ seriesId }) => seriesId)].flatMap(([seriesId, days]) => {
    const series = allSeries(store).get(seriesId ?? 0);
    if (!series || series.stopped || days.length < 2) return [];
    return tasks(store).by('seriesId', series.id).filter(waits).length === days.length ? series : [];
  });
}

/** Adds the tasks that are due soon. If a departure has moved or a stay is cancelled, adds or cancels tasks accordingly. */
export function keepSeriesUp(store: Store, customerId: number): void {
  for (const series of allSeries(store).by('customerId', customerId)) keepUp(store, series);
}

/** Like `keepSeriesUp`, for a single stay. Returns the cancelled tasks and the first new one. */
export const keepStayUp = (store: Store, stayId: number): StoredTask[] =>
  allSeries(store)
    .by('stayId', stayId)
    .flatMap((series) => keepUp(store, series));

/** Stops the repetitions of a cancelled stay for good, so that they don't start again. */
export function stopEnded(store: Store, stayId: number): void {
  for (const { id, lastDay } of allSeries(store).by('stayId', stayId))
    if (lastDay === noDay) allSeries(store).update(id, { stopped: true });
}

/**
 * Joins the repetitions of two stays that are merged. If both have the same work at the same times, one continues and takes
 * over the other's tasks. On days with two tasks, one is cancelled. Returns the cancelled tasks.
 */
export function joinSeries(store: Store, stayId: number, targetId: number): StoredTask[] {
  const running = (id: number) =>
    allSeries(store)
      .by('stayId', id)
      .filter(({ stopped }) => !stopped);
  const workOf = ({ issueDesc, departmentId, schedule, start }: Series) =>
    JSON.stringify([issueDesc, departmentId, rhythmOf(schedule), start.slice(11, 16)]);

  return running(stayId).flatMap((series) => {
    const target = running(targetId).find((candidate) => workOf(candidate) === workOf(series));
    if (!target) return [];
    // Usually the target's repetition continues. The other one does if it starts earlier and reaches the target's first day in
    // the same rhythm, and if the target's dates don't depend on its stay.
    const { day, due: begins } = datesAt(store, target, 0);
    const leadsThere = () =>
      allDates(store, { ...series, lastDay: day })
        .drop(1)
        .some(({ due }) => due === begins);
    const isFirst = series.schedule.endType === 'departure' && !isOfPeriod(target.counted) && leadsThere();
    const [standing, ending] = isFirst ? [{ ...series, counted: undefined }, target] : [target, series];
    const present = Map.groupBy(tasksOf(store, standing), ({ day }) => day);
    allSeries(store).update(ending.id, { stopped: true });
    fromStart(store, { ...standing, lastDay: null });
    return tasksOf(store, ending).flatMap((task) => {
      tasks(store).update(task.id, { seriesId: standing.id });
      const both = [task, ...(present.get(task.day) ?? [])];
      const doubled = both.length > 1 && both.find((candidate) => mayCallOff(store, candidate));
      return doubled ? tasks(store).update(doubled.id, calledOff) : [];
    });
  });
}

function keepUp(store: Store, series: Series): StoredTask[] {
  if (series.stopped) return [];
  const lastDay = lastDayOf(store, series);
  return lastDay === series.lastDay ? addComing(store, series).slice(0, 1) : settle(store, { ...series, lastDay });
}

/**
 * Cancels the tasks after the new end and adds the missing ones before it. Returns the cancelled tasks and the first new one.
 */
function settle(store: Store, ended: Series): StoredTask[] {
  const series = fromStart(store, ended);
  const lastDay = series.lastDay ?? datesAt(store, series, series.schedule.endCount! - 1).day;
  const late = callOff(store, series.id, (task) => {
    // If somebody has changed the task or its time, only its day counts, not the time of the check-out.
    const isPlanned = isAsPlanned(series, task) && task.issueDesc === series.issueDesc;
    return task.due !== null && !isWithin({ ...series, lastDay }, 0, isPlanned ? task.due : task.due.slice(0, 10));
  });
  return [...late, ...addComing(store, series).slice(0, 1)];
}

/** Starts looking for missing tasks from the first day again. */
const fromStart = (store: Store, series: Series): Series =>
  allSeries(store).update(series.id, { ...series, made: 0, next: datesAt(store, series, 0).due });

/**
 * Adds the tasks that are due soon. Past days and days that have a task are skipped. A task that the server has cancelled is
 * restored.
 */
function addComing(store: Store, series: Series): StoredTask[] {
  const { customerId, id: seriesId } = series;
  const [today, horizon] = [todayOf(store, customerId), Date.now() + ahead.days * 86_400_000];
  let { made, next } = series;
  const isComing = () => isWithin(series, made, next) && (made < ahead.tasks || Date.parse(next) < horizon);
  if (!isComing()) return [];

  const present = Map.groupBy(tasks(store).by('seriesId', seriesId), ({ day }) => day);
  const coming: StoredTask[] = [];
  for (; isComing(); next = datesAt(store, series, ++made).due) {
    const day = next.slice(0, 10);
    const onDay = present.get(day) ?? [];
    if (day < today || !onDay.every(isCalledOff)) continue;
    const back = onDay.at(-1);
    const planned = { ...(back ?? planOf(series)), ...placeNow(store, back ?? series) };
    const dates = datesAt(store, series, made);
    const pattern = { ...planned, ...dates, people: withoutLeavers(store, planned.people) };
    coming.push(
      back
        ? tasks(store).update(back.id, { ...pattern, ...reopened(pattern) })
        : tasks(store).insert({ ...pattern, ...ofNothing, ...unstarted(pattern), ...dates, seriesId, customerId }),
    );
  }
  allSeries(store).update(seriesId, { made, next });
  return coming;
}

/** New tasks don't belong to the guest's request or message: only the first task does. */
const ofNothing = { orderId: null, messageGroupId: null, messageSentOn: null, counted: null };

/**
 * Calculates a repetition again if it depends on the dates of the stay. Returns the changes for each task that nobody has
 * started. Dates that were set by hand are kept.
 */
export function restartSeries(store: Store, stayId: number): (task: StoredTask) => Partial<StoredTask> {
  const changes = new Map(
    allSeries(store)
      .by('stayId', stayId)
      .flatMap((before) => {
        const zone = zoneOf(store, before.customerId);
        const start = countedAgain(before.start, before.counted, 1, { store, zone, stayId, own: null })!;
        if (before.stopped || start === before.start) return [];
        const [from, to] = [inZone(before.start, zone), inZone(start, zone)];
        const reminder = before.reminder && storedMoment(movedWith(inZone(before.reminder, zone), from, to));
        const moved = { ...before, start, reminder, counted: { ...before.counted!, gave: start } };
        return moveTasks(store, before, fromStart(store, moved));
      }),
  );
  return ({ id }) => changes.get(id) ?? {};
}

/**
 * Gives the tasks their new days. Tasks that were started, done or set by hand keep their day, and the others get the free days
 * in order.
 */
function moveTasks(store: Store, before: Series, after: Series): [number, Partial<StoredTask>][] {
  const own = tasksOf(store, before).sort((a, b) => a.day!.localeCompare(b.day!));
  const [staying, moving] = [false, true].map((moves) =>
    own.filter((task) => (isUnstarted(store, task) && isAsPlanned(before, task)) === moves),
  );
  const today = todayOf(store, after.customerId);
  const days = allDates(store, { ...after, lastDay: lastDayOf(store, after) });
  const free = days.filter(({ day }) => day >= today && !staying!.some((task) => task.day === day));
  const at = (moment: string) => inZone(moment, zoneOf(store, after.customerId));
  return moving!.map((task) => {
    const dates = free.next().value;
    if (!dates) return [task.id, mayCallOff(store, task) ? calledOff : {}];
    const { day, due } = dates;
    if (due === task.due) return [task.id, {}];
    const reminder = task.reminder && storedMoment(movedWith(at(task.reminder), at(task.due!), at(due)));
    return [task.id, { day, due, reminder }];
  });
}

/** Whether the task is due at the planned time, so nobody has set its date by hand. */
const isAsPlanned = ({ start }: Series, { day, due }: StoredTask): boolean =>
  due?.slice(0, 16) === `${day}${start.slice(10, 16)}`;

/** The tasks of a repetition, without those that the server has cancelled. */
const tasksOf = (store: Store, { id }: Series): StoredTask[] =>
  tasks(store)
    .by('seriesId', id)
    .filter((task) => !isCalledOff(task));

const callOff = (store: Store, seriesId: number, which: (task: StoredTask) => boolean): StoredTask[] =>
  tasks(store)
    .by('seriesId', seriesId)
    .filter((task) => which(task) && mayCallOff(store, task))
    .map(({ id }) => tasks(store).update(id, calledOff));
