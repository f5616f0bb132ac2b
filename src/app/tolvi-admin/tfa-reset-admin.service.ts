import { Injectable } from '@angular/core';
import type { Observable } from 'rxjs';

import { injectOperatorCalls } from './operator-calls';
import type { TfaResetRequest } from './tolvi-admin.model';

@Injectable({ providedIn: 'root' })
export class TfaResetAdminService {
  readonly #calls = injectOperatorCalls();

  /** The customers; with one of them named, its users. */
  getResetLists<Row>(body: { resetCustomerId?: number }): Observable<Row[]> {
    return this.#calls.ask('getResetLists', body);
  }

  resetTfa(body: TfaResetRequest): Observable<unknown> {
    return this.#calls.update('resetTfa', body);
  }
}
