/*
 * Frames the room pages with a tab bar and a "Back" button. The paths of the tabs must match the
 * child routes in `roomsRoutes`, which uses this component as their parent, so a path renamed
 * there must be renamed here too.
 */
import { Location } from '@angular/common';
import { Component, computed, inject } from '@angular/core';

import { injectRoomWord } from '../rooms/room-word';
import { buttonParts } from '../shared/page/button-parts';
import { PageTabsComponent } from '../shared/page/page-tabs.component';

/** The parent of all pages about rooms, with their tabs. */
@Component({
  selector: 'app-rooms-root',
  imports: [buttonParts, PageTabsComponent],
  template: `
    <app-page-tabs class="filling" [label]="word() + 's'" [tabs]="tabs()">
      <button matButton type="button" (click)="location.back()"><mat-icon svgIcon="arrow_back" />Back</button>
    </app-page-tabs>
  `,
  styles: `
    :host {
      display: block;
      height: 100%;
    }
    button {
      flex: none;
      margin-inline: calc(var(--page-gap) - 0.5rem) 0.5rem;

      /* Phones have their own "Back" button, and need the space for the tabs. */
      @media (width <= 30em) {
        display: none;
      }
    }
  `,
})
export class RoomsRootComponent {
  /**
   * The button steps back in the browser history, so it leads to wherever the user came from and
   * not to a fixed page.
   */
  protected readonly location = inject(Location);
  protected readonly word = injectRoomWord();
  /**
   * With the word "Room", the first two names read "Manage Rooms" and "Manage Room Types".
   */
  protected readonly tabs = computed(() => [
    { path: 'manage', name: `Manage ${this.word()}s` },
    { path: 'types', name: `Manage ${this.word()} Types` },
    { path: 'rate-codes', name: 'Rate Exclusions' },
  ]);
}
