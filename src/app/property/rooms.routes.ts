/*
 * Defines the routes for managing rooms inside the tabbed parent page and, separately, those for a
 * single room. Pages with `loadComponent` are fetched when they are first visited, while the
 * parent and the room list are imported directly.
 */
import type { Routes } from '@angular/router';

import { RoomsManageComponent } from './room-list/rooms-manage.page';
import { RoomsRootComponent } from './rooms-root.page';

/**
 * Spread into three routes, so adding and editing load the same page and differ by the `roomId`
 * parameter.
 */
const form = {
  loadComponent: () => import('./room-form/room-form.page').then((m) => m.RoomFormPageComponent),
};

export const roomsRoutes: Routes = [
  {
    path: '',
    component: RoomsRootComponent,
    children: [
      { path: 'manage', component: RoomsManageComponent },
      { path: 'manage/new', ...form },
      { path: 'manage/:roomId', ...form },
      {
        path: 'types',
        loadComponent: () => import('./room-types/room-types.page').then((m) => m.RoomTypesComponent),
      },
      {
        path: 'rate-codes',
        loadComponent: () =>
          import('./room-types/rate-code-exclusions.page').then((m) => m.RateCodeExclusionsComponent),
      },
      { path: '', pathMatch: 'full', redirectTo: 'manage' },
    ],
  },
];

/**
 * `new` must stay before `:roomId`, because the router takes the first match and would otherwise
 * read "new" as an id.
 */
export const roomRoutes: Routes = [
  { path: 'new', ...form },
  { path: ':roomId', loadComponent: () => import('./room-page/room.page').then((m) => m.RoomPageComponent) },
  { path: '', pathMatch: 'full', redirectTo: '/main/administration/rooms' },
];
