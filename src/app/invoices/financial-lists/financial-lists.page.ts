/*
 * Shows the financial lists and lets the user add or sync system lists. The loaded lists determine
 * `systemLists`, then `#missing`, and with the access settings `mayAdd`. Each action hands its
 * request to `#change`, which subscribes to it and loads everything again on success, so these
 * values follow the server.
 */
import { Component, computed, inject } from '@angular/core';
import type { Observable } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList, withRows } from '../../core/requests/loaded-list';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { listParts } from '../../shared/lists/list-parts';
import { ListView } from '../../shared/lists/list-view';
import { Pages } from '../../shared/lists/pages';
import { type FinancialList, FinancialListType } from '../billing-setup.model';
import { InvoicesService } from '../invoices.service';
import { FinancialListsService } from './financial-lists.service';

const systemListsDialog = lazyDialog(() => import('./system-lists.dialog'));

/** Shows the lists that are used for bookkeeping: those of the accounting system, and the customer's own. */
@Component({
  selector: 'app-finanicial-lists',
  imports: [listParts],
  templateUrl: './financial-lists.page.html',
})
export class FinancialListsPageComponent {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #service = inject(InvoicesService);
  readonly #financialLists = inject(FinancialListsService);
  readonly #lists = this.#financialLists.listsWithoutItems;

  protected readonly access = new LoadedList(() => this.#service.getQBAccess());
  /**
   * The position is set before `ListView` gets the rows, so it reflects the order in which the
   * lists were loaded.
   */
  readonly list = new ListView(
    withRows(this.#lists, () => this.#lists.rows().map((list, index) => ({ ...list, position: index + 1 }))),
  );
  protected readonly pages = new Pages(this.list.rows, 50);
  protected readonly systemLists = computed(() => this.#lists.rows().filter((list) => this.isSystemList(list)));
  /**
   * `every` is true for an empty array, so without any system list all type ids are missing. This
   * also holds before the lists are loaded, which is why `mayAdd` checks for loading and failure
   * first.
   */
  readonly #missing = computed(() =>
    this.#financialLists.systemFinancialListTypeId.filter((id) =>
      this.systemLists().every((list) => list.financiallisttypeId !== id),
    ),
  );
  /**
   * `Number` is needed because the text '0' is truthy by itself, but converts to 0 and so denies
   * access.
   */
  protected readonly mayAdd = computed(
    () =>
      !this.#lists.loading() &&
      !this.#lists.failure() &&
      this.#missing().length > 0 &&
      this.access.rows().some(({ key, value }) => key === 'QB_ACCESS' && Number(value)),
  );

  constructor() {
    this.#load();
  }

  protected isSystemList({ financiallisttypeId }: FinancialList): boolean {
    return this.#financialLists.systemFinancialListTypeId.includes(financiallisttypeId);
  }

  protected async addSystemLists(): Promise<void> {
    const chosen = await this.#dialogs.open(systemListsDialog, this.#missing());
    // Without a result from the dialog, nothing is sent.
    if (chosen)
      this.#change(
        this.#financialLists.addSystemLists(chosen),
        'System list added. Please click on sync button to sync the system lists.',
      );
  }

  protected sync({ financiallisttypeId }: FinancialList): void {
    // The entries are functions, so only the request for the given type is created.
    const requests: Record<number, () => Observable<unknown>> = {
      [FinancialListType.accounts]: () => this.#financialLists.refreshCOAListObserver(),
      [FinancialListType.productsAndServices]: () => this.#financialLists.refreshProductAndServicesistObserver(),
      [FinancialListType.classes]: () => this.#financialLists.refreshClassesListObserver(),
    };
    // Call this for system lists only: another type has no entry here, and the call would throw.
    this.#change(requests[financiallisttypeId]!(), 'System list has been synced');
  }

  protected syncAll(): void {
    // Sends the system lists themselves, not just their ids, and shows no notice on success.
    this.#change(this.#financialLists.refreshAllLists(this.systemLists()));
  }

  #change(request: Observable<unknown>, notice?: string): void {
    request.subscribe({
      next: () => {
        this.#load();
        if (notice) void this.#notices.show(notice);
      },
      // After a failure the lists aren't loaded again, so the page keeps its current rows.
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  #load(): void {
    // The access settings are loaded together with the lists, both at the start and after each
    // successful change.
    this.access.load();
    this.#financialLists.getFinancialLists();
  }
}
