import { inject, Injectable } from '@angular/core';
import { BehaviorSubject, catchError, EMPTY, from, Subject, switchMap } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { LoginService } from '../core/login.service';
import { readStored } from '../core/preferences';
import type { RoomFilter, RoomRecord } from './room.model';

/** The rooms as staff who look after them see them: by the filter of the rooms pages, with their alerts. */
@Injectable({ providedIn: 'root' })
export class RoomTypesService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #reload = new Subject<void>();

  readonly customerRooms = new BehaviorSubject<RoomRecord[]>([]);
  errorMessage: unknown = '';

  constructor() {
    this.#reload
      .pipe(
        switchMap(() => from(readStored<RoomFilter>('roomfilter'))),
        switchMap((stored) => {
          const { customerId } = this.#login.user;
          const filter = stored || {};
          return this.#appServer
            .query<RoomRecord[]>('/roomType/getRooms', { ...filter, customerId, roomType: filter.roomTypeId })
            .pipe(
              catchError((failure: unknown) => {
                this.errorMessage = failure;
                return EMPTY;
              }),
            );
        }),
      )
      .subscribe((rooms) => this.customerRooms.next(rooms));
    this.#login.sessionEnded.subscribe(() => this.customerRooms.next([]));
  }

  getFilterRooms(): void {
    this.#reload.next();
  }
}
