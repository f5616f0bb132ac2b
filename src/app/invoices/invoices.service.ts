import { inject, Injectable } from '@angular/core';
import { BehaviorSubject } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { LoginService } from '../core/login.service';
import type { InvoiceMetadata, RateType } from './invoice.model';

/** What invoices are made of. */
@Injectable({ providedIn: 'root' })
export class InvoicesService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  readonly rateTypes = new BehaviorSubject<RateType[]>([]);

  constructor() {
    this.#login.sessionStarted.subscribe(() => this.getInvoiceItemTemplateScheduleMetadata());
    this.#login.sessionEnded.subscribe(() => this.rateTypes.next([]));
    if (this.#login.user.customerId) this.getInvoiceItemTemplateScheduleMetadata();
  }

  getInvoiceItemTemplateScheduleMetadata(): void {
    const path = `/invoices/getInvoiceItemTemplateScheduleMetadata?customerId=${this.#login.user.customerId}`;
    this.#appServer.getURL<InvoiceMetadata>(path).subscribe({
      next: ({ rateTypes }) => this.rateTypes.next(rateTypes),
      error: (failure: unknown) => console.error(failure),
    });
  }
}
