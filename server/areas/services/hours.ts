import { DateTime } from 'luxon';

/**
 * An hour of the customer's day as the list tells it. The console sets the UTC time on today's UTC date and converts that
 * back; so the moment is taken from that very date, and the hour stays what it is when the clocks change.
 */
export function listedHour(hour: number, zone: string, now: DateTime = DateTime.utc()): string {
  const local = now.setZone(zone);
  const moments = [0, -1, 1].map((days) => local.plus({ days }).startOf('day').set({ hour }).toUTC());
  return (moments.find((moment) => moment.hasSame(now.toUTC(), 'day')) ?? moments[0]!).toISO()!;
}
