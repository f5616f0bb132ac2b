import { inject, Injectable } from '@angular/core';
import type { Observable } from 'rxjs';

import { AppServerService } from '../../core/app-server.service';
import { LoadedList } from '../../core/loaded-list';
import { LoginService } from '../../core/login.service';
import type { RoomRecord } from '../../rooms/room.model';
import { type SavedTaskFilter, type TaskFilter, taskFilterAddresses } from './task-filter.model';

/** The user's named task filters, and the rooms that a filter offers. */
@Injectable({ providedIn: 'root' })
export class TaskFilterService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  readonly roomsData = new LoadedList((buildingFilter: number[]) =>
    this.#appServer.query<RoomRecord[]>('/roomType/getRooms', { customerId: this.#customerId, buildingFilter }),
  );

  /** Those of these buildings; without a building, all. */
  getRooms(buildings: number[]): void {
    this.roomsData.clear();
    this.roomsData.load(buildings);
  }

  getTaskFilters(): Observable<SavedTaskFilter[]> {
    return this.#appServer.query(taskFilterAddresses.saved, { customerId: this.#customerId });
  }

  /** Without an id it adds one. */
  saveTaskFilter(filter: TaskFilter, name: string, id: number | null): Observable<unknown> {
    const saved = {
      customerId: this.#customerId,
      savedguestfilterobject: filter,
      savedguestfiltername: name,
      ...(id && { lnksavedguestfilterId: id }),
    };
    return this.#appServer.save(taskFilterAddresses.save, saved, id, undefined);
  }

  get #customerId(): number {
    return this.#login.user.customerId;
  }
}
