/*
 * Maps the addresses below the main layout to the code that is loaded for them. Routes made with
 * guarded carry the right of their area for its guard, while SetUpGuard sits on the parent without
 * a path and so covers the children as a group. Two older addresses of guests have no page here:
 * one is redirected, the other is left to its guard.
 */
import type { Routes } from '@angular/router';

import { SettingsResolver } from '../core/config.service';
import { GuestTabRedirectGuard } from '../core/routing/access-guards';
import { formProviders } from '../shared/fields/form-providers';
import { guarded } from './guarded';
import { SetUpGuard } from './set-up.guard';

/** The routes of all areas. Each area is loaded when it is first opened. */
export const mainRoutes: Routes = [
  {
    path: '',
    providers: formProviders,
    canActivateChild: [SetUpGuard],
    children: [
      {
        path: 'guest-manager/new',
        resolve: { settings: SettingsResolver },
        // The resolver above must finish before this page is activated. If it fails, the
        // navigation fails too.
        loadComponent: () => import('../records/new-record/guest-new.page').then((m) => m.GuestNewComponent),
      },
      { path: 'guest-manager', pathMatch: 'full', redirectTo: '/main/records' },
      { path: 'guest/:guestId/:tab', canActivate: [GuestTabRedirectGuard], children: [] },

      guarded('task', {
        // guarded spreads this object over its own defaults, so a path or canActivate given here
        // would replace the area's path or its guard.
        loadChildren: () => import('../tasks/tasks.module').then((m) => m.TasksModule),
      }),

      guarded('dashboard', {
        loadChildren: () => import('../dashboard/dashboard.module').then((m) => m.DashboardModule),
      }),

      guarded('internal-chat', {
        loadChildren: () => import('../internal-chat/internal-chat.routes').then((m) => m.internalChatRoutes),
      }),

      guarded('manage', {
        loadChildren: () => import('../manage/manage.module').then((m) => m.ManageModule),
      }),

      guarded('administration', {
        loadChildren: () => import('../administration/administration.module').then((m) => m.AdministrationModule),
      }),

      guarded('alexa', {
        // guarded merges this data with the right, so the route gets both animation and userSec.
        loadComponent: () => import('../voice/alexa.page').then((m) => m.AlexaComponent),
        data: { animation: 'alexa' },
      }),

      { path: 'reports', loadChildren: () => import('../reports/reports.module').then((m) => m.ReportsModule) },

      guarded('invoices', {
        loadChildren: () => import('../invoices/invoices.module').then((m) => m.InvoicesModule),
      }),

      guarded('posts', {
        loadChildren: () => import('../posts/posts.routes').then((m) => m.postRoutes),
      }),

      guarded('automation', {
        // Needs the right 'admin', as areaRights gives automation no right of its own.
        loadChildren: () => import('../automation/automation.routes').then((m) => m.automationRoutes),
      }),

      guarded('ecosystem', {
        loadChildren: () => import('../ecosystem/ecosystem.module').then((m) => m.EcosystemModule),
      }),
    ],
  },
];
