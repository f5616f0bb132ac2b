/*
 * Loads and saves the customer's locations and holds the list that pages share. A successful save
 * requests the whole list again, so rows aren't patched here.
 */
import { inject, Injectable } from '@angular/core';
import { type Observable, tap } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList } from '../core/requests/loaded-list';
import { versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import type { LocationRecord } from './locations/location.model';

/** Requests for the customer's locations. The service doesn't cache them. */
@Injectable({ providedIn: 'root' })
export class LocationsService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  /**
   * Must be declared before `locations`, which reads its stream while the fields are being set up.
   */
  readonly list = new LoadedList(() => this.getLocation());
  readonly locations = this.list.stream;

  getLocations(): void {
    this.list.load();
  }

  /** Requests one location, or all locations if no id is given. */
  getLocation(id?: number): Observable<LocationRecord[]> {
    // An id of 7 adds "&locationId=7". A missing id, and also 0, adds nothing and so requests the
    // full list.
    const parameter = id ? `&locationId=${id}` : '';
    return this.#appServer.getURL(`/locations/getLocations?customerId=${this.#login.user.customerId}${parameter}`);
  }

  saveLocation(location: Partial<LocationRecord>): Observable<unknown> {
    // The customerId comes last, so the signed-in customer's id replaces one in the record.
    const body = { ...location, customerId: this.#login.user.customerId };
    return this.#appServer
      .save('/locations/saveLocation', body, location.locationId, versionOf(location))
      .pipe(tap(() => this.getLocations()));
  }
}
