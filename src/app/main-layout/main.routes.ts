import type { Route, Routes } from '@angular/router';

import { GuestTabRedirectGuard } from '../core/access-guards';
import { SettingsResolver } from '../core/config.service';
import { AreaPendingComponent } from '../shared/page/area-pending.page';
import { formProviders } from '../shared/forms/form-providers';
import { guarded } from './guarded';

const pending = (area: string): Route => ({
  data: { area },
  children: [{ path: '**', component: AreaPendingComponent, data: { area } }],
});

/** The areas of the console; each is loaded on first use. */
export const mainRoutes: Routes = [
  {
    path: '',
    providers: formProviders,
    children: [
      {
        path: 'guest-manager/new',
        resolve: { settings: SettingsResolver },
        loadComponent: () => import('../records/new-record/guest-new.page').then((m) => m.GuestNewComponent),
      },
      { path: 'guest-manager', pathMatch: 'full', redirectTo: '/main/records' },
      { path: 'guest/:guestId/:tab', canActivate: [GuestTabRedirectGuard], children: [] },
      guarded('task', 'taskManager', pending('Tasks')),
      guarded('dashboard', 'dashboard', pending('Dashboard')),
      guarded('internal-chat', 'chat', {
        loadChildren: () => import('../internal-chat/internal-chat.routes').then((m) => m.internalChatRoutes),
      }),
      guarded('manage', 'manage', {
        loadChildren: () => import('../manage/manage.module').then((m) => m.ManageModule),
      }),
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
