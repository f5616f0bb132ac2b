import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import type { TaskSchedule } from '../../../../src/app/tasks/task.model.ts';
import { zoneOf } from '../../../platform/days.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Store } from '../../../platform/store.ts';
import { asStayed, stays } from '../../records/records.service.ts';
import type { Series } from '../series.ts';
import { inZone, isOfPeriod, leavingTime, movedWith, occurrenceAt, storedMoment } from './dates.ts';

/** The due date of a task that is too far in the future. */
const never = '';
/** The last day of a repetition that has no days at all. */
export const noDay = '0000';

type Counting = Pick<Series, 'customerId' | 'schedule' | 'start' | 'reminder'>;

/** The day, due date and reminder of the task with this index in a repetition. */
export function datesAt(store: Store, { customerId, schedule, start, reminder }: Counting, index: number) {
  const zone = zoneOf(store, customerId);
  const from = inZone(start, zone);
  const moment = occurrenceAt(schedule, from, index);
  if (!(moment.year < 2150)) return { day: never, due: never, reminder: null };
  const due = storedMoment(moment);
  const remindsAt = reminder && storedMoment(movedWith(inZone(reminder, zone), from, moment));
  return { day: due.slice(0, 10), due, reminder: remindsAt };
}

/** The dates of all tasks of a repetition, in order. */
export function* allDates(store: Store, series: Series) {
  for (let index = 0; ; index++) {
    const dates = datesAt(store, series, index);
    if (!isWithin(series, index, dates.due)) return;
    yield dates;
  }
}

/** Two schedules have the same rhythm if they differ only in their end. */
export const rhythmOf = ({ repeatCount, repeatType, repeatWeekdays }: TaskSchedule): string =>
  JSON.stringify([repeatCount, repeatType, repeatType === 'week' && repeatWeekdays]);

/** The fields that say when a repetition ends. `offset` is the user's UTC offset when they picked the last day. */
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

/**
 * The last day of a repetition, or null if it ends after a number of tasks. If it ends with the stay, the check-out time is
 * included.
 */
export function lastDayOf(
  store: Store,
  { schedule, stayId, counted }: Pick<Series, 'schedule' | 'stayId' | 'counted'>,
): string | null {
  const stay = stays(store).get(stayId ?? 0);
  const endsWithStay = schedule.endType === 'departure';
  if (stay?.statusFlag === StayStatus.cancelled && (endsWithStay || isOfPeriod(counted))) return noDay;
  if (!endsWithStay) return schedule.endType === 'on' ? schedule.endDate! : null;
  return stay?.departure ? [asStayed(stay).departure, leavingTime(store, stay) ?? []].flat().join('T') : noDay;
}

export function isWithin({ schedule, lastDay, offset }: Series, index: number, due: string): boolean {
  if (due === never) return false;
  if (lastDay === null) return index < schedule.endCount!;
  return (offset ? inZone(due, `UTC${offset}`).toISODate()! : due).slice(0, lastDay.length) <= lastDay;
}
