/*
 * Centres an icon, a heading, a text and the projected content in one column. The padding and the
 * icon's size come from custom properties with fallbacks, so a parent can make it more compact
 * without overriding the styles.
 */
import { Component, inject, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

import { IconsService } from './icons.service';

/** Shown instead of an empty list. It says why there is nothing; put a button for the next step inside. */
@Component({
  selector: 'app-empty-state',
  imports: [MatIcon],
  template: `
    <mat-icon [svgIcon]="icon()" aria-hidden="true" />
    <h2>{{ heading() }}</h2>
    <p>{{ text() }}</p>
    <ng-content />
  `,
  styles: `
    :host {
      display: grid;
      justify-items: center;
      align-content: center;
      gap: 0.25rem;
      flex: 1;
      padding: var(--empty-padding, 2.5rem 1rem);
      text-align: center;
    }
    mat-icon {
      width: var(--empty-icon-size, 3rem);
      height: var(--empty-icon-size, 3rem);
      color: var(--mat-sys-outline);
    }
    h2 {
      margin: 0.5rem 0 0;
      font: var(--mat-sys-title-medium);
    }
    p {
      max-width: 28rem;
      margin: 0 0 0.75rem;
      color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class EmptyStateComponent {
  readonly icon = input('inbox');
  readonly heading = input.required<string>();
  readonly text = input('');

  constructor() {
    // Injected just for its constructor, which registers the icon set. It has to run before the
    // template asks for `svgIcon`.
    inject(IconsService);
  }
}
