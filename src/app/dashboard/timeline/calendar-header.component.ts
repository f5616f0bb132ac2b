/*
 * Draws up to three rows from one `Calendar`: the months, the columns and, if the columns are
 * days, the number of free units. All cells start from a width of 0 and grow by their number of
 * days, so the rows line up without measuring. For 30 days from 20 March, March has 12 days and
 * gets 40% of the width, and April has 18 and gets 60%. The name of a month is sticky, so it stays
 * visible beside the units while its month scrolls past.
 */
import { Component, input } from '@angular/core';

import type { Calendar } from './calendar';

/** The heading of the timeline, with the months and the days or weeks. The width of each is proportional to its length. */
@Component({
  selector: 'app-calendar-header',
  template: `
    <div class="months">
      @for (month of calendar().months; track $index) {
        <div [style.flex-grow]="month.days">
          <span>{{ month.name }}</span>
        </div>
      }
    </div>
    <div class="columns" [class.roomy]="calendar().columns.length <= 14">
      @for (column of calendar().columns; track $index) {
        <div
          [class.weekend]="column.isWeekend"
          [class.today]="today() >= column.offset && today() < column.offset + column.days"
          [style.flex-grow]="column.days"
        >
          <small>{{ column.weekDayName }}</small>
          <b>{{ column.number }}</b>
        </div>
      }
    </div>
    @if (calendar().byDays) {
      <div class="free">
        @for (column of calendar().columns; track $index) {
          @let count = free()?.[$index];
          <div [class.weekend]="column.isWeekend" [class.none]="count === 0">{{ count }}</div>
        }
      </div>
    }
  `,
  styles: `
    :host > div {
      display: flex;
    }
    :host > div > div {
      flex: 1 1 0;
      min-width: 0;
      overflow: clip;
      box-shadow: inset -1px 0 var(--line);
      white-space: nowrap;
    }
    /* If a month has no room for its year, the year wraps to a second line, which is hidden. */
    .months {
      height: 1.5rem;
    }
    .months span {
      position: sticky;
      left: var(--unit-width);
      display: inline-block;
      padding: 0 0.25rem;
      font-size: 0.75rem;
      font-weight: 600;
      line-height: 1.5rem;
      white-space: normal;
    }
    .columns > div {
      display: grid;
      place-content: center;
      justify-items: center;
      height: 2.375rem;
      border-top: 1px solid var(--line);
    }
    .roomy > div {
      grid-auto-flow: column;
      align-items: center;
      gap: 0.1875rem;
    }
    .weekend {
      background: var(--weekend);
    }
    small {
      color: var(--mat-sys-on-surface-variant);
      font-size: 0.6875rem;
      line-height: 0.875rem;
    }
    b {
      box-sizing: border-box;
      min-width: 1.25rem;
      padding: 0 0.1875rem;
      border-radius: 0.625rem;
      font-size: 0.75rem;
      font-weight: 600;
      line-height: 1.25rem;
      text-align: center;
    }
    .today b {
      color: var(--mat-sys-on-primary);
      background: var(--mat-sys-primary);
    }
    .free > div {
      height: 1.375rem;
      border-top: 1px solid var(--line);
      color: var(--success);
      font-size: 0.75rem;
      font-weight: 600;
      line-height: 1.375rem;
      text-align: center;
    }
    .free > .none {
      color: var(--mat-sys-error);
    }
  `,
})
export class CalendarHeaderComponent {
  /**
   * The counts in `free` are matched to the columns by index, so both must begin at the same day.
   * Up to 45 days there is a column for each day. A period of 60 days has 9 week columns, the last
   * with 4 days, and no row of free units. Today is marked in the column that contains it: 9 falls
   * in the week with offset 7, since 7 <= 9 < 14. A value outside the period marks nothing.
   */
  readonly calendar = input.required<Calendar>();
  /** Today, as a number of days since the start of the period. */
  readonly today = input.required<number>();
  /** The number of free units in each night. Undefined until it is loaded. */
  readonly free = input<number[]>();
}
