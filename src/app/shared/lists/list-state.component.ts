import { Component, computed, input } from '@angular/core';
import { MatButton } from '@angular/material/button';

import type { ListSource } from '../../core/loaded-list';
import { EmptyStateComponent } from '../page/empty-state.component';

/** A list that may be searched or filtered, as a `ListView` is. */
export interface ShownList extends ListSource {
  narrowed?(): boolean;
  showAll?(): void;
  /** The server has more rows than have been asked for. */
  hasMore?(): boolean;
}

export const countOf = (list: ShownList): string => `${list.rows().length}${list.hasMore?.() ? '+' : ''}`;

/**
 * Stands around every list, on a page, in a panel or in a dialog, and shows one of its states: loading, failed,
 * empty, nothing found, or its content. What is marked `whenEmpty` is the next step that an empty list offers.
 * The content is made at once, also while it isn't shown: what needs a row to exist stands in an `@if` of its own.
 */
@Component({
  selector: 'app-list-state',
  imports: [EmptyStateComponent, MatButton],
  host: { '[attr.aria-busy]': 'list().loading()' },
  template: `
    <span class="cdk-visually-hidden" role="status">{{ found() }}</span>
    @let source = list();
    @let failed = 'The ' + what() + " couldn't be loaded";
    @if (source.rows().length) {
      @if (source.failure()) {
        <p class="list-failure" role="alert">
          <span>{{ failed }}. {{ source.failure() }}</span>
          <button matButton type="button" (click)="source.retry()">Try again</button>
        </p>
      }
      <ng-content />
    } @else if (source.failure()) {
      <app-empty-state role="alert" icon="sync_problem" [heading]="failed" [text]="source.failure()">
        <button matButton="tonal" type="button" (click)="source.retry()">Try again</button>
      </app-empty-state>
    } @else if (source.loading()) {
      <div class="list-coming" role="status" [attr.aria-label]="'Loading the ' + what()"></div>
    } @else if (source.narrowed?.()) {
      <app-empty-state
        icon="search_off"
        [heading]="'No ' + what() + ' found'"
        text="Nothing fits your search or filter."
      >
        <button matButton="tonal" type="button" (click)="source.showAll?.()">Show all {{ what() }}</button>
      </app-empty-state>
    } @else {
      <app-empty-state [icon]="icon()" [heading]="emptyHeading() || 'No ' + what() + ' yet'" [text]="emptyText()">
        <ng-content select="[whenEmpty]" />
      </app-empty-state>
    }
  `,
})
export class ListStateComponent {
  readonly list = input.required<ShownList>();
  /** What is listed, as within a sentence: "companies". */
  readonly what = input.required<string>();
  readonly icon = input('inbox');
  readonly emptyHeading = input('');
  readonly emptyText = input('');

  /** Read out while somebody searches or filters. */
  protected readonly found = computed(() => {
    const list = this.list();
    if (list.loading() || list.failure() || !list.narrowed?.()) return '';
    return list.rows().length ? `${countOf(list)} found` : `No ${this.what()} found`;
  });
}
