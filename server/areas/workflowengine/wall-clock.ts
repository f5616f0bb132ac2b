import { DateTime } from 'luxon';

import type { StoredTimeTrigger } from './workflow-rule.service.ts';

type Window = Pick<StoredTimeTrigger, `${'start' | 'end'}${'date' | 'time'}static`>;

/**
 * The window of a schedule, sent in UTC, as it reads on the property's clock. It is stored in this way, so that 9:00 stays 9:00
 * when the clocks change. The editor shows what is stored, and turns it into UTC when it saves.
 */
export const onWallClock = (window: Window, zone: string): Window =>
  turned(window, zone, (date, time) => (date ? DateTime.fromISO(date, { zone }) : todayAtUtc(time!, zone)));

/** The way back, for the list of rules. A time without a date is that of today. */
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

/** The moment of the zone's present day at which the UTC clock shows this time. */
function todayAtUtc(time: string, zone: string): DateTime {
  const midnight = DateTime.now().setZone(zone).startOf('day');
  const moment = DateTime.fromISO(`${midnight.toUTC().toISODate()}T${time}Z`, { zone: 'utc' });
  return moment < midnight ? moment.plus({ days: 1 }) : moment;
}
