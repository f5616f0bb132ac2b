import { computed, inject, type Signal } from '@angular/core';
import { MatButton } from '@angular/material/button';

import { FinancialFormControlComponent } from '../../invoice-item-form/financial-form-control.component';
import { FinancialListsService } from '../../invoices/financial-lists/financial-lists.service';
import { DateRangeFieldComponent } from '../../shared/forms/date-range-field.component';
import { ExpensePaymentFieldsComponent } from './expense-payment-fields.component';
import { ExpenseTargetComponent } from './expense-target.component';
import { VendorFieldsComponent } from './vendor-fields.component';

/** What the quick form and the full one import beside `formParts`. */
export const expenseFormParts = [
  DateRangeFieldComponent,
  ExpensePaymentFieldsComponent,
  ExpenseTargetComponent,
  FinancialFormControlComponent,
  MatButton,
  VendorFieldsComponent,
] as const;

/** Whether there are lists to book to. Where they didn't come, the field is shown to say so. */
export function injectHasFinancialLists(): Signal<boolean> {
  const financialLists = inject(FinancialListsService);
  financialLists.getFinancialListWithData();
  return computed(() =>
    Boolean(financialLists.financialListWithData.rows().length || financialLists.financialListWithData.failure()),
  );
}
