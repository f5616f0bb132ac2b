import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import type { TaskSchedule } from '../../../../src/app/tasks/task.model.ts';
import { todayOf, zoneOf } from '../../../platform/days.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Store } from '../../../platform/store.ts';
import { stays } from '../../records/records.service.ts';
import { type StoredTask, tasks } from '../tasks.service.ts';
import { countedAgain, inZone, isOfPeriod, movedWith, occurrenceAt, storedMoment } from './dates.ts';
import { placeNow } from './place.ts';
import { allSeries, type Series } from './series.ts';
import { calledOff, isCalledOff, isUnstarted, mayCallOff, reopened, unstarted } from './unstarted.ts';

/** A repetition makes so many tasks at once; later ones appear so many days before they are due. */
const ahead = { tasks: 30, days: 30 };

/**
 * Makes the task the first of a repetition, on its first day, and adds those that follow. One that `isNew` begins on the first
 * day that isn't over.
 */
export function startSeries(
  store: Store,
  task: StoredTask,
  schedule: TaskSchedule,
  { offset, isNew = false }: { offset?: string; isNew?: boolean },
): StoredTask {
  const { customerId, stayId, due, reminder, counted } = task;
  if (!due) throw new Refusal(400, 'A repeating task needs a due date');
  if (schedule.endType === 'departure' && !stayId) {
    throw new Refusal(400, 'A repetition that ends with the departure needs a stay');
  }
  const pickedOn = schedule.endType === 'on' ? { offset } : {};
  const ofTask = { customerId, stayId, start: due, counted: counted?.due, reminder };
  const draft = { ...ofTask, schedule, ...pickedOn, made: 0, next: due, stopped: false };
  const series = allSeries(store).insert({ ...draft, lastDay: lastDayOf(store, draft) });
  const today = todayOf(store, customerId);
  let occurrence = 0;
  let dates = datesAt(store, series, 0);
  if (!isWithin(series, 0, dates.due)) throw new Refusal(400, 'The repetition ends before its first task is due');
  while (isNew && dates.due.slice(0, 10) < today) {
    dates = datesAt(store, series, ++occurrence);
    if (!isWithin(series, occurrence, dates.due)) throw new Refusal(400, 'All days of this repetition are over');
  }
  const first = tasks(store).update(task.id, { ...dates, counted: null, seriesId: series.id, occurrence });
  addComing(store, fromStart(store, series));
  return first;
}

/** Ends a task's repetition with it. */
export function stopSeries(store: Store, { seriesId, occurrence }: StoredTask): void {
  if (!seriesId) return;
  allSeries(store).update(seriesId, { stopped: true });
  callOff(store, seriesId, (task) => task.occurrence > occurrence);
}

/** Adds the tasks whose time is coming, and follows stays whose departure has moved, or that are cancelled. */
export function keepSeriesUp(store: Store, customerId: number): void {
  for (const series of allSeries(store).by('customerId', customerId)) keepUp(store, series);
}

/** The same for one stay. Gives the tasks that are called off, and the first that comes. */
export const keepStayUp = (store: Store, stayId: number): StoredTask[] =>
  allSeries(store)
    .by('stayId', stayId)
    .flatMap((series) => keepUp(store, series));

/** Leaves the repetitions that have ended with a cancelled stay at that. */
export function stopEnded(store: Store, stayId: number): void {
  for (const { id, lastDay } of allSeries(store).by('stayId', stayId))
    if (lastDay === noDay) allSeries(store).update(id, { stopped: true });
}

/** Ends the repetitions of a stay that another one has just the same. Gives the tasks that are called off. */
export function stopDoubled(store: Store, stayId: number, otherId: number): StoredTask[] {
  const running = (id: number) =>
    allSeries(store)
      .by('stayId', id)
      .filter(({ stopped }) => !stopped);
  const workOf = ({ id, schedule, start }: Series) => {
    const { issueDesc, departmentId } = tasks(store).by('seriesId', id).at(-1)!;
    return JSON.stringify([issueDesc, departmentId, schedule, start.slice(11, 16)]);
  };
  const others = new Set(running(otherId).map(workOf));
  return running(stayId).flatMap((series) => {
    if (!others.has(workOf(series))) return [];
    allSeries(store).update(series.id, { stopped: true });
    return callOff(store, series.id, () => true);
  });
}

function keepUp(store: Store, series: Series): StoredTask[] {
  if (series.stopped) return [];
  const lastDay = lastDayOf(store, series);
  if (lastDay === series.lastDay) return addComing(store, series).slice(0, 1);
  const isLate = ({ due }: StoredTask) => lastDay !== null && due !== null && due.slice(0, 10) > lastDay;
  const late = callOff(store, series.id, isLate);
  return [...late, ...addComing(store, fromStart(store, { ...series, lastDay })).slice(0, 1)];
}

/** All its days are looked at again: some may have lost their task, or come to lie ahead. */
const fromStart = (store: Store, series: Series): Series =>
  allSeries(store).update(series.id, { ...series, made: 0, next: datesAt(store, series, 0).due });

/** A day that is over gets no task, and one that has its own no other. One that was called off comes back. */
function addComing(store: Store, series: Series): StoredTask[] {
  const { customerId, id: seriesId } = series;
  const [today, horizon] = [todayOf(store, customerId), Date.now() + ahead.days * 86_400_000];
  let { made, next } = series;
  const isComing = () => isWithin(series, made, next) && (made < ahead.tasks || Date.parse(next) < horizon);
  if (!isComing()) return [];

  const own = tasks(store).by('seriesId', seriesId);
  // What an earlier version has called off has no mark.
  const isFree = (task: StoredTask) => isCalledOff({ ...task, calledOff: task.calledOff ?? task.archived });
  const taken = new Set(own.flatMap((task) => (isFree(task) ? [] : task.occurrence)));
  const away = new Map(own.filter(isFree).map((task) => [task.occurrence, task]));
  const newest = own.at(-1)!;
  const coming: StoredTask[] = [];
  for (; isComing(); next = datesAt(store, series, ++made).due) {
    if (taken.has(made) || next.slice(0, 10) < today) continue;
    const back = away.get(made);
    const pattern = { ...(back ?? newest), ...placeNow(store, back ?? newest) };
    const place = { ...datesAt(store, series, made), seriesId, occurrence: made };
    coming.push(
      back
        ? tasks(store).update(back.id, { ...pattern, ...reopened(pattern), ...place })
        : tasks(store).insert({ ...pattern, id: undefined, ...unstarted(pattern), ...ofNothing, ...place }),
    );
  }
  allSeries(store).update(seriesId, { made, next });
  return coming;
}

/** What a guest has asked for once is done with the first task. */
const ofNothing = { orderId: null, messageGroupId: null, messageSentOn: null };

/**
 * Repetitions that count from a date of the stay start where that is now. Gives what changes on a task that nobody has begun: a
 * date that was set by hand stands.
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
        // Without a last day, the next look at it calls off what is late by now.
        const moved = { ...before, start, reminder, counted: { ...before.counted!, gave: start }, lastDay: null };
        return moveTasks(store, before, fromStart(store, moved));
      }),
  );
  return ({ id }) => changes.get(id) ?? {};
}

/** What was begun, done or set by hand keeps its day. The others take the days that are free then, in turn. */
function moveTasks(store: Store, before: Series, after: Series): [number, Partial<StoredTask>][] {
  const planned = ({ occurrence }: StoredTask) => datesAt(store, before, occurrence);
  const isMoving = (task: StoredTask) => isUnstarted(store, task) && task.due === planned(task).due;
  const own = tasks(store)
    .by('seriesId', before.id)
    .filter((task) => !isCalledOff(task))
    .sort((one, other) => one.occurrence - other.occurrence);
  const [moving, today] = [own.filter(isMoving), todayOf(store, after.customerId)];
  const staying = new Map<string, StoredTask>();
  for (const task of own.filter((one) => !moving.includes(one)))
    staying.set(task.due?.slice(0, 10) ?? '', tasks(store).update(task.id, { occurrence: beforeAll }));
  const lastStaying = [...staying.keys()].sort().at(-1) ?? '';

  const ending = { ...after, lastDay: lastDayOf(store, after) };
  const changes: [number, Partial<StoredTask>][] = [];
  for (let index = 0, day = ''; moving.length || day < lastStaying; index++) {
    const { due, reminder } = datesAt(store, after, index);
    if (!isWithin(ending, index, due)) break;
    day = due.slice(0, 10);
    const there = staying.get(day);
    const task = there || day < today ? undefined : moving.shift();
    if (there) tasks(store).update(there.id, { occurrence: index });
    if (task) {
      const isPlanned = task.reminder === planned(task).reminder;
      changes.push([task.id, { occurrence: index, due, ...(isPlanned && { reminder }) }]);
    }
  }
  for (const task of moving) changes.push([task.id, mayCallOff(store, task) ? calledOff : { occurrence: beforeAll }]);
  return changes;
}

const callOff = (store: Store, seriesId: number, which: (task: StoredTask) => boolean): StoredTask[] =>
  tasks(store)
    .by('seriesId', seriesId)
    .filter((task) => which(task) && mayCallOff(store, task))
    .map(({ id }) => tasks(store).update(id, calledOff));

type Ending = Pick<Series, 'schedule' | 'stayId' | 'counted'>;

function lastDayOf(store: Store, { schedule, stayId, counted }: Ending): string | null {
  const stay = stays(store).get(stayId ?? 0);
  const endsWithStay = schedule.endType === 'departure';
  if (stay?.statusFlag === StayStatus.cancelled && (endsWithStay || isOfPeriod(counted))) return noDay;
  if (endsWithStay) return stay?.departure ?? noDay;
  return schedule.endType === 'on' ? schedule.endDate! : null;
}

function isWithin({ schedule, lastDay, offset }: Series, index: number, due: string): boolean {
  if (due === never) return false;
  if (lastDay === null) return index < schedule.endCount!;
  return (offset ? inZone(due, `UTC${offset}`).toISODate()! : due.slice(0, 10)) <= lastDay;
}

/** The due of a task that lies beyond all planning. */
const never = '';
/** A last day before all others. */
const noDay = '0000';
/** The place of a task whose day is none of its repetition's any more. */
const beforeAll = -1;

function datesAt(store: Store, series: Series, index: number): { due: string; reminder: string | null } {
  const zone = zoneOf(store, series.customerId);
  const start = inZone(series.start, zone);
  const due = occurrenceAt(series.schedule, start, index);
  if (!(due.year < 2150)) return { due: never, reminder: null };
  const reminder = series.reminder && storedMoment(movedWith(inZone(series.reminder, zone), start, due));
  return { due: storedMoment(due), reminder };
}
