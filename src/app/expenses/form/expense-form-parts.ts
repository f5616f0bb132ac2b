import { inject, type Signal } from '@angular/core';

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

/** Loads the financial lists, and tells whether to show the field for them. */
export function injectHasFinancialLists(): Signal<boolean> {
  const financialLists = inject(FinancialListsService);
  financialLists.getFinancialListWithData();
  return financialLists.isFieldShown;
}
