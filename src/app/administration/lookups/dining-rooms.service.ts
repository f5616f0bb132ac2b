/*
 * Binds the general lookup list to the dining room requests. One instance serves the whole
 * application, so its users share the same rows.
 */
import { Injectable } from '@angular/core';

import { lookupList } from './lookup-list';
import type { DiningRoomRecord } from './lookup.model';

/** The customer's restaurants and bars. */
@Injectable({ providedIn: 'root' })
export class DiningRoomsService {
  readonly #kept = lookupList<DiningRoomRecord, 'diningRoomId'>('/diningRooms', 'diningRoomId', 'Dining room');

  readonly rooms = this.#kept.list;
  readonly getDiningRooms = this.#kept.get;
  readonly addDiningRoom = this.#kept.add;
  readonly editDiningRoom = this.#kept.edit;
  readonly removeDiningRoom = this.#kept.remove;
}
