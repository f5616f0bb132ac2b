/*
 * Maps the addresses of the invoice area to their pages. Pages are loaded by dynamic import once
 * their route is needed, so their code stays out of the bundle that holds this table. Pages that
 * serve both a new and a stored record have their loader in a constant, which is spread into both
 * routes.
 */
import type { Routes } from '@angular/router';

/**
 * Serves `new` and `:invoiceId`. Only the second gives the page an `invoiceId` parameter.
 */
const invoicePage = {
  loadComponent: () => import('./invoice-form/invoice-form.page').then((m) => m.InvoiceFormComponent),
};

/**
 * Serves `credit-memos/new` and `credit-memos/update/:creditmemoId`. The word `update` keeps the
 * two apart, so their order doesn't matter.
 */
const memoPage = {
  loadComponent: () => import('./credit-memos/credit-memo-form.page').then((m) => m.CreditMemosFormComponent),
};

/**
 * Serves two routes whose order matters: `rates-templates/new` must come before
 * `rates-templates/:rateTemplateId`, which would otherwise take "new" for an id.
 */
const rateTemplatePage = {
  loadComponent: () =>
    import('../rates/rate-templates/rate-template-form.page').then((m) => m.RateTemplateFormComponent),
};

/**
 * As with the rate templates, `new` must stay before the route with the parameter.
 */
const discountTemplatePage = {
  loadComponent: () =>
    import('../rates/discount-templates/discount-template-form.page').then((m) => m.DiscountTemplateFormComponent),
};

/**
 * The router takes the first route that fits, so fixed words must come before a parameter in the
 * same position.
 */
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

  {
    path: 'templates',
    loadComponent: () => import('./templates/template-list.page').then((m) => m.InvoiceItemTemplateListComponent),
  },
  {
    path: 'templates/:invoiceItemTemplateId',
    // `templates` above doesn't catch these addresses: a route without children must use up the
    // whole address, and `templates/5` leaves "5" over.
    loadComponent: () => import('./templates/template-form.page').then((m) => m.InvoiceItemTemplateFormComponent),
  },

  { path: 'expenses', loadChildren: () => import('../expenses/expenses.routes').then((m) => m.expenseRoutes) },

  {
    path: 'schedules',
    loadComponent: () => import('./schedules/schedule-list.page').then((m) => m.InvoiceItemScheduleListComponent),
  },
  {
    path: 'schedules/:invoiceItemScheduleId',
    loadComponent: () => import('./schedules/schedule-form.page').then((m) => m.InvoiceItemScheduleFormComponent),
  },

  {
    path: 'tax-rates',
    loadComponent: () => import('./tax-rates/tax-rate-list.page').then((m) => m.TaxRateListComponent),
  },

  { path: 'credit-memos', pathMatch: 'full', redirectTo: 'credit-memos/list' },
  {
    path: 'credit-memos/list',
    // The redirect above needs `pathMatch: 'full'`. As a prefix, `credit-memos` would also match
    // `credit-memos/new` and this address.
    loadComponent: () => import('./credit-memos/credit-memo-list.page').then((m) => m.CreditMemosComponent),
  },
  { path: 'credit-memos/new', ...memoPage },
  { path: 'credit-memos/update/:creditmemoId', ...memoPage },

  { path: 'financial-lists', pathMatch: 'full', redirectTo: 'financial-lists/view' },
  {
    path: 'financial-lists/view',
    loadComponent: () => import('./financial-lists/financial-lists.page').then((m) => m.FinancialListsPageComponent),
  },
  {
    path: 'financial-lists/view/:id',
    loadComponent: () => import('./financial-lists/list-detail.page').then((m) => m.FinancialListDetailComponent),
  },
  {
    path: 'financial-lists/view/form/:id',
    // `view/:id` doesn't take `view/form/7`, because it would leave "7" over. But `view/form`
    // without an id opens the detail page with "form" as its id.
    loadComponent: () => import('./financial-lists/list-form.page').then((m) => m.FinancialListFormRootComponent),
  },

  { path: 'ledger', loadComponent: () => import('./ledger/post-dates.page').then((m) => m.PostDatesComponent) },

  { path: 'rates-templates', pathMatch: 'full', redirectTo: 'rates-templates/list' },
  {
    path: 'rates-templates/list',
    loadComponent: () =>
      import('../rates/rate-templates/rate-template-list.page').then((m) => m.RateTemplateListComponent),
  },
  { path: 'rates-templates/new', ...rateTemplatePage },
  { path: 'rates-templates/:rateTemplateId', ...rateTemplatePage },

  { path: 'discount-templates', pathMatch: 'full', redirectTo: 'discount-templates/list' },
  {
    path: 'discount-templates/list',
    loadComponent: () =>
      import('../rates/discount-templates/discount-template-list.page').then((m) => m.DiscountTemplateListComponent),
  },
  { path: 'discount-templates/new', ...discountTemplatePage },
  { path: 'discount-templates/:discountTemplateId', ...discountTemplatePage },

  // This route must be last: it takes any other word for an invoice number.
  { path: ':invoiceId', ...invoicePage },
];
