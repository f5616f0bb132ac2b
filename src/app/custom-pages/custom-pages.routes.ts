/*
 * Maps the empty path to the list of custom pages and both other paths to one form, loading each
 * component on demand.
 */
import type { Routes } from '@angular/router';

const form = {
  loadComponent: () => import('./custom-pages-form.page').then((m) => m.CustomPagesFormComponent),
};

export const customPageRoutes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    loadComponent: () => import('./custom-pages-list.page').then((m) => m.CustomPagesListComponent),
  },
  { path: 'new', ...form },
  { path: 'update/:customPageId', ...form },
];
