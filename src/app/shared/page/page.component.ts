import { Component, input } from '@angular/core';

import { showAsTitle } from './page-title';
import { ProgressComponent } from './progress.component';

/**
 * The frame of every page: title, search and actions on one line, then the content. It also names the browser's tab.
 * Mark what searches and filters with `pageSearch` and buttons with `pageActions`; everything else is content.
 * On a phone, such a button shows either its icon or its words (`styles/_page.scss`).
 */
@Component({
  selector: 'app-page',
  imports: [ProgressComponent],
  template: `
    <header>
      <div class="line">
        <div class="title">
          <h1>
            {{ heading() }}
            @if (count() !== undefined) {
              <span>({{ count() }})</span>
            }
          </h1>
          @if (detail()) {
            <p>{{ detail() }}</p>
          }
        </div>
        <div class="search"><ng-content select="[pageSearch]" /></div>
        <div class="actions"><ng-content select="[pageActions]" /></div>
      </div>
      @if (loading()) {
        <app-progress aria-label="Loading" />
      }
    </header>
    <ng-content />
  `,
  styleUrl: './page.component.scss',
})
export class PageComponent {
  readonly heading = input.required<string>();
  /** How many the page lists, once that is known. */
  readonly count = input<number | string>();
  /** Which of several such pages this is. */
  readonly detail = input<string>();
  readonly loading = input(false);

  constructor() {
    showAsTitle(() => [this.detail(), this.heading()].filter(Boolean).join(' · '));
  }
}
