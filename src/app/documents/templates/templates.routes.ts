import type { Routes } from '@angular/router';

import { askBeforeLeaving } from '../../shared/forms/may-leave';

const form = {
  loadComponent: () => import('./document-form.page').then((m) => m.DocumentFormComponent),
  canDeactivate: [askBeforeLeaving],
};

export const documentTemplateRoutes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    loadComponent: () => import('./document-list.page').then((m) => m.DocumentListComponent),
  },
  { path: 'new', ...form },
  { path: 'update/:documentId', ...form },
];
