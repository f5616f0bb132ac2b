import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';

import { RecordAccessGuard } from '../core/access-guards';
import { TranslationResolver } from '../core/translation.service';
import { AreaPendingComponent } from '../shared/area-pending.page';

const records = () => import('./list/records.page').then((m) => m.RecordsComponent);

/** The addresses of the records area. The fixed words stand before the record page's, which takes any two. */
const routes: Routes = [
  { path: '', pathMatch: 'full', loadComponent: () => import('./list/first-view.page').then((m) => m.FirstViewComponent) },
  { path: 'list', loadComponent: records },
  { path: 'contacts', loadComponent: records, data: { type: 'contacts' } },
  { path: 'contacts/new', component: AreaPendingComponent, data: { type: 'contacts', area: 'New Contact' } },
  { path: 'guest/new', component: AreaPendingComponent, data: { area: 'New Guest' } },
  { path: ':id/list', loadComponent: records },
  { path: ':id/list/new', component: AreaPendingComponent, data: { area: 'New Guest' } },
  {
    path: ':type/:id',
    canActivate: [RecordAccessGuard],
    resolve: { translateItems: TranslationResolver },
    component: AreaPendingComponent,
    data: { area: 'Record' },
  },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class RecordManagerModule {}
