import { Component, input } from '@angular/core';

import { showAsTitle } from './page-title';
import { ProgressComponent } from './progress.component';

/**
 * The frame of every page: title, search and buttons on one line, then the content. It also sets the title of the browser's
 * tab. Give search fields and filters the attribute `pageSearch`, and buttons `pageActions`. Everything else is content. On a
 * phone, these buttons show either their icon or their text (`styles/_page.scss`).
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
  /** The number of rows on the page, shown in the title. */
  readonly count = input<number | string>();
  /** A second line for the title, for example the name of the record. */
  readonly detail = input<string>();
  readonly loading = input(false);

  constructor() {
    showAsTitle(() => [this.detail(), this.heading()].filter(Boolean).join(' · '));
  }
}
