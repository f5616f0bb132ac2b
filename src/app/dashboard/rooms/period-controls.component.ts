/*
 * Turns clicks and typed values into requests for another period. The handlers check their field
 * and call `reload()` on the dashboard service, which holds the current period in a signal. When
 * that signal changes, the effect in the constructor writes the start, length and end back into
 * the three fields, so the service, not the fields, is the source of truth. The chosen kind of
 * period is kept locally as well, because the custom choices must show their field before anything
 * is loaded.
 */
import { Component, computed, effect, inject, linkedSignal } from '@angular/core';
import { type AbstractControl } from '@angular/forms';
import type { DateTime } from 'luxon';

import { dayText, localMidnight, nights, today } from '../../shared/dates/days';
import { DateFieldComponent } from '../../shared/fields/date-field.component';
import { TextFieldComponent } from '../../shared/fields/text-field.component';
import { optional, required } from '../../shared/forms/controls';
import { ListChoiceComponent } from '../../shared/lists/list-choice.component';
import { buttonParts } from '../../shared/page/button-parts';
import { longestPeriod, type SelectedPeriod } from '../dashboard.model';
import { DashboardService } from '../dashboard.service';
import { endOf, isPeriodLength, latestCustomDate, startDay } from '../period';

/**
 * Lengths in days that are offered for any period. `periods` adds the current length if it isn't
 * among them.
 */
const fixedPeriods = [7, 14, 30, 60, 90];

/**
 * The keys returned by these two validators, `days` and `farAway`, must match the keys of `errors`
 * below, where the messages are found.
 */
const wholeDays = ({ value }: AbstractControl) => (isPeriodLength(value) ? null : { days: true });
/**
 * An empty date passes here, and `startDateUpdated()` handles it.
 */
const onCalendar = ({ value }: AbstractControl<DateTime | null>) =>
  !value || startDay(dayText(value)) ? null : { farAway: true };

/** The fields to move the period and to choose its length. An invalid value shows an error at its field and loads nothing. */
@Component({
  selector: 'app-period-controls',
  imports: [buttonParts, DateFieldComponent, ListChoiceComponent, TextFieldComponent],
  template: `
    <div class="steps">
      <button matIconButton title="Back" aria-label="Back" (click)="changeDate(-1)">
        <mat-icon svgIcon="chevron_left" />
      </button>
      <button matButton="outlined" (click)="changeDate(0)">Today</button>
      <button matIconButton title="Forward" aria-label="Forward" (click)="changeDate(1)">
        <mat-icon svgIcon="chevron_right" />
      </button>
    </div>
    <app-date-field coming label="Start Date" [control]="start" [errors]="errors" (dayChange)="startDateUpdated()" />
    <app-list-choice name="Period" [choices]="periods()" [value]="selected()" (valueChange)="choose($event)" />
    @if (selected() === 'custom') {
      <app-text-field
        type="number"
        label="Custom # of Days"
        [control]="customDays"
        [errors]="errors"
        (change)="takeDays()"
      />
    } @else if (selected() === 'customDate') {
      <app-date-field
        label="Custom Date"
        [control]="customDate"
        [min]="limits().min"
        [max]="limits().max"
        [errors]="errors"
        (dayChange)="takeDate()"
      />
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: start;
      gap: 0.625rem 0.5rem;

      --mat-form-field-outlined-container-shape: 1.25rem;
      --mat-form-field-container-height: 2.5rem;
      --mat-form-field-container-vertical-padding: 0.5rem;
    }
    .steps {
      display: flex;
      align-items: center;
      height: 2.5rem;
    }
    :host > :not(.steps) {
      flex: 0 1 auto;
      width: 9.75rem;
      min-width: 0;
    }
    @media (width <= 37.5em) {
      .steps {
        width: 100%;
      }
      :host > :not(.steps) {
        flex: 1 1 40%;
        min-width: 8.5rem;
      }
    }
  `,
})
export class PeriodControlsComponent {
  readonly #dashboard = inject(DashboardService);
  readonly #period = this.#dashboard.period;

  /**
   * Follows the period but can also be set by `choose()`. The next change of the period overwrites
   * a local choice that was never loaded.
   */
  protected readonly selected = linkedSignal({ source: this.#period, computation: (period) => period.selectedPeriod });
  protected readonly periods = computed(() => {
    const { selectedPeriod: own } = this.#period();
    // The current length is included so that the list can show it as selected: 21 gives 7, 14, 21,
    // 30, 60, 90. The set drops a duplicate such as 30. The comparison is needed because a plain
    // `sort()` compares as text and would put 14 before 7.
    const lengths = [...new Set([...fixedPeriods, ...(typeof own === 'number' ? [own] : [])])].sort((a, b) => a - b);
    return [...lengths.map((days) => [days, `${days} days`]), ['custom', 'Custom days'], ['customDate', 'Custom date']];
  });
  protected readonly limits = computed(() => {
    const { start } = this.#period();
    // The earliest end is one day after the start, so the period can't be empty.
    return { min: start.plus({ days: 1 }), max: latestCustomDate(start) };
  });

  protected readonly start = optional<DateTime>(onCalendar);
  protected readonly customDays = optional<number>(wholeDays);
  protected readonly customDate = required<DateTime>();
  protected readonly errors = {
    days: `Enter 1 to ${longestPeriod} days`,
    farAway: 'This date is too far away',
    matDatepickerMin: 'This date must be after the start',
  };

  constructor() {
    // Resetting also clears the touched state, so errors from earlier input disappear and a value
    // that wasn't loaded is replaced.
    effect(() => {
      this.start.reset(this.#period().start);
      this.customDays.reset(this.#period().periodLength);
      this.customDate.reset(endOf(this.#period()));
    });
  }

  /** Moves forward by this number of periods. 0 means today. */
  protected changeDate(periods: number): void {
    // With a start of 10 March and a length of 7, -1 gives 3 March and 1 gives 17 March.
    const { start, periodLength } = this.#period();
    this.#dashboard.reload({
      startDate: localMidnight(periods ? start.plus({ days: periods * periodLength }) : today()),
    });
  }

  protected startDateUpdated(): void {
    this.start.markAsTouched();
    // If the field was cleared, the current start is requested again.
    if (this.start.valid)
      this.#dashboard.reload({ startDate: localMidnight(this.start.value ?? this.#period().start) });
  }

  /** Loads a period of this length. "Custom days" and "Custom date" wait until the user has filled in their field. */
  protected choose(selectedPeriod: SelectedPeriod): void {
    // Must come before `#load()`, which reads `selected()` for the request.
    this.selected.set(selectedPeriod);
    if (typeof selectedPeriod === 'number') this.#load(selectedPeriod);
  }

  protected takeDays(): void {
    this.customDays.markAsTouched();
    if (this.customDays.valid) this.#load(this.customDays.value!);
  }

  /** Loads the period until this date. If it is too long, it is shortened, and the user is told. */
  protected takeDate(): void {
    this.customDate.markAsTouched();
    // An empty field counts as 0 days, and 0 or fewer loads nothing. A date past the maximum still
    // goes on from here, because `valid` isn't tested.
    const days = this.customDate.value ? nights(this.#period().start, this.customDate.value) : 0;
    if (days > 0) this.#load(days);
  }

  #load(days: number): void {
    this.#dashboard.reload({ selectedPeriod: this.selected(), periodLength: days, customDays: days });
  }
}
