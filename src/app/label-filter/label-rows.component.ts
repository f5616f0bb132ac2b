import { Component, computed, input } from '@angular/core';
import { type FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';

import type { Label } from '../labels/label.model';
import { controlValue } from '../shared/fields/field';
import { asText } from '../shared/forms/draft';
import { holdForm } from '../shared/forms/mistakes';
import { LabelFilterComponent } from './label-filter.component';
import { type LabelFilter, type LabelFilterRow, plainRows } from './label-filter.model';

/** A label filter as a single form control. Its editor changes the rows directly, in its own form group. */
@Component({
  selector: 'app-label-rows',
  imports: [LabelFilterComponent, ReactiveFormsModule],
  template: `<div [formGroup]="fields">
    <label-filter [labelFilter]="filter()" [noLabel]="noLabel()" [tags]="labels()" [moduleTypeId]="module()" />
  </div>`,
})
export class LabelRowsComponent {
  readonly control = input.required<FormControl<LabelFilterRow[]>>();
  readonly labels = input.required<Label[]>();
  readonly noLabel = input(false);
  /** The type of record that is filtered. The default is stays. */
  readonly module = input<number | null>();

  readonly #rows = controlValue(this.control);
  #edited: LabelFilter = { labels: [] };
  #written: LabelFilterRow[] | undefined;
  protected readonly fields = new FormGroup({});
  /** The filter for the editor. A new object is created only when the control's value was set from outside. */
  protected readonly filter = computed(() => {
    const value = this.#rows();
    if (value !== this.#written) this.#edited = { labels: structuredClone(value) };
    this.#written = value;
    return this.#edited;
  });

  constructor() {
    holdForm(this.fields);
    // Waits for the end of the change, because the controls of a row are removed before the row itself.
    this.fields.valueChanges.subscribe(() => queueMicrotask(() => this.#write()));
  }

  #write(): void {
    const rows = plainRows(this.#edited.labels);
    if (asText(rows) === asText(this.#written)) return;
    this.#written = rows;
    this.control().setValue(rows);
    this.control().markAsDirty();
  }
}
