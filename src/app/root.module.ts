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
import { appServerInterceptors } from './core/app-server.interceptors';
import { ConsoleErrorHandler } from './core/error-handler';
import { afterFailedNavigation } from './core/routing/failed-navigation';
import { NewPageStrategy } from './core/routing/new-page';
import { NextPagePreloading } from './core/routing/next-page-preloading';

@NgModule({
  imports: [BrowserModule],
  providers: [
    provideBrowserGlobalErrorListeners(),
    { provide: ErrorHandler, useClass: ConsoleErrorHandler },
    // Kept, a page's styles aren't read again, nor everything else restyled, each time it is opened.
    { provide: REMOVE_STYLES_ON_COMPONENT_DESTROY, useValue: false },
    // The browser's fetch can't tell how far an upload is. A request proves itself by its own header, not by a cookie.
    provideHttpClient(withXhr(), withNoXsrfProtection(), withInterceptors(appServerInterceptors)),
    provideRouter(
      routes,
      withComponentInputBinding(),
      // A page that isn't left after all keeps its place in the browser's history.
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
