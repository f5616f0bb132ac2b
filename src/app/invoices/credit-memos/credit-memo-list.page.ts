/*
 * Shows credit memos according to the stored filter, and adds the remaining amount to each of
 * them. Every load goes through `#load`, which first reads the stored filter and counts its
 * criteria. The rows then come either from a request or from the result that the filter dialog has
 * already fetched. Changes to the filter must thus be stored before `#load` runs.
 */
import { Component, inject, signal } from '@angular/core';
import { map, of } from 'rxjs';

import { LoadedList, withRows } from '../../core/requests/loaded-list';
import { store } from '../../core/stored-input/preferences';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { listParts } from '../../shared/lists/list-parts';
import type { ShownList } from '../../shared/lists/list-state.component';
import { ListView } from '../../shared/lists/list-view';
import { Pages } from '../../shared/lists/pages';
import { minus } from '../../shared/money/money.model';
import { type CreditMemo, type CreditMemoFilter, CreditMemoStatus } from './credit-memo.model';
import { CreditMemosService } from './credit-memos.service';
import { criteriaCount, filterKey, readMemoFilter } from './memo-filter';

const creditMemoFilterDialog = lazyDialog(() => import('./credit-memo-filter.dialog'));

/** Lists the customer's credit memos. The filter is stored on this device. */
@Component({
  selector: 'app-credit-memos',
  imports: [listParts],
  templateUrl: './credit-memo-list.page.html',
})
export class CreditMemosComponent {
  readonly #dialogs = injectDialogs();
  readonly #service = inject(CreditMemosService);
  /** The filter dialog passes its result as `found`, which saves a second request. */
  readonly #memos = new LoadedList((filter: CreditMemoFilter, found?: CreditMemo[]) =>
    (found ? of(found) : this.#service.getCreditMemoListServices(filter)).pipe(
      map((memos) => memos.map((memo) => ({ ...memo, remainingamount: minus(memo.totalamount, memo.usedamount) }))),
    ),
  );

  protected readonly Status = CreditMemoStatus;
  protected readonly criteria = signal(0);
  readonly list = new ListView(this.#memos, { alwaysSorted: 'payeename' });
  protected readonly pages = new Pages(this.list.rows, 50);
  protected readonly state: ShownList = {
    ...withRows(this.list, this.list.rows),
    narrowed: () => this.criteria() > 0,
    // Waits until the filter has been cleared, because `#load` would otherwise read the old one
    // again.
    showAll: () => void store(filterKey, null).then(() => this.#load()),
  };

  constructor() {
    void this.#load();
  }

  async openFilter(): Promise<void> {
    const found = await this.#dialogs.open(creditMemoFilterDialog);
    // Without a result the list stays as it is. An empty array still counts as a result, so a
    // search without matches empties the list.
    if (found) await this.#load(found);
  }

  async #load(found?: CreditMemo[]): Promise<void> {
    // Needed even if `found` is given, since the number of criteria comes from the stored filter.
    const filter = await readMemoFilter();
    this.criteria.set(criteriaCount(filter));
    this.#memos.load(filter, found);
  }
}
