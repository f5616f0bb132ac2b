import { NgComponentOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, input, output, signal, type Type } from '@angular/core';
import { MatButton } from '@angular/material/button';

import type { NarrowingField } from '../../records/narrowing-fields';
import type { RecordFilter } from '../../records/record-filters.model';

/** Stands above a filtered list, so that nobody takes what is left for all there is. */
@Component({
  selector: 'app-active-filter',
  imports: [MatButton, NgComponentOutlet],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <span><ng-container *ngComponentOutlet="summary(); inputs: inputs()" /></span>
    <button matButton (click)="cleared.emit()">Clear filter</button>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 0.5rem;
      margin-bottom: 0.5rem;
      padding: 0.125rem 0 0.125rem 0.75rem;
      border-radius: 0.5rem;
      background: var(--mat-sys-secondary-container);
      color: var(--mat-sys-on-secondary-container);
    }
    span {
      flex: 1;
      min-width: 0;
      overflow-wrap: anywhere;
    }
    button {
      flex: none;
    }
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
