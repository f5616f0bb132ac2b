/*
 * Lets the user choose a range of days and converts it to a Period of two UTC moments and back.
 * The `period` model leads: an effect copies it into the form, and commit() writes a changed range
 * back to it.
 */
import { Component, effect, input, model } from '@angular/core';
import { FormGroup } from '@angular/forms';
import type { DateTime } from 'luxon';

import { dayAndTime, today, utcAt } from '../../shared/dates/days';
import { DateRangeFieldComponent } from '../../shared/fields/date-range-field.component';
import { required } from '../../shared/forms/controls';
import type { Period } from '../workflow-engine.service';

/** Whole days in the user's time zone, including the last day. */
const periodOf = (start: DateTime, end: DateTime): Period => ({
  startdate: utcAt(start, '00:00'),
  enddate: utcAt(end, '23:59:59'),
});

/**
 * Runs from yesterday at 00:00 to today at 23:59:59.
 */
export const sinceYesterday = (): Period => periodOf(today().minus({ days: 1 }), today());

/** Chooses the period of a report. */
@Component({
  selector: 'app-period-field',
  imports: [DateRangeFieldComponent],
  template: `
    <app-date-range-field
      past
      [label]="label()"
      [start]="form.controls.start"
      [end]="form.controls.end"
      (rangeChange)="commit()"
    />
  `,
  styles: ':host { display: block; width: 17rem; max-width: 100%; }',
})
export class PeriodFieldComponent {
  readonly label = input.required<string>();
  readonly period = model.required<Period>();

  protected readonly form = new FormGroup({ start: required<DateTime>(), end: required<DateTime>() });

  constructor() {
    effect(() => {
      const { startdate, enddate } = this.period();
      this.form.setValue({ start: dayAndTime(startdate).day, end: dayAndTime(enddate).day });
    });
  }

  protected commit(): void {
    const { start, end } = this.form.getRawValue();
    // An incomplete or reversed range leaves the period as it was. The same day twice is valid.
    if (!start || !end || end < start) return;
    const period = periodOf(start, end);
    // periodOf builds a new object each time, which the signal would take for a change even with
    // equal dates. Comparing the contents prevents a needless reload by the parent.
    if (JSON.stringify(period) !== JSON.stringify(this.period())) this.period.set(period);
  }
}
