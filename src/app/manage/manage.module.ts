import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';

import { AreaPendingComponent } from '../shared/page/area-pending.page';

const routes: Routes = [
  { path: 'company', loadChildren: () => import('../companies/companies.routes').then((m) => m.companyRoutes) },
  { path: '**', component: AreaPendingComponent, data: { area: 'Manage' } },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class ManageModule {}
