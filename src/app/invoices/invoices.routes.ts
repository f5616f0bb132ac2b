import type { Routes } from '@angular/router';

import { pending } from '../shared/page/pending';

export const invoiceRoutes: Routes = [
  { path: 'items', ...pending('Invoice Items') },

  { path: 'templates', ...pending('Invoice Item Templates') },

  { path: 'expenses', ...pending('Expenses') },

  { path: 'schedules', ...pending('Financial Schedules') },

  { path: 'tax-rates', ...pending('Tax Rates') },

  { path: 'credit-memos', ...pending('Credit Memos') },

  { path: 'financial-lists', ...pending('Financial Lists') },

  { path: 'ledger', ...pending('Ledger') },

  { path: 'rates-templates', ...pending('Rate Templates') },

  { path: 'discount-templates', ...pending('Discount Templates') },

  { path: '', ...pending('Invoices') },
];
