import { booleanAttribute, Component, input, type OnDestroy, output } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { MatDatepickerModule } from '@angular/material/datepicker';
import { MatInputModule } from '@angular/material/input';
import type { DateTime } from 'luxon';

import { today } from '../dates/days';
import { Field } from './field';
import { revalidate } from './mistakes';
import { TypedDayDirective } from './typed-day.directive';

/** A day, typed or taken from the calendar. Its control holds it as `pickedDay` gives it. */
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
  /** The first day of the period that ends with this one. */
  readonly min = input<DateTime | null>(null);
  /** A lower limit that holds for any day. */
  readonly earliest = input<DateTime | null>(null);
  readonly max = input<DateTime | null>(null);
  /** The calendar starts with the years and ends today, and "5/1/55" is 1955. */
  readonly birthday = input(false, { transform: booleanAttribute });
  /** For something that is still to come: in December, "1/5" is next January. */
  readonly coming = input(false, { transform: booleanAttribute });
  /** For something that has happened: in January, "12/30" is last December. */
  readonly past = input(false, { transform: booleanAttribute });
  /** The user has picked a day, or typed one and left the field. */
  readonly dayChange = output();

  protected readonly today = today;

  /** Text that is no day and a day that is out of bounds go with the field, and must not go on holding the form. */
  ngOnDestroy(): void {
    const control = this.control();
    if (control.invalid) queueMicrotask(() => revalidate(control));
  }
}
