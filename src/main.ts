import { enableProdMode } from '@angular/core';
import { platformBrowser } from '@angular/platform-browser';

import { RootModule } from './app/root.module';
import { environment } from './environments/environment';

if (environment.production) enableProdMode();

// Preloads the code for the requested page while the console starts.
const { pathname } = location;
// Without a stored user, the login page opens, which needs no further code.
const isStaff = /^\/(main|$)/.test(pathname) && localStorage.getItem('CapacitorStorage.userInfo');
const isRecord = /^\/main\/records\/[^/]+\/\d+$/.test(pathname);
const ahead = [
  isStaff && import('./app/main-layout/frame.routes'),
  // The form controls. All pages except the lists of records use them.
  isStaff && (isRecord || /^\/main\/(?!records)/.test(pathname)) && import('./app/main-layout/main.routes'),
  // The record page gets its data by events.
  isStaff && isRecord && import('socket.io-client'),
];
Promise.all(ahead).catch(() => undefined);

platformBrowser()
  .bootstrapModule(RootModule)
  .catch((failure: unknown) => console.error(failure));
