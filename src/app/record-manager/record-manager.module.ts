import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';

import { RecordAccessGuard } from '../core/access-guards';
import { TranslationResolver } from '../core/translation.service';

const records = () => import('./list/records.page').then((m) => m.RecordsComponent);
const newRecord = () => import('../records/new-record/new-record.component').then((m) => m.NewRecordComponent);

/** The addresses of the records area. The fixed words stand before the record page's, which takes any two. */
const routes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    data: { preload: true },
    loadComponent: () => import('./list/first-view.page').then((m) => m.FirstViewComponent),
  },
  { path: 'list', loadComponent: records },
  { path: 'contacts', loadComponent: records, data: { type: 'contacts' } },
  { path: 'contacts/new', loadComponent: newRecord, data: { type: 'contacts' } },
  { path: 'guest/new', loadComponent: newRecord, data: { type: 'guest' } },
  { path: ':id/list', loadComponent: records, data: { preload: true } },
  { path: ':id/list/new', loadComponent: newRecord, data: { type: 'guest' } },
  {
    path: ':type/:id',
    canActivate: [RecordAccessGuard],
    resolve: { translateItems: TranslationResolver },
    loadComponent: () => import('./record-page/record.page').then((m) => m.RecordComponent),
  },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class RecordManagerModule {}
