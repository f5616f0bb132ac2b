import type { NamedValue, OptionValue } from '../../../src/app/dashboard/dashboard.model.ts';
import { leaseFields } from '../../../src/app/labels/label.model.ts';
import { users } from '../../platform/accounts.ts';
import type { Asker } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { labels } from '../labels/labels.service.ts';
import { companyLimit } from '../record-views/record-view.service.ts';
import { isActiveRoom, type Room } from '../rooms/rooms.service.ts';
import { configurations } from './configuration.ts';
import { namedDays } from './labelled.ts';
import type { Period } from './requests.ts';

const properties = ['availabilityStart', 'availabilityEnd', 'blockedFrom', 'blockedUntil'] as const;

/** The labels with the days from when and until when a unit can be had, and for which a stay blocks its unit. */
export type HouseDates = Record<(typeof properties)[number], OptionValue[]>;

const systemField: Partial<Record<keyof HouseDates, number>> = {
  availabilityStart: leaseFields.start,
  availabilityEnd: leaseFields.end,
};

/** The lease of a unit counts for all. So do the labels that users have chosen for their own dashboards: the day is as true there. */
export function houseDates(asker: Asker): HouseDates {
  const { store, user } = asker;
  const chosen = configurations(store)
    .by('customerId', user.customerId)
    .flatMap(({ userId, choices }) => {
      const owner = users(store).get(userId);
      return userId === user.id || (owner?.active && !companyLimit({ store, user: owner })) ? choices : [];
    });
  const ownLabels = labels(store).by('customerId', user.customerId);
  const dates = properties.map((property) => {
    const bound = ownLabels.filter(({ refsystemfieldId: bound }) => bound && bound === systemField[property]);
    const ids = new Set([...bound.map(({ id }) => id), ...chosen.map((choices) => choices[property]?.[0]?.listValue)]);
    return [property, [...ids].filter(Boolean).map((listValue) => ({ listValue }))];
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

/** Whether it can be had from the first day to the last, whoever else is there. `end` is the day after, or that of a use by day. */
export const isOpen = ({ availabilityStart, availabilityEnd }: UnitDays, { start, end }: Period): boolean =>
  availabilityStart.every(({ value }) => value <= start) &&
  availabilityEnd.every(({ value }) => end <= value && start < value);
