/*
 * Lists the stays that arrive within a chosen range of days, in all buildings or in one and the
 * buildings inside it. The building also decides which room types can be chosen, because the
 * choices and the computation both get their rooms from roomsOf. The stays of these rooms are then
 * filtered by room type, day and booking, and sorted by arrival.
 */
import { ParameterType } from '../../../../src/app/reports/report.model.ts';
import { dayPlus } from '../../../platform/days.ts';
import { field } from '../../../platform/fields.ts';
import type { Asker } from '../../../platform/owned.ts';
import { buildings, listValues } from '../../labels/labels.service.ts';
import { isBooked, linkableStays, stayLinkRights } from '../../records/records.service.ts';
import { buildingOf, ownRooms, ownRoomTypes, type Room, roomTypeOf } from '../../rooms/rooms.service.ts';
import { type Chosen, idsOf, type Parameter, type Report, valueOf } from '../report.ts';
import { firstDay } from './calendar.ts';
import { stayLink, stayRow } from './stay-rows.ts';

const start = firstDay(11);

const days: Parameter = {
  reportparameterId: 12,
  parametername: 'Days',
  parameterdescription: 'The number of days that the report shows',
  parametertypeId: ParameterType.number,
  placeholder: 'days',
  most: 3660,
};

/**
 * Its functions refer to building, which is declared further down. This works because they run
 * only after the module has loaded.
 */
const roomType: Parameter = {
  reportparameterId: 14,
  parametername: 'Room Types',
  parameterdescription: 'The rooms of the building',
  parametertypeId: ParameterType.multiSelect,
  placeholder: 'roomtypes',
  choices(asker, chosen) {
    // Offers only types that occur among the rooms of the chosen building, so no choice leads to a
    // type without rooms there.
    const present = new Set(roomsOf(asker, chosen).map(({ roomTypeId }) => roomTypeId));
    return ownRoomTypes
      .list(asker)
      .filter(({ id }) => present.has(id))
      .map(({ id, roomTypeName }) => ({ parametervalue: id, parametervaluename: roomTypeName }));
  },
  // Ask for the room type only if there are some to choose from, because the field is required.
  applies: (asker, chosen) =>
    Boolean(buildingIn(asker, chosen)) && roomsOf(asker, chosen).some(({ roomTypeId }) => roomTypeId),
};

/**
 * buildingIn compares the answer with this value, so it must differ from the id of every building.
 */
const everywhere = { parametervalue: 'all', parametervaluename: 'All buildings' };

/**
 * Has to stay below roomType, whose id it reads while the module loads.
 */
const building: Parameter = {
  reportparameterId: 13,
  parametername: 'Building',
  parametertypeId: ParameterType.select,
  placeholder: 'building',
  childParameterId: roomType.reportparameterId,
  selectedvalue: everywhere.parametervalue,
  // An inactive building stays in the list while it is the chosen one. For "all", Number gives
  // NaN, which equals no id, so only active buildings are listed.
  choices: ({ store, user }, chosen) => [
    everywhere,
    ...buildings(store, user.customerId)
      .filter(({ id, active }) => active || id === Number(chosen[building.placeholder]))
      .map(({ id, valuename }) => ({ parametervalue: id, parametervaluename: valuename })),
  ],
};

export const arrivals: Report = {
  reportId: 1,
  reportname: 'Arrivals',
  reportdescription: 'Guests who arrive on the chosen days, in all buildings or in one',
  access: stayLinkRights,
  parameters: [start.parameter, days, building, roomType],
  link: stayLink,
  compute(asker, chosen) {
    const first = start.day(asker, chosen);
    const length = valueOf(asker, chosen, days, field.number(0, days.most).or(1));
    // The first day that no longer counts: 2024-05-10 and a length of 1 give 2024-05-11, so only
    // arrivals on the 10th pass. A length of 0 lets nothing pass.
    const after = dayPlus(first, { days: length });
    const types = idsOf(asker, chosen, roomType);
    // Arrivals without a room are included. They count for the requested room type.
    const roomless = buildingIn(asker, chosen) ? [] : [{ id: null }];
    // Days are compared as text, which works because they are written with the year first. If no
    // type is chosen, the type filter lets every stay pass.
    const arriving = [...roomsOf(asker, chosen), ...roomless]
      .flatMap(({ id }) => linkableStays.by(asker, 'roomId', id))
      .filter((stay) => !types.length || types.includes(roomTypeOf(asker.store, stay) ?? 0))
      .filter((stay) => stay.arrival >= first && stay.arrival < after && isBooked(stay))
      .sort((a, b) => a.arrival.localeCompare(b.arrival));
    return {
      labels: ['Arrival', 'Name', 'Room', 'Departure'],
      tabulardata: arriving.map((stay) => stayRow(asker.store, stay)),
    };
  },
};

/**
 * Undefined stands for all buildings. An empty list of ids has the same effect.
 */
const buildingIn = (asker: Asker, chosen: Chosen): number | undefined =>
  chosen[building.placeholder] === everywhere.parametervalue ? undefined : idsOf(asker, chosen, building)[0];

/**
 * Without a building, all own rooms are returned. Otherwise liesIn climbs from the room's building
 * through the parents until it meets the chosen one or a place without a parent, so the parents
 * must not form a circle. A room without a building appears only under all buildings.
 */
function roomsOf(asker: Asker, chosen: Chosen): Room[] {
  const id = buildingIn(asker, chosen);
  // A building can contain other buildings.
  const liesIn = (place: number | null | undefined): boolean =>
    Boolean(place) && (place === id || liesIn(listValues(asker.store).get(place!)?.parenttagvalueId));
  return ownRooms.list(asker).filter((room) => !id || liesIn(buildingOf(asker.store, room)));
}
