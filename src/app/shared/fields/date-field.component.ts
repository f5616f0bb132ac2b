import { booleanAttribute, Component, input, type OnDestroy, output } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { MatDatepickerModule } from '@angular/material/datepicker';
import { MatInputModule } from '@angular/material/input';
import type { DateTime } from 'luxon';

import { today } from '../dates/days';
import { Field, revalidate } from './field';
import { TypedDayDirective } from './typed-day.directive';

/**
 * A field for a day, which the user types or picks from the calendar. Its control has the `DateTime` that `pickedDay` returns.
 */
@Component({
  selector: 'app-date-field',
  imports: [MatDatepickerModule, MatInputModule, ReactiveFormsModule, TypedDayDirective],
  template: `
    <mat-form-field>
      <mat-label>{{ label() }}</mat-label>
      <input
        matInput
        autocomplete="off"
        [formControl]="control()"
        [appTypedDay]="control()"
        [birthday]="birthday()"
        [coming]="coming()"
        [past]="past()"
        [errorStateMatcher]="afterTyping"
        [matDatepicker]="calendar"
        [first]="min()"
        [min]="min() ?? earliest()"
        [max]="max() ?? (birthday() ? today() : null)"
        [readonly]="readonly()"
        (dateChange)="dayChange.emit()"
      />
      <span matSuffix class="field-end">
        <ng-content select="[fieldEnd]" />
        <mat-datepicker-toggle [tabIndex]="-1" [for]="calendar" [disabled]="readonly() || control().disabled" />
      </span>
      <mat-datepicker #calendar [startView]="birthday() ? 'multi-year' : 'month'" />
      @if (hint()) {
        <mat-hint>{{ hint() }}</mat-hint>
      }
      <mat-error>{{ error() }}</mat-error>
    </mat-form-field>
  `,
})
export class DateFieldComponent extends Field implements OnDestroy {
  /** For the end of a period: its first day. It is the lower limit, and completes a typed date without a year. */
  readonly min = input<DateTime | null>(null);
  /** The lower limit if `min` isn't set. */
  readonly earliest = input<DateTime | null>(null);
  readonly max = input<DateTime | null>(null);
  /** For a date of birth: the calendar starts with the years and ends today, and "5/1/55" means 1955. */
  readonly birthday = input(false, { transform: booleanAttribute });
  /** For a date in the future: in December, "1/5" means next January. */
  readonly coming = input(false, { transform: booleanAttribute });
  /** For a date in the past: in January, "12/30" means last December. */
  readonly past = input(false, { transform: booleanAttribute });
  /** The user has picked a day, or typed one and left the field. */
  readonly dayChange = output();

  protected readonly today = today;

  /** The errors of a removed field, such as an unreadable date, must not keep the form invalid. */
  ngOnDestroy(): void {
    const control = this.control();
    if (control.invalid) queueMicrotask(() => revalidate(control));
  }
}
