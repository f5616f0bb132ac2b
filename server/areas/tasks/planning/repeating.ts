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
import { calledOff, isCalledOff, mayCallOff, unstarted } from './unstarted.ts';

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

/** The same for one stay. Gives the tasks that are called off. */
export const keepStayUp = (store: Store, stayId: number): StoredTask[] =>
  allSeries(store)
    .by('stayId', stayId)
    .flatMap((series) => keepUp(store, series));

/** Leaves the repetitions that have ended with a cancelled stay at that. */
export function stopEnded(store: Store, stayId: number): void {
  for (const { id, lastDay } of allSeries(store).by('stayId', stayId))
    if (lastDay === noDay) allSeries(store).update(id, { stopped: true });
}

function keepUp(store: Store, series: Series): StoredTask[] {
  if (series.stopped) return [];
  const lastDay = lastDayOf(store, series);
  if (lastDay === series.lastDay) {
    addComing(store, series);
    return [];
  }
  const isLate = ({ due }: StoredTask) => lastDay !== null && due !== null && due.slice(0, 10) > lastDay;
  const late = callOff(store, series.id, isLate);
  addComing(store, fromStart(store, { ...series, lastDay }));
  return late;
}

/** All its days are looked at again: some may have lost their task, or come to lie ahead. */
const fromStart = (store: Store, series: Series): Series =>
  allSeries(store).update(series.id, { ...series, made: 0, next: datesAt(store, series, 0).due });

/** A day that is over gets no task, and one that has its own no other. */
function addComing(store: Store, series: Series): void {
  const { customerId, id: seriesId } = series;
  const [today, horizon] = [todayOf(store, customerId), Date.now() + ahead.days * 86_400_000];
  let { made, next } = series;
  const isComing = () => isWithin(series, made, next) && (made < ahead.tasks || Date.parse(next) < horizon);
  if (!isComing()) return;

  const own = tasks(store).by('seriesId', seriesId);
  // What an earlier version has called off has no mark.
  const isFree = (task: StoredTask) => isCalledOff({ ...task, calledOff: task.calledOff ?? task.archived });
  const taken = new Set(own.flatMap((task) => (isFree(task) ? [] : task.occurrence)));
  const newest = own.at(-1)!;
  const pattern = { ...newest, ...placeNow(store, newest) };
  for (; isComing(); next = datesAt(store, series, ++made).due) {
    if (taken.has(made) || next.slice(0, 10) < today) continue;
    const dates = datesAt(store, series, made);
    const place = { seriesId, occurrence: made };
    tasks(store).insert({ ...pattern, id: undefined, ...unstarted(pattern), ...ofNothing, ...dates, ...place });
  }
  allSeries(store).update(seriesId, { made, next });
}

/** What a guest has asked for once is done with the first task. */
const ofNothing = { orderId: null, messageGroupId: null, messageSentOn: null };

/** Repetitions that count from a date of the stay start where that is now. Gives a task's new dates, but for those set by hand. */
export function restartSeries(store: Store, stayId: number): (task: StoredTask) => Partial<StoredTask> {
  const restarted = allSeries(store)
    .by('stayId', stayId)
    .flatMap((before) => {
      const zone = zoneOf(store, before.customerId);
      const start = countedAgain(before.start, before.counted, 1, { store, zone, stayId, own: null })!;
      if (before.stopped || start === before.start) return [];
      const [from, to] = [inZone(before.start, zone), inZone(start, zone)];
      const reminder = before.reminder && storedMoment(movedWith(inZone(before.reminder, zone), from, to));
      // Without a last day, the next look at it calls off what is late by now.
      const moved = { ...before, start, reminder, counted: { ...before.counted!, gave: start }, lastDay: null };
      return { before, after: fromStart(store, moved) };
    });
  return ({ seriesId, occurrence, due, reminder }) => {
    const series = restarted.find(({ after }) => after.id === seriesId);
    if (!series) return {};
    const [was, is] = [series.before, series.after].map((one) => datesAt(store, one, occurrence));
    return { ...(due === was!.due && { due: is!.due }), ...(reminder === was!.reminder && { reminder: is!.reminder }) };
  };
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

function datesAt(store: Store, series: Series, index: number): { due: string; reminder: string | null } {
  const zone = zoneOf(store, series.customerId);
  const start = inZone(series.start, zone);
  const due = occurrenceAt(series.schedule, start, index);
  if (!(due.year < 2150)) return { due: never, reminder: null };
  const reminder = series.reminder && storedMoment(movedWith(inZone(series.reminder, zone), start, due));
  return { due: storedMoment(due), reminder };
}
