/*
 * Maps the feature's empty child path to the reports page, so the parent route alone decides its
 * address.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

import { ReportsPageComponent } from './reports.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ReportsPageComponent }])] })
export class ReportsModule {}
