import { Component, input, numberAttribute } from '@angular/core';

import { FinancialListFormComponent } from './list-form.component';

/** The form of the list that the address names; any word stands for a new one. */
@Component({
  selector: 'app-financial-lists-form-root',
  imports: [FinancialListFormComponent],
  template: `<app-finanicial-lists-form [financiallisttypeId]="id()" />`,
  styles: 'app-finanicial-lists-form { display: contents; }',
})
export class FinancialListFormRootComponent {
  readonly id = input.required({ transform: (id: unknown) => numberAttribute(id, 0) });
}
