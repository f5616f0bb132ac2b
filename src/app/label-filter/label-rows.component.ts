import { Component, computed, input } from '@angular/core';
import { type FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';

import { LabelFilterComponent } from './label-filter.component';
import { type LabelFilter, type LabelFilterRow, plainRows } from './label-filter.model';
import type { Label } from '../labels/label.model';
import { asText } from '../shared/forms/draft';
import { controlEvents } from '../shared/forms/field';
import { holdForm } from '../shared/forms/mistakes';

/** The label filter as one control of a form. Its editor works in place, on rows and in a group of its own. */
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
  /** The kind of entity that is filtered; stays when it is left out. */
  readonly module = input<number | null>();

  readonly #events = controlEvents(this.control);
  #edited: LabelFilter = { labels: [] };
  #written: LabelFilterRow[] | undefined;
  protected readonly fields = new FormGroup({});
  /** A new one only when the control was written from outside. */
  protected readonly filter = computed(() => {
    this.#events();
    const { value } = this.control();
    if (value !== this.#written) this.#edited = { labels: structuredClone(value) };
    this.#written = value;
    return this.#edited;
  });

  constructor() {
    holdForm(this.fields);
    // A row's controls go before the row does.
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
