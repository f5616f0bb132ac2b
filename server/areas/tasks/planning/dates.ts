import { DateTime } from 'luxon';

import { labelAnchor, type TaskSchedule, weekdays } from '../../../../src/app/tasks/task.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { customers } from '../../../platform/accounts.ts';
import { timeOfDay } from '../../../platform/days.ts';
import { field } from '../../../platform/fields.ts';
import { numbered } from '../../../platform/lists.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Store } from '../../../platform/store.ts';
import { contactOf, lastDayOf, type Stay, stays } from '../../records/records.service.ts';

// Days, weeks and months are added in the property's time zone, so that 9:00 stays 9:00 over a clock change.

export const inZone = (moment: string, zone: string): DateTime => DateTime.fromISO(moment, { zone });

/** The format in which tasks store their due date and reminder. */
export function storedMoment(moment: DateTime): string {
  if (!moment.isValid || moment.year < 1970 || moment.year > 2200) throw new Refusal(400, 'This date is too far away');
  return moment.startOf('minute').toISO({ suppressMilliseconds: true })!;
}

const units = ['minutes', 'hours', 'days', 'weeks', 'months'] as const;
export const timeframes = units.map((tasktimetype, index) => ({ reftasktimetypeId: index + 1, tasktimetype }));
export const inDays = units.indexOf('days') + 1;

/** The date from which a relative date counts. `own` is the task's creation for a due date, and the due date for a reminder. */
export const Anchor = { own: 1, arrival: 2, departure: 3 } as const;
export const dueAnchors = numbered('reftaskdynamicrelationId', 'taskdynamicrelation', [
  'Created',
  'Arrival',
  'Departure',
]);
export const reminderAnchors = numbered('reftaskreminderrelationId', 'taskreminderrelation', [
  'Due Date',
  'Arrival',
  'Departure',
]);

export const offsetField = field.wholeNumber(-10_000, 10_000).optional();
export const timeframeField = field.choice(timeframes, 'reftasktimetypeId', 'tasktimetype').optional();

export interface RelativeDate {
  offset: number | null;
  timeframe: number | null;
  anchor: number | string | null;
}

/** How a due date or reminder was calculated, and the result. If the task has another date now, somebody has set it by hand. */
export interface Counted extends RelativeDate {
  time?: string | null;
  gave: string;
}

/** Whether the date depends on the stay's arrival or departure. */
export const isOfPeriod = (counted: Counted | undefined): boolean =>
  [Anchor.arrival, Anchor.departure].some((anchor) => anchor === Number(counted?.anchor));

/** A reminder at the due date itself. */
export const withDue: RelativeDate = { offset: 0, timeframe: 1, anchor: Anchor.own };

interface Surroundings {
  store: Store;
  zone: string;
  stayId: number | null;
  own: DateTime | null;
  /** "HH:mm", for anchors that are days. */
  time?: string | null;
}

/** Calculates a date after (`sign` 1) or before (-1) its anchor. */
export function relativeMoment({ offset, timeframe, anchor }: RelativeDate, sign: 1 | -1, around: Surroundings) {
  if (offset === null || !timeframe || !anchor) {
    throw new Refusal(400, 'A dynamic date needs a number, a timeframe and a date to count from');
  }
  const later = (from: DateTime) => from.plus({ [units[timeframe - 1]!]: sign * offset });
  const day = anchorMoment(String(anchor), around);
  if (Number(anchor) !== Anchor.departure) return later(day);
  const stay = stays(around.store).get(around.stayId!)!;
  const leaves = inZone(`${leftOn(stay)}T${leavingTime(around.store, stay) ?? '12:00'}`, around.zone);
  // Cleaning "2 hours after" has to wait for the check-out. A deadline in days counts from the last day of the stay.
  const counted = later(timeframe < inDays ? leaves : day);
  // A task after the departure must not be due before the guest has left on that day.
  return sign === 1 && offset >= 0 ? DateTime.max(counted, leaves) : counted;
}

export function leavingTime(store: Store, { customerId, checkouttime }: Stay): string | null {
  const { config } = customers(store).get(customerId)!;
  return timeOfDay(checkouttime) ?? timeOfDay(config['SETTINGS_STANDARDCHECKOUTTIME']);
}

/** The day from which the room is free. For a stay that is checked out, this is the day of the check-out, not the booked one. */
const leftOn = ({ statusFlag, endedOn, departure }: Stay): string =>
  (statusFlag === StayStatus.checkedOut && endedOn) || departure;

/** Calculates a date again after its anchor has moved. */
export function countedAgain(
  moment: string | null,
  counted: Counted | undefined,
  sign: 1 | -1,
  around: Surroundings,
): string | null {
  if (!moment || counted?.gave !== moment) return moment;
  try {
    return storedMoment(relativeMoment(counted, sign, { ...around, time: counted.time }));
  } catch (failure) {
    // The stay doesn't have the anchor date any more, so the old date is kept.
    if (failure instanceof Refusal) return moment;
    throw failure;
  }
}

function anchorMoment(anchor: string, { store, zone, stayId, own, time }: Surroundings): DateTime {
  if (Number(anchor) === Anchor.own) {
    if (!own) throw new Refusal(400, 'The reminder depends on the due date. Enter a due date first');
    return own;
  }
  const stay = stays(store).get(stayId ?? 0);
  if (!stay) throw new Refusal(400, 'This date depends on a stay. Link the task to a stay');
  const days: Record<string, string | null | undefined> = {
    [Anchor.arrival]: stay.arrival,
    [Anchor.departure]: lastDayOf(stay),
  };
  for (const { tagId, valuedate } of [...contactOf(store, stay).labels, ...stay.labels]) {
    days[labelAnchor + tagId] = valuedate;
  }
  const day = Object.hasOwn(days, anchor) && days[anchor];
  if (!day) throw new Refusal(400, `The due date depends on a date that stay ${stay.confirmationNumber} does not have`);
  return inZone(`${day.slice(0, 10)}T${time ?? '12:00'}`, zone);
}

/**
 * The due date of the task with this index in a repetition. Each date is calculated from the start, so that a short month or a
 * clock change doesn't move later tasks. A weekly repetition begins on the first of its weekdays after the start.
 */
export function occurrenceAt(
  { repeatType, repeatCount, repeatWeekdays }: TaskSchedule,
  start: DateTime,
  index: number,
) {
  const every = repeatCount ?? 1;
  if (repeatType === 'month') return start.plus({ months: index * every });
  if (repeatType !== 'week') return start.plus({ days: index * every });
  const chosen = weekdays.flatMap((name, day) => (repeatWeekdays?.includes(name) ? day : []));
  const startDay = start.weekday % 7;
  const passed = chosen.filter((day) => day < startDay).length;
  // If all its weekdays in the first week lie before the start, it begins in the next week.
  const [firstWeek, place] = passed === chosen.length ? [1, index] : [0, index + passed];
  const week = firstWeek + Math.floor(place / chosen.length) * every;
  return start.plus({ days: week * 7 + chosen[place % chosen.length]! - startDay });
}

/** Moves a date by the difference between `from` and `to`, in days and in local time. */
export function movedWith(moment: DateTime, from: DateTime, to: DateTime): DateTime {
  const dayOf = ({ year, month, day }: DateTime) => Date.UTC(year, month - 1, day) / 86_400_000;
  return moment.equals(from) ? to : moment.plus({ days: dayOf(to) - dayOf(from) });
}
