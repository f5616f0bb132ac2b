import { inject, Injectable } from '@angular/core';
import type { Observable } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { LoginService } from '../../core/session/login.service';
import type { RoomRecord } from '../../rooms/room.model';
import { type SavedTaskFilter, type TaskFilter, taskFilterAddresses } from './task-filter.model';

/** Loads and saves the user's named task filters, and loads the rooms that a filter offers. */
@Injectable({ providedIn: 'root' })
export class TaskFilterService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  readonly roomsData = new LoadedList((buildingFilter: number[]) =>
    this.#appServer.query<RoomRecord[]>('/roomType/getRooms', { customerId: this.#customerId, buildingFilter }),
  );

  /** Loads the rooms of these buildings. Without a building, all rooms are loaded. */
  getRooms(buildings: number[]): void {
    this.roomsData.clear();
    this.roomsData.load(buildings);
  }

  getTaskFilters(): Observable<SavedTaskFilter[]> {
    return this.#appServer.query(taskFilterAddresses.saved, { customerId: this.#customerId });
  }

  /** Saves a named filter. Without an id, a new one is created. */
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
