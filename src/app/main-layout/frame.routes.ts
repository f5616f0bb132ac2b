import type { Routes } from '@angular/router';

import { provideInputGuards } from '../input-guards/input-guards';
import { askBeforeLeaving } from '../shared/forms/may-leave';
import { guarded } from './guarded';
import { MainLayoutComponent } from './main-layout.page';

/** The frame with the area that most see first. All others stand in `main.routes.ts`, with what their forms need. */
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
