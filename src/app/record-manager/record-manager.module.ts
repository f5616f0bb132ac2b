import { inject, NgModule } from '@angular/core';
import { type CanActivateFn, Router, RouterModule, type Routes } from '@angular/router';

import { RecordViewService } from '../record-views/record-view.service';

const records = () => import('./list/records.page').then((m) => m.RecordsComponent);

/** The records area without a view leads to the user's first one. `FirstViewComponent` waits for it where it isn't known yet. */
const toFirstView: CanActivateFn = async () => {
  const router = inject(Router);
  const view = await inject(RecordViewService).firstView();
  return !view || router.createUrlTree(['/main/records', view.customerrecordviewId, 'list']);
};

/** The lists of the records area. Its pages with forms stand in `record-pages.routes.ts`. */
const routes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    canActivate: [toFirstView],
    data: { preload: true },
    loadComponent: () => import('./list/first-view.page').then((m) => m.FirstViewComponent),
  },
  { path: 'list', loadComponent: records },
  { path: 'contacts', loadComponent: records, data: { type: 'contacts' } },
  { path: ':id/list', loadComponent: records, data: { preload: true } },
  { path: '', loadChildren: () => import('./record-pages.routes').then((m) => m.recordPages) },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class RecordManagerModule {}
