import { Injectable } from '@angular/core';
import type { Observable } from 'rxjs';

import { injectOperatorCall } from './operator-calls';
import type { TfaResetRequest } from './tolvi-admin.model';

@Injectable({ providedIn: 'root' })
export class TfaResetAdminService {
  readonly #call = injectOperatorCall();

  /** The customers; with one of them named, its users. */
  getResetLists<Row>(body: { resetCustomerId?: number }): Observable<Row[]> {
    return this.#call('getResetLists', body);
  }

  resetTfa(body: TfaResetRequest): Observable<unknown> {
    return this.#call('resetTfa', body);
  }
}
