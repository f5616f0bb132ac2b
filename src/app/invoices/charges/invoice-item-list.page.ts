/*
 * Connects the filter, the item list and the bulk billing on one page. The filter component loads
 * the service's `itemList`, which this class reads through `list`, so both work on the same rows.
 * Ticked charges are held in `ticks`, and the total, the number of invoices and the bulk request
 * are all derived from them.
 */
import { Component, computed, inject, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';

import { NoticeService } from '../../core/notices/notice.service';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { listParts } from '../../shared/lists/list-parts';
import { Ticks } from '../../shared/lists/ticks';
import { PageComponent } from '../../shared/page/page.component';
import type { Charge, InvoiceItem } from '../invoice-item.model';
import { InvoicesService } from '../invoices.service';
import { invoiceTotals } from '../pricing/totals.model';
import { FoundItemsComponent } from './found-items.component';
import { InvoiceItemFilterComponent } from './invoice-item-filter.component';
import { newInvoiceItem } from './new-item';

const invoiceItemFormDialog = lazyDialog(() => import('../../invoice-item-form/invoice-item-form.dialog'));

/** Lists the charges of all records, and creates invoices for the selected charges. */
@Component({
  selector: 'app-invoice-item-list',
  imports: [FoundItemsComponent, InvoiceItemFilterComponent, listParts, PageComponent],
  templateUrl: './invoice-item-list.page.html',
  styleUrl: './invoice-item-list.page.scss',
})
export class InvoiceItemListComponent {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #service = inject(InvoicesService);

  readonly filter = viewChild.required(InvoiceItemFilterComponent);
  readonly list = this.#service.itemList;
  readonly first = computed(() => this.list.rows().at(0));
  /**
   * The first row carries the total count. Without it, the number of loaded rows is used, but not
   * during loading or after a failure: then the count is undefined, because 0 would look like an
   * empty result.
   */
  readonly count = computed(
    () =>
      this.first()?.totalCount ?? (this.list.loading() || this.list.failure() ? undefined : this.list.rows().length),
  );
  /**
   * With `requireSync`, `bulkInvoices` must emit as soon as it is subscribed to. Otherwise
   * creating this component throws.
   */
  readonly bulkInvoices = toSignal(this.#service.bulkInvoices, { requireSync: true });
  readonly ticks = new Ticks((charge: Charge) => charge.chargeId);
  readonly tickedTotal = computed(() => invoiceTotals({ charges: this.ticks.rows() }).full);

  /** The number of invoices that the button would create: one per payee. */
  readonly invoiceCount = computed(() => {
    // The set drops repeated payees: charges of the payees 5, 5 and 8 give "on 2 invoices, one for
    // each payee".
    const payees = new Set(this.ticks.rows().map(({ payeeId }) => payeeId)).size;
    return payees === 1 ? 'on 1 invoice' : `on ${payees} invoices, one for each payee`;
  });

  selectAll(): void {
    // Covers the loaded rows only, and leaves out charges that already have an invoice.
    const unbilled = this.list.rows().flatMap(({ charges }) => charges.filter(({ invoiceId }) => !invoiceId));
    this.ticks.set(unbilled, true);
  }

  addBulkInvoices(): void {
    const charges = this.ticks.rows().map((charge) => ({ ...charge, selected: true }));
    if (!charges.length) return;
    this.#service.addBulkInvoices(charges).subscribe({
      next: () => this.ticks.clear(),
      error: (failure: unknown) => {
        this.#notices.failed(failure);
        // After a failed request, the list shows which charges have been invoiced nevertheless.
        this.list.retry();
      },
    });
  }

  async editInvoiceItem(item: InvoiceItem = newInvoiceItem()): Promise<void> {
    await this.#dialogs.open(invoiceItemFormDialog, item);
    // The dialog's result is ignored, so the last search is repeated in any case, on the current
    // page.
    this.filter().filterInvoices();
  }
}
