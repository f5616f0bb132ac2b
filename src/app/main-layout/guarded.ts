import type { Route } from '@angular/router';

import { UserSecurityGuard } from '../core/routing/guards';
import type { Right } from '../core/session/rights.model';

/** The right that a user needs to open each area and to see it in the navigation, by the first part of the area's address. */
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

/** Creates the route of an area that needs a right. The guard checks it again whenever the address changes within the area. */
export const guarded = (path: AreaPath, opens: Route): Route => ({
  path,
  canActivate: [UserSecurityGuard],
  runGuardsAndResolvers: 'always',
  ...opens,
  data: { ...opens.data, userSec: areaRights[path] },
});
