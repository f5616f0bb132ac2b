/*
 * Opens the building list on the empty path and the building form on an id, fetching the form's
 * code on demand.
 */
import type { Routes } from '@angular/router';

import { BuildingStructureComponent } from './list/building-structure.page';

export const buildingsRoutes: Routes = [
  { path: '', component: BuildingStructureComponent },
  {
    path: ':id',
    loadComponent: () => import('./form/building-form.page').then((m) => m.BuildingFormComponent),
  },
];
