/*
 * Draws the configuration page in two steps, because it's long. The constructor starts loading the
 * options; once rows are there, `configList` filters them by title and limits them to about one
 * screen. Shortly after that render, `whole` becomes true, which lifts the limit and adds the
 * contents of the other sections. `whole` is never reset, so later filtering works on the full
 * page at once.
 */
import { afterRenderEffect, Component, computed, inject, signal } from '@angular/core';

import { FieldHintPipe } from '../../shared/fields/field-hint.pipe';
import { ListStateComponent } from '../../shared/lists/list-state.component';
import { contains } from '../../shared/lists/list-view';
import { ScrollNavContainerComponent } from '../../shared/scroll-nav/scroll-nav-container.component';
import { ScrollNavSectionComponent } from '../../shared/scroll-nav/scroll-nav-section.component';
import { AdminConfigService } from './admin-config.service';
import { ConfigConciergeStyleComponent } from './concierge-style.component';
import { ConfigOptionComponent } from './config-option.component';
import { CustomerInfoComponent } from './customer-info.component';
import { ConfigNavMenuComponent } from './nav-menu.component';
import { ConfigNewsComponent } from './news.component';

/** In pixels: the smallest height of the headers above the options, and the smallest height of an option. */
const headsAbove = 200;
const lowestOption = 58;

/** Lists all options of the customer, and the settings for the look of the guest app. */
@Component({
  selector: 'app-config-settings',
  imports: [
    ConfigConciergeStyleComponent,
    ConfigNavMenuComponent,
    ConfigNewsComponent,
    ConfigOptionComponent,
    CustomerInfoComponent,
    FieldHintPipe,
    ListStateComponent,
    ScrollNavContainerComponent,
    ScrollNavSectionComponent,
  ],
  template: `
    <app-scroll-nav-container
      heading="Configuration"
      filter="Filter Config Items"
      [loading]="allConfig.loading() || !whole()"
      (filterValue)="filter.set($event)"
    >
      @if (!allConfig.rows().length) {
        <app-list-state what="options" icon="settings" [list]="allConfig" />
      } @else {
        <p class="when">
          Each change is saved at once. Users see it after they sign in again or reload the page.<br />
          The name in letters is set on the server, not here.
        </p>
      }
      @for (group of configList(); track group.title) {
        <app-scroll-nav-section [title]="group.title" [class.empty]="!group.config.length">
          @for (option of group.drawn; track option.configKey) {
            <config-option [option]="option" />
          }
        </app-scroll-nav-section>
      }
      @if (!allConfig.loading() || allConfig.rows().length) {
        <app-scroll-nav-section title="Concierge Nav Order">
          @if (whole()) {
            <p class="field-hint">{{ 'guestApp' | fieldHint }}</p>
            <app-config-nav-menu />
          }
        </app-scroll-nav-section>
        <app-scroll-nav-section title="Concierge Style">
          @if (whole()) {
            <p class="field-hint">{{ 'guestApp' | fieldHint }}</p>
            <app-config-concierge-style />
          }
        </app-scroll-nav-section>
        <app-scroll-nav-section title="News Config">
          @if (whole()) {
            <p class="field-hint">{{ 'guestApp' | fieldHint }}</p>
            <app-config-news />
          }
        </app-scroll-nav-section>
        <app-scroll-nav-section title="Anonymous App Code">
          @if (whole()) {
            <p class="field-hint">{{ 'guestApp' | fieldHint }}</p>
            <app-customer-info />
          }
        </app-scroll-nav-section>
      }
    </app-scroll-nav-container>
  `,
  styles: `
    :host {
      display: block;
    }
    .when {
      margin: 0;
    }
    /* Groups without a match are smaller, so that matching options are easy to see. */
    .empty ::ng-deep section {
      padding-block: 0.375rem;
      background: none;

      h2 {
        margin: 0;
        color: var(--mat-sys-on-surface-variant);
        font: var(--mat-sys-body-medium);
      }
    }
    app-list-state[aria-busy='true'] {
      flex: none;
      height: 100dvh;
    }
  `,
})
export class ConfigSettingsComponent {
  readonly #config = inject(AdminConfigService);

  /**
   * This is the service's own list, not a copy, so an option that is saved through the service
   * also changes here.
   */
  readonly allConfig = this.#config.configOptions;
  readonly filter = signal('');
  /** False during the first paint, which draws only the visible options. The rest of this long page follows. */
  readonly whole = signal(false);
  readonly configList = computed(() => {
    // The number of options that may still be drawn, counted over all groups. For a window 900
    // pixels high it's (900 − 200) / 58, rounded up to 13. In a very low window, the inner
    // `Math.max` keeps it at 1 or more. `innerHeight` isn't a signal, so resizing alone doesn't
    // recompute the list.
    let left = this.whole() ? Infinity : Math.ceil(Math.max(innerHeight - headsAbove, lowestOption) / lowestOption);
    return this.allConfig.rows().map((group) => {
      const config = group.config.filter(({ title }) => contains(this.filter(), title));
      // With a limit of 13 and groups of 10 and 8 matches, the first group draws 10, the second 3
      // and later ones none. When `left` is Infinity, `slice` returns the whole group and the
      // subtraction changes nothing.
      const drawn = config.slice(0, left);
      left -= drawn.length;
      // `config` holds all matches and `drawn` only those within the limit. The template needs
      // both: a group counts as empty by `config`, so one whose matches just aren't drawn yet
      // doesn't look like a group without a match.
      return { ...group, config, drawn };
    });
  });

  constructor() {
    // Starts the load on each visit, since the service and its list outlive this page.
    this.#config.getConfigSettings();
    afterRenderEffect((onCleanup) => {
      // Waits for the first rows. The signals read here are tracked, so the effect runs again when
      // loading ends or rows arrive. A finished load without rows passes too, so the other
      // sections are still filled.
      if (this.allConfig.loading() && !this.allConfig.rows().length) return;
      // The delay lets the browser paint the first options before the costly rest is created.
      // Setting the signal directly in the effect would start that work before the paint.
      const timer = setTimeout(() => this.whole.set(true), 50);
      // Cancels a waiting timer when the effect runs again or the page is destroyed, so at most
      // one is pending.
      onCleanup(() => clearTimeout(timer));
    });
  }
}
