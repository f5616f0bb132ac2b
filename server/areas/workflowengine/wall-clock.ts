import { DateTime } from 'luxon';

import type { StoredTimeTrigger } from './workflow-rule.service.ts';

type Window = Pick<StoredTimeTrigger, `${'start' | 'end'}${'date' | 'time'}static`>;

/**
 * The window of a trigger, stored in UTC, as it reads on the clock of a zone. The editor shows what it gets and converts
 * that when it saves, so this has to be the exact way back.
 */
export function onWallClock(window: Window, zone: string): Window {
  const [startdatestatic, starttimestatic] = edge(window.startdatestatic, window.starttimestatic, zone);
  const [enddatestatic, endtimestatic] = edge(window.enddatestatic, window.endtimestatic, zone);
  return { startdatestatic, starttimestatic, enddatestatic, endtimestatic };
}

function edge(date: string | null, time: string | null, zone: string): [string | null, string | null] {
  const moment = date ? DateTime.fromISO(date, { zone }) : time ? todayAt(time, zone) : undefined;
  return [date && moment!.toFormat("yyyy-MM-dd'T'HH:mm:ss"), time && moment!.toFormat('HH:mm:ss')];
}

/** The moment of the zone's present day at which the UTC clock shows this time. */
function todayAt(time: string, zone: string): DateTime {
  const midnight = DateTime.now().setZone(zone).startOf('day');
  const moment = DateTime.fromISO(`${midnight.toUTC().toISODate()}T${time}Z`, { zone: 'utc' });
  return (moment < midnight ? moment.plus({ days: 1 }) : moment).setZone(zone);
}

/** When the clocks change, two moments read alike: an edge that reads as it did keeps the stored one. */
export function keptWindow(sent: Window, stored: Window, zone: string): Window {
  const [now, before] = [onWallClock(sent, zone), onWallClock(stored, zone)];
  const kept = { ...sent };
  for (const side of ['start', 'end'] as const) {
    const names = [`${side}datestatic`, `${side}timestatic`] as const;
    if (names.every((name) => now[name] === before[name])) for (const name of names) kept[name] = stored[name];
  }
  return kept;
}
