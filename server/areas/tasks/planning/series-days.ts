import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import type { TaskSchedule } from '../../../../src/app/tasks/task.model.ts';
import { zoneOf } from '../../../platform/days.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Store } from '../../../platform/store.ts';
import { stays } from '../../records/records.service.ts';
import { inZone, isOfPeriod, leavingTime, movedWith, occurrenceAt, storedMoment } from './dates.ts';
import type { Series } from './series.ts';

/** The due of a task that lies beyond all planning. */
const never = '';
/** A last day before all others. */
export const noDay = '0000';

type Counting = Pick<Series, 'customerId' | 'schedule' | 'start' | 'reminder'>;

/** The day, the due and the reminder of its task of this index. */
export function datesAt(store: Store, { customerId, schedule, start, reminder }: Counting, index: number) {
  const zone = zoneOf(store, customerId);
  const from = inZone(start, zone);
  const moment = occurrenceAt(schedule, from, index);
  if (!(moment.year < 2150)) return { day: never, due: never, reminder: null };
  const due = storedMoment(moment);
  const remindsAt = reminder && storedMoment(movedWith(inZone(reminder, zone), from, moment));
  return { day: due.slice(0, 10), due, reminder: remindsAt };
}

/** Those of all its tasks, in turn. */
export function* allDates(store: Store, series: Series) {
  for (let index = 0; ; index++) {
    const dates = datesAt(store, series, index);
    if (!isWithin(series, index, dates.due)) return;
    yield dates;
  }
}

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
