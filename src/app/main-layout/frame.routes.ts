import type { Routes } from '@angular/router';

import { provideInputGuards } from '../input-guards/input-guards';
import { askBeforeLeaving } from '../shared/dialogs/may-leave';
import { guarded } from './guarded';
import { MainLayoutComponent } from './main-layout.page';

/**
 * The routes of the frame, with the area that most users see first. For all other areas, see `main.routes.ts`, which also loads
 * the form controls.
 */
export const frameRoutes: Routes = [
  {
    path: '',
    component: MainLayoutComponent,
    providers: [provideInputGuards()],
    canDeactivate: [askBeforeLeaving],
    runGuardsAndResolvers: 'always',
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'records' },
      guarded('records', {
        data: { preload: true },
        loadChildren: () => import('../record-manager/record-manager.module').then((m) => m.RecordManagerModule),
      }),
      { path: '', loadChildren: () => import('./main.routes').then((m) => m.mainRoutes) },
    ],
  },
];
