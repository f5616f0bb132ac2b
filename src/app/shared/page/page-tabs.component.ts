/*
 * Renders a bar of router links above a router outlet. A click on a tab just navigates; the router
 * then fills the outlet, and `routerLinkActive` marks the tab, so the selection is kept nowhere
 * but in the address.
 */
import { Component, input } from '@angular/core';
import { MatTabsModule } from '@angular/material/tabs';
import { RouterLink, RouterLinkActive, RouterOutlet } from '@angular/router';

/**
 * The frame for pages that belong together: a tab for each child route, with the open page below. Its content is shown before
 * the tabs.
 */
@Component({
  selector: 'app-page-tabs',
  imports: [RouterLink, RouterLinkActive, MatTabsModule, RouterOutlet],
  template: `
    <header>
      <ng-content />
      <nav mat-tab-nav-bar mat-stretch-tabs="false" [attr.aria-label]="label()" [tabPanel]="panel">
        @for (tab of tabs(); track tab.path) {
          <a #link="routerLinkActive" mat-tab-link routerLinkActive [routerLink]="tab.path" [active]="link.isActive">{{
            tab.name
          }}</a>
        }
      </nav>
    </header>
    <mat-tab-nav-panel #panel><router-outlet /></mat-tab-nav-panel>
  `,
  styles: `
    header {
      display: flex;
      align-items: center;
      box-shadow: inset 0 -1px var(--mat-sys-surface-variant);
    }
    nav {
      flex: 1;
      min-width: 0;
    }
    /* For a page that scrolls inside itself. */
    :host(.filling) {
      display: grid;
      grid-template: auto minmax(0, 1fr) / minmax(0, 1fr);
      height: 100%;
    }
    a.mat-mdc-tab-link {
      padding-inline: var(--page-gap);
    }
  `,
})
export class PageTabsComponent {
  /**
   * Names the navigation for screen readers; it isn't visible.
   */
  readonly label = input.required<string>();
  /**
   * A `path` without a leading slash is relative to the current route. It must be unique, as it
   * also identifies the tab in the loop. Longer addresses match too: `orders` stays marked at
   * `orders/12`.
   */
  readonly tabs = input.required<{ path: string; name: string }[]>();
}
