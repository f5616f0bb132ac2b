import type { NamedValue } from '../../../src/app/dashboard/dashboard.model.ts';
import { blockedFields, leaseFields } from '../../../src/app/labels/label.model.ts';
import { shownDay } from '../../platform/days.ts';
import type { Store } from '../../platform/store.ts';
import { labels, namedDays } from '../labels/labels.service.ts';
import type { Nights } from '../records/room-nights.service.ts';
import { isActiveRoom, type Room } from './rooms.service.ts';

/** The ids of the date labels that say from when and until when a unit is available, and how long a stay blocks it. */
export type HouseDates = Record<'availabilityStart' | 'availabilityEnd' | 'blockedFrom' | 'blockedUntil', number[]>;

/** Labels that are bound to a system field. They are the same for all users, so that everybody gets the same answer. */
export function houseDates(store: Store, customerId: number): HouseDates {
  const own = labels(store).by('customerId', customerId);
  const boundTo = (field: number) =>
    own.filter(({ refsystemfieldId }) => refsystemfieldId === field).map(({ id }) => id);
  return {
    availabilityStart: boundTo(leaseFields.start),
    availabilityEnd: boundTo(leaseFields.end),
    blockedFrom: boundTo(blockedFields.from),
    blockedUntil: boundTo(blockedFields.until),
  };
}

const always = '1970-01-01';

export type UnitDays = Record<'availabilityStart' | 'availabilityEnd', NamedValue[]>;

/** From when and until when a unit is available. If there are several dates, the strictest one counts. */
export function unitDays(store: Store, dates: HouseDates, room: Room): UnitDays {
  const days = (property: keyof UnitDays) =>
    namedDays(store, dates[property], room.labels).sort((a, b) => (a.value < b.value ? -1 : 1));
  const availabilityEnd = isActiveRoom(store, room) ? days('availabilityEnd') : [{ name: 'Inactive', value: always }];
  return { availabilityStart: days('availabilityStart').reverse(), availabilityEnd };
}

/**
 * Whether a unit is available on all these days, apart from other guests. `end` is the day after the last night, or the same
 * day for a day use.
 */
export const isOpen = (days: UnitDays, period: Nights): boolean => !closingDay(days, period);

const closingDay = ({ availabilityStart, availabilityEnd }: UnitDays, { start, end }: Nights): NamedValue | undefined =>
  availabilityStart.find(({ value }) => value > start) ??
  availabilityEnd.find(({ value }) => end > value || start >= value);

/** The reason why a unit isn't available on all these days. Undefined if it is. */
export function whyClosed(days: UnitDays, periods: Nights[]): string | undefined {
  const [closing] = periods.flatMap((period) => closingDay(days, period) ?? []);
  return closing && (closing.value === always ? 'inactive' : `${closing.name}: ${shownDay(closing.value)}`);
}
