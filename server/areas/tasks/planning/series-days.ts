import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import type { TaskSchedule } from '../../../../src/app/tasks/task.model.ts';
import { zoneOf } from '../../../platform/days.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Store } from '../../../platform/store.ts';
import { stays } from '../../records/records.service.ts';
import type { StoredTask } from '../tasks.service.ts';
import { inZone, isOfPeriod, leavingTime, movedWith, occurrenceAt, storedMoment } from './dates.ts';
import type { Series } from './series.ts';

/** The due of a task that lies beyond all planning. */
const never = '';
/** A last day before all others. */
export const noDay = '0000';
/** The place of a task whose day is none of its repetition's any more. */
export const beforeAll = -1;

export function datesAt(store: Store, series: Series, index: number): { due: string; reminder: string | null } {
  const zone = zoneOf(store, series.customerId);
  const start = inZone(series.start, zone);
  const due = occurrenceAt(series.schedule, start, index);
  if (!(due.year < 2150)) return { due: never, reminder: null };
  const reminder = series.reminder && storedMoment(movedWith(inZone(series.reminder, zone), start, due));
  return { due: storedMoment(due), reminder };
}

/** The day of its repetition that a task stands for, wherever it was moved to by hand. */
export const dayOf = (store: Store, series: Series, { occurrence, due }: StoredTask): string =>
  (occurrence === beforeAll ? (due ?? '') : datesAt(store, series, occurrence).due).slice(0, 10);

/** How often it repeats, whenever it ends. */
export const rhythmOf = ({ repeatCount, repeatType, repeatWeekdays }: TaskSchedule): string =>
  JSON.stringify([repeatCount, repeatType, repeatType === 'week' && repeatWeekdays]);

/** What a repetition ends by. `offset` is the clock on which its last day was picked. */
export function endingBy(
  store: Store,
  { stayId, counted }: Pick<Series, 'stayId' | 'counted'>,
  schedule: TaskSchedule,
  offset?: string,
): Pick<Series, 'schedule' | 'offset' | 'lastDay'> {
  if (schedule.endType === 'departure' && !stayId) {
    throw new Refusal(400, 'A repetition that ends with the departure needs a stay');
  }
  const lastDay = lastDayOf(store, { schedule, stayId, counted });
  return { schedule, offset: schedule.endType === 'on' ? offset : undefined, lastDay };
}

/** On the day of the departure, nothing is due after the check-out. */
export function lastDayOf(
  store: Store,
  { schedule, stayId, counted }: Pick<Series, 'schedule' | 'stayId' | 'counted'>,
): string | null {
  const stay = stays(store).get(stayId ?? 0);
  const endsWithStay = schedule.endType === 'departure';
  if (stay?.statusFlag === StayStatus.cancelled && (endsWithStay || isOfPeriod(counted))) return noDay;
  if (!endsWithStay) return schedule.endType === 'on' ? schedule.endDate! : null;
  return stay?.departure ? [stay.departure, leavingTime(store, stay) ?? []].flat().join('T') : noDay;
}

export function isWithin({ schedule, lastDay, offset }: Series, index: number, due: string): boolean {
  if (due === never) return false;
  if (lastDay === null) return index < schedule.endCount!;
  return (offset ? inZone(due, `UTC${offset}`).toISODate()! : due).slice(0, lastDay.length) <= lastDay;
}
