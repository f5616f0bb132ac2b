/*
 * Keeps the customer's loyalty statuses in one list for the whole app and sends their changes to
 * the server. A change updates the list from its own `map` step, so the list stays as it is when
 * the request fails or nobody subscribes. Both changes end in `#keep`, which also empties a cache
 * that depends on the statuses.
 */
import { inject, Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { versionOf } from '../../core/requests/version.model';
import { LoginService } from '../../core/session/login.service';
import { GuestsService } from '../../records/guests.service';
import type { LoyaltyType } from '../../rooms/room.model';

/** Requests for loyalty statuses. Changes emit the text of their notice. */
@Injectable({ providedIn: 'root' })
export class LoyaltyService {
  readonly #appServer = inject(AppServerService);
  readonly #guests = inject(GuestsService);
  readonly #login = inject(LoginService);

  /**
   * The customer id is read when the list loads, not when the service is created.
   */
  readonly loyalty = new LoadedList(() =>
    this.#appServer.getURL<LoyaltyType[]>(`/loyalty/getLoyaltyTypesByCustomer/${this.#login.user.customerId}`),
  );

  getLoyaltyStatuses(): void {
    // The test is for rows, not for an earlier request, so a customer without any status causes a
    // new request on each call.
    if (!this.loyalty.rows().length) this.loyalty.load();
  }

  /**
   * The reply contains the new rows, which go to the end of the list.
   */
  addLoyaltyStatus(body: { title: string }): Observable<string> {
    return this.#appServer
      .post<LoyaltyType[]>('/loyalty/newLoyaltyType/', { ...body, customerId: this.#login.user.customerId })
      .pipe(map((added) => this.#keep([...this.loyalty.rows(), ...added], 'Loyalty Type Added')));
  }

  editLoyaltyStatus(body: { loyaltyId: number; title: string; active: number }): Observable<string> {
    // The reply isn't used. The row is rebuilt from the request, where `title` becomes
    // `description`. The other fields and rows stay the same.
    const edited = (stored: LoyaltyType) =>
      stored.gueststatusid === body.loyaltyId ? { ...stored, description: body.title, active: body.active } : stored;
    return this.#appServer
      .update('/loyalty/editLoyaltyType/', body, versionOf(body))
      .pipe(map(() => this.#keep(this.loyalty.rows().map(edited), 'Loyalty Type Edited')));
  }

  #keep(statuses: LoyaltyType[], notice: string): string {
    this.loyalty.set(statuses);
    // This cached list also contains the statuses, and the page for upgrade prices uses it.
    this.#guests.filterMetaList.clear();
    return notice;
  }
}
