import { Component, input, model, output } from '@angular/core';

import { SearchFieldComponent } from '../../shared/lists/search-field.component';
import { EntryComponent } from './entry.component';

/** A list to search and choose from, and beside it what is marked `chosenPane`: the form of the chosen entry. */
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
  /** The entries, in the plural. */
  readonly what = input.required<string>();
  readonly search = model.required<string>();
  readonly isEmpty = input.required<boolean>();
  /** A new entry stands in the form. */
  readonly adding = input.required<boolean>();
  readonly add = output();
}
