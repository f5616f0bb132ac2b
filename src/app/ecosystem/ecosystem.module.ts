/*
 * Routes the module's empty path to the widget's page, once the resolver has delivered the widget
 * key as `token`.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

import { EcosystemComponent } from './ecosystem.page';
import { WidgetKeyResolver } from './ecosystem.service';

@NgModule({
  imports: [
    RouterModule.forChild([
      { path: '', pathMatch: 'full', component: EcosystemComponent, resolve: { token: WidgetKeyResolver } },
    ]),
  ],
})
export class EcosystemModule {}
