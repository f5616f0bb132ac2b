/*
 * Binds an inner form of one condition type and three days to an outer form control. Values come
 * in through `writeValue`, which resets the inner form, and the template shows the date fields
 * that suit the type. User edits go back out through the registered callback, with the days as ISO
 * strings or null.
 */
import { booleanAttribute, Component, forwardRef, input } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { type ControlValueAccessor, FormGroup, NG_VALUE_ACCESSOR } from '@angular/forms';
import type { DateTime } from 'luxon';

import type { DateFilterOption } from '../dates/date-filter.model';
import { pickedDay } from '../dates/days';
import { DateFieldComponent } from '../fields/date-field.component';
import { DateRangeFieldComponent } from '../fields/date-range-field.component';
import { SelectFieldComponent } from '../fields/select-field.component';
import { optional } from './controls';
import { holdForm } from './mistakes';

/**
 * A form control for a date condition of a filter: before, after, between or equals. Changing the type keeps the entered days.
 */
@Component({
  selector: 'app-filter-date',
  imports: [DateFieldComponent, DateRangeFieldComponent, SelectFieldComponent],
  providers: [{ provide: NG_VALUE_ACCESSOR, useExisting: forwardRef(() => FilterDateComponent), multi: true }],
  host: { class: 'field-row' },
  template: `
    @let fields = form.controls;
    <app-select-field none="--" [label]="label()" [control]="fields.dateType" [options]="kinds" />
    @if (kind() === 'between') {
      <app-date-range-field label="Date Range" [past]="past()" [start]="fields.dateStart" [end]="fields.dateEnd" />
    } @else if (kind()) {
      <app-date-field class="short" label="Date" [past]="past()" [control]="fields.date" />
    }
  `,
})
export class FilterDateComponent implements ControlValueAccessor {
  readonly label = input.required<string>();
  readonly past = input(false, { transform: booleanAttribute });

  /**
   * Each value is the lower-cased text, so "Between" gives 'between', which the template compares
   * with. Renaming an entry also changes the value that is reported.
   */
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
  /**
   * Undefined until the control first emits, so no date field is shown before a type is set. A
   * reset in `writeValue` emits too and updates it.
   */
  protected readonly kind = toSignal(this.form.controls.dateType.valueChanges);
  #report: (option: DateFilterOption) => void = () => undefined;

  constructor() {
    holdForm(this.form);
    // A reset leaves the form pristine before the group emits, so values from outside aren't
    // reported back as user input.
    this.form.valueChanges.pipe(takeUntilDestroyed()).subscribe(() => this.form.dirty && this.valueChanged());
  }

  valueChanged(): void {
    const { dateType, date, dateStart, dateEnd } = this.form.getRawValue();
    const sent = (day: DateTime | null) => day?.toISO() ?? null;
    // All three days are sent, including those whose fields are hidden: after a switch from
    // 'between' to 'before', `dateStart` and `dateEnd` still hold their days.
    this.#report({ dateType, date: sent(date), dateStart: sent(dateStart), dateEnd: sent(dateEnd) });
  }

  writeValue(option: Partial<DateFilterOption> | null): void {
    // Null clears the condition.
    const { dateType = null, date, dateStart, dateEnd } = option ?? {};
    this.form.reset({ dateType, date: pickedDay(date), dateStart: pickedDay(dateStart), dateEnd: pickedDay(dateEnd) });
  }

  registerOnChange(report: (option: DateFilterOption) => void): void {
    this.#report = report;
  }

  registerOnTouched(): void {
    // Not needed: the fields inside show their own errors.
  }
}
