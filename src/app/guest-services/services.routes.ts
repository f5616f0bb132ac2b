/*
 * Defines the routes of the services area: a page with tabs, whose children are the pages behind
 * them. The list of services is the default and is imported directly, while the others are loaded
 * when they are first opened.
 */
import type { Routes } from '@angular/router';

import { PageTabsComponent } from '../shared/page/page-tabs.component';
import { ViewServicesComponent } from './view-services.page';

/**
 * Each `path` must equal that of a child route below, or its tab leads nowhere.
 */
const tabs = [
  { path: 'view-services', name: 'View Services' },
  { path: 'assign-department', name: 'Assign Department' },
  { path: 'manage-categories', name: 'Manage Categories' },
  { path: 'manage-families', name: 'Manage Families' },
];

export const serviceRoutes: Routes = [
  {
    path: '',
    component: PageTabsComponent,
    data: { label: 'Services', tabs },
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'view-services' },
      { path: 'view-services', component: ViewServicesComponent },
      {
        path: 'assign-department',
        loadComponent: () => import('./assign-department.page').then((m) => m.AssignDepartmentComponent),
      },
      {
        path: 'manage-categories',
        loadComponent: () => import('./manage-categories.page').then((m) => m.ServicesManageCategoriesComponent),
      },
      {
        path: 'manage-families',
        loadComponent: () => import('./manage-families.page').then((m) => m.ServicesManageFamiliesComponent),
      },
    ],
  },
];
