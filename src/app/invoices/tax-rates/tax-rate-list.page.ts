/*
 * Shows the tax rates found for a search text, with or without expired ones, page by page. A
 * changed filter loads page 0 after a pause, while loadMore appends the next page of the search
 * already answered. The filter of the last successful response is kept in #answered, and the
 * checks for further pages count against it. Rates open in the form dialog, and a save there
 * reloads the list.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { MatCheckbox } from '@angular/material/checkbox';
import { debounceTime, map, skip, tap } from 'rxjs';

import { LoadedList, withRows } from '../../core/requests/loaded-list';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { listParts } from '../../shared/lists/list-parts';
import type { ShownList } from '../../shared/lists/list-state.component';
import { ListView } from '../../shared/lists/list-view';
import type { TaxRate } from '../invoice-item.model';
import { placeText, ratesPerPage, rateTitle, type TaxRateSearch } from './tax-rate.model';
import { TaxRateService } from './tax-rate.service';

const taxRateFormDialog = lazyDialog(() => import('./tax-rate-form.dialog'));

/** Lists the customer's tax rates. The server searches them and sends further pages as the user scrolls. */
@Component({
  selector: 'app-invoice-tax-rates',
  imports: [listParts, MatCheckbox],
  templateUrl: './tax-rate-list.page.html',
  styles: `
    td button.opens {
      color: var(--mat-sys-primary);
    }
    mat-checkbox {
      white-space: nowrap;
    }
  `,
})
export class TaxRateListComponent {
  readonly #dialogs = injectDialogs();
  readonly #service = inject(TaxRateService);
  /** The search whose results are shown. While a new search is loading, it differs from the search field. */
  readonly #answered = signal<TaxRateSearch>({ search: '', expired: false, page: 0 });
  /**
   * The number of rows if all pages so far were full: 500 after page 0, 1000 after page 1. Fewer
   * rows mean that the end is reached. With exactly 500 rates, one more request brings an empty
   * page, and 500 rows against 1000 then end the loading.
   */
  readonly #asked = computed(() => (this.#answered().page + 1) * ratesPerPage);
  /**
   * The filter is recorded when the response arrives, not when it is requested. After a failure,
   * #answered still names the last good page, so loadMore asks for the missing page again.
   */
  readonly #rates = new LoadedList((filter: TaxRateSearch, before: TaxRate[] = []) =>
    this.#service.getAllCustomerTaxRate(filter).pipe(
      tap(() => this.#answered.set(filter)),
      map((page) => [...before, ...page]),
    ),
  );

  protected readonly search = signal('');
  protected readonly expired = signal(false);
  readonly #filter = computed(() => ({ search: this.search(), expired: this.expired(), page: 0 }));

  readonly list = new ListView(this.#rates);
  protected readonly state: ShownList = {
    ...withRows(this.list, this.list.rows),
    narrowed: () => this.#answered().search !== '',
    // This changes the filter just as typing does, so the reload follows after the same pause.
    showAll: () => this.search.set(''),
    hasMore: () => this.list.rows().length >= this.#asked(),
  };
  /**
   * The checks for loading and failure keep a page from being wanted twice, or again right after
   * it failed.
   */
  protected readonly wantsMore = computed(
    () => !this.list.loading() && !this.list.failure() && this.list.shown().length >= this.#asked(),
  );
  protected readonly rateTitle = rateTitle;
  protected readonly placeText = placeText;

  constructor() {
    this.#rates.load(this.#filter());
    // toObservable also emits the initial filter, which the line above has already loaded, so
    // skip(1) drops it.
    toObservable(this.#filter)
      .pipe(skip(1), debounceTime(500), takeUntilDestroyed())
      .subscribe((filter) => this.#rates.load(filter));
  }

  protected loadMore(): void {
    // The answered search counts here, not the search field. Otherwise text typed in the meantime
    // would append rows of a different search.
    const filter = this.#answered();
    this.#rates.load({ ...filter, page: filter.page + 1 }, this.#rates.rows());
  }

  protected async open(rate: Partial<TaxRate>): Promise<void> {
    // Without a second argument the earlier rows are dropped, so the list starts again at page 0
    // with the current filter.
    if (await this.#dialogs.open(taxRateFormDialog, rate)) this.#rates.load(this.#filter());
  }
}
