/*
 * Places the list and the form under one parent page, whose service both form routes share.
 */
import type { Routes } from '@angular/router';

import { InvoiceScheduleListComponent } from './invoice-schedule-list.page';
import { InvoiceSchedulePageComponent } from './invoice-schedule.page';

/**
 * Loaded on first use, so the form's code isn't fetched with the list.
 */
const form = {
  loadComponent: () => import('./invoice-schedule-form.page').then((m) => m.InvoiceScheduleFormComponent),
};

export const invoiceScheduleRoutes: Routes = [
  {
    path: '',
    component: InvoiceSchedulePageComponent,
    children: [
      { path: '', pathMatch: 'full', component: InvoiceScheduleListComponent },
      { path: 'new', ...form },
      { path: 'update/:invoicescheduleId', ...form },
    ],
  },
];
