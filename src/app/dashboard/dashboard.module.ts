/*
 * Routes the child addresses to the room page or the guest page, whose code is fetched only when
 * it is first visited.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';

import { RoomDashboardPage } from './rooms/room-dashboard.page';

/**
 * The router takes the first match, so the wildcard must stay last.
 */
const routes: Routes = [
  { path: 'rooms', component: RoomDashboardPage },
  { path: 'guests', loadComponent: () => import('./guests/guest-dashboard.page').then((m) => m.GuestDashboardPage) },
  { path: '**', redirectTo: 'rooms' },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class DashboardModule {}
