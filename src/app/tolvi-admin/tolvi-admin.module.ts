/*
 * Lays out the operators' area as one frame route with four child pages, each behind the same
 * guard, while the frame brings the providers that the pages share. An address that fits none of
 * them leads back to the start page.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

import { SuperAdminGuard } from '../core/routing/access-guards';
import { provideInputGuards } from '../input-guards/input-guards';
import { askBeforeLeaving } from '../shared/dialogs/may-leave';
import { formProviders } from '../shared/fields/form-providers';
import { ApiAccessComponent } from './api-access.page';
import { OperatorsFrameComponent } from './operators-frame.component';
import { AdminTaxRatesComponent } from './tax-rates/admin-tax-rates.page';
import { TfaResetComponent } from './tfa-reset.page';
import { TolviAdminComponent } from './tolvi-admin.page';

/**
 * The frame stays in place while the user moves between its children, so by the router's default
 * its canDeactivate guard would run only on leaving the area; 'always' makes it run on moves
 * between pages too. The '**' entry has to stay last, because the router takes the first route
 * that fits.
 */
@NgModule({
  imports: [
    RouterModule.forChild([
      {
        path: '',
        component: OperatorsFrameComponent,
        canDeactivate: [askBeforeLeaving],
        runGuardsAndResolvers: 'always',
        providers: [formProviders, provideInputGuards()],
        children: [
          { path: '', component: TolviAdminComponent, canActivate: [SuperAdminGuard] },
          { path: 'tax-rates', component: AdminTaxRatesComponent, canActivate: [SuperAdminGuard] },
          { path: 'api-access', component: ApiAccessComponent, canActivate: [SuperAdminGuard] },
          { path: 'tfa-reset', component: TfaResetComponent, canActivate: [SuperAdminGuard] },
          { path: '**', redirectTo: '' },
        ],
      },
    ]),
  ],
})
export class TolviAdminModule {}
