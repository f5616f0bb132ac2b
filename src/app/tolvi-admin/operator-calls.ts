/*
 * Gives the operator services four kinds of request under one path, each with the operator's own
 * customer id added. It uses `inject`, so it must be called in an injection context, such as a
 * field initializer of a service.
 */
import { inject } from '@angular/core';
import type { Observable } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';

/** Requests by operators. `customerId` is the operator's own customer. The customer to be changed is sent in another field. */
export function injectOperatorCalls() {
  const [appServer, login] = [inject(AppServerService), inject(LoginService)];
  // The id comes last, so it replaces any `customerId` in the body. The login is read for each
  // request and not once at creation.
  const own = (body: object) => ({ ...body, customerId: login.user.customerId });
  return {
    ask: <T>(operation: string, body: object): Observable<T> => appServer.query(`/tolviAdmin/${operation}`, own(body)),
    post: (operation: string, body: object): Observable<unknown> =>
      appServer.post(`/tolviAdmin/${operation}`, own(body)),
    update: (operation: string, body: object): Observable<unknown> =>
      appServer.update(`/tolviAdmin/${operation}`, own(body), versionOf(body)),
    // Only `about` gets the operator's id. `value` is passed on unchanged as a separate argument.
    set: (operation: string, about: object, value: object): Observable<unknown> =>
      appServer.set(`/tolviAdmin/${operation}`, own(about), value),
  };
}
