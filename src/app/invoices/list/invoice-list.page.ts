import { Component, computed, effect, inject, signal, viewChild } from '@angular/core';

import { ConfigService } from '../../core/config.service';
import { LoadedList, withRows } from '../../core/requests/loaded-list';
import { LoginService } from '../../core/session/login.service';
import { RunningSaves } from '../../core/requests/running-saves';
import { onNewDay } from '../../shared/dates/passing-days';
import { shownDate } from '../../shared/dates/shown-date.model';
import { discardQuestion } from '../../shared/dialogs/dialog.component';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { listParts } from '../../shared/lists/list-parts';
import type { ShownList } from '../../shared/lists/list-state.component';
import { contains, ListView } from '../../shared/lists/list-view';
import { shownMoney, sum } from '../../shared/money/money.model';
import { PageComponent } from '../../shared/page/page.component';
import { InvoiceStatusComponent } from '../invoice-status.component';
import { type InvoiceFilter, InvoiceStatus, type LinkedStay, takesPayments } from '../invoice.model';
import { InvoicesService } from '../invoices.service';
import { remainingOf } from '../pricing/totals.model';
import { PaymentsService } from '../payments/payments.service';
import { QuickPayComponent } from './quick-pay.component';
import { criteriaCount, readInvoiceFilter, storeInvoiceFilter } from './stored-filter';

const invoiceFilterDialog = lazyDialog(() => import('./invoice-filter.dialog'));

/** The invoice list. The server filters it and sends it page by page. Searching or sorting first loads all pages. */
@Component({
  selector: 'app-invoice-list',
  imports: [InvoiceStatusComponent, listParts, PageComponent, QuickPayComponent],
  templateUrl: './invoice-list.page.html',
  styleUrl: './invoice-list.page.scss',
})
export class InvoiceListComponent {
  readonly #config = inject(ConfigService);
  readonly #dialogs = injectDialogs();
  readonly #service = inject(InvoicesService);
  readonly #payments = inject(PaymentsService);
  readonly #runningSaves = inject(RunningSaves);
  readonly #loaded = this.#service.invoiceList;
  readonly opensStays = inject(LoginService).may('recordManager');
  readonly takesPayments = takesPayments;
  readonly Status = InvoiceStatus;

  readonly #rows = computed(() =>
    this.#loaded.rows().map((row) => {
      const total = sum([row.price, row.tax]);
      const remaining = remainingOf(total, row.paymentamount ?? 0, row.invoicestatusId);
      return { ...row, total, remaining, stays: row.linked.map((stay) => ({ ...stay, text: this.#stayText(stay) })) };
    }),
  );
  readonly list = new ListView(withRows(this.#loaded, this.#rows), {
    filter: { search: '' },
    fits: ({ name, companyname, invoiceId, invoicestatusName, duedate, total, remaining, stays }, { search }) => {
      // The row with a started payment stays visible, so that a search doesn't discard the typed values.
      if (this.payment()?.isEntered() && invoiceId === this.unfolded()) return true;
      const amounts = [total, remaining].map(shownMoney);
      const plain = amounts.map((amount) => amount.replace(/[$,]/g, ''));
      const texts = [name, companyname, invoiceId, invoicestatusName, shownDate(duedate, 'day', 'utc')];
      return contains(search, ...texts, ...amounts, ...plain, ...stays.map(({ text }) => text));
    },
  });
  readonly #needsAll = computed(() => Boolean(this.list.filter.search().trim() || this.list.order()));
  /** True if only one page of a longer list has been loaded. */
  readonly #isPage = computed(() => this.#loaded.rows().length < (this.#loaded.rows()[0]?.totalCount ?? 0));
  /** True if all pages are needed, but the server has sent only one. Then the search covers this page only. */
  readonly searchesPage = computed(() => this.#needsAll() && this.#isPage() && !this.list.loading());
  readonly #filter = signal<InvoiceFilter>({});
  readonly criteria = computed(() => criteriaCount(this.#filter()));
  readonly state: ShownList = {
    // If the searched page has no match, the list must not look empty: other pages may have matches.
    ...withRows(this.list, () => (this.searchesPage() ? this.#loaded.rows() : this.list.rows())),
    narrowed: () => this.list.narrowed() || this.criteria() > 0,
    showAll: () => void this.#showAll(),
  };

  readonly paging = computed(() => {
    const { page = 1, perPage, totalCount } = this.#loaded.rows()[0] ?? {};
    const { length } = this.list.rows();
    if (!this.#isPage()) return { page: 1, perPage: length, total: length };
    return { page, perPage: perPage ?? length, total: totalCount ?? length };
  });
  readonly count = computed(() => {
    const isUnknown = this.list.loading() || this.list.failure() || this.searchesPage();
    return isUnknown ? undefined : this.paging().total;
  });

  readonly methods = new LoadedList(() => this.#payments.getPaymentMethod());
  /** The id of the invoice whose payment form is open. */
  readonly unfolded = signal<number | undefined>(undefined);
  private readonly payment = viewChild(QuickPayComponent);

  constructor() {
    this.#config.get();
    this.methods.load();
    void this.getInvoices(1);
    onNewDay(() => this.#loaded.renew());
    let hasAll = false;
    effect(() => {
      if (this.#needsAll() === hasAll) return;
      hasAll = this.#needsAll();
      void this.getInvoices(hasAll ? undefined : 1);
    });
  }

  /** Loads one page, or all invoices if no page is given. */
  async getInvoices(page?: number): Promise<void> {
    this.#filter.set(await readInvoiceFilter());
    this.#service.getCustomerInvoices({ ...this.#filter(), ...(page && { page }) });
  }

  async turnTo(page: number): Promise<void> {
    if (await this.#mayDrop()) await this.getInvoices(page);
  }

  async openFilter(): Promise<void> {
    if (!(await this.#mayDrop())) return;
    await this.#dialogs.open(invoiceFilterDialog);
    // The filter dialog has already loaded the first page.
    if (this.#needsAll()) await this.getInvoices();
    else this.#filter.set(await readInvoiceFilter());
  }

  async toggle(invoiceId: number): Promise<void> {
    const next = this.unfolded() === invoiceId ? undefined : invoiceId;
    if (await this.#mayDrop()) this.unfolded.set(next);
  }

  afterPayment(isPaid: boolean): void {
    if (isPaid) this.unfolded.set(undefined);
    this.list.retry();
  }

  /**
   * Returns whether the open payment form may be closed. It waits for a running payment and asks before typed values are lost.
   */
  async #mayDrop(): Promise<boolean> {
    const payment = this.payment();
    if ((payment?.isPaying || payment?.isEntered()) && !(await this.#runningSaves.settled())) return false;
    // The question "Full Payment" is open.
    if (payment?.isPaying) return false;
    return !this.payment()?.isEntered() || this.#dialogs.confirm(discardQuestion);
  }

  #stayText({ firstname, lastname, LocationNumber, buildingName, buildingLocation }: LinkedStay): string {
    const stay = [`${firstname} ${lastname}`, LocationNumber].filter(Boolean).join(' - ');
    const building = [buildingName, buildingLocation].filter(Boolean).join(', ');
    return building && this.#config.isOn('UI_GUESTMANAGER_DETAILEDROOMS') ? `${stay} (${building})` : stay;
  }

  async #showAll(): Promise<void> {
    if (this.list.narrowed()) return this.list.showAll();
    await storeInvoiceFilter(undefined);
    await this.getInvoices(1);
  }
}
