/*
 * Provides the element into which the booking widget is built, with the customer's key and the
 * environment as data attributes. Until the widget's container exists, the page shows a hint with
 * a link to the configuration; the `:has` rule in the styles then hides it.
 */
import { Component, input, ViewEncapsulation } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { RouterLink } from '@angular/router';

import { environment } from '../../environments/environment';
import { EmptyStateComponent } from '../shared/page/empty-state.component';
import { PageComponent } from '../shared/page/page.component';
import type { WidgetKey } from './ecosystem.service';

/** The page that contains the booking widget. The widget's own script finds the element by its id. */
@Component({
  selector: 'app-ecosystem',
  imports: [EmptyStateComponent, RouterLink, MatButton, PageComponent],
  // Global styles, because the widget's script creates elements that Angular doesn't know.
  encapsulation: ViewEncapsulation.None,
  template: `
    <app-page heading="Booking Widget">
      <div id="tolvi-booking-widget" [attr.data-widget-key]="token().customerKey" [attr.data-env]="env"></div>
      <app-empty-state
        icon="calendar_month"
        heading="The widget appears here"
        text="The widget has its own script, which isn't part of this console."
      >
        <a matButton="tonal" routerLink="/main/administration/bookingwidget">Booking Widget Config</a>
      </app-empty-state>
    </app-page>
  `,
  styles: `
    #tolvi-booking-widget:not(:empty) {
      display: flex;
      flex: 1;
    }
    #tolvi-booking-container {
      flex: 1;
      margin: 1em;
      border: 0;
    }
    app-ecosystem:has(#tolvi-booking-container) app-empty-state {
      display: none;
    }
  `,
})
export class EcosystemComponent {
  /**
   * Has the same name as the key under which the route resolves the widget key.
   */
  readonly token = input.required<WidgetKey>();

  /**
   * Searches the whole address, including path and query, for any of the configured parts. One
   * match is enough for `prod`; otherwise the widget gets `demo`.
   */
  protected readonly env = environment.productionHosts.some((part) => location.href.includes(part)) ? 'prod' : 'demo';
}
