/*
 * Edits one credit memo, or a new one if the page has no id. The editor loads the memo, and its
 * `stored` value drives the status, the lock and the used amount, while the total comes from the
 * line items as they are being edited. Saving goes through `#save`, which chooses between create
 * and update and turns an error reply into a failure, and then through `#saved`, which opens the
 * update page for a new memo.
 */
import { Component, computed, effect, inject, input } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { Router } from '@angular/router';
import { catchError, map, type Observable } from 'rxjs';

import { Clock } from '../../core/current/clock';
import { notConfirmed } from '../../core/notices/failure-text';
import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { basedOn } from '../../core/requests/version.model';
import { ContactFieldComponent } from '../../records/contact-field/contact-field.component';
import { ShownDatePipe } from '../../shared/dates/shown-date.pipe';
import { required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { TableComponent } from '../../shared/lists/table.component';
import { minus, sum } from '../../shared/money/money.model';
import { MoneyPipe } from '../../shared/money/money.pipe';
import type { FinancialListItem } from '../billing-setup.model';
import { type CreditMemo, CreditMemoStatus, CreditMemoUsageType } from './credit-memo.model';
import { CreditMemosService } from './credit-memos.service';
import { amountOf, MemoLines } from './memo-lines';

const itemsOf = (request: () => Observable<{ listItems?: FinancialListItem[] }>) =>
  new LoadedList(() => request().pipe(map(({ listItems }) => listItems ?? [])));

/** Extracts the accounting system's error message from a failure, if there is one. */
function faultOf(failure: unknown): unknown {
  // `Object()` lets a failure of null or undefined be destructured without an error. A failure
  // without an `error` field is searched itself, so both `{ error: { Fault } }` and a bare `{
  // Fault }` work. If no detail is found, the original failure is returned unchanged.
  const { error = failure } = Object(failure) as { error?: unknown };
  return (error as { Fault?: { Error?: { Detail?: string }[] } } | null)?.Fault?.Error?.[0]?.Detail ?? failure;
}

/** Creates or changes a credit memo, and shows its use. Once a part of it has been used, it is locked. */
@Component({
  selector: 'app-credit-memos-form',
  imports: [ContactFieldComponent, formParts, MoneyPipe, ShownDatePipe, TableComponent],
  templateUrl: './credit-memo-form.page.html',
  styleUrl: './credit-memo-form.page.scss',
})
export class CreditMemosFormComponent {
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);
  readonly #service = inject(CreditMemosService);

  readonly creditmemoId = input<string>();

  protected readonly Usage = CreditMemoUsageType;
  protected readonly amountOf = amountOf;
  protected readonly today = inject(Clock).today;
  protected readonly productServices = itemsOf(() => this.#service.getCreditMemoProductServices());
  protected readonly classes = itemsOf(() => this.#service.getCreditMemoClases());

  readonly lines = new MemoLines();
  readonly form = new FormGroup({ payeeId: required<number>(), lineitems: this.lines.rows });
  readonly editor = new Editor({
    form: this.form,
    derived: ['lineitems'],
    drafts: [this.lines],
    captions: () => ({ payeeId: 'Payee' }),
    // The details arrive as an array, of which the first entry is used. Without an id there is no
    // request, and the form starts as a new credit memo.
    load: (): Observable<CreditMemo | undefined> | undefined => {
      const id = this.creditmemoId();
      return id ? this.#service.getCreditMemoDetails(id).pipe(map(([memo]) => memo)) : undefined;
    },
    maySave: (): boolean => !this.isLocked(),
    save: (_values, stored): Observable<number> => this.#save(stored),
    saved: (id) => this.#saved(id),
  });

  /**
   * A credit memo that hasn't been stored yet counts as open, so it isn't locked.
   */
  protected readonly status = computed((): number => this.editor.stored()?.creditmemostatusId ?? CreditMemoStatus.open);
  protected readonly isOpen = computed(() => this.status() === CreditMemoStatus.open);
  protected readonly isLocked = computed(
    (): boolean => this.status() === CreditMemoStatus.usedUp || this.status() === CreditMemoStatus.partlyUsed,
  );
  /**
   * The form array isn't a signal. Reading `events` makes this run again after changes to the
   * form, and the copy gives a new array each time; with the same array, `sums` wouldn't be
   * recalculated.
   */
  protected readonly rows = computed(() => (this.editor.events(), [...this.lines.rows.controls]));
  /**
   * For example, lines with the amounts 30 and 20 and a used amount of 15 give a total of 50 and a
   * remaining credit of 35.
   */
  protected readonly sums = computed(() => {
    const totalamount = sum(this.rows().map((row) => amountOf(row.getRawValue())));
    const usedamount = this.editor.stored()?.usedamount ?? 0;
    return Object.entries({
      Total: totalamount,
      'Amount used': usedamount,
      'Remaining Credit': minus(totalamount, usedamount),
    });
  });

  constructor() {
    this.productServices.load();
    this.classes.load();
    // Reading `stored` makes the effect run for each newly stored memo, even if the lock itself
    // hasn't changed.
    effect(() => (this.editor.stored(), this.form[this.isLocked() ? 'disable' : 'enable']()));
  }

  #save(stored: CreditMemo | undefined): Observable<number> {
    // Somebody may have used the credit memo since the page was opened.
    if (this.isLocked()) throw new Error("This credit memo has been used. It can't be changed.");
    // The raw value also contains controls that are disabled, which `value` would omit.
    const { payeeId, lineitems } = this.form.getRawValue();
    const { creditmemoId = null, fullycrediteddate = null, creditmemostatusId = null } = stored ?? {};
    const value = {
      creditmemoId,
      fullycrediteddate,
      creditmemostatusId,
      payeeId,
      cmdate: stored?.cmdate ? stored.createdDate : new Date().toISOString(),
      totalamount: stored?.totalamount ?? null,
      cmqbId: stored?.cmqbId ?? null,
      lineitems: lineitems.map((line) => ({ ...line, amount: amountOf(line) })),
    };
    const request: ReturnType<CreditMemosService['createCreditMemo']> = stored
      ? this.#service.updateCreditMemo(basedOn(stored, value))
      : this.#service.createCreditMemo(value);
    return request.pipe(
      map((reply) => {
        // An update keeps its known id, and a new credit memo gets its id from the reply.
        const id = creditmemoId ?? reply.result?.creditmemoId;
        // A reply can arrive successfully and still report an error. That error, or a missing id,
        // is thrown here so that `catchError` treats it like a failed request.
        if (reply.error || !id) throw reply.error ?? notConfirmed;
        return id;
      }),
      catchError((failure: unknown) => {
        throw faultOf(failure);
      }),
    );
  }

  #saved(id: number): void {
    if (this.creditmemoId()) return void this.#notices.show('Credit Memo Updated Successfully.');
    void this.#notices.show('Credit Memo Created Succesfully');
    // Replaces the history entry, so that the back button doesn't lead to the empty form of a
    // credit memo that now exists.
    void this.#router.navigate(['/main/invoices/credit-memos/update', id], { replaceUrl: true });
  }
}
