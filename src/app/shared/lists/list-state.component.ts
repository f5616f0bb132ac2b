import { Component, computed, input } from '@angular/core';
import { MatButton } from '@angular/material/button';

import type { ListSource } from '../../core/requests/loaded-list';
import { EmptyStateComponent } from '../page/empty-state.component';

/** A list that may be filtered, such as a `ListView`. */
export interface ShownList extends ListSource {
  narrowed?(): boolean;
  showAll?(): void;
  /** Whether the server has more rows than were loaded. */
  hasMore?(): boolean;
}

export const countOf = (list: ShownList): string => `${list.rows().length}${list.hasMore?.() ? '+' : ''}`;

/**
 * Wraps every list, on a page, in a panel or in a dialog, and shows its state: loading, failed, empty, nothing found, or the
 * rows. The slot `whenEmpty` is for the next step that an empty list offers, such as "Enter the first company".
 * Angular creates the content even while it isn't shown, so content that needs a row must stand in its own `@if`.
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
  /** The name of the rows within a sentence, such as "companies". */
  readonly what = input.required<string>();
  readonly icon = input('inbox');
  readonly emptyHeading = input('');
  readonly emptyText = input('');

  /** Screen readers read out the number of rows that a search or filter has found. */
  protected readonly found = computed(() => {
    const list = this.list();
    if (list.loading() || list.failure() || !list.narrowed?.()) return '';
    return list.rows().length ? `${countOf(list)} found` : `No ${this.what()} found`;
  });
}
