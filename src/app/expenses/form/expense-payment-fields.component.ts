/*
 * Shows the due date, payment date, payment method and status of an expense. It keeps no values
 * itself: the fields write straight into the controls of the draft that the surrounding form
 * passes in. A new payment date also makes the draft set the status, which the user can still
 * change afterwards.
 */
import { Component, computed, inject, input } from '@angular/core';

import { formParts } from '../../shared/forms/form-parts';
import { ExpenseService } from '../expense.service';
import type { ExpenseDraft } from './expense-draft';

/** The fields for the due date and the payment. */
@Component({
  selector: 'app-expense-payment-fields',
  imports: [formParts],
  host: { class: 'field-row' },
  template: `
    <div class="field-row">
      <app-date-field coming class="short" label="Due Date" [control]="fields().dueDate" />
      <app-date-field
        past
        class="short"
        label="Payment Date"
        [control]="fields().paymentDate"
        (dayChange)="draft().updateStatus()"
      />
    </div>
    <div class="field-row">
      <app-select-field
        label="Payment Method"
        none="--"
        optionValue="paymentmethodId"
        optionText="paymentmethodname"
        [control]="fields().paymentmethodId"
        [options]="methods"
      />
      <app-select-field
        class="short"
        label="Status"
        optionValue="journalstatusId"
        optionText="journalstatusname"
        [control]="fields().entryStatusId"
        [options]="statuses"
      />
    </div>
  `,
  // In a narrow space, two fields per line, so that dates and captions aren't cut.
  styles: `
    .field-row {
      flex: 0 1 auto;
      max-width: none;
      margin: 0;
    }
    @container (width < 44rem) {
      .field-row {
        flex: 1 0 18rem;
      }
    }
  `,
})
export class ExpensePaymentFieldsComponent {
  readonly #service = inject(ExpenseService);

  readonly draft = input.required<ExpenseDraft>();

  /**
   * A required input can't be read while the component is being created, so the controls are
   * looked up later, when the template needs them.
   */
  protected readonly fields = computed(() => this.draft().form.controls);
  /**
   * Both lists are parts of the same metadata, so they don't cause a request each.
   */
  protected readonly methods = this.#service.choices('paymentMethod');
  protected readonly statuses = this.#service.choices('journalStatus');
}
