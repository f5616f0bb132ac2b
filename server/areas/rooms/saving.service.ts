/*
 * Adds and changes rooms while keeping two rules: the placeholder number stays with its room, and
 * a base room belongs to the type or building that names it. `addRoom` and `changeRoom` act for a
 * user, guard the number and write the history. They rely on `insertRoom` and `updateRoom`, which
 * work on the store alone and do neither, so code that calls those two directly has to take care
 * of both itself.
 */
import { isOn } from '../../../src/app/core/stored-values.model.ts';
import type { RoomRecord } from '../../../src/app/rooms/room.model.ts';
import { field, type FieldsOf } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Store } from '../../platform/store.ts';
import { stateNames } from '../buildings/buildings.service.ts';
import { writeChanges } from '../history/history.service.ts';
import { listValues } from '../labels/labels.service.ts';
import { noRoom, ownRooms, ownRoomTypes, rooms, roomTypes, type Room, type RoomType } from './rooms.service.ts';

/**
 * Describes the fields a form may send, and also gives the history its titles. A status of 2 or
 * "2" stays 2; anything else becomes 1 or 0, depending on `isOn`. The names listed at the end have
 * no entry here.
 */
export const roomForm = {
  LocationNumber: field.text(100).titled('Room Number'),
  LocationDescription: field.text(1000).or('').titled('Description'),
  roomTypeId: field.idOf(ownRoomTypes).optional().titled('Room Type'),
  identifier: field.text(200).optional().titled('Identifier'),
  TabletStatus: field
    .unread()
    .map((status): Room['TabletStatus'] => (status === 2 || status === '2' ? 2 : isOn(status) ? 1 : 0))
    .titled('Status', (status) => stateNames[status]),
  excludeocccheck: field.flag().titled('Exclude from Occupancy Check'),
} satisfies FieldsOf<
  RoomRecord,
  | 'customerTabletid'
  | 'roomTypeName'
  | 'tagId'
  | 'active'
  | 'tagvalueId'
  | 'buildingName'
  | 'city'
  | 'state'
  | 'alert'
  | 'baseRoomId'
  | 'assignedLabels'
  | 'originalcustomertabletId'
>;

/**
 * Leaves out the id and the customer, so a change can't be typed to move a room to another
 * customer.
 */
export type RoomChanges = Partial<Omit<Room, 'id' | 'customerId'>>;

const numberZero = () =>
  new Refusal(400, 'The number 0 means "no room yet". You can\'t change it or give it to a room.');

/** Adds a room. By default, it is active. */
export function addRoom(asker: Asker, given: RoomChanges & Pick<Room, 'LocationNumber'>): Room {
  // The number is accepted only while the customer has no placeholder room yet.
  if (given.LocationNumber === noRoom && ownRooms.by(asker, 'LocationNumber', noRoom).length) throw numberZero();
  const room = insertRoom(asker.store, asker.user.customerId, given);
  writeChanges(asker, 'room', roomForm, undefined, room);
  return room;
}

/**
 * The given values replace the defaults, but `customerId` comes last so that they can't replace
 * it.
 */
export const insertRoom = (store: Store, customerId: number, given: RoomChanges & Pick<Room, 'LocationNumber'>): Room =>
  rooms(store).insert({
    LocationDescription: '',
    roomTypeId: null,
    TabletStatus: 1,
    excludeocccheck: 0,
    alert: 0,
    labels: [],
    ...given,
    customerId,
  });

export function changeRoom(asker: Asker, before: Room, changes: RoomChanges): Room {
  const after = updateRoom(asker.store, before, changes);
  // Catches both directions: the placeholder losing its number, and another room getting it. Other
  // changes to the placeholder pass.
  if ((before.LocationNumber === noRoom) !== (after.LocationNumber === noRoom)) throw numberZero();
  // A missing flag means 0, so going from missing to 0 isn't recorded as a change.
  writeChanges(asker, 'room', roomForm, { excludeocccheck: 0, ...before }, { excludeocccheck: 0, ...after });
  return after;
}

/** Changes a room. If it gets another type or building, it is no longer the base room of the former one. */
export function updateRoom(store: Store, before: Room, changes: RoomChanges): Room {
  // The checks below use the updated room, not `changes`, so a change that doesn't mention the
  // type or the labels keeps a base room that still fits.
  const after = rooms(store).update(before.id, changes);
  for (const type of roomTypes(store).by('roomTypeBaseId', after.id)) {
    if (type.id !== after.roomTypeId) roomTypes(store).update(type.id, { roomTypeBaseId: null });
  }
  for (const { id } of listValues(store).by('baseRoomId', after.id)) {
    if (!after.labels.some(({ valuelist }) => valuelist === id)) listValues(store).update(id, { baseRoomId: null });
  }
  return after;
}

export const addRoomType = (store: Store, customerId: number, roomTypeName: string): RoomType =>
  roomTypes(store).insert({ customerId, roomTypeName });
