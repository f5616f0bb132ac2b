/*
 * Registers the administration routes under one pathless parent, so that each page is drawn in
 * `AdministrationComponent`'s outlet.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

import { AdministrationComponent } from './administration.component';
import { administrationRoutes } from './administration.routes';

@NgModule({
  imports: [RouterModule.forChild([{ path: '', component: AdministrationComponent, children: administrationRoutes }])],
})
export class AdministrationModule {}
