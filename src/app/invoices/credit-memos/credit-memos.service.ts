/*
 * Builds the server requests for credit memos: reads go through `query`, creation through `post`
 * and changes through `update`. Each body passes through `#own`, which adds the customer id, so
 * callers don't have to supply it. The methods return the observables of `AppServerService`
 * unchanged, which leaves subscribing and error handling to the caller.
 */
import { inject, Injectable } from '@angular/core';

import type { Observable } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { versionOf } from '../../core/requests/version.model';
import { LoginService } from '../../core/session/login.service';
import { ownZone } from '../../shared/dates/day-texts';
import type { FinancialListItem } from '../billing-setup.model';
import type { CreditMemo, CreditMemoFilter, CreditMemoStatusEntry, SavedCreditMemo } from './credit-memo.model';

/** Requests for credit memos and for the lists in their form. The service stores nothing. */
@Injectable({ providedIn: 'root' })
export class CreditMemosService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  getCreditMemoListServices(filter: CreditMemoFilter): Observable<CreditMemo[]> {
    // The fields of `ownZone` are spread last, so they win over filter fields of the same name.
    return this.#ask('getCreditMemoListServices', { ...filter, ...ownZone() });
  }

  getCreditMemoStatus(): Observable<CreditMemoStatusEntry[]> {
    return this.#ask('getCreditMemoStatus');
  }

  getCreditMemoDetails(creditmemoId: number | string): Observable<CreditMemo[]> {
    return this.#ask('getCreditMemoDetails', { creditmemoId });
  }

  getCreditMemoClases(): Observable<{ listItems?: FinancialListItem[] }> {
    return this.#ask('getCreditMemoClases');
  }

  getCreditMemoProductServices(): Observable<{ listItems?: FinancialListItem[] }> {
    return this.#ask('getCreditMemoProductServices');
  }

  /** If the accounting system refuses the credit memo, the reply may be successful but contain an `error`. */
  createCreditMemo(value: SavedCreditMemo): Observable<{ result?: { creditmemoId: number }; error?: unknown }> {
    return this.#appServer.post('/invoices/createCreditMemo', this.#own(value));
  }

  updateCreditMemo(value: SavedCreditMemo): Observable<{ result?: { creditmemoId: number }; error?: unknown }> {
    return this.#appServer.update('/invoices/updateCreditMemo', this.#own(value), versionOf(value));
  }

  #ask<T>(operation: string, body: object = {}): Observable<T> {
    // The operation becomes the last part of the path: 'getCreditMemoStatus' is sent to
    // `/invoices/getCreditMemoStatus`.
    return this.#appServer.query(`/invoices/${operation}`, this.#own(body));
  }

  #own(body: object): object {
    // Copies the body, so the caller's object isn't changed. The id stands last to replace a
    // `customerId` in the body, and it is read from the login at each call.
    return { ...body, customerId: this.#login.user.customerId };
  }
}
