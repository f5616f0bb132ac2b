import { NgComponentOutlet } from '@angular/common';
import { Component, computed, input, output, signal, type Type } from '@angular/core';

import type { NarrowingField } from '../../records/filters/narrowing-fields';
import type { RecordFilter } from '../../records/filters/record-filters.model';
import { FilterBarComponent } from '../../shared/lists/filter-bar.component';

/** The line above the list of stays that describes the active filter. */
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

  /**
   * The component that describes the filter. It is loaded only if there is a filter, because it needs several lists with names.
   */
  readonly summary = signal<Type<unknown> | null>(null);
  readonly inputs = computed(() => ({ filter: this.filter(), fields: this.fields() }));

  constructor() {
    void import('../filter/filter-summary.component').then((m) => this.summary.set(m.FilterSummaryComponent));
  }
}
