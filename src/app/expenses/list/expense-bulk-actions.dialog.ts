/*
 * Collects one change for a selection of expenses and returns it as the dialog's result, without
 * sending anything. The result is either a review or an update with the entered values, told apart
 * by `type`. The two exclude each other: the review button is disabled as soon as the form has
 * changes. An update passes through the editor, which checks it with `problem`, builds the data in
 * `save` and closes the dialog in `saved`.
 */
import { Component, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';
import type { DateTime } from 'luxon';
import { of } from 'rxjs';

import { LoginService } from '../../core/session/login.service';
import { utcMidnight } from '../../shared/dates/days';
import { injectDialog } from '../../shared/dialogs/dialog';
import { optional } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { filledIn } from '../../shared/forms/sent-values';
import { asKind, type ExpenseBulkResult, targetIds } from '../expense.model';
import { ExpenseService } from '../expense.service';
import { ExpenseTargetComponent, targetControls } from '../form/expense-target.component';

/** Asks what to do with the selected expenses. The host sends the requests. */
@Component({
  selector: 'app-expense-bulk-actions',
  imports: [ExpenseTargetComponent, formParts],
  template: `
    <app-dialog heading="Bulk Actions">
      <form [formGroup]="form" [appForm]="editor">
        @if (offersReview) {
          <section>
            <h2>Review</h2>
            <p>
              I have reviewed the selected expenses
              <button
                matButton="tonal"
                type="button"
                [disabled]="editor.changed()"
                (click)="dialog.close({ type: 'review' })"
              >
                Mark as Reviewed
              </button>
            </p>
          </section>
        }
        <section>
          <h2>Update</h2>
          <div class="field-row">
            <app-date-field past label="Payment date" [control]="form.controls.paymentDate" />
            <app-select-field
              label="Payment Method"
              optionValue="paymentmethodId"
              optionText="paymentmethodname"
              [control]="form.controls.paymentmethodId"
              [options]="methods"
            />
          </div>
          <app-expense-target label="Assigned to" none="--" [controls]="form.controls" />
        </section>
      </form>
      <app-save-bar label="Update Expenses" [editor]="editor" />
    </app-dialog>
  `,
  styles: `
    p {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: space-between;
      gap: 0.5rem;
      margin: -0.5rem 0 0;
    }
  `,
})
export class ExpenseBulkActionsComponent {
  readonly dialog = injectDialog<{ allowReview: boolean }, ExpenseBulkResult>();

  /**
   * The host allows a review only if none of the selected expenses is open. The user's permission
   * is needed as well.
   */
  protected readonly offersReview = this.dialog.data.allowReview && inject(LoginService).may('expenseReview');
  protected readonly methods = inject(ExpenseService).choices('paymentMethod');

  /**
   * The target controls sit beside the payment fields in one flat group, so that the template can
   * hand the whole group to the target component.
   */
  readonly form = new FormGroup({
    paymentDate: optional<DateTime>(),
    paymentmethodId: optional<number>(),
    ...targetControls(),
  });
  readonly editor = new Editor({
    form: this.form,
    // Blocks a half-chosen target: a moduleId without an id from targetIds gives the message.
    // Without a moduleId the text is empty, which means no problem, so an update of only the
    // payment fields passes.
    problem: (): string => {
      const values = this.form.getRawValue();
      return values.moduleId && !targetIds.some(([, id]) => values[id]) ? 'Choose the record to assign' : '';
    },
    // `of` returns the values at once in place of a server reply. asKind is spread after the raw
    // values, so its ids win over them. The date is converted last, and an empty date stays empty.
    // The host counts the keys of this result to tell whether anything was entered, so empty
    // fields must not remain as keys.
    save: ({ paymentDate, ...values }) =>
      of(
        filledIn({
          ...values,
          ...asKind(values, values.moduleId),
          paymentDate: paymentDate && utcMidnight(paymentDate),
        }),
      ),
    saved: (data) => this.dialog.close({ type: 'update', data }),
  });
}
