import { provideHttpClient, withXhr } from '@angular/common/http';
import { inject, NgModule, provideBrowserGlobalErrorListeners } from '@angular/core';
import { BrowserModule } from '@angular/platform-browser';
import {
  provideRouter,
  RedirectCommand,
  Router,
  withComponentInputBinding,
  withNavigationErrorHandler,
  withPreloading,
} from '@angular/router';

import { AppComponent } from './app.component';
import { routes } from './app.routes';
import { NextPagePreloading } from './core/next-page-preloading';

/** An address that leads nowhere leaves the page as it is; where there is none yet, the console starts from the top. */
function startAnyway(): RedirectCommand | void {
  const router = inject(Router);
  if (!router.navigated) return new RedirectCommand(router.parseUrl('/'));
}

@NgModule({
  imports: [AppComponent, BrowserModule],
  providers: [
    provideBrowserGlobalErrorListeners(),
    // The browser's fetch can't tell how far an upload is.
    provideHttpClient(withXhr()),
    provideRouter(
      routes,
      withComponentInputBinding(),
      withNavigationErrorHandler(startAnyway),
      withPreloading(NextPagePreloading),
    ),
  ],
  bootstrap: [AppComponent],
})
export class RootModule {}
