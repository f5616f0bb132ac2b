/*
 * Places the list and the form of the invoice schedules inside `InvoiceSchedulePageComponent`,
 * whose service they share.
 */
import type { Routes } from '@angular/router';

import { askBeforeLeaving } from '../../shared/forms/may-leave';
import { InvoiceScheduleListComponent } from './invoice-schedule-list.page';
import { InvoiceSchedulePageComponent } from './invoice-schedule.page';

/**
 * Both form addresses use this. The guard belongs here so that a new and a stored schedule are
 * treated alike.
 */
const form = {
  loadComponent: () => import('./invoice-schedule-form.page').then((m) => m.InvoiceScheduleFormComponent),
  canDeactivate: [askBeforeLeaving],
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
