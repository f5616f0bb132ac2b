import { Component, input } from '@angular/core';

import type { ListSource } from '../../core/requests/loaded-list';
import { ListPageComponent } from './list-page.component';

/** A page with one short list of `app-edit-panel`s. The panel that adds an entry gets the attribute `aboveList`. */
@Component({
  selector: 'app-panel-list-page',
  imports: [ListPageComponent],
  template: `
    <app-list-page [heading]="heading()" [list]="list()" [what]="what()" [icon]="icon()" [emptyText]="emptyText()">
      <ng-content select="[pageActions]" ngProjectAs="[pageActions]" />
      <div aboveList>
        <ng-content select="[aboveList]" />
        @if (listHeading()) {
          <h2>{{ listHeading() }}</h2>
        }
      </div>
      <ng-content />
    </app-list-page>
  `,
  styles: `
    h2 {
      margin: 1.25rem 0 0.5rem;
      font: var(--mat-sys-title-medium);
    }
  `,
})
export class PanelListPageComponent {
  readonly heading = input.required<string>();
  readonly list = input.required<ListSource>();
  readonly what = input.required<string>();
  readonly icon = input('inbox');
  readonly emptyText = input('');
  /** The heading between the panel that adds an entry and the list. */
  readonly listHeading = input('');
}
