import { inject, NgModule } from '@angular/core';
import { type CanActivateFn, Router, RouterModule, type Routes } from '@angular/router';

import { RecordViewService } from '../record-views/record-view.service';
import { RecordsService } from '../records/records.service';

const records = () => import('./list/records.page').then((m) => m.RecordsComponent);

/**
 * Redirects the start page of the records area to the user's first record view. If the views aren't loaded yet,
 * `FirstViewComponent` waits for them.
 */
const toFirstView: CanActivateFn = async () => {
  const router = inject(Router);
  const view = await inject(RecordViewService).firstView();
  return !view || router.createUrlTree(['/main/records', view.customerrecordviewId, 'list']);
};

/** If the console starts with a list, its stays are requested before the page is created. */
const askForStays: CanActivateFn = async ({ params }) => {
  const { navigated } = inject(Router);
  const [records, views] = [inject(RecordsService), inject(RecordViewService)];
  if (!navigated && (await views.firstView())) records.prepare(Number(params['id']));
  return true;
};

/** The routes of the lists. For the pages with forms, see `record-pages.routes.ts`. */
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
  { path: ':id/list', canActivate: [askForStays], loadComponent: records, data: { preload: true, reused: true } },
  { path: '', loadChildren: () => import('./record-pages.routes').then((m) => m.recordPages) },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class RecordManagerModule {}
