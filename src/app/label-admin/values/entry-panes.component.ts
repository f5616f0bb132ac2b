import { Component, input, model, output } from '@angular/core';

import { SearchFieldComponent } from '../../shared/lists/search-field.component';
import { EntryComponent } from './entry.component';

/**
 * A list with a search field, and beside it the form of the chosen entry. The form is the content that is marked with
 * `chosenPane`.
 */
@Component({
  selector: 'app-entry-panes',
  imports: [EntryComponent, SearchFieldComponent],
  template: `
    <div>
      <app-search-field name="Search" [(text)]="search" />
      <app-entry adds name="New" [current]="adding()" (chosen)="add.emit()" />
      <div class="entries">
        <ng-content />
        @if (isEmpty()) {
          <p>No {{ what() }} {{ search().trim() ? 'found' : 'yet' }}</p>
        }
      </div>
    </div>
    <div><ng-content select="[chosenPane]" /></div>
  `,
  styleUrl: './entry-panes.component.scss',
})
export class EntryPanesComponent {
  /** The word for the entries, in the plural. */
  readonly what = input.required<string>();
  readonly search = model.required<string>();
  readonly isEmpty = input.required<boolean>();
  /** Whether the form contains a new entry. */
  readonly adding = input.required<boolean>();
  readonly add = output();
}
