import { HttpClient, type HttpErrorResponse } from '@angular/common/http';
import { inject } from '@angular/core';
import { catchError, type Observable, throwError } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { LoginService } from '../../core/session/login.service';
import type { PivotData, PivotReportDefinition } from '../pivot.model';

/** Loads the data of a pivot report from the user's own data endpoint. */
export function injectPivotData() {
  const appServer = inject(AppServerService);
  const http = inject(HttpClient);
  const login = inject(LoginService);

  return {
    /** Replaces the stored address by the user's own one, so that the credential is never sent to another server. */
    forDisplay: (stored: PivotReportDefinition): PivotReportDefinition => ({
      ...stored,
      dataSource: {
        ...stored.dataSource,
        url: login.user.flexmonsterURL,
        withCredentials: true,
        requestHeaders: { Authorization: `Basic ${login.user.reportSecurity}` },
      },
      options: { ...stored.options, dateTimezoneOffset: 8, datePattern: 'MM/dd/yyyy' },
    }),

    load({ dataSource = {} }: PivotReportDefinition): Observable<PivotData> {
      const { url, index, withCredentials, requestHeaders: headers } = dataSource;
      if (!url) return throwError(() => 'Sign in again to load the data of this report');
      const address = url.startsWith('/') ? (login.user.appServer ?? '') + url : url;
      return http
        .post<PivotData>(address, { index }, { headers, withCredentials })
        .pipe(catchError((failure: HttpErrorResponse) => appServer.handleError(failure) as Observable<never>));
    },
  };
}
