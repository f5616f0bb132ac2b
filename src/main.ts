import { enableProdMode } from '@angular/core';
import { platformBrowser } from '@angular/platform-browser';

import { RootModule } from './app/root.module';
import { environment } from './environments/environment';

if (environment.production) enableProdMode();

// The code that the address needs next loads while the console starts.
const { pathname } = location;
// Who has to sign in first needs nothing more.
const isStaff = /^\/(main|$)/.test(pathname) && localStorage.getItem('CapacitorStorage.userInfo');
const isRecord = /^\/main\/records\/[^/]+\/\d+$/.test(pathname);
const ahead = [
  isStaff && import('./app/main-layout/frame.routes'),
  // The common controls: every page has them but the lists of records.
  isStaff && (isRecord || /^\/main\/(?!records)/.test(pathname)) && import('./app/main-layout/main.routes'),
  // A record comes by events.
  isStaff && isRecord && import('socket.io-client'),
];
Promise.all(ahead).catch(() => undefined);

platformBrowser()
  .bootstrapModule(RootModule)
  .catch((failure: unknown) => console.error(failure));
