/*
 * Places the label pages under one root page and redirects its empty path to the custom labels.
 * The list pages are imported directly, the other two on demand.
 */
import type { Routes } from '@angular/router';

import { LabelsRootComponent } from './labels-root.page';
import { LabelsCustomReorderComponent } from './list/labels-custom-reorder.page';
import { LabelsCustomComponent } from './list/labels-custom.page';

export const labelAdminRoutes: Routes = [
  {
    path: '',
    component: LabelsRootComponent,
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'custom-labels' },
      { path: 'custom-labels', component: LabelsCustomComponent },
      { path: 'custom-labels-reorder', component: LabelsCustomReorderComponent },
      {
        path: 'system-labels',
        loadComponent: () => import('./labels-system.page').then((m) => m.LabelsSystemComponent),
      },
      {
        path: 'custom/:tagId',
        // Loaded on the first visit. The parameter also matches "new", which the editor takes as a
        // label to create.
        loadComponent: () => import('./editor/custom-label-editor.page').then((m) => m.CustomLabelEditorComponent),
      },
    ],
  },
];
