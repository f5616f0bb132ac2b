import { booleanAttribute, Component, computed, input, output } from '@angular/core';
import { type FormControl, ReactiveFormsModule } from '@angular/forms';
import { MatDatepickerModule } from '@angular/material/datepicker';
import { MatFormFieldModule } from '@angular/material/form-field';
import type { DateTime } from 'luxon';

import { controlEvents } from './field';
import { fieldError } from './field-error';
import { TypedDayDirective } from './typed-day.directive';

const reversed = 'The end date is before the start date';

/** A field for a first and a last day. Each has its own control, with the `DateTime` that `pickedDay` returns. */
@Component({
  selector: 'app-date-range-field',
  imports: [MatDatepickerModule, MatFormFieldModule, ReactiveFormsModule, TypedDayDirective],
  host: { class: 'field', '(change)': 'rangeChange.emit()' },
  template: `
    <mat-form-field>
      <mat-label>{{ label() }}</mat-label>
      <!-- Each day is a limit for the other, so both are validated again. -->
      <mat-date-range-input [rangePicker]="calendar">
        <input
          matStartDate
          placeholder="Start date"
          aria-label="Start date"
          [formControl]="start()"
          [appTypedDay]="start()"
          [coming]="coming()"
          [past]="past()"
          (dateInput)="end().updateValueAndValidity()"
        />
        <input
          matEndDate
          placeholder="End date"
          aria-label="End date"
          [formControl]="end()"
          [appTypedDay]="end()"
          [first]="start()"
          [coming]="coming()"
          [past]="past()"
          (dateInput)="start().updateValueAndValidity()"
        />
      </mat-date-range-input>
      <span matSuffix class="field-end">
        <mat-datepicker-toggle [tabIndex]="-1" [for]="calendar" />
        <ng-content select="[fieldEnd]" />
      </span>
      <mat-date-range-picker #calendar (closed)="rangeChange.emit()" />
      <mat-error>{{ error() }}</mat-error>
    </mat-form-field>
  `,
  styles: ':host { min-width: min(15rem, 100%) !important; }',
})
export class DateRangeFieldComponent {
  readonly label = input.required<string>();
  readonly start = input.required<FormControl<DateTime | null>>();
  readonly end = input.required<FormControl<DateTime | null>>();
  /** For dates in the future: in December, "1/5" means next January. */
  readonly coming = input(false, { transform: booleanAttribute });
  /** For dates in the past: in January, "12/30" means last December. */
  readonly past = input(false, { transform: booleanAttribute });
  /** The user has closed the calendar, or has typed a day and left the field. */
  readonly rangeChange = output();

  readonly #events = [controlEvents(this.start), controlEvents(this.end)];
  protected readonly error = computed(() => {
    for (const events of this.#events) events();
    const texts = { matStartDateInvalid: reversed, matEndDateInvalid: reversed };
    return fieldError(this.start().errors ?? this.end().errors, this.label(), texts);
  });
}
