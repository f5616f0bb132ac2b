import { afterNextRender, Component, computed, ElementRef, inject, input, output } from '@angular/core';
import { map, of } from 'rxjs';

import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { MoneyPipe } from '../../shared/money/money.pipe';
import { type ExpenseJournal, targetIds } from '../expense.model';
import { ExpenseService } from '../expense.service';
import { injectExpenseActions } from './expense-actions';
import { ExpenseDraft } from './expense-draft';
import { expenseFormParts, injectHasFinancialLists } from './expense-form-parts';

/**
 * The short form of an expense, in a list row. If there are several lines or taxes, amounts can only be changed in the full
 * form.
 */
@Component({
  selector: 'app-expense-form',
  imports: [expenseFormParts, formParts, MoneyPipe],
  templateUrl: './expense-form.component.html',
  styleUrl: './expense-form.component.scss',
})
export class ExpenseFormComponent {
  readonly #service = inject(ExpenseService);

  readonly journal = input.required<ExpenseJournal>();
  /** The id and the `ModuleId` of the record on whose page the list is shown. */
  readonly recordId = input<number>();
  readonly recordKind = input<number | null>();
  readonly expenseSaved = output<ExpenseJournal>();
  readonly expenseReviewed = output<ExpenseJournal>();

  protected readonly actions = injectExpenseActions();
  protected readonly expenseTypes = this.#service.choices('expenseType');
  protected readonly showFinancialListInput = injectHasFinancialLists();

  /** The form starts again only for another expense. A reloaded version of the same one keeps the user's input. */
  readonly #opened = computed(() => this.journal().journalId ?? this.journal());
  readonly draft = new ExpenseDraft();
  readonly editor = new Editor({
    ...this.draft.options,
    row: this.journal,
    load: () => {
      const opened = this.#opened();
      if (typeof opened === 'object') return of(opened);
      return this.#service.getExpenses({ journalId: opened }).pipe(map(([journal]) => journal));
    },
    save: (_values, stored) => this.actions.saveJournal(this.#entered(stored!)),
    saved: (journal) => this.#saved(journal),
  });

  protected readonly line = computed(() => (this.editor.events(), this.draft.lines.controls[0]?.controls));
  protected readonly target = computed(() => (this.editor.events(), this.draft.target()));
  protected readonly isSimple = computed(() => {
    const lines = this.editor.stored()?.lineItems ?? [];
    return lines.length === 1 && !Number(lines[0]!.tax);
  });
  /** True if the expense belongs to another record, and only one of its lines to this one. */
  protected readonly isExternal = computed(() => {
    const id = targetIds.find(([kind]) => kind === this.recordKind())?.[1];
    return Boolean(id && this.journal()[id] !== this.recordId());
  });

  constructor() {
    // The form opens below the clicked row, which is often outside the visible area.
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(async () => {
      await Promise.allSettled(host.getAnimations().map(({ finished }) => finished));
      host.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
    });
  }

  protected reviewExpense(journal: ExpenseJournal): void {
    void this.actions.reviewExpense(journal, () => {
      void this.editor.refresh();
      this.expenseReviewed.emit(journal);
    });
  }

  #saved(journal: ExpenseJournal): void {
    if (!this.journal().journalId) this.editor.startOver();
    this.expenseSaved.emit(journal);
  }

  #entered(stored: ExpenseJournal): ExpenseJournal {
    const journal = this.draft.journal(stored);
    if (!this.isSimple()) return journal;
    const [line] = journal.lineItems;
    return { ...journal, totalAmt: line!.amount, lineItems: [{ ...line, lineTotalAmount: line!.amount }] };
  }
}
