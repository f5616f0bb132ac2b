import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';

const records = () => import('./list/records.page').then((m) => m.RecordsComponent);

/** The lists of the records area. Its pages with forms stand in `record-pages.routes.ts`. */
const routes: Routes = [
  {
    path: '',
    pathMatch: 'full',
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
