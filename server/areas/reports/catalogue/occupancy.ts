import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { calendarOf, dayPlus, shownDay } from '../../../platform/days.ts';
import type { Asker } from '../../../platform/owned.ts';
import { isBooked, linkableStays, stayLinkRights, stays, type Stay } from '../../records/records.service.ts';
import { isActiveRoom, ownRooms, ownRoomTypes, type Room } from '../../rooms/rooms.service.ts';
import type { Chosen, Report, ReportTable } from '../report.ts';
import { firstDay, span } from './calendar.ts';
import { stayLink, stayRow } from './stay-rows.ts';

const chart = { axis: 'Occupancy', unit: 'percent' as const, series: ['Occupancy %'] };

export const occupancy: Report = {
  reportId: 2,
  reportname: 'Occupancy by Room Type',
  reportdescription: 'How many of the active rooms have somebody checked in',
  access: stayLinkRights,
  parameters: [],
  chart: { reporttypename: 'Bar Chart', ...chart },
  compute: (asker) => ({
    labels: ['Room Type', 'Rooms', 'Occupied', 'Occupancy %'],
    tabulardata: roomsByType(asker).map(([type, rooms]) => ({
      'Room Type': type,
      ...figures(rooms, checkedIn(asker, rooms)),
    })),
  }),
  detail: {
    reportId: 102,
    reportname: 'Checked In',
    link: stayLink,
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
  reportdescription: 'How many of the active rooms are booked, night by night',
  access: stayLinkRights,
  parameters: [start.parameter, length.parameter],
  chart: { reporttypename: 'Line Chart', ...chart },
  compute(asker, chosen) {
    const rooms = activeRooms(asker);
    return {
      labels: ['Night', 'Rooms', 'Occupied', 'Occupancy %'],
      tabulardata: nights(asker, chosen).map(({ night, stays }) => ({ Night: night, ...figures(rooms, stays()) })),
    };
  },
  detail: {
    reportId: 103,
    reportname: 'In House',
    link: stayLink,
    compute: (asker, category, chosen) =>
      guests(
        asker,
        nights(asker, chosen)
          .find(({ night }) => night === category)
          ?.stays() ?? [],
      ),
  },
};

const activeRooms = (asker: Asker): Room[] => ownRooms.list(asker).filter(isActiveRoom);

const roomsByType = (asker: Asker) => [
  ...Map.groupBy(activeRooms(asker), ({ roomTypeId }) => ownRoomTypes.nameOf(asker.store, roomTypeId ?? 0) ?? ''),
];

/** Whoever they belong to: that a room is taken concerns everybody who books it. */
const staysIn = ({ store }: Asker, rooms: Room[]): Stay[] => rooms.flatMap(({ id }) => stays(store).by('roomId', id));

const checkedIn = (asker: Asker, rooms: Room[]): Stay[] =>
  staysIn(asker, rooms).filter(({ statusFlag }) => statusFlag === StayStatus.checkedIn);

function nights(asker: Asker, chosen: Chosen) {
  const today = calendarOf(asker)();
  const first = start.day(asker, chosen);
  const booked = staysIn(asker, activeRooms(asker)).filter((stay) => isBooked(stay) && stay.departure > first);
  const coming = booked.filter(({ statusFlag }) => statusFlag !== StayStatus.checkedOut);
  return length.steps(asker, chosen).map((step) => {
    const day = dayPlus(first, { days: step });
    // Who left early has slept here until then.
    const counted = day < today ? booked : coming;
    return {
      night: shownDay(day),
      stays: () => counted.filter(({ arrival, departure }) => arrival <= day && day < departure),
    };
  });
}

/** A shared room counts once, and one for options only while somebody is in it: nobody else can come there. */
function figures(rooms: Room[], stays: Stay[]) {
  const taken = new Set(stays.map(({ roomId }) => roomId));
  const counted = rooms.filter(({ id, TabletStatus }) => TabletStatus === 1 || taken.has(id)).length;
  return { Rooms: counted, Occupied: taken.size, 'Occupancy %': Math.round((100 * taken.size) / (counted || 1)) };
}

const guests = (asker: Asker, present: Stay[]): ReportTable => ({
  labels: ['Name', 'Room', 'Arrival', 'Departure'],
  tabulardata: present.filter(({ id }) => linkableStays.find(asker, id)).map((stay) => stayRow(asker.store, stay)),
});
