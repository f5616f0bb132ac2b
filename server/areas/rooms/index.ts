import { optionalNumber, optionalText } from '../../platform/read.ts';
import type { Area } from '../../platform/area.ts';
import { listedRooms, listedRoomTypes } from './lists.ts';
import { addSampleRooms } from './sample.ts';

export const roomsArea: Area = {
  name: 'rooms',
  setUp(server) {
    const { store } = server;
    server.get('/customerTablet/fetchAllCustomerRooms2/:customerId', 'everyone', ({ customer }) =>
      listedRooms(store, customer.id),
    );
    server.get('/roomType/getRoomTypesByCustomer2/:customerId', 'everyone', ({ customer }) =>
      listedRoomTypes(store, customer.id),
    );
    server.post('/roomType/getRooms', 'everyone', ({ body, customer }) => {
      const number = optionalText(body['roomNum'], 'roomNum')?.toLowerCase() ?? '';
      const type = optionalNumber(body['roomType'], 'roomType');
      const status = optionalNumber(body['TabletStatus'], 'TabletStatus');
      return listedRooms(store, customer.id).filter(
        (room) =>
          room.LocationNumber.toLowerCase().includes(number) &&
          (type === undefined || room.roomTypeId === type) &&
          (status === undefined || room.TabletStatus === status),
      );
    });
  },
  sample: addSampleRooms,
};
