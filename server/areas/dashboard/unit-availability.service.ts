import type { NamedValue } from '../../../src/app/dashboard/dashboard.model.ts';
import type { Asker } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { isActiveRoom, type Room } from '../rooms/rooms.service.ts';
import { type Choices, choicesOf } from './configuration.ts';
import { namedDays } from './labelled.ts';
import type { Period } from './requests.ts';

interface UnitDays {
  availabilityStart: NamedValue[];
  availabilityEnd: NamedValue[];
  /** It can be had in the whole period. */
  isOpen: boolean;
}

/** From when until when a unit can be had, by the labels that the user's dashboard takes for that. */
export function unitDays(store: Store, choices: Choices, room: Room, { start, end }: Period): UnitDays {
  const availabilityStart = namedDays(store, choices.availabilityStart, room.labels);
  const availabilityEnd = isActiveRoom(room)
    ? namedDays(store, choices.availabilityEnd, room.labels)
    : [{ name: 'Inactive', value: start }];
  const isOpen =
    availabilityStart.every(({ value }) => value <= start) && availabilityEnd.every(({ value }) => value >= end);
  return { availabilityStart, availabilityEnd, isOpen };
}

/** Whether the user's dashboard shows the unit as one that can be had in the whole period. */
export const isOpenUnit = (asker: Asker, room: Room, period: Period): boolean =>
  unitDays(asker.store, choicesOf(asker), room, period).isOpen;
