/*
 * Maps the top-level URLs to pages and route groups that are loaded only when needed. For main and
 * tolvi-admin, SignInFirstGuard decides as canMatch, before their code is fetched, and LoginGuard
 * as canActivate, before they are shown. The empty path redirects to main, so that a visit to the
 * root passes the same guards.
 */
import type { Routes } from '@angular/router';

import { LoginGuard, LoginResolver, SignedInAlreadyGuard, SignInFirstGuard } from './core/routing/guards';

/** The top-level routes. `main-layout/main.routes.ts` contains those below `main`. */
export const routes: Routes = [
  {
    path: 'login/setup',
    pathMatch: 'full',
    loadComponent: () => import('./login/login-setup.page').then((m) => m.LoginSetupComponent),
  },
  {
    path: 'login/authorize',
    pathMatch: 'full',
    loadComponent: () => import('./login/login-authorize.page').then((m) => m.LoginAuthorizeComponent),
  },
  {
    path: 'login',
    pathMatch: 'full',
    canActivate: [SignedInAlreadyGuard],
    resolve: { userInfo: LoginResolver },
    // The guard runs before the resolver, and the page is created only after LoginResolver has
    // finished.
    loadComponent: () => import('./login/login.page').then((m) => m.LoginComponent),
  },
  // Guests open these two pages without signing in.
  { path: 'payments', loadChildren: () => import('./payment/payment.module').then((m) => m.PaymentModule) },
  {
    path: 'document',
    data: { animation: 'document' },
    loadChildren: () => import('./documents/public/document.module').then((m) => m.DocumentModule),
  },
  {
    path: 'tolvi-admin',
    canMatch: [SignInFirstGuard],
    canActivate: [LoginGuard],
    data: { animation: 'tolvi-admin' },
    loadChildren: () => import('./tolvi-admin/tolvi-admin.module').then((m) => m.TolviAdminModule),
  },
  { path: '', pathMatch: 'full', redirectTo: 'main' },
  {
    path: 'main',
    canMatch: [SignInFirstGuard],
    canActivate: [LoginGuard],
    data: { preload: true },
    loadChildren: () => import('./main-layout/frame.routes').then((m) => m.frameRoutes),
  },
];
