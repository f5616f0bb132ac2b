import type { Route } from '@angular/router';

import type { Right } from '../core/rights.model';
import { UserSecurityGuard } from '../core/routing/guards';

/** An area that needs a right; the guard asks again whenever the address changes within it. */
export const guarded = (path: string, userSec: Right, opens: Route): Route => ({
  path,
  canActivate: [UserSecurityGuard],
  runGuardsAndResolvers: 'always',
  ...opens,
  data: { ...opens.data, userSec },
});
