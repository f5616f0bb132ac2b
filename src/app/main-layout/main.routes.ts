import { Dialog } from '@angular/cdk/dialog';
import { MatDialog } from '@angular/material/dialog';
import type { Route, Routes } from '@angular/router';

import { GuestTabRedirectGuard } from '../core/access-guards';
import { UserSecurityGuard } from '../core/guards';
import type { UserSecurityFlag } from '../core/session.model';
import { AreaPendingComponent } from '../shared/area-pending.page';
import { provideConsoleDates } from '../shared/console-dates';
import { formFieldDefaults } from '../shared/form-fields';
import { MainLayoutComponent } from './main-layout.page';

/** An area that needs a right; the guard asks again whenever the address changes within it. */
const guarded = (path: string, userSec: UserSecurityFlag, opens: Route): Route => ({
  path,
  canActivate: [UserSecurityGuard],
  runGuardsAndResolvers: 'always',
  ...opens,
  data: { ...opens.data, userSec },
});

const pending = (area: string): Route => ({
  data: { area },
  children: [{ path: '**', component: AreaPendingComponent, data: { area } }],
});

/** The areas of the console; each is loaded on first use. */
export const mainRoutes: Routes = [
  {
    path: '',
    component: MainLayoutComponent,
    // Dialogs are opened from here, so that their fields have the same settings as the pages'.
    providers: [Dialog, MatDialog, provideConsoleDates(), formFieldDefaults],
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'records' },
      {
        path: 'guest-manager/new',
        loadComponent: () => import('../records/new-record/guest-new.page').then((m) => m.GuestNewComponent),
      },
      { path: 'guest-manager', pathMatch: 'full', redirectTo: 'records' },
      { path: 'guest/:guestId/:tab', canActivate: [GuestTabRedirectGuard], children: [] },
      guarded('records', 'recordManager', {
        data: { preload: true },
        loadChildren: () => import('../record-manager/record-manager.module').then((m) => m.RecordManagerModule),
      }),
      guarded('task', 'taskManager', pending('Tasks')),
      guarded('dashboard', 'dashboard', pending('Dashboard')),
      guarded('internal-chat', 'chat', {
        loadChildren: () => import('../internal-chat/internal-chat.routes').then((m) => m.internalChatRoutes),
      }),
      guarded('manage', 'manage', { loadChildren: () => import('../manage/manage.module').then((m) => m.ManageModule) }),
      guarded('administration', 'admin', pending('Administration')),
      guarded('alexa', 'alexa', pending('Voice assistant')),
      { path: 'reports', ...pending('Reports') },
      guarded('invoices', 'invoices', pending('Invoicing')),
      guarded('posts', 'posts', pending('Feed')),
      guarded('automation', 'admin', pending('Automation')),
      guarded('ecosystem', 'admin', pending('Ecosystem')),
    ],
  },
];
