/*
 * Reads the customers' API access and changes it, through the shared operator requests. Those add
 * the operator's own `customerId`, so the customer to be changed is named by `apiCustomerId`.
 */
import { Injectable } from '@angular/core';
import type { Observable } from 'rxjs';

import { injectOperatorCalls } from './operator-calls';
import type { ApiChannel, ApiCustomerAccess } from './tolvi-admin.model';

@Injectable({ providedIn: 'root' })
export class ApiAccessAdminService {
  readonly #calls = injectOperatorCalls();

  getAPICustomerInfo(): Observable<ApiCustomerAccess[]> {
    return this.#calls.ask('getAPICustomerInfo', {});
  }

  /**
   * `access` is split off because `set` takes the new value apart from what it applies to. Here
   * that is the customer and the channel.
   */
  updateApiAccess({
    access,
    ...channel
  }: {
    apiCustomerId: number;
    type: ApiChannel;
    access: boolean;
  }): Observable<unknown> {
    return this.#calls.set('updateApiAccess', channel, { access });
  }

  updateCustomerKey(body: { customerKey: string; apiCustomerId: number }): Observable<unknown> {
    return this.#calls.update('updateCustomerKey', body);
  }
}
