import { Component } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { RouterLink } from '@angular/router';

import { PageComponent } from '../../shared/page/page.component';
import { ExpensesListComponent } from './expenses-list.component';

@Component({
  selector: 'app-invoice-expenses',
  imports: [ExpensesListComponent, RouterLink, MatButton, MatIcon, PageComponent],
  template: `
    <app-page heading="Expenses" [count]="expenses.count()" [loading]="expenses.journals.loading()">
      <a pageActions matButton="filled" routerLink="../new"><mat-icon svgIcon="add" />New Expense</a>
      <app-expenses-list #expenses [filter]="{}" />
    </app-page>
  `,
})
export class InvoiceExpensesComponent {}
