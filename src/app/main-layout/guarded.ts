import type { Route } from '@angular/router';

import type { Right } from '../core/rights.model';
import { UserSecurityGuard } from '../core/routing/guards';

/** The right that each area needs, by the first part of its address: to be opened, and to stand in the drawer. */
export const areaRights = {
  records: 'recordManager',
  task: 'taskManager',
  'internal-chat': 'chat',
  posts: 'posts',
  dashboard: 'dashboard',
  alexa: 'alexa',
  reports: 'reports',
  manage: 'manage',
  invoices: 'invoices',
  automation: 'admin',
  administration: 'admin',
  ecosystem: 'admin',
} as const satisfies Record<string, Right>;

export type AreaPath = keyof typeof areaRights;

/** An area that needs its right; the guard asks again whenever the address changes within it. */
export const guarded = (path: AreaPath, opens: Route): Route => ({
  path,
  canActivate: [UserSecurityGuard],
  runGuardsAndResolvers: 'always',
  ...opens,
  data: { ...opens.data, userSec: areaRights[path] },
});
