import { inject, Injectable } from '@angular/core';
import type { ResolveFn } from '@angular/router';
import { type Observable, tap } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { LoginService } from '../core/login.service';
import { NoticeService } from '../core/notices/notice.service';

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

export const WidgetKeyResolver: ResolveFn<WidgetKey> = () => {
  const notices = inject(NoticeService);
  return inject(EcosystemService)
    .getCustomerWidgetKey()
    .pipe(tap({ error: (failure: unknown) => notices.failed(failure) }));
};
