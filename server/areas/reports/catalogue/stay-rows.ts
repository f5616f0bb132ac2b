/*
 * Turns a stay into the cells that the guest reports share, where stayId has no column but fills
 * the mark in the link.
 */
import { shownDay } from '../../../platform/days.ts';
import type { Store } from '../../../platform/store.ts';
import { contactOf, personName, type Stay } from '../../records/records.service.ts';
import { ownRooms } from '../../rooms/rooms.service.ts';
import type { Link } from '../report.ts';

export const stayLink: Link = { column: 'Name', urlTemplate: '/main/records/guest/{stayId}', access: 'recordManager' };

/**
 * A stay without a room gets an empty cell.
 */
export const stayRow = (store: Store, stay: Stay) => ({
  Name: personName(contactOf(store, stay)),
  Room: ownRooms.nameOf(store, stay.roomId ?? 0) ?? '',
  Arrival: shownDay(stay.arrival),
  Departure: shownDay(stay.departure),
  stayId: stay.id,
});
