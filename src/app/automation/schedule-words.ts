import { shownDate } from '../shared/dates/shown-date.model';
import { inWords } from '../shared/lists/in-words';

/** A schedule with times in the property's time zone, and with names instead of ids. */
export interface NamedSchedule {
  intervaltime: number | null;
  /** For example "Days" */
  intervalName: string | undefined;
  intervaldays: readonly string[] | null;
  /** "YYYY-MM-DD" */
  startdatestatic: string | null;
  enddatestatic: string | null;
  /** "HH:mm" */
  starttimestatic: string | null;
  endtimestatic: string | null;
  /** The name of the field or label that contains the start date. */
  startName: string | undefined;
  startdateoffset: number | null;
  startDateOffsetTypeId: number | null;
  endName: string | undefined;
  enddateoffset: number | null;
  endDateOffsetTypeId: number | null;
}

const units = ['minute', 'hour', 'day', 'week', 'month'];
const [minute, hour] = [1, 2];
const isShort = (unit: number | null) => unit === minute || unit === hour;
const shownTime = (time: string) => shownDate(`2000-01-01T${time}`, 'time', 'utc');

/** For example "2 days before Arrival". */
function counted(offset: number | null, unit: number | null, from: string): string {
  const count = Math.abs(offset ?? 0);
  const name = units[(unit ?? 0) - 1];
  return count && name ? `${count} ${name}${count === 1 ? '' : 's'} ${offset! < 0 ? 'before' : 'after'} ${from}` : from;
}

/** Describes when a rule runs, e.g. "1 day before Arrival at 6:00 PM". Empty while the schedule is incomplete. */
export function scheduleWords(schedule: NamedSchedule): string {
  const { startName, endName, intervaldays, startdatestatic, enddatestatic } = schedule;
  const often = oftenWords(schedule);
  const isOnWeekdays = Boolean(intervaldays?.length);
  if (!often || (!isOnWeekdays && !startName && !(startdatestatic && enddatestatic))) return '';
  const { startdateoffset: offset, startDateOffsetTypeId: unit } = schedule;
  if ((startName && offset && !unit) || (endName && schedule.enddateoffset && !schedule.endDateOffsetTypeId)) return '';

  // An offset of hours or minutes moves the time, not the day.
  const first = startName && (isShort(unit) ? startName : counted(offset, unit, startName));
  const last = endName && counted(schedule.enddateoffset, schedule.endDateOffsetTypeId, endName);
  const time = timeWords(schedule, startName && isShort(unit) ? (at) => counted(offset, unit, at) : (at) => at);
  if (first && !last && !isOnWeekdays) {
    const day = first === startName ? `On ${first}` : first;
    return [day, isRepeatedInDay(schedule) && often.toLowerCase(), time].filter(Boolean).join(' ');
  }
  const from = first ?? shownDate(startdatestatic);
  const until = last ?? shownDate(enddatestatic);
  return [often, from && `from ${from}`, until && `until ${until}`, time].filter(Boolean).join(' ');
}

function oftenWords({ intervaldays, intervaltime, intervalName }: NamedSchedule): string {
  if (intervaldays?.length === 7) return 'Every day';
  if (intervaldays?.length) return `Every ${inWords(intervaldays)}`;
  if (!intervaltime || !intervalName) return '';
  const unit = intervalName.toLowerCase();
  return intervaltime === 1 ? `Every ${unit.replace(/s$/, '')}` : `Every ${intervaltime} ${unit}`;
}

/** Whether the rule runs several times a day. With the same start and end time, it runs once. */
const isRepeatedInDay = ({ intervaldays, intervalName, starttimestatic, endtimestatic }: NamedSchedule): boolean =>
  !intervaldays?.length &&
  ['Minutes', 'Hours'].includes(intervalName ?? '') &&
  (!starttimestatic || Boolean(endtimestatic && endtimestatic !== starttimestatic));

function timeWords(schedule: NamedSchedule, moved: (time: string) => string): string {
  const { starttimestatic: start, endtimestatic: end } = schedule;
  if (!isRepeatedInDay(schedule)) {
    const time = shownTime(start ?? '12:00');
    return moved(time) === time ? `at ${time}` : moved(time);
  }
  return start && end ? `between ${moved(shownTime(start))} and ${moved(shownTime(end))}` : '';
}
