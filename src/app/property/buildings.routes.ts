/*
 * Shows the building structure at the empty path and the form for one building at its id, loading
 * the form's code on demand.
 */
import type { Routes } from '@angular/router';

import { BuildingStructureComponent } from './building-list/building-structure.page';

export const buildingsRoutes: Routes = [
  { path: '', component: BuildingStructureComponent },
  {
    path: ':id',
    loadComponent: () => import('./building-form/building-form.page').then((m) => m.BuildingFormComponent),
  },
];
