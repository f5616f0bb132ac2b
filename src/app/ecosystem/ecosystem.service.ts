/*
 * Fetches the widget key of the logged-in user's customer before the page opens.
 */
import { inject, Injectable } from '@angular/core';
import type { ResolveFn } from '@angular/router';
import { type Observable, tap } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { AppServerService } from '../core/requests/app-server.service';
import { LoginService } from '../core/session/login.service';

export interface WidgetKey {
  customerKey?: string;
}

@Injectable({ providedIn: 'root' })
class EcosystemService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  getCustomerWidgetKey(): Observable<WidgetKey> {
    return this.#appServer.query('/api/v1/getCustomerWidgetKey', { customerId: this.#login.user.customerId });
  }
}

/**
 * `tap` reports a failure but doesn't swallow it, so the navigation still fails and the page isn't
 * opened without an answer. Both `inject` calls must stay outside of the callbacks, because they
 * need the resolver's injection context.
 */
export const WidgetKeyResolver: ResolveFn<WidgetKey> = () => {
  const notices = inject(NoticeService);
  return inject(EcosystemService)
    .getCustomerWidgetKey()
    .pipe(tap({ error: (failure: unknown) => notices.failed(failure) }));
};
