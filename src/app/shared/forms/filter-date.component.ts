import { ChangeDetectionStrategy, Component, forwardRef, input } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { type ControlValueAccessor, FormGroup, NG_VALUE_ACCESSOR, ReactiveFormsModule } from '@angular/forms';
import { MatDatepickerModule } from '@angular/material/datepicker';
import { MatFormFieldModule } from '@angular/material/form-field';
import type { DateTime } from 'luxon';

import type { DateFilterOption } from '../dates/date-filter.model';
import { pickedDay } from '../dates/days';
import { optional } from './controls';
import { DateFieldComponent } from './date-field.component';
import { fieldError } from './field-error';
import { holdForm } from './mistakes';
import { SelectFieldComponent } from './select-field.component';

/**
 * A form control for one date condition of a filter. Another kind keeps the days that were entered.
 * @public For the filters of expenses and accounting.
 */
@Component({
  selector: 'app-filter-date',
  imports: [DateFieldComponent, MatDatepickerModule, MatFormFieldModule, ReactiveFormsModule, SelectFieldComponent],
  providers: [{ provide: NG_VALUE_ACCESSOR, useExisting: forwardRef(() => FilterDateComponent), multi: true }],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'field-row' },
  template: `
    @let fields = form.controls;
    <app-select-field class="short" none="--" [label]="label()" [control]="fields.dateType" [options]="kinds" />
    @if (kind() === 'between') {
      <div class="field">
        <mat-form-field>
          <mat-label>Date Range</mat-label>
          <mat-date-range-input [rangePicker]="calendar">
            <input matStartDate placeholder="Start date" [formControl]="fields.dateStart" />
            <input matEndDate placeholder="End date" [formControl]="fields.dateEnd" />
          </mat-date-range-input>
          <span matSuffix class="field-end"><mat-datepicker-toggle [tabIndex]="-1" [for]="calendar" /></span>
          <mat-date-range-picker #calendar />
          <mat-error>{{ rangeError() }}</mat-error>
        </mat-form-field>
      </div>
    } @else if (kind()) {
      <app-date-field class="short" label="Date" [control]="fields.date" />
    }
  `,
})
export class FilterDateComponent implements ControlValueAccessor {
  readonly label = input.required<string>();

  protected readonly kinds = ['Before', 'After', 'Between', 'Equals'].map((text) => ({
    text,
    value: text.toLowerCase(),
  }));
  protected readonly form = new FormGroup({
    dateType: optional<DateFilterOption['dateType']>(),
    date: optional<DateTime>(),
    dateStart: optional<DateTime>(),
    dateEnd: optional<DateTime>(),
  });
  protected readonly kind = toSignal(this.form.controls.dateType.valueChanges);
  #report: (option: DateFilterOption) => void = () => undefined;

  constructor() {
    holdForm(this.form);
    this.form.valueChanges.pipe(takeUntilDestroyed()).subscribe(() => this.form.dirty && this.valueChanged());
  }

  valueChanged(): void {
    const { dateType, date, dateStart, dateEnd } = this.form.getRawValue();
    const sent = (day: DateTime | null) => day?.toISO() ?? null;
    this.#report({ dateType, date: sent(date), dateStart: sent(dateStart), dateEnd: sent(dateEnd) });
  }

  writeValue(option: Partial<DateFilterOption> | null): void {
    const { dateType = null, date, dateStart, dateEnd } = option ?? {};
    this.form.reset({ dateType, date: pickedDay(date), dateStart: pickedDay(dateStart), dateEnd: pickedDay(dateEnd) });
  }

  registerOnChange(report: (option: DateFilterOption) => void): void {
    this.#report = report;
  }

  registerOnTouched(): void {
    // Its own fields show their mistakes.
  }

  protected rangeError(): string {
    const { dateStart, dateEnd } = this.form.controls;
    const reversed = 'The range ends before it starts';
    return fieldError(dateStart.errors ?? dateEnd.errors, 'Date Range', {
      matStartDateInvalid: reversed,
      matEndDateInvalid: reversed,
    });
  }
}
