import { DateTime } from 'luxon';

import { propertyZone } from '../core/current/property-zone';
import { dayText, localMidnight, nights, pickedDay, today } from '../shared/dates/days';
import { type DashboardRoomFilter, defaultPeriod, longestPeriod, type SelectedPeriod } from './dashboard.model';

/** The period that the dashboard shows. `start` is a `DateTime`, as date fields need it. */
export interface Period {
  start: DateTime;
  periodLength: number;
  selectedPeriod: SelectedPeriod;
  customDays: number;
}

type Asked = Partial<DashboardRoomFilter>;

export const isPeriodLength = (days: unknown): days is number =>
  Number.isInteger(days) && Number(days) >= 1 && Number(days) <= longestPeriod;

export const endOf = ({ start, periodLength }: Pick<Period, 'start' | 'periodLength'>): DateTime =>
  start.plus({ days: periodLength });

export const latestCustomDate = (start: DateTime): DateTime => start.plus({ years: 1 }).minus({ days: 1 });

/** Converts a moment to minutes in the property's local time, as the timeline needs it. */
export const minuteAt = (moment: number): number =>
  Math.floor(moment / 60_000) + DateTime.fromMillis(moment, { zone: propertyZone() ?? 'local' }).offset;

/** Reads the first day from an address or a filter. Null if it is missing, invalid or too far away for the calendar. */
export function startDay(text: string | undefined): DateTime | null {
  // Some texts contain local midnight, converted to UTC. So they are converted back to the user's time zone first.
  const day = pickedDay(typeof text === 'string' && text.endsWith('Z') ? DateTime.fromISO(text).toISODate() : text);
  return day && day.year >= 1900 && day.year <= 2200 ? day : null;
}

/**
 * Builds the period from a request. Missing or invalid values are taken from the former filter. Only a missing start means
 * today.
 */
export function periodOf(request: Asked, before: Asked): Period & { isReduced: boolean } {
  const start = startDay(request.startDate) ?? today();
  const isChoice = (choice: unknown) => choice === 'custom' || choice === 'customDate' || isPeriodLength(choice);
  const selected = [request.selectedPeriod, before.selectedPeriod].find(isChoice);
  const most = nights(start, latestCustomDate(start));
  const isReduced = selected === 'customDate' && (request.periodLength ?? before.periodLength ?? 0) > most;
  const periodLength = isReduced
    ? most
    : ([request.periodLength, before.periodLength].find(isPeriodLength) ?? defaultPeriod);
  const customDays = [request.customDays, before.customDays].find(isPeriodLength) ?? periodLength;
  return { start, periodLength, selectedPeriod: selected ?? periodLength, customDays, isReduced };
}

/** Converts a period into fields of a filter. */
export function periodMembers(period: Period): Asked {
  const { start, periodLength, selectedPeriod, customDays } = period;
  const endDate = localMidnight(endOf(period));
  const customDate = selectedPeriod === 'customDate' ? endDate : undefined;
  return { startDate: localMidnight(start), endDate, periodLength, selectedPeriod, customDays, customDate };
}

export const addressOf = (view: 'rooms' | 'guests', start: DateTime) => [
  '/main/dashboard',
  view,
  { startDate: dayText(start) },
];
