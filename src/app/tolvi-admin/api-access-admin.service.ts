import { Injectable } from '@angular/core';
import type { Observable } from 'rxjs';

import { injectOperatorCall } from './operator-calls';
import type { ApiChannel, ApiCustomerAccess } from './tolvi-admin.model';

@Injectable({ providedIn: 'root' })
export class ApiAccessAdminService {
  readonly #call = injectOperatorCall();

  getAPICustomerInfo(): Observable<ApiCustomerAccess[]> {
    return this.#call('getAPICustomerInfo', {});
  }

  updateApiAccess(body: { apiCustomerId: number; type: ApiChannel; access: boolean }): Observable<unknown> {
    return this.#call('updateApiAccess', body);
  }

  updateCustomerKey(body: { customerKey: string; apiCustomerId: number }): Observable<unknown> {
    return this.#call('updateCustomerKey', body);
  }
}
