/*
 * Shows the records that match a filter, page by page, and passes the selected ones to a dialog
 * that changes their post dates. `load` sends the form's values to `#records`, whose rows feed the
 * pages, the selection and the counts. The selection outlives a change of the filter, so `update`
 * also covers rows that are no longer listed. After saving, the selection is emptied and the list
 * is requested again.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { FormGroup, Validators } from '@angular/forms';

import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList, withRows } from '../../core/requests/loaded-list';
import type { DateFilterOption } from '../../shared/dates/date-filter.model';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { optional, preset } from '../../shared/forms/controls';
import { FilterDateComponent } from '../../shared/forms/filter-date.component';
import { formParts } from '../../shared/forms/form-parts';
import { listParts } from '../../shared/lists/list-parts';
import type { ShownList } from '../../shared/lists/list-state.component';
import { ListView } from '../../shared/lists/list-view';
import { Pages } from '../../shared/lists/pages';
import { Ticks } from '../../shared/lists/ticks';
import { type PostDateFilter, type PostDateRecord, type PostedKind, postedKinds } from './post-date.model';
import { PostDatesService } from './post-dates.service';

const postDateDialog = lazyDialog(() => import('./post-date.dialog'));

/**
 * Rows of the same credit memo share one key, such as "Credit Memo 7", so they are selected
 * together. The type is needed because the number alone doesn't identify a record.
 */
const idOf = ({ type, recordId }: PostDateRecord) => `${type} ${recordId}`;

/** Lists charges, payments and credit memos with their post dates. The user can change many post dates at once. */
@Component({
  selector: 'app-post-dates',
  imports: [FilterDateComponent, formParts, listParts],
  templateUrl: './post-dates.page.html',
  styleUrl: './post-dates.page.scss',
})
export class PostDatesComponent {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #service = inject(PostDatesService);
  /**
   * The cache belongs to a service provided in root, so its replies outlive this page.
   */
  readonly #records = new LoadedList(
    (filter: PostDateFilter) => this.#service.getRecordsForPostDate(filter),
    this.#service.listed,
  );
  readonly #isNarrowed = signal(true);

  readonly form = new FormGroup({
    type: optional<PostedKind>(),
    postDate: optional<DateFilterOption>(),
    noPostDate: preset(true),
    invoiceId: optional<number>(Validators.pattern(/^[1-9]\d*$/)),
    hideUnbilledCharges: preset(true),
  });
  /**
   * The filter takes the key, such as `charge`, but the rows carry the text, such as "Charge".
   * `addressOf` therefore compares with the texts.
   */
  protected readonly kinds = Object.entries(postedKinds).map(([value, text]) => ({ value, text }));

  protected readonly list: ShownList = {
    ...withRows(this.#records, this.#records.rows),
    narrowed: this.#isNarrowed,
    showAll: () => {
      // Both presets are true and would narrow the list, so they are turned off explicitly.
      this.form.reset({ noPostDate: false, hideUnbilledCharges: false });
      this.load();
    },
  };
  protected readonly rows = this.#records.rows;
  protected readonly pages = new Pages(this.rows, 100, { keepsPage: true });
  protected readonly page = new ListView(withRows(this.#records, this.pages.shown), { pages: this.pages });
  protected readonly ticks = new Ticks(idOf);
  /** Selected rows that the current filter no longer shows. */
  protected readonly unlisted = computed(() => {
    const listed = new Set(this.rows().map(idOf));
    return this.ticks.rows().filter((row) => !listed.has(idOf(row)));
  });
  /** Counts all rows of a selected record, because a credit memo may have several. */
  protected readonly selected = computed(() => [
    ...this.rows().filter((row) => this.ticks.has(row)),
    ...this.unlisted(),
  ]);
  /**
   * Selected rows outside the list make this false, even if each listed row is selected.
   */
  protected readonly hasAll = computed(() => this.ticks.hasAll(this.rows()) && !this.unlisted().length);

  constructor() {
    this.load();
  }

  protected load(): void {
    // An invalid form sends no request, so the present list stays, and the fields are marked as
    // touched.
    if (this.form.invalid) return this.form.markAllAsTouched();
    const filter = this.form.getRawValue();
    // A `postDate` object is truthy even without a chosen `dateType`, so only its `dateType` is
    // tested.
    this.#isNarrowed.set(Object.values({ ...filter, postDate: filter.postDate?.dateType }).some(Boolean));
    this.pages.page.set(1);
    this.#records.load(filter);
  }

  /** Selects all rows of the current filter, on all pages. Rows from earlier filters are deselected. */
  protected tickAll(isTicked: boolean): void {
    this.ticks.clear();
    this.ticks.set(this.rows(), isTicked);
  }

  protected addressOf({ type, recordId, invoiceId }: PostDateRecord): string | undefined {
    if (type === postedKinds.creditMemo) return `/main/invoices/credit-memos/update/${recordId}`;
    const isOnInvoice = invoiceId && (type === postedKinds.charge || type === postedKinds.invoicePayment);
    return isOnInvoice ? `/main/invoices/${invoiceId}` : undefined;
  }

  protected async update(): Promise<void> {
    if (!(await this.#dialogs.open(postDateDialog, this.selected()))) return;
    void this.#notices.show('Post Dates Saved');
    // Records with a new post date may drop out of the filter. If they stayed selected, they would
    // move to `unlisted` and be part of the next update.
    this.ticks.clear();
    this.#records.retry();
  }
}
