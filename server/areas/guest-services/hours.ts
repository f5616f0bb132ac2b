import { DateTime } from 'luxon';

/**
 * An hour at the property, as the service list contains it. The console takes only its UTC hour and minute, sets them on
 * today's UTC date and converts that to local time. So the result is calculated for today's date, and is right also after the
 * clocks change.
 */
export function listedHour(hour: number, zone: string, now: DateTime = DateTime.utc()): string {
  const local = now.setZone(zone);
  const moments = [0, -1, 1].map((days) => local.plus({ days }).startOf('day').set({ hour }).toUTC());
  return (moments.find((moment) => moment.hasSame(now.toUTC(), 'day')) ?? moments[0]!).toISO()!;
}
