import { inject } from '@angular/core';
import type { Observable } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { LoginService } from '../core/login.service';

/** Posts an operator's request. Its `customerId` is the operator's own; the customer acted upon has another member. */
export function injectOperatorCall() {
  const [appServer, login] = [inject(AppServerService), inject(LoginService)];
  const mergeAuth = (body: object) => ({ ...body, customerId: login.user.customerId });
  return <T>(operation: string, body: object): Observable<T> =>
    appServer.post(`/tolviAdmin/${operation}`, mergeAuth(body));
}
