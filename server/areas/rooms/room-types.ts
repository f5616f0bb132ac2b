/*
 * Lists room types for everybody and lets admins create and edit them, choose their base room and
 * maintain their codes. A type and its base room refer to each other, the type by `roomTypeBaseId`
 * and the room by `roomTypeId`, and saving a base room keeps the two in agreement. Codes are
 * records of their own, so a type can have several.
 */
import type { RoomTypeCode, RoomTypeRecord } from '../../../src/app/rooms/room.model.ts';
import { field, type FieldsOf } from '../../platform/fields.ts';
import { Owned, type OwnedRecord } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { optionalFile } from '../files/uploads.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { listedRoomTypes, sentRoomType } from './lists.ts';
import { ownRooms, ownRoomTypes, roomTypes, standardRoomTypes } from './rooms.service.ts';
import { changeRoom } from './saving.service.ts';

export const roomCodes = (store: Store) =>
  store.collection<OwnedRecord & Omit<RoomTypeCode, 'roomTypeCodeId'>>('roomTypeCodes');
const ownRoomCodes = new Owned('room code', roomCodes);

/**
 * The keys are the names in the store, and `sentAs` gives those that the client uses. The base
 * room is missing on purpose: it is set only by its own endpoint, which checks the room.
 */
const typeForm = {
  roomTypeName: field.text(200).sentAs('name').titled('Name'),
  roomTypeDescription: field.text(2000).optional().sentAs('desc').titled('Description'),
  standardRoomTypeId: field.choice(standardRoomTypes, 'standardRoomTypeId', 'standardRoomTypeName').optional(),
  upgradePossible: field.flag().sentAs('upgrade'),
  isUpgradePackage: field.flag().sentAs('isPackage'),
  packagePerStay: field.flag().sentAs('perStay'),
  roomTypeOrder: field.number(-1e6, 1e6).or(0).titled('Order'),
  roomTypeImage: optionalFile,
} satisfies FieldsOf<RoomTypeRecord, 'roomTypeId' | 'roomTypeBaseId'>;

/** The room types, with the codes that other systems use for them. */
export function addRoomTypes(server: Server): void {
  const { store } = server;
  const unlimited = unlimitedUsers(server);

  server.get('/roomType/getRoomTypesByCustomer', 'everyone', listedRoomTypes);
  // Gives the same answer as the path above. The list depends on the asker, not on the customer id
  // in the path.
  server.get('/roomType/getRoomTypesByCustomer2/:customerId', 'everyone', listedRoomTypes);
  server.get('/roomType/getStandardRoomTypes', 'everyone', () => standardRoomTypes);

  unlimited.post('/roomType/newRoomType', 'admin', typeForm, ({ sent, customer }) => [
    sentRoomType(roomTypes(store).insert({ ...sent, customerId: customer.id })),
  ]);

  const type = field.record(ownRoomTypes).sentAs('roomTypeId');
  // `type` is the record to change and is separated from the form, so that it isn't stored as a
  // field.
  unlimited.post('/roomType/editRoomType', 'admin', { ...typeForm, type }, ({ sent: { type, ...form } }) =>
    sentRoomType(roomTypes(store).update(type.id, form)),
  );

  const baseRoom = { type, room: field.record(ownRooms).optional().like(null).sentAs('customerTabletid') };
  unlimited.post('/roomType/saveBaseRoom', 'admin', baseRoom, (call) => {
    const { type, room } = call.sent;
    // Checked before anything is written, so a refusal leaves both records as they were. For type
    // 2, a room of type 3 is refused, a room of type 2 stays as it is, and a room without a type
    // becomes type 2 in the next step.
    if (room?.roomTypeId && room.roomTypeId !== type.id) throw new Refusal(400, 'The base room is not of this type');
    if (room && !room.roomTypeId) changeRoom(call, room, { roomTypeId: type.id });
    // Sending no room clears the base room.
    roomTypes(store).update(type.id, { roomTypeBaseId: room?.id ?? null });
  });

  server.get('/roomType/getRoomCodes', 'admin', (call): RoomTypeCode[] =>
    ownRoomCodes
      .list(call)
      .map(({ id, roomTypeCode, roomTypeId }) => ({ roomTypeCodeId: id, roomTypeCode, roomTypeId })),
  );

  const code = { roomTypeCode: field.text(100).sentAs('code'), roomTypeId: field.idOf(ownRoomTypes).sentAs('type') };
  unlimited.post('/roomType/newRoomCode', 'admin', code, (call) => {
    const { roomTypeCode, roomTypeId } = call.sent;
    // Compares only the codes of the same room type, and exactly: 'DLX' can exist for types 2 and
    // 3, but not twice for type 2.
    if (ownRoomCodes.by(call, 'roomTypeId', roomTypeId).some((record) => record.roomTypeCode === roomTypeCode)) {
      throw new Refusal(400, 'This code is already in use');
    }
    return { insertId: roomCodes(store).insert({ ...call.sent, customerId: call.customer.id }).id };
  });

  // Despite its name, `codeId` holds the whole record by now, hence the second `.id`.
  unlimited.post('/roomType/removeRoomCode', 'admin', { codeId: field.record(ownRoomCodes) }, (call) => {
    roomCodes(store).remove(call.sent.codeId.id);
  });
}
