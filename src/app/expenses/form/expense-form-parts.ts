import { computed, inject, type Signal } from '@angular/core';

import { FinancialFormControlComponent } from '../../invoices/financial-lists/financial-form-control.component';
import { FinancialListsService } from '../../invoices/financial-lists/financial-lists.service';
import { ExpensePaymentFieldsComponent } from './expense-payment-fields.component';
import { ExpenseTargetComponent } from './expense-target.component';
import { VendorFieldsComponent } from './vendor-fields.component';

/** Components that both the short and the full form import, in addition to `formParts`. */
export const expenseFormParts = [
  ExpensePaymentFieldsComponent,
  ExpenseTargetComponent,
  FinancialFormControlComponent,
  VendorFieldsComponent,
] as const;

/** Whether to show the field for financial lists. It is also shown if loading has failed, to report the failure. */
export function injectHasFinancialLists(): Signal<boolean> {
  const financialLists = inject(FinancialListsService);
  financialLists.getFinancialListWithData();
  return computed(() =>
    Boolean(financialLists.financialListWithData.rows().length || financialLists.financialListWithData.failure()),
  );
}
