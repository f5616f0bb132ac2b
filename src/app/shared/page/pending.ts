import type { Route } from '@angular/router';

import { AreaPendingComponent } from './area-pending.page';

/**
 * Holds the place of an area in a table of routes, until its `loadChildren` is written there.
 * Those tables keep an empty line between their entries, so that changes to two neighbours merge.
 */
export const pending = (area: string): Route => ({
  children: [{ path: '**', component: AreaPendingComponent, data: { area } }],
});
