/*
 * Maps the addresses of the information pages to their components, inside a shared tab page. The
 * list also serves 'view/new', where `adds` must match the name of the component's input.
 */
import type { Routes } from '@angular/router';

import { PageTabsComponent } from '../../shared/page/page-tabs.component';
import { InfoCreateComponent } from './info-create.page';
import { InfoViewComponent } from './info-view.page';

const tabs = [
  { path: 'view', name: 'View Info' },
  { path: 'create', name: 'Sub-categories' },
];

export const infoRoutes: Routes = [
  {
    path: '',
    component: PageTabsComponent,
    data: { label: 'Info', tabs },
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'view' },
      { path: 'view', component: InfoViewComponent },
      { path: 'view/new', component: InfoViewComponent, data: { adds: true } },
      { path: 'create', component: InfoCreateComponent },
      {
        path: 'update/:infoId',
        // Loads the edit page's code when its address is first opened.
        loadComponent: () => import('./info-item-update.page').then((m) => m.InfoItemUpdateComponent),
      },
    ],
  },
];
