/*
 * Shows the controls that `scheduleControls` creates and lets the user edit them in place. It
 * keeps no values of its own: it follows the period and the count as signals, and derives from
 * them whether weekdays are asked for and how the periods are worded. Which controls are enabled
 * is not decided here but by `scheduleRules`, which the owner of the form applies.
 */
import { Component, computed, input } from '@angular/core';
import { MatRadioModule } from '@angular/material/radio';

import { controlValue } from '../../shared/fields/field';
import { formParts } from '../../shared/forms/form-parts';
import { weekdays } from '../task.model';
import type { ScheduleControls } from './schedule-form';

/**
 * The order must match `weekdays`, because each name is paired with the value at the same index.
 */
const dayNames = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];

/** The fields for how often a task repeats, and when the repetition ends. */
@Component({
  selector: 'app-scheduler',
  imports: [formParts, MatRadioModule],
  template: `
    @let controls = schedule();
    <b>Repeat every</b>
    <div class="field-row">
      <app-text-field class="short" type="number" label="Count" [control]="controls.repeatCount" />
      <app-select-field class="short" label="Period" [control]="controls.repeatType" [options]="periods()" />
    </div>
    @if (isWeekly()) {
      <b>Repeat on</b>
      <div class="field-row">
        <app-select-field multiple label="Weekdays" [control]="controls.repeatWeekdays" [options]="days" />
      </div>
    }
    <b>Ends</b>
    <mat-radio-group aria-label="Ends" [formControl]="controls.endType">
      @if (guestEnd()) {
        <mat-radio-button class="alone" value="departure">Departure Date</mat-radio-button>
      }
      <mat-radio-button value="on">On</mat-radio-button>
      <app-date-field coming label="Date" [control]="controls.endDate" />
      <mat-radio-button value="after">After</mat-radio-button>
      <app-text-field type="number" label="Occurrances" [control]="controls.endCount" />
    </mat-radio-group>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: 7rem minmax(0, 1fr);
      gap: 0.875rem 0.75rem;
      margin-top: 0.75rem;

      @media (width <= 48.125em) {
        grid-template-columns: minmax(0, 1fr);
        gap: 0.625rem;
      }
    }
    :host .field-row.field-row {
      margin: 0;
    }
    b {
      font-weight: 600;

      @media (width > 48.125em) {
        line-height: 2.5rem;
      }
    }
    mat-radio-group {
      display: grid;
      grid-template-columns: 5.5rem minmax(0, 12.5rem);
      align-items: start;
      gap: 0.75rem;
    }
    mat-radio-button {
      padding-top: 0.25rem;
    }
    .alone {
      grid-column: span 2;
    }
  `,
})
export class SchedulerComponent {
  /**
   * The parent creates and owns these controls, so a change here is at once a change in its form.
   */
  readonly schedule = input.required<ScheduleControls>();
  /** Whether the repetition can end with the guest's departure. */
  readonly guestEnd = input(true);

  /**
   * `computed` delays reading the required input, which is not yet set while the fields of the
   * class are initialized.
   */
  readonly #type = controlValue(computed(() => this.schedule().repeatType));
  readonly #count = controlValue(computed(() => this.schedule().repeatCount));
  protected readonly days = weekdays.map((value, index) => ({ value, text: dayNames[index] }));
  /**
   * The same period for which `scheduleRules` enables the weekdays, so the field is not shown
   * while its control is disabled because of the period. Both places must compare with the same
   * value.
   */
  protected readonly isWeekly = computed(() => this.#type() === 'week');
  /**
   * Only the text depends on the count: 2 gives "Days", while 1 or an empty count gives "Day". The
   * value stays "day" in both cases, so the selection survives a change of the count. The
   * lower-case values are what `isWeekly` and `scheduleRules` compare with.
   */
  protected readonly periods = computed(() => {
    const plural = (this.#count() ?? 0) > 1 ? 's' : '';
    return ['Day', 'Week', 'Month'].map((name) => ({ value: name.toLowerCase(), text: name + plural }));
  });
}
