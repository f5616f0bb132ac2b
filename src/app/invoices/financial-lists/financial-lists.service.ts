/*
 * Sends the requests for financial lists and holds three loaded lists that components share: all
 * lists with their items, all lists without items, and the items of one list. Reads go through
 * `#ask`, while changes go through `#changed`, which clears the lists with items. The other two
 * aren't cleared by a change, so a page that shows them has to load them again itself.
 */
import { inject, Injectable, linkedSignal } from '@angular/core';

import { finalize, type Observable } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { versionOf } from '../../core/requests/version.model';
import { LoginService } from '../../core/session/login.service';
import {
  type FinancialList,
  type FinancialListFormData,
  type FinancialListItem,
  FinancialListType,
  type SavedFinancialList,
} from '../billing-setup.model';

/** Requests for the financial lists: accounts, classes, products and services, and the customer's own lists. */
@Injectable({ providedIn: 'root' })
export class FinancialListsService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  readonly financialListWithData = new LoadedList(() => this.#ask<FinancialList[]>('getFinancialListWithData'));
  /**
   * Whether forms show the field for these lists. It is also shown after a failure, to report it, and stays while the lists are
   * loaded again, because its dialog may be open.
   */
  readonly isFieldShown = linkedSignal<{ has: boolean; isLoading: boolean }, boolean>({
    source: () => {
      const list = this.financialListWithData;
      return { has: Boolean(list.rows().length || list.failure()), isLoading: list.loading() };
    },
    // During the first load `before` is undefined, so the field stays hidden until there are rows
    // or a failure. If it was shown and the lists load again, `has` is false but the earlier true
    // is kept. If that load ends with neither rows nor a failure, the field disappears.
    computation: ({ has, isLoading }, before) => has || (isLoading && Boolean(before?.value)),
  }).asReadonly();
  readonly listsWithoutItems = new LoadedList(() => this.#ask<FinancialList[]>('getfinanciallist'));
  readonly activeFinancialList = new LoadedList((financiallisttypeId: number) =>
    this.#ask<FinancialListItem[]>('getFinancialListDetails', { financiallisttypeId }),
  );
  /**
   * Each value of `FinancialListType` counts as a system list. A type added there also needs a
   * request in the page's `sync`.
   */
  readonly systemFinancialListTypeId: readonly number[] = Object.values(FinancialListType);

  getFinancialListWithData(): void {
    // Each form field calls this when it is created. After `clear`, the next call loads the lists
    // again.
    this.financialListWithData.loadOnce();
  }

  getFinancialLists(): void {
    this.listsWithoutItems.load();
  }

  getFinancialListDetails(financiallisttypeId: number): void {
    this.activeFinancialList.load(financiallisttypeId);
  }

  resetFinancialListDetails(): void {
    this.activeFinancialList.clear();
  }

  getListFormData(financiallisttypeId: number): Observable<FinancialListFormData> {
    return this.#ask('getListFormData', { financiallisttypeId });
  }

  saveCustomFinancialList(list: SavedFinancialList): Observable<{ financiallisttypeId?: number }> {
    // `post` gets no version argument here, so the version travels in the body as `asOf`.
    return this.#changed(
      this.#appServer.post('/financial/saveCustomFinancialList', { ...this.#own(list), asOf: versionOf(list) }),
    );
  }

  deleteFinancialListItem(item: { financiallistId: number; financiallisttypeId: number }): Observable<unknown> {
    return this.#update('deleteFinancialListItem', item);
  }

  addSystemLists(typeIds: number[]): Observable<unknown> {
    return this.#changed(this.#appServer.post('/financial/addSystemLists', this.#own({ typeIds })));
  }

  refreshAllLists(lists: FinancialList[]): Observable<unknown> {
    return this.#update('refreshAllLists', { lists });
  }

  refreshCOAListObserver(): Observable<unknown> {
    return this.#update('refreshCOAList');
  }

  refreshProductAndServicesistObserver(): Observable<unknown> {
    return this.#update('refreshProductAndServicesList');
  }

  refreshClassesListObserver(): Observable<unknown> {
    return this.#update('refreshClassesList');
  }

  #update(operation: string, body?: object): Observable<unknown> {
    // The last argument is the version, and these operations send none. Without a body, `#own`
    // sends just the customer id.
    return this.#changed(this.#appServer.update(`/financial/${operation}`, this.#own(body), undefined));
  }

  /** Clears the cached list items after a change, so the next form that needs them loads them again. */
  #changed<T>(request: Observable<T>): Observable<T> {
    // `finalize` runs on completion, on an error and on unsubscribing, so a failed change clears
    // the lists too. A subscriber's `next` handler runs before the lists are cleared.
    return request.pipe(finalize(() => this.financialListWithData.clear()));
  }

  #ask<T>(operation: string, body: object = {}): Observable<T> {
    return this.#appServer.query(`/financial/${operation}`, this.#own(body));
  }

  #own(body?: object): object {
    // Spreading an undefined body adds nothing. The id comes last, so it replaces a `customerId`
    // in the body.
    return { ...body, customerId: this.#login.user.customerId };
  }
}
