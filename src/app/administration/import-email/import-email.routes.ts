/*
 * Maps the addresses of the template pages, and loads the form's code only when it is needed.
 */
import type { Route, Routes } from '@angular/router';

import { ImportEmailListComponent } from './import-email-list.page';

const form: Route = {
  loadComponent: () => import('./import-email-template-form.page').then((m) => m.ImportEmailTemplateFormComponent),
};

/**
 * "template/new" must come before "template/:templateId", which would otherwise take "new" as an
 * id.
 */
export const importEmailRoutes: Routes = [
  { path: 'list', component: ImportEmailListComponent },
  { path: 'template/new', ...form },
  { path: 'template/:templateId', ...form },
  { path: '', pathMatch: 'full', redirectTo: 'list' },
];
