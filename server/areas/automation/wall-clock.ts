import { DateTime } from 'luxon';

import type { StoredTimeTrigger } from './workflow-rule.service.ts';

type Window = Pick<StoredTimeTrigger, `${'start' | 'end'}${'date' | 'time'}static`>;

/**
 * Converts a schedule from UTC, as requests contain it, to the property's local time. It is stored in local time, so that 9:00
 * stays 9:00 when summer time begins. The editor shows the stored time and sends UTC again.
 */
export const onWallClock = (window: Window, zone: string): Window =>
  turned(window, zone, (date, time) => (date ? DateTime.fromISO(date, { zone }) : todayAtUtc(time!, zone)));

/** Converts a stored schedule back to UTC, for the list of rules. A time without a date is converted with today's date. */
export const inUtc = (window: Window, zone: string): Window =>
  turned(window, 'utc', (date, time) => {
    const day = date ?? DateTime.now().setZone(zone).toISODate();
    return DateTime.fromISO(time ? `${day!.slice(0, 10)}T${time}` : day!, { zone });
  });

function turned(
  window: Window,
  zone: string,
  momentOf: (date: string | null, time: string | null) => DateTime,
): Window {
  const edge = (date: string | null, time: string | null) => {
    const moment = date || time ? momentOf(date, time).setZone(zone) : undefined;
    const format = zone === 'utc' ? "yyyy-MM-dd'T'HH:mm:ss.SSS'Z'" : "yyyy-MM-dd'T'HH:mm:ss";
    return [date && moment!.toFormat(format), time && moment!.toFormat('HH:mm:ss')] as const;
  };
  const [startdatestatic, starttimestatic] = edge(window.startdatestatic, window.starttimestatic);
  const [enddatestatic, endtimestatic] = edge(window.enddatestatic, window.endtimestatic);
  return { startdatestatic, starttimestatic, enddatestatic, endtimestatic };
}

/** The moment on the property's present day at which it is this time in UTC. */
function todayAtUtc(time: string, zone: string): DateTime {
  const midnight = DateTime.now().setZone(zone).startOf('day');
  const moment = DateTime.fromISO(`${midnight.toUTC().toISODate()}T${time}Z`, { zone: 'utc' });
  return moment < midnight ? moment.plus({ days: 1 }) : moment;
}
