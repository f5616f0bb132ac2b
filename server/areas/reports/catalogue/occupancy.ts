import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { linkableStays, stayLinkRights } from '../../records/records.service.ts';
import { ownRooms, ownRoomTypes } from '../../rooms/rooms.service.ts';
import type { Report } from '../report.ts';

export const occupancy: Report = {
  reportId: 2,
  reportname: 'Occupancy by Room Type',
  reportdescription: 'How many of the active rooms have somebody checked in',
  access: stayLinkRights,
  parameters: [],
  compute(asker) {
    const taken = new Set(linkableStays.by(asker, 'statusFlag', StayStatus.checkedIn).map(({ roomId }) => roomId));
    const active = ownRooms.list(asker).filter((room) => room.TabletStatus === 1 && room.LocationNumber !== '0');
    return {
      labels: ['Room Type', 'Rooms', 'Occupied', 'Occupancy %'],
      tabulardata: [...Map.groupBy(active, ({ roomTypeId }) => roomTypeId)].map(([typeId, rooms]) => {
        const occupied = rooms.filter(({ id }) => taken.has(id)).length;
        return {
          'Room Type': ownRoomTypes.nameOf(asker.store, typeId) ?? '',
          Rooms: rooms.length,
          Occupied: occupied,
          'Occupancy %': Math.round((100 * occupied) / rooms.length),
        };
      }),
    };
  },
};
