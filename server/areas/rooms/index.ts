import { field } from '../../platform/fields.ts';
import type { Area } from '../../platform/area.ts';
import { listedRooms, listedRoomTypes } from './lists.ts';
import { roomsInBuildings } from './rooms.service.ts';
import { addSampleRooms } from './sample.ts';
import { addUpgradePrices } from './upgrade-prices.ts';

const roomSearch = {
  roomNum: field.text().or(''),
  roomType: field.id().optional(),
  TabletStatus: field.wholeNumber().optional(),
  buildingFilter: field.list(field.id()),
};

export const roomsArea: Area = {
  name: 'rooms',
  setUp(server) {
    // Forms of every area choose a room.
    server.get('/customerTablet/fetchAllCustomerRooms2/:customerId', 'everyone', listedRooms);
    server.get('/roomType/getRoomTypesByCustomer2/:customerId', 'everyone', listedRoomTypes);
    server.post('/roomType/getRooms', 'everyone', roomSearch, (call) => {
      const { roomNum, roomType, TabletStatus, buildingFilter } = call.sent;
      const inBuildings = roomsInBuildings(call, buildingFilter);
      return listedRooms(call).filter(
        (room) =>
          room.LocationNumber.toLowerCase().includes(roomNum.toLowerCase()) &&
          (!buildingFilter.length || inBuildings.has(room.customerTabletid)) &&
          (roomType === null || room.roomTypeId === roomType) &&
          (TabletStatus === null || room.TabletStatus === TabletStatus),
      );
    });
    addUpgradePrices(server);
  },
  sample: addSampleRooms,
};
