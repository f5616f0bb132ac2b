import { type TaskSchedule, TaskStatus } from '../../../../src/app/tasks/task.model.ts';
import { zoneOf } from '../../../platform/days.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Store } from '../../../platform/store.ts';
import { stays } from '../../records/records.service.ts';
import { taskComments, type StoredTask, tasks } from '../tasks.service.ts';
import { countedAgain, inZone, movedWith, occurrenceAt, storedMoment } from './dates.ts';
import { placeNow } from './place.ts';
import { allSeries, type Series } from './series.ts';
import { unstarted } from './unstarted.ts';

/** A repetition makes so many tasks at once; later ones appear so many days before they are due. */
const ahead = { tasks: 30, days: 30 };

/** Makes the task the first of a repetition, on its first day, and adds those that follow. */
export function startSeries(store: Store, task: StoredTask, schedule: TaskSchedule, offset?: string): StoredTask {
  const { customerId, stayId, due, reminder, counted } = task;
  if (!due) throw new Refusal(400, 'A repeating task needs a due date');
  if (schedule.endType === 'departure' && !stayId) {
    throw new Refusal(400, 'A repetition that ends with the departure needs a stay');
  }
  const pickedOn = schedule.endType === 'on' ? { offset } : {};
  const ofTask = { customerId, stayId, start: due, counted: counted?.due, reminder };
  const draft = { ...ofTask, schedule, ...pickedOn, made: 1, next: due, stopped: false };
  const series = allSeries(store).insert({ ...draft, lastDay: lastDayOf(store, draft) });
  const dates = datesAt(store, series, 0);
  if (!isWithin(series, 0, dates.due)) throw new Refusal(400, 'The repetition ends before its first task is due');
  const first = tasks(store).update(task.id, { ...dates, counted: null, seriesId: series.id, occurrence: 0 });
  addComing(store, allSeries(store).update(series.id, { next: datesAt(store, series, 1).due }));
  return first;
}

/** Ends a task's repetition with it. */
export function stopSeries(store: Store, { seriesId, occurrence }: StoredTask): void {
  if (!seriesId) return;
  allSeries(store).update(seriesId, { stopped: true });
  callOff(store, seriesId, (task) => task.occurrence > occurrence);
}

/** Adds the tasks whose time is coming, and follows departures that have moved. */
export function keepSeriesUp(store: Store, customerId: number): void {
  for (const series of allSeries(store).by('customerId', customerId)) {
    if (series.stopped) continue;
    const lastDay = lastDayOf(store, series);
    addComing(store, lastDay === series.lastDay ? series : withLastDay(store, series, lastDay!));
  }
}

function withLastDay(store: Store, series: Series, lastDay: string): Series {
  const isLate = ({ due }: StoredTask) => due !== null && due.slice(0, 10) > lastDay;
  // Should the stay be extended again, they are made anew.
  const made = Math.min(series.made, ...callOff(store, series.id, isLate).map(({ occurrence }) => occurrence));
  return allSeries(store).update(series.id, { lastDay, made, next: datesAt(store, series, made).due });
}

function addComing(store: Store, series: Series): void {
  const horizon = Date.now() + ahead.days * 86_400_000;
  let { made, next } = series;
  while (isWithin(series, made, next) && (made < ahead.tasks || Date.parse(next) < horizon)) {
    if (made >= series.made + 1000) break;
    const newest = tasks(store).by('seriesId', series.id).at(-1)!;
    const pattern = { ...newest, ...placeNow(store, newest) };
    tasks(store).insert({
      ...pattern,
      id: undefined,
      ...unstarted(pattern),
      ...datesAt(store, series, made),
      seriesId: series.id,
      occurrence: made,
    });
    next = datesAt(store, series, ++made).due;
  }
  if (made !== series.made) allSeries(store).update(series.id, { made, next });
}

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
      const { due: next } = datesAt(store, moved, before.made);
      return { before, after: allSeries(store).update(before.id, { ...moved, next }) };
    });
  return ({ seriesId, occurrence, due, reminder }) => {
    const series = restarted.find(({ after }) => after.id === seriesId);
    if (!series) return {};
    const [was, is] = [series.before, series.after].map((one) => datesAt(store, one, occurrence));
    return { ...(due === was!.due && { due: is!.due }), ...(reminder === was!.reminder && { reminder: is!.reminder }) };
  };
}

/** Cancels those that nobody has touched. */
function callOff(store: Store, seriesId: number, which: (task: StoredTask) => boolean): StoredTask[] {
  return tasks(store)
    .by('seriesId', seriesId)
    .filter((task) => which(task) && task.maintenancestatusId < TaskStatus.complete)
    .filter(({ id }) => !taskComments(store).by('taskId', id).length)
    .map(({ id }) => tasks(store).update(id, { maintenancestatusId: TaskStatus.canceled, archived: 1 }));
}

function lastDayOf(store: Store, { schedule, stayId }: Pick<Series, 'schedule' | 'stayId'>): string | null {
  if (schedule.endType === 'departure') return stays(store).get(stayId ?? 0)?.departure ?? '0000';
  return schedule.endType === 'on' ? schedule.endDate! : null;
}

function isWithin({ schedule, lastDay, offset }: Series, index: number, due: string): boolean {
  if (due === never) return false;
  if (lastDay === null) return index < schedule.endCount!;
  return (offset ? inZone(due, `UTC${offset}`).toISODate()! : due.slice(0, 10)) <= lastDay;
}

/** The due of a task that lies beyond all planning. */
const never = '';

function datesAt(store: Store, series: Series, index: number): { due: string; reminder: string | null } {
  const zone = zoneOf(store, series.customerId);
  const start = inZone(series.start, zone);
  const due = occurrenceAt(series.schedule, start, index);
  if (!(due.year < 2150)) return { due: never, reminder: null };
  const reminder = series.reminder && storedMoment(movedWith(inZone(series.reminder, zone), start, due));
  return { due: storedMoment(due), reminder };
}
