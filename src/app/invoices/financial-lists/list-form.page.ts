import { Component, input, numberAttribute } from '@angular/core';

import { FinancialListFormComponent } from './list-form.component';

/** Reads the list's id from the address and shows its form. An address without a number creates a new list. */
@Component({
  selector: 'app-financial-lists-form-root',
  imports: [FinancialListFormComponent],
  template: `<app-finanicial-lists-form [financiallisttypeId]="id()" />`,
  styles: 'app-finanicial-lists-form { display: contents; }',
})
export class FinancialListFormRootComponent {
  readonly id = input.required({ transform: (id: unknown) => numberAttribute(id, 0) });
}
