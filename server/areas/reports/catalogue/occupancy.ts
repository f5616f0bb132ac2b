/*
 * Computes which share of the rooms is occupied, now by room type and on each night from a chosen
 * first day. Both reports reduce stays to a set of room ids, which figures compares with the rooms
 * on offer. The details build the same groups again and find the clicked one by its label. The
 * figures count all stays, but the lists of guests leave out those that the user may not open, so
 * a list can be shorter than its figure.
 */
import { dayPlus, shownDay } from '../../../platform/days.ts';
import type { Asker } from '../../../platform/owned.ts';
import { isBooked, linkableStays, stayLinkRights, stays, type Stay } from '../../records/records.service.ts';
import { houseOf, isInHouse, nightsHeld, roomOn } from '../../records/room-nights.service.ts';
import { isActiveRoom, noRoom, ownRooms, ownRoomTypes, type Room } from '../../rooms/rooms.service.ts';
import type { Chosen, Report, ReportTable } from '../report.ts';
import { firstDay, span } from './calendar.ts';
import { stayLink, stayRow } from './stay-rows.ts';

/**
 * The series limits the chart to the share. Without it, the numbers of rooms would be drawn on the
 * percent axis as well.
 */
const chart = { axis: 'Occupancy', unit: 'percent' as const, series: ['Occupancy %'] };

export const occupancy: Report = {
  reportId: 2,
  reportname: 'Occupancy by Room Type',
  reportdescription: 'The share of active rooms with a checked-in guest',
  access: stayLinkRights,
  parameters: [],
  chart: { reporttypename: 'Bar Chart', ...chart },
  compute: (asker) => ({
    labels: ['Room Type', 'Rooms', 'Occupied', 'Occupancy %'],
    tabulardata: roomsByType(asker).map(([type, rooms]) => ({
      'Room Type': type,
      ...figures(asker, rooms, checkedIn(asker, rooms)),
    })),
  }),
  detail: {
    reportId: 102,
    reportname: 'Checked In',
    link: stayLink,
    // The category is the name of a room type. If no group has this name any more, the list is
    // empty.
    compute(asker, category) {
      const [, rooms = []] = roomsByType(asker).find(([type]) => type === category) ?? [];
      return guests(asker, checkedIn(asker, rooms));
    },
  },
};

const start = firstDay(32);
const length = span(31, 'Days', 'Counted from the first day', 366);

export const outlook: Report = {
  reportId: 3,
  reportname: 'Occupancy Outlook',
  reportdescription: 'The share of active rooms that are booked on each night',
  access: stayLinkRights,
  parameters: [start.parameter, length.parameter],
  chart: { reporttypename: 'Line Chart', ...chart },
  compute(asker, chosen) {
    const rooms = realRooms(asker);
    return {
      labels: ['Night', 'Rooms', 'Occupied', 'Occupancy %'],
      tabulardata: nights(asker, chosen).map(({ night, stays }) => ({
        Night: night,
        ...figures(asker, rooms, stays()),
      })),
    };
  },
  detail: {
    reportId: 103,
    reportname: 'In House',
    link: stayLink,
    // The category is the night as it was shown, so the nights must be built again from the same
    // chosen values to find it.
    compute: (asker, category, chosen) =>
      guests(
        asker,
        nights(asker, chosen)
          .find(({ night }) => night === category)
          ?.stays() ?? [],
      ),
  },
};

/**
 * Entries with the number noRoom are left out, so they don't count as rooms in any share.
 */
const realRooms = (asker: Asker): Room[] =>
  ownRooms.list(asker).filter(({ LocationNumber }) => LocationNumber !== noRoom);

/** The active or occupied rooms, grouped by room type. */
function roomsByType(asker: Asker): [string, Room[]][] {
  const { store } = asker;
  const rooms = realRooms(asker);
  // An inactive room with a guest must stay in its group, or the guest would be missing from the
  // report.
  const taken = new Set(checkedIn(asker, rooms).map(({ roomId }) => roomId));
  const counted = rooms.filter((room) => isActiveRoom(store, room) || taken.has(room.id));
  // Grouping goes by name, so types with the same name share a row, and rooms without a type name
  // fall under an empty one.
  return [...Map.groupBy(counted, ({ roomTypeId }) => ownRoomTypes.nameOf(store, roomTypeId ?? 0) ?? '')];
}

/** All stays in these rooms, including those that the user may not see: everybody needs to know that a room is taken. */
const staysIn = ({ store }: Asker, rooms: Room[]): Stay[] => rooms.flatMap(({ id }) => stays(store).by('roomId', id));

function checkedIn(asker: Asker, rooms: Room[]): Stay[] {
  const house = houseOf(asker);
  return staysIn(asker, rooms).filter((stay) => isInHouse(house, stay));
}

/**
 * The stays are gathered once for all nights. Each night gets a function instead of a list, so
 * that the detail works out only the night that was clicked.
 */
function nights(asker: Asker, chosen: Chosen) {
  const house = houseOf(asker);
  const first = start.day(asker, chosen);
  // A stay can hold several stretches of nights. Those that end on or before the first day can't
  // touch any night of the report.
  const booked = staysIn(asker, realRooms(asker))
    .filter(isBooked)
    .flatMap((stay) => nightsHeld(house, stay).map((held) => ({ stay, ...held })))
    .filter(({ end }) => end > first);
  return length.steps(asker, chosen).map((step) => {
    const day = dayPlus(first, { days: step });
    return {
      night: shownDay(day),
      // The end is not a held night: a stretch from 2024-05-10 to 2024-05-12 counts on the 10th
      // and the 11th. The copy gets the room of that day, because a stay can change rooms and
      // figures counts by roomId.
      stays: () =>
        booked
          .filter(({ start, end }) => start <= day && day < end)
          .map(({ stay }) => ({ ...stay, roomId: roomOn(stay, day) })),
    };
  });
}

/**
 * The number of rooms and of occupied rooms. A room with several stays counts once. A room that can't be booked counts only
 * while it is occupied.
 */
function figures({ store }: Asker, rooms: Room[], stays: Stay[]) {
  const taken = new Set(stays.map(({ roomId }) => roomId));
  const isOffered = (room: Room) => room.TabletStatus === 1 && isActiveRoom(store, room);
  const counted = rooms.filter((room) => taken.has(room.id) || isOffered(room)).length;
  // Three occupied rooms of eight give 37.5, shown as 38. The 1 prevents a division by zero when
  // no room counts.
  return { Rooms: counted, Occupied: taken.size, 'Occupancy %': Math.round((100 * taken.size) / (counted || 1)) };
}

const guests = (asker: Asker, present: Stay[]): ReportTable => ({
  labels: ['Name', 'Room', 'Arrival', 'Departure'],
  tabulardata: present.filter(({ id }) => linkableStays.find(asker, id)).map((stay) => stayRow(asker.store, stay)),
});
