/*
 * Shows the items of one financial list as a tree, with at most one top-level item unfolded. An
 * effect loads the items for `id`; `#tree` nests them, `list` filters the top level and `pages`
 * divides the result. The name of the list comes from a separate request for all lists.
 */
import { Component, computed, effect, inject, input, numberAttribute, signal } from '@angular/core';

import { withRows } from '../../core/requests/loaded-list';
import { listParts } from '../../shared/lists/list-parts';
import { contains, ListView } from '../../shared/lists/list-view';
import { Pages } from '../../shared/lists/pages';
import { FinancialListsService } from './financial-lists.service';
import { ItemBranchComponent } from './item-branch.component';
import { type Branch, holdsMore, itemTree } from './item-tree';

const columns = [
  ['accounttypename', 'Account Type'],
  ['accountsubtypename', 'Sub Account Type'],
  ['classificationname', 'Category Type'],
] as const;

/** Shows the items of one financial list. */
@Component({
  selector: 'app-finanicial-lists-detail',
  imports: [ItemBranchComponent, listParts],
  templateUrl: './list-detail.page.html',
  styles: `
    .unfolded {
      display: grid;
      grid-template-rows: 1fr;
      padding-block: 0.5rem;
      transition: grid-template-rows 225ms cubic-bezier(0.4, 0, 0.2, 1);

      @starting-style {
        grid-template-rows: 0fr;
      }
    }
    app-item-branch {
      overflow: hidden;
    }
    .badge {
      margin-inline-start: 0.5rem;
    }
  `,
})
export class FinancialListDetailComponent {
  readonly #service = inject(FinancialListsService);
  readonly #items = this.#service.activeFinancialList;

  /**
   * The text '12' becomes 12, and text that isn't a number becomes 0.
   */
  readonly id = input.required({ transform: (id: unknown) => numberAttribute(id, 0) });

  /**
   * An item is at the top if its parent id is missing or 0. The form decides this by `level`
   * instead.
   */
  readonly #tree = computed(() => itemTree(this.#items.rows(), (item) => !item.parentfinanciallistId));
  readonly list = new ListView(withRows(this.#items, this.#tree), {
    filter: { text: '' },
    // Compares the top-level item itself; the texts of its children aren't searched.
    fits: (item, { text }) =>
      contains(text, item.listitemname, item.listitemfullname, ...columns.map(([name]) => item[name])),
  });
  protected readonly pages = new Pages(this.list.rows, 50);
  /**
   * A column is shown if the first item has the property, even with a null value. Without items
   * there are no columns.
   */
  protected readonly columns = computed(() => columns.filter(([name]) => name in (this.#items.rows()[0] ?? {})));
  protected readonly name = computed(
    () =>
      this.#service.listsWithoutItems.rows().find((list) => list.financiallisttypeId === this.id())
        ?.financiallisttypename,
  );
  protected readonly isCustom = computed(() => !this.#service.systemFinancialListTypeId.includes(this.id()));
  /**
   * 0 means that no item is unfolded.
   */
  protected readonly openId = signal(0);
  protected readonly holdsMore = holdsMore;

  constructor() {
    this.#service.getFinancialLists();
    // Reading `id` makes the effect run again when the id changes. The cleanup runs before that
    // and when the page is destroyed, so the old items don't remain under another list's name.
    effect((onCleanup) => {
      this.#service.getFinancialListDetails(this.id());
      onCleanup(() => this.#service.resetFinancialListDetails());
    });
  }

  protected toggle({ financiallistId }: Branch): void {
    // With 7 open, toggling 7 gives 0, and toggling 9 closes 7 and opens 9.
    this.openId.update((open) => (open === financiallistId ? 0 : financiallistId));
  }
}
