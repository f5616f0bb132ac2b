import type { Area } from '../index.ts';
import { listedRooms, listedRoomTypes } from './lists.ts';
import { addSampleRooms } from './sample.ts';

export const roomsArea: Area = {
  name: 'rooms',
  setUp(server) {
    const { store } = server;
    server.get('/customerTablet/fetchAllCustomerRooms2/:customerId', ({ customer }) => listedRooms(store, customer.id));
    server.get('/roomType/getRoomTypesByCustomer2/:customerId', ({ customer }) => listedRoomTypes(store, customer.id));
  },
  sample: addSampleRooms,
};
