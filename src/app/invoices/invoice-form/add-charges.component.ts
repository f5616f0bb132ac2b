/*
 * Lets the user search invoice items and passes their charges to the parent through outputs; the
 * invoice itself isn't changed here. The search result is the shared `itemList` of
 * `InvoicesService`, narrowed by `#fitting` when only credits are accepted. A charge lacks the
 * details of its item, so `linked` copies them onto it before it is emitted. After the item dialog
 * closes, the search runs again.
 */
import { Component, computed, inject, input, output, viewChild } from '@angular/core';
import { firstValueFrom } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { withRows } from '../../core/requests/loaded-list';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { listParts } from '../../shared/lists/list-parts';
import { MarkComponent } from '../../shared/page/mark.component';
import { FoundItemsComponent } from '../charges/found-items.component';
import { InvoiceItemFilterComponent } from '../charges/invoice-item-filter.component';
import { newInvoiceItem } from '../charges/new-item';
import type { Charge, InvoiceItem } from '../invoice-item.model';
import { InvoicesService } from '../invoices.service';

const invoiceItemFormDialog = lazyDialog(() => import('../../invoice-item-form/invoice-item-form.dialog'));

/** Searches for charges and adds them to the open invoice. */
@Component({
  selector: 'app-add-charges',
  imports: [FoundItemsComponent, InvoiceItemFilterComponent, listParts, MarkComponent],
  templateUrl: './add-charges.component.html',
  styles: `
    :host {
      font: var(--mat-sys-body-medium);
      letter-spacing: normal;
    }
    app-list-state {
      margin-top: 0.875rem;
    }
    app-found-items {
      max-height: 20rem;
      overflow-y: auto;
    }
    mat-icon {
      width: 1.125rem;
      height: 1.125rem;
    }
    app-mark {
      padding: 0.3125rem;
    }
    .foot {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 0.5rem 0.75rem;
      margin-top: 0.75rem;

      > span {
        margin-right: auto;
      }
    }
  `,
})
export class AddChargesComponent {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  protected readonly list = inject(InvoicesService).itemList;

  /** The charges that are on the invoice already, saved or not. */
  readonly taken = input.required<Charge[]>();
  /** A paid invoice accepts only credits, i.e. charges with a negative price. */
  readonly onlyCredits = input(false);
  readonly add = output<Charge>();
  readonly addAll = output<Charge[]>();
  readonly takeBack = output<Charge>();
  /** Emits the id of an invoice item that has been saved or deleted, or 0 for a new item. */
  readonly itemChanged = output<number>();

  readonly filter = viewChild.required(InvoiceItemFilterComponent);
  protected readonly first = computed(() => this.list.rows().at(0));
  protected readonly shown = computed(() => this.#fitting(this.list.rows()));
  /**
   * Takes the state from the service's list, but the rows from `shown`, so the filter for credits
   * leaves the shared list as it is.
   */
  protected readonly shownList = withRows(this.list, this.shown);
  protected readonly takenById = computed(() => new Map(this.taken().map((charge) => [charge.chargeId, charge])));

  protected addCharge(charge: Charge): void {
    // `includes` compares objects, not ids. The charge must come from the rows that are loaded
    // now: a copy, or one from an earlier search, finds no item, and `linked` then fails.
    const item = this.list.rows().find(({ charges }) => charges.includes(charge))!;
    this.add.emit(linked(charge, item));
  }

  protected async addAllCharges(): Promise<void> {
    const filter = this.filter();
    if (filter.form.invalid) return void this.#notices.show('Please check the filter');
    // The total is read from the first row, so an empty list counts as 0 and needs no further
    // request. With 50 rows loaded and a `totalCount` of 120, the remaining items are missing and
    // every item is requested.
    const { totalCount = 0 } = this.first() ?? {};
    // What the user has entered in the filter counts, also without "Search".
    const showsAll = !filter.isChanged && this.list.rows().length >= totalCount;
    try {
      this.#addFree(showsAll ? this.shown() : this.#fitting(await firstValueFrom(filter.everyItem())));
    } catch (failure) {
      this.#notices.failed(failure);
    }
  }

  #fitting(items: readonly InvoiceItem[]): InvoiceItem[] {
    // For a paid invoice, a price of -20 passes, while 0 and 20 don't.
    return items.filter(({ price }) => !this.onlyCredits() || price < 0);
  }

  #addFree(items: InvoiceItem[]): void {
    // Skips charges that belong to an invoice already, and those that the open invoice has taken
    // but perhaps not saved.
    const free = items
      .flatMap((item) => item.charges.map((charge) => linked(charge, item)))
      .filter(({ invoiceId, chargeId }) => !invoiceId && !this.takenById().has(chargeId));
    if (free.length) this.addAll.emit(free);
  }

  protected async editInvoiceItem(item: InvoiceItem = newInvoiceItem()): Promise<void> {
    const isStored = await this.#dialogs.open(invoiceItemFormDialog, item);
    // Emitted before the search below, because `InvoiceDraft.itemChanged` applies to the next list
    // that loads. The search also runs if the dialog was cancelled.
    if (isStored) this.itemChanged.emit(item.invoiceitemId ?? 0);
    this.filter().filterInvoices();
  }
}

/**
 * Returns a copy and leaves the searched charge untouched. `InvoiceDraft` later uses the copied
 * `invoiceitemId` to drop unsaved charges whose item was deleted.
 */
export const linked = (charge: Charge, { invoiceitemId, invoiceitemname, name }: InvoiceItem): Charge => ({
  ...charge,
  invoiceitemId,
  invoiceitemname,
  name,
  lnkedInvoice: true,
});
