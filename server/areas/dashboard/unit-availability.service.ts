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

/** The labels with the days from when and until when a unit can be had, and for which a stay blocks its unit. */
export type HouseDates = Record<Property, OptionValue[]>;

/** What a label is bound to counts for the whole house. What users choose for their own dashboard counts for them alone. */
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

/** From when until when a unit can be had. Of several days, the first is the one that holds. */
export function unitDays(store: Store, dates: HouseDates, room: Room): UnitDays {
  const days = (property: keyof UnitDays) =>
    namedDays(store, dates[property], room.labels).sort((one, other) => (one.value < other.value ? -1 : 1));
  const availabilityEnd = isActiveRoom(store, room) ? days('availabilityEnd') : [{ name: 'Inactive', value: always }];
  return { availabilityStart: days('availabilityStart').reverse(), availabilityEnd };
}

/**
 * Whether it can be had from the first day to the last, whoever else is there. `end` is the day after, or that of a use by day.
 */
export const isOpen = (days: UnitDays, period: Period): boolean => !closingDay(days, period);

const closingDay = ({ availabilityStart, availabilityEnd }: UnitDays, { start, end }: Period): NamedValue | undefined =>
  availabilityStart.find(({ value }) => value > start) ??
  availabilityEnd.find(({ value }) => end > value || start >= value);

/** Why it can't be had on some of these days, in words. Nothing where it can. */
export function whyClosed(days: UnitDays, periods: Period[]): string | undefined {
  const [closing] = periods.flatMap((period) => closingDay(days, period) ?? []);
  return closing && (closing.value === always ? 'inactive' : `${closing.name}: ${shownDay(closing.value)}`);
}
