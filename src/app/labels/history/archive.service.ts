import { inject, Injectable } from '@angular/core';
import type { Observable } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { LoginService } from '../../core/session/login.service';
import type { TransactionHistoryEntry, TransactionInfoRequest } from './change-history.model';

/** Loads the history of records. */
@Injectable({ providedIn: 'root' })
export class ArchiveService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  getTransactionInfo(request: TransactionInfoRequest): Observable<TransactionHistoryEntry[]> {
    return this.#appServer.query('/transactionType/getTransactionInfo', request);
  }

  /** Runs the automation rules again for a change: a single rule, or all rules if its id is null. */
  reevaluateTransaction(request: { transactionId: number; transactionworkflowId: number | null }): Observable<unknown> {
    const { userId, customerId } = this.#login.user;
    return this.#appServer.post('/workflowengine/reevaluateTransaction', { ...request, userId, customerId });
  }
}
