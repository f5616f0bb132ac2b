import { provideHttpClient, withXhr } from '@angular/common/http';
import { NgModule, provideBrowserGlobalErrorListeners } from '@angular/core';
import { BrowserModule } from '@angular/platform-browser';
import { provideRouter, withComponentInputBinding } from '@angular/router';

import { AppComponent } from './app.component';
import { routes } from './app.routes';

@NgModule({
  imports: [AppComponent, BrowserModule],
  providers: [
    provideBrowserGlobalErrorListeners(),
    // The browser's fetch can't tell how far an upload is.
    provideHttpClient(withXhr()),
    provideRouter(routes, withComponentInputBinding()),
  ],
  bootstrap: [AppComponent],
})
export class RootModule {}
