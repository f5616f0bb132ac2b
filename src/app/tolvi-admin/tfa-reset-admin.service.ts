import { Injectable } from '@angular/core';
import type { Observable } from 'rxjs';

import { injectOperatorCalls } from './operator-calls';
import type { TfaResetRequest } from './tolvi-admin.model';

@Injectable({ providedIn: 'root' })
export class TfaResetAdminService {
  readonly #calls = injectOperatorCalls();

  /** Requests the list of customers. With a customer's id, requests the users of that customer. */
  getResetLists<Row>(body: { resetCustomerId?: number }): Observable<Row[]> {
    return this.#calls.ask('getResetLists', body);
  }

  resetTfa(body: TfaResetRequest): Observable<unknown> {
    return this.#calls.update('resetTfa', body);
  }
}
