/*
 * Lets the user choose a range of days and hands it to the parent as a pair of times. Data runs in
 * a circle: an effect writes the parent's period into the form, and commit turns the form's days
 * back into a period. Only a complete range in the right order that differs from the current one
 * is passed on, which keeps the circle from repeating itself.
 */
import { ChangeDetectionStrategy, Component, effect, input, model } from '@angular/core';
import { FormGroup, ReactiveFormsModule } from '@angular/forms';
import { MatDatepickerModule } from '@angular/material/datepicker';
import { MatFormFieldModule } from '@angular/material/form-field';
import type { DateTime } from 'luxon';

import { dayAndTime, today, utcAt } from '../../shared/dates/days';
import { required } from '../../shared/forms/controls';
import type { Period } from '../workflow-engine.service';

/** Whole days on the user's own clock, the last one included. */
const periodOf = (start: DateTime, end: DateTime): Period => ({
  startdate: utcAt(start, '00:00'),
  enddate: utcAt(end, '23:59:59'),
});

/**
 * Called on 10 March, it covers 9 March 00:00 to 10 March 23:59:59. As a function, it works out
 * the days at each call, not once when the code loads.
 */
export const sinceYesterday = (): Period => periodOf(today().minus({ days: 1 }), today());

/** The days that a report covers. */
@Component({
  selector: 'app-period-field',
  imports: [MatDatepickerModule, MatFormFieldModule, ReactiveFormsModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'field' },
  template: `
    <mat-form-field>
      <mat-label>{{ label() }}</mat-label>
      <mat-date-range-input [formGroup]="form" [rangePicker]="calendar">
        <input
          matStartDate
          placeholder="Start date"
          aria-label="Start date"
          formControlName="start"
          (change)="commit()"
        />
        <input matEndDate placeholder="End date" aria-label="End date" formControlName="end" (dateChange)="commit()" />
      </mat-date-range-input>
      <mat-datepicker-toggle matSuffix [for]="calendar" />
      <mat-date-range-picker #calendar (closed)="commit()" />
      <mat-error>Type two dates like 3/5, the earlier first</mat-error>
    </mat-form-field>
  `,
  styles: ':host { width: 17rem; max-width: 100%; }',
})
export class PeriodFieldComponent {
  readonly label = input.required<string>();
  readonly period = model.required<Period>();

  protected readonly form = new FormGroup({ start: required<DateTime>(), end: required<DateTime>() });

  constructor() {
    // Runs at first and whenever the period changes, from either side. A range that commit refuses
    // stays in the form as typed, because it doesn't reach the period.
    effect(() => {
      const { startdate, enddate } = this.period();
      this.form.setValue({ start: dayAndTime(startdate).day, end: dayAndTime(enddate).day });
    });
  }

  protected commit(): void {
    const { start, end } = this.form.getRawValue();
    // Start and end may be the same day, which gives one whole day.
    if (!start || !end || end < start) return;
    const period = periodOf(start, end);
    // Typing and closing the calendar can both commit the same range. periodOf makes a new object
    // each time, so comparing references would report a change at every call.
    if (JSON.stringify(period) !== JSON.stringify(this.period())) this.period.set(period);
  }
}
