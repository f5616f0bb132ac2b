import type { Routes } from '@angular/router';

import { askBeforeLeaving } from '../../shared/forms/may-leave';
import { PageTabsComponent } from '../../shared/page/page-tabs.component';
import { InfoCreateComponent } from './info-create.page';
import { InfoViewComponent } from './info-view.page';

const tabs = [
  { path: 'view', name: 'View Info' },
  { path: 'create', name: 'Sub-categories' },
];
const canDeactivate = [askBeforeLeaving];

export const infoRoutes: Routes = [
  {
    path: '',
    component: PageTabsComponent,
    data: { label: 'Info', tabs },
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'view' },
      { path: 'view', component: InfoViewComponent, canDeactivate },
      { path: 'view/new', component: InfoViewComponent, canDeactivate, data: { adds: true } },
      { path: 'create', component: InfoCreateComponent, canDeactivate },
      {
        path: 'update/:infoId',
        loadComponent: () => import('./info-item-update.page').then((m) => m.InfoItemUpdateComponent),
        canDeactivate,
      },
    ],
  },
];
