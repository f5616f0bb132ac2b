import type { NamedValue, OptionValue } from '../../../src/app/dashboard/dashboard.model.ts';
import { blockedFields, leaseFields } from '../../../src/app/labels/label.model.ts';
import { shownDay } from '../../platform/days.ts';
import type { Asker } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { labels } from '../labels/labels.service.ts';
import { isActiveRoom, type Room } from '../rooms/rooms.service.ts';
import { choicesOf } from './configuration.ts';
import { namedDays } from './labelled.ts';
import type { Period } from './requests.ts';

const systemFields = {
  availabilityStart: leaseFields.start,
  availabilityEnd: leaseFields.end,
  blockedFrom: blockedFields.from,
  blockedUntil: blockedFields.until,
};
type Property = keyof typeof systemFields;

/** The date labels that say from when and until when a unit is available, and how long a stay blocks it. */
export type HouseDates = Record<Property, OptionValue[]>;

/**
 * Labels that are bound to a system field count for everybody. Labels that users choose for their dashboard count only for
 * them.
 */
export function houseDates(asker: Asker): HouseDates {
  const own = choicesOf(asker);
  const ownLabels = labels(asker.store).by('customerId', asker.user.customerId);
  const dates = Object.entries(systemFields).map(([property, field]) => {
    const bound = ownLabels.filter(({ refsystemfieldId }) => refsystemfieldId === field).map(({ id }) => id);
    const chosen = own[property as Property].flatMap(({ listValue }) => listValue ?? []);
    return [property, [...new Set([...bound, ...chosen])].map((listValue) => ({ listValue }))];
  });
  return Object.fromEntries(dates) as HouseDates;
}

const always = '1970-01-01';

export type UnitDays = Record<'availabilityStart' | 'availabilityEnd', NamedValue[]>;

/** From when and until when a unit is available. If there are several dates, the strictest one counts. */
export function unitDays(store: Store, dates: HouseDates, room: Room): UnitDays {
  const days = (property: keyof UnitDays) =>
    namedDays(store, dates[property], room.labels).sort((one, other) => (one.value < other.value ? -1 : 1));
  const availabilityEnd = isActiveRoom(store, room) ? days('availabilityEnd') : [{ name: 'Inactive', value: always }];
  return { availabilityStart: days('availabilityStart').reverse(), availabilityEnd };
}

/**
 * Whether a unit is available on all these days, apart from other guests. `end` is the day after the last night, or the same
 * day for a day use.
 */
export const isOpen = (days: UnitDays, period: Period): boolean => !closingDay(days, period);

const closingDay = ({ availabilityStart, availabilityEnd }: UnitDays, { start, end }: Period): NamedValue | undefined =>
  availabilityStart.find(({ value }) => value > start) ??
  availabilityEnd.find(({ value }) => end > value || start >= value);

/** The reason why a unit isn't available on all these days. Undefined if it is. */
export function whyClosed(days: UnitDays, periods: Period[]): string | undefined {
  const [closing] = periods.flatMap((period) => closingDay(days, period) ?? []);
  return closing && (closing.value === always ? 'inactive' : `${closing.name}: ${shownDay(closing.value)}`);
}
