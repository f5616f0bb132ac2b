/*
 * Maps the addresses of the expense pages to components, which are loaded when first visited.
 */
import type { Routes } from '@angular/router';

const templatePage = {
  loadComponent: () => import('./templates/expense-template-form.page').then((m) => m.ExpenseTemplateFormComponent),
};

const expensePage = {
  loadComponent: () => import('./form/expense-form-full.component').then((m) => m.ExpenseFormFullComponent),
};

/**
 * The router takes the first match, so fixed paths must stay above those with a parameter. Below
 * `:journalId`, the path `new` would open as an expense with the id "new".
 */
export const expenseRoutes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'list' },
  {
    path: 'templates',
    loadComponent: () => import('./templates/expense-template-list.page').then((m) => m.ExpenseTemplateListComponent),
  },
  { path: 'templates/new', ...templatePage },
  { path: 'templates/:id', ...templatePage },
  {
    path: 'list',
    loadComponent: () => import('./list/invoice-expenses.page').then((m) => m.InvoiceExpensesComponent),
  },
  { path: 'new', ...expensePage },
  { path: ':journalId', ...expensePage },
];
