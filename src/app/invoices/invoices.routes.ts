import type { Routes } from '@angular/router';

import { askBeforeLeaving } from '../shared/forms/unsaved-input';
import { pending } from '../shared/page/pending';

const invoicePage = {
  loadComponent: () => import('./invoice-form/invoice-form.page').then((m) => m.InvoiceFormComponent),
  canDeactivate: [askBeforeLeaving],
};

const memoPage = {
  loadComponent: () => import('./credit-memos/credit-memo-form.page').then((m) => m.CreditMemosFormComponent),
  canDeactivate: [askBeforeLeaving],
};

export const invoiceRoutes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    loadComponent: () => import('./list/invoice-list.page').then((m) => m.InvoiceListComponent),
  },

  { path: 'new', ...invoicePage },

  {
    path: 'items',
    loadComponent: () => import('./charges/invoice-item-list.page').then((m) => m.InvoiceItemListComponent),
  },

  { path: 'templates', ...pending('Invoice Item Templates') },

  { path: 'expenses', ...pending('Expenses') },

  { path: 'schedules', ...pending('Financial Schedules') },

  { path: 'tax-rates', ...pending('Tax Rates') },

  { path: 'credit-memos', pathMatch: 'full', redirectTo: 'credit-memos/list' },
  {
    path: 'credit-memos/list',
    loadComponent: () => import('./credit-memos/credit-memo-list.page').then((m) => m.CreditMemosComponent),
  },
  { path: 'credit-memos/new', ...memoPage },
  { path: 'credit-memos/update/:creditmemoId', ...memoPage },

  { path: 'financial-lists', ...pending('Financial Lists') },

  { path: 'ledger', ...pending('Ledger') },

  { path: 'rates-templates', ...pending('Rate Templates') },

  { path: 'discount-templates', ...pending('Discount Templates') },

  // Any other word is taken for the number of an invoice.
  { path: ':invoiceId', ...invoicePage },
];
