import { NgComponentOutlet } from '@angular/common';
import { Component, computed, input, output, signal, type Type } from '@angular/core';

import type { NarrowingField } from '../../records/filters/narrowing-fields';
import type { RecordFilter } from '../../records/filters/record-filters.model';
import { FilterBarComponent } from '../../shared/lists/filter-bar.component';

/** Says above a list of stays what it is filtered by. */
@Component({
  selector: 'app-active-filter',
  imports: [FilterBarComponent, NgComponentOutlet],
  template: `
    <app-filter-bar (cleared)="cleared.emit()"
      ><ng-container *ngComponentOutlet="summary(); inputs: inputs()"
    /></app-filter-bar>
  `,
})
export class ActiveFilterComponent {
  readonly filter = input.required<RecordFilter>();
  readonly fields = input.required<NarrowingField[]>();
  readonly cleared = output();

  /** Needs lists that a first look at the records does without. */
  readonly summary = signal<Type<unknown> | null>(null);
  readonly inputs = computed(() => ({ filter: this.filter(), fields: this.fields() }));

  constructor() {
    void import('../filter/filter-summary.component').then((m) => this.summary.set(m.FilterSummaryComponent));
  }
}
