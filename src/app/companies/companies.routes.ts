import type { Routes } from '@angular/router';

import { askBeforeLeaving } from '../shared/forms/may-leave';

const form = {
  loadComponent: () => import('./company-form.page').then((m) => m.CompanyFormComponent),
  canDeactivate: [askBeforeLeaving],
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
