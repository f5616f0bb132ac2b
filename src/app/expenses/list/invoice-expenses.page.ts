import { Component } from '@angular/core';
import { RouterLink } from '@angular/router';

import { buttonParts } from '../../shared/page/button-parts';
import { PageComponent } from '../../shared/page/page.component';
import { ExpensesListComponent } from './expenses-list.component';

@Component({
  selector: 'app-invoice-expenses',
  imports: [buttonParts, ExpensesListComponent, RouterLink, PageComponent],
  template: `
    <app-page heading="Expenses" [count]="expenses.count()" [loading]="expenses.journals.loading()">
      <a pageActions matButton="filled" routerLink="../new"><mat-icon svgIcon="add" />New Expense</a>
      <app-expenses-list #expenses [filter]="{}" />
    </app-page>
  `,
})
export class InvoiceExpensesComponent {}
