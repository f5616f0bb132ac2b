import { provideHttpClient, withInterceptors, withNoXsrfProtection, withXhr } from '@angular/common/http';
import {
  type ApplicationRef,
  type DoBootstrap,
  ErrorHandler,
  NgModule,
  provideBrowserGlobalErrorListeners,
} from '@angular/core';
import { BrowserModule, REMOVE_STYLES_ON_COMPONENT_DESTROY } from '@angular/platform-browser';
import {
  provideRouter,
  RouteReuseStrategy,
  withComponentInputBinding,
  withNavigationErrorHandler,
  withPreloading,
  withRouterConfig,
} from '@angular/router';

import { AppComponent } from './app.component';
import { routes } from './app.routes';
import { ConsoleErrorHandler } from './core/error-handler';
import { appServerInterceptors } from './core/requests/app-server.interceptors';
import { afterFailedNavigation } from './core/routing/failed-navigation';
import { NewPageStrategy } from './core/routing/new-page';
import { NextPagePreloading } from './core/routing/next-page-preloading';

@NgModule({
  imports: [BrowserModule],
  providers: [
    provideBrowserGlobalErrorListeners(),
    { provide: ErrorHandler, useClass: ConsoleErrorHandler },
    // Styles of closed pages are kept. Otherwise the browser would have to process all styles again at each navigation.
    { provide: REMOVE_STYLES_ON_COMPONENT_DESTROY, useValue: false },
    // `fetch` can't report the progress of an upload. No XSRF protection is needed, because requests use a header, not a
    // cookie.
    provideHttpClient(withXhr(), withNoXsrfProtection(), withInterceptors(appServerInterceptors)),
    provideRouter(
      routes,
      withComponentInputBinding(),
      // If the user cancels leaving a page, the browser's history must still point to that page.
      withRouterConfig({ canceledNavigationResolution: 'computed' }),
      withNavigationErrorHandler(afterFailedNavigation),
      withPreloading(NextPagePreloading),
    ),
    { provide: RouteReuseStrategy, useClass: NewPageStrategy },
  ],
})
export class RootModule implements DoBootstrap {
  ngDoBootstrap(app: ApplicationRef): void {
    app.bootstrap(AppComponent);
  }
}
