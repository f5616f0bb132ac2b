/*
 * Connects an `ExpenseDraft`, which holds the values, with an `Editor`, which loads and saves
 * them. An expense comes from the server if the address has an id, and otherwise from the dialog's
 * data or a blank template. After saving, the dialog closes, the page refreshes, or the router
 * moves on to the new expense.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { map, type Observable, of, tap } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { ShownDatePipe } from '../../shared/dates/shown-date.pipe';
import { injectDialogIfAny } from '../../shared/dialogs/dialog';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { MoneyPipe } from '../../shared/money/money.pipe';
import { EntryStatus, type ExpenseJournal } from '../expense.model';
import { ExpenseService } from '../expense.service';
import { injectExpenseActions } from './expense-actions';
import { ExpenseDraft, lineTotal } from './expense-draft';
import { expenseFormParts, injectHasFinancialLists } from './expense-form-parts';

/** The full form of an expense, with all lines. It is used as a page, and as a dialog for a schedule's next expense. */
@Component({
  selector: 'app-expense-form-full',
  imports: [expenseFormParts, formParts, MoneyPipe, NgTemplateOutlet, ShownDatePipe],
  templateUrl: './expense-form-full.component.html',
  styleUrl: './expense-form-full.component.scss',
})
export class ExpenseFormFullComponent {
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);
  readonly #service = inject(ExpenseService);
  readonly dialog = injectDialogIfAny<ExpenseJournal, true>();

  readonly journalId = input<string>();

  protected readonly actions = injectExpenseActions();
  protected readonly expenseTypes = this.#service.choices('expenseType');
  protected readonly showFinancialListInput = injectHasFinancialLists();
  protected readonly lineTotal = lineTotal;

  readonly draft = new ExpenseDraft();
  /**
   * Spreads the draft's options, so the draft must be created first. `load` is a function because
   * the inputs have no values yet at this point.
   */
  readonly editor = new Editor({
    ...this.draft.options,
    load: () => this.#load(),
    // The editor's own values are ignored, since the draft reads the whole form, including the
    // lines.
    save: (_values, stored) => this.actions.saveJournal(this.draft.journal(stored!)),
    saved: (journal) => this.#saved(journal),
  });

  /**
   * The form isn't a signal, so reading `events()` is what makes this run again. The copy is
   * needed because the form array keeps the same `controls` array, and a computed signal with an
   * identical result notifies nobody.
   */
  protected readonly lines = computed(() => (this.editor.events(), [...this.draft.lines.controls]));
  protected readonly target = computed(() => (this.editor.events(), this.draft.target()));
  protected readonly total = computed(() => (this.editor.events(), this.draft.total()));

  protected reviewExpense(journal: ExpenseJournal): void {
    // Refreshing serves both outcomes: it shows the review, or the colleague's change that
    // prevented it.
    void this.actions.reviewExpense(journal, () => this.editor.refresh());
  }

  #load(): Observable<ExpenseJournal | undefined> {
    // Without dialog data, a new expense starts as open, with one empty line to fill in.
    if (!this.journalId()) return of(this.dialog?.data ?? { entryStatusId: EntryStatus.open, lineItems: [{}] });
    // The reply is a list. If it is empty, the result is undefined and a notice appears.
    return this.#service.getExpenses({ journalId: Number(this.journalId()) }).pipe(
      map(([journal]) => journal),
      tap((journal) => journal ?? void this.#notices.show('Unable to load expense')),
    );
  }

  #saved(journal: ExpenseJournal): void {
    if (this.dialog) return this.dialog.close(true);
    // After a change, the server may have removed the review.
    if (this.journalId()) return void this.editor.refresh();
    // Replaces the address of the blank form in the history, so that going back doesn't return to
    // it. If the reply had no id, the list is opened instead.
    void this.#router.navigate(['/main/invoices/expenses', journal.journalId ?? 'list'], { replaceUrl: true });
  }
}
