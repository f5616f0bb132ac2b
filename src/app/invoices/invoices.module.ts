/*
 * Registers the invoice routes with the router as child routes.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

import { invoiceRoutes } from './invoices.routes';

@NgModule({ imports: [RouterModule.forChild(invoiceRoutes)] })
export class InvoicesModule {}
