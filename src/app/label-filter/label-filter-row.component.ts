/*
 * Presents one row of a label filter. The controls and the row's data belong to the FilterRowForm
 * passed in; this component adds the fixed choices for connectors, brackets and negation, whose
 * ids are the numbers stored in the row, and finds out whether the row's label still exists.
 */
import { Component, computed, input } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { MatDatepickerModule } from '@angular/material/datepicker';
import { MatInputModule } from '@angular/material/input';

import { CompanySelectComponent } from '../companies/company-select.component';
import type { EmployeeRecord } from '../core/users.service';
import type { Label } from '../labels/label.model';
import { ContactFieldComponent } from '../records/contact-field/contact-field.component';
import { AmountDirective } from '../shared/fields/amount.directive';
import { selectParts } from '../shared/fields/select-parts';
import { TypedDayDirective } from '../shared/fields/typed-day.directive';
import type { FilterRowForm } from './filter-row-form';

/**
 * The id equals the number of brackets: for "(" the choices are 0 for none, 1 for "(" and 2 for
 * "((".
 */
const brackets = (bracket: string) => ['', bracket, bracket + bracket].map((text, id) => ({ id, text }));

/** A row of a label filter: a label, an operator and a value. */
@Component({
  selector: 'label-filter-row',
  imports: [
    AmountDirective,
    CompanySelectComponent,
    ContactFieldComponent,
    MatDatepickerModule,
    MatInputModule,
    ReactiveFormsModule,
    selectParts,
    TypedDayDirective,
  ],
  templateUrl: './label-filter-row.component.html',
  styleUrl: './label-filter-row.component.scss',
})
export class LabelFilterRowComponent {
  readonly row = input.required<FilterRowForm>();
  readonly first = input(false);
  readonly labels = input<Label[]>([]);
  readonly users = input<EmployeeRecord[]>([]);

  /** The name of a label that has been deleted since the filter was stored. */
  readonly goneLabel = computed(() => {
    const tag = this.row().tag();
    // An empty list counts as not loaded yet, so no label is reported as deleted then. Ids are
    // compared as numbers, so that "5" and 5 mean the same label.
    const isGone =
      tag && this.labels().length && !this.labels().some(({ tagId }) => Number(tagId) === Number(tag.tagId));
    return isGone ? tag.tagName : undefined;
  });

  readonly connectors = [
    { id: 1, text: 'And' },
    { id: 2, text: 'Or' },
  ];
  readonly openBrackets = brackets('(');
  readonly closeBrackets = brackets(')');
  readonly negations = [
    { id: 0, text: '' },
    { id: 1, text: 'NOT' },
  ];
}
