/*
 * Loads the company pages on demand; creating and updating share one form page, and only updating
 * has a companyId.
 */
import type { Routes } from '@angular/router';

const form = {
  loadComponent: () => import('./company-form.page').then((m) => m.CompanyFormComponent),
};

export const companyRoutes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    loadComponent: () => import('./company-list.page').then((m) => m.CompanyListComponent),
  },
  { path: 'new', ...form },
  { path: 'update/:companyId', ...form },
];
