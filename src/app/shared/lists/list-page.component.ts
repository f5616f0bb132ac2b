import { Component, computed, input } from '@angular/core';

import { PageComponent } from '../page/page.component';
import { countOf, ListStateComponent, type ShownList } from './list-state.component';

/**
 * A page that consists of one list: `app-page` with the number of rows in its title, and `app-list-state` inside. Its content
 * is shown only while there are rows. For what must always be there, use the slots `pageSearch`, `pageActions` and `aboveList`.
 * What appears later belongs into `belowList`, so that no row moves away from a click.
 */
@Component({
  selector: 'app-list-page',
  imports: [ListStateComponent, PageComponent],
  template: `
    <app-page [heading]="heading()" [count]="count()" [loading]="list().loading()">
      <ng-content select="[pageSearch]" ngProjectAs="[pageSearch]" />
      <ng-content select="[pageActions]" ngProjectAs="[pageActions]" />
      <ng-content select="[aboveList]" />
      <app-list-state
        [list]="list()"
        [what]="what()"
        [icon]="icon()"
        [emptyHeading]="emptyHeading()"
        [emptyText]="emptyText()"
      >
        <ng-content select="[whenEmpty]" ngProjectAs="[whenEmpty]" />
        <ng-content />
      </app-list-state>
      @if (!list().loading()) {
        <ng-content select="[belowList]" />
      }
    </app-page>
  `,
})
export class ListPageComponent {
  readonly heading = input.required<string>();
  readonly list = input.required<ShownList>();
  readonly what = input.required<string>();
  readonly icon = input('inbox');
  readonly emptyHeading = input('');
  readonly emptyText = input('');

  readonly count = computed(() => {
    const list = this.list();
    return list.rows().length || !(list.loading() || list.failure()) ? countOf(list) : undefined;
  });
}
