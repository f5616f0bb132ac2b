/*
 * Sets up the routes for sharing rooms with related customers and for bringing copies back into
 * step. Two of them read and change the customers that a room is shared with. The others start
 * from the copy: they look up its source through sourceId, build what that source offers to the
 * copy's customer, and then either list how the copy compares with it or take over the chosen
 * fields and labels.
 */
import type { RoomSharingInfo } from '../../../src/app/rooms/room.model.ts';
import type { Area } from '../../platform/area.ts';
import { field } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import { writeBuildingChanges } from '../buildings/buildings.service.ts';
import { relatedCustomers } from '../core/related-customers.service.ts';
import { listValues, ownListValues, type StoredListValue } from '../labels/labels.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { ownRooms, type Room, rooms } from '../rooms/rooms.service.ts';
import { changeRoom } from '../rooms/saving.service.ts';
import { addSampleSharing } from './sample.ts';
import { buildingInStep, offeredBuilding, syncBuilding } from './shared-buildings.service.ts';
import { deliveredRoom, offeredRoom, roomInStep, sharedWith, shareRoom, takenChanges } from './shared-rooms.service.ts';
import { askedFor, syncEntries } from './synced.ts';

const room = field.record(ownRooms);
const building = field.record(ownListValues);
const asked = { interfacefieldIds: field.list(field.id()), destinationtagIds: field.list(field.id()) };

/** Rooms can be shared with another customer. That customer gets a copy of the room, which follows changes of the original. */
export const sharingArea: Area = {
  name: 'sharing',
  setUp(server) {
    const { store } = server;
    const unlimited = unlimitedUsers(server);
    const sourceOfBuilding = (copy: StoredListValue) => listValues(store).get(copy.sourceId ?? 0);
    // The source counts only while it still lists the copy's customer in sharedWith. After sharing
    // has ended, the copy keeps its sourceId but is treated like a room without a source.
    const sourceOfRoom = (copy: Room) => {
      const source = rooms(store).get(copy.sourceId ?? 0);
      return source?.sharedWith?.includes(copy.customerId) ? source : undefined;
    };

    // A room that is itself a copy gets an empty list of possible customers, because shareRoom
    // refuses to share it further.
    server.post(
      '/customerTablet/getRoomSharingInfo',
      'admin',
      { customerTabletId: room },
      ({ customer, sent: { customerTabletId: shown } }): RoomSharingInfo => ({
        roomSharedCustomer: shown.sharedWith ?? [],
        allDestinationCustomer: shown.sourceId
          ? []
          : relatedCustomers(store, customer).map(({ id, name }) => ({ customerId: id, customerName: name })),
      }),
    );

    const sharing = { customerTabletid: room, shareWithCustomer: sharedWith };
    unlimited.post('/customerTablet/updateRoomSharing', 'admin', sharing, (call) => {
      shareRoom(call, call.sent.customerTabletid, call.sent.shareWithCustomer);
    });

    const either = { roomId: room.optional(), buildingId: building.optional() };
    server.post('/tagging/getSyncLabels', 'admin', either, ({ customer, sent: { roomId, buildingId } }) => {
      // If both ids are sent and the room has a source, the room wins. A record without a source
      // gives an empty list, not an error.
      const [fromRoom, fromBuilding] = [roomId && sourceOfRoom(roomId), buildingId && sourceOfBuilding(buildingId)];
      if (fromRoom) {
        // A look at the state uses offeredRoom; syncRoomLabel uses deliveredRoom, which may add a
        // room type or a building for the customer.
        const offered = offeredRoom(store, fromRoom, customer.id);
        return syncEntries(offered, roomInStep(offered, roomId!));
      }
      if (!fromBuilding) return [];
      const offered = offeredBuilding(store, fromBuilding, customer.id);
      return syncEntries(offered, buildingInStep(offered, buildingId!));
    });

    const roomSync = { copy: room.sentAs('destinationcustomertabletId'), ...asked };
    unlimited.post('/sync/syncRoomLabel', 'admin', roomSync, (call) => {
      const { copy } = call.sent;
      const source = sourceOfRoom(copy);
      if (!source) throw new Refusal(400, 'This room does not come from another account');
      const offered = deliveredRoom(store, source, copy.customerId);
      changeRoom(call, copy, takenChanges(copy, offered, askedFor(offered, call.sent)));
    });

    const buildingSync = { copy: building.sentAs('destinationtagvalueId'), ...asked };
    unlimited.post('/sync/syncBuildingLabel', 'admin', buildingSync, (call) => {
      const { copy } = call.sent;
      const source = sourceOfBuilding(copy);
      if (!source) throw new Refusal(400, 'This building does not come from another account');
      const offered = offeredBuilding(store, source, copy.customerId);
      // syncBuilding stores the values itself and returns the new record, so writeBuildingChanges
      // is handed a result that is already saved. For rooms, takenChanges just works out the
      // changes and changeRoom has to apply them.
      writeBuildingChanges(call, copy, syncBuilding(store, copy, offered, askedFor(offered, call.sent)));
    });
  },
  sample: addSampleSharing,
};
