/*
 * Binds one multiple-choice select to a form control that holds the ids of the chosen entries,
 * while the select shows their names.
 */
import { Component, input } from '@angular/core';
import type { FormControl } from '@angular/forms';

import type { Choice } from '../../labels/visibility/visibility.model';
import { formParts } from '../../shared/forms/form-parts';

/** A field of a rule, in which several entries of a list can be chosen. */
@Component({
  selector: 'app-rule-choice',
  imports: [formParts],
  template: `
    <app-select-field
      multiple
      optionValue="id"
      optionText="name"
      [label]="label()"
      [hint]="hint()"
      [control]="control()"
      [options]="from()"
    />
  `,
  styles: ':host { display: contents; }',
})
export class RuleChoiceComponent {
  readonly label = input.required<string>();
  readonly control = input.required<FormControl<number[]>>();
  /**
   * The input is required, but its value may be undefined, so a parent can bind a list that isn't
   * loaded yet.
   */
  readonly from = input.required<Choice[] | undefined>();
  readonly hint = input('');
}
