/*
 * Shows the same payment page for a path with a short code and for one without.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

import { PaymentPageComponent } from './payment.page';

@NgModule({
  imports: [
    RouterModule.forChild([
      { path: ':shortCode', component: PaymentPageComponent },
      { path: '', component: PaymentPageComponent },
    ]),
  ],
})
export class PaymentModule {}
