/*
 * Reads the stored room filter and then queries the server, so that a load uses the filter as it
 * is stored at that moment. The root instance gives its readers one shared list.
 */
import { inject, Injectable } from '@angular/core';
import { from, switchMap } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList } from '../core/requests/loaded-list';
import { LoginService } from '../core/session/login.service';
import { readStored } from '../core/stored-input/preferences';
import type { RoomFilter, RoomRecord } from './room.model';

/** The rooms that match the filter of the room list, with their alerts. The badge in the navigation counts these alerts. */
@Injectable({ providedIn: 'root' })
export class FilteredRoomsService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  readonly list = new LoadedList(() =>
    from(readStored<RoomFilter>('roomfilter')).pipe(
      switchMap((stored) => {
        const { customerId } = this.#login.user;
        // Without a stored filter, the query isn't narrowed by one. A stored `roomTypeId` of 5 is
        // sent under that name and as `roomType: 5`.
        const filter = stored || {};
        return this.#appServer.query<RoomRecord[]>('/roomType/getRooms', {
          ...filter,
          customerId,
          roomType: filter.roomTypeId,
        });
      }),
    ),
  );
  readonly customerRooms = this.list.stream;

  getFilterRooms(): void {
    this.list.load();
  }
}
