/*
 * Maps the list and the form to addresses, loading each component's code on demand. `new` has no
 * id, so the form starts empty.
 */
import type { Routes } from '@angular/router';

const form = {
  loadComponent: () => import('./document-form.page').then((m) => m.DocumentFormComponent),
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
