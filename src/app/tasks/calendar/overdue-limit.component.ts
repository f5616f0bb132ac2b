/*
 * Shows a select field that mirrors the overdue limit in the calendar's settings. A choice goes to
 * TaskCalendarService first and is then announced through an output without a value.
 */
import { Component, effect, inject, output } from '@angular/core';

import { SelectFieldComponent } from '../../shared/fields/select-field.component';
import { preset } from '../../shared/forms/controls';
import { overduePeriodLengthOptions } from './calendar-grid';
import type { OverdueLimit } from './task-calendar.model';
import { TaskCalendarService } from './task-calendar.service';

/** The field for how far back overdue tasks are shown. The choice is stored at once. */
@Component({
  selector: 'app-overdue-limit',
  imports: [SelectFieldComponent],
  template: `
    <app-select-field
      label="Overdue Limit"
      optionText="label"
      [control]="limit"
      [options]="options"
      (chosen)="choose()"
    />
  `,
  styles: ':host { display: block; }',
})
export class OverdueLimitComponent {
  readonly #calendar = inject(TaskCalendarService);

  readonly chosen = output();

  protected readonly limit = preset<OverdueLimit>('lweek');
  protected readonly options = overduePeriodLengthOptions;

  constructor() {
    // The settings can change after this field is created, for example when the stored ones have
    // been read. The effect then puts the new limit into the control.
    effect(() => this.limit.reset(this.#calendar.settings().taskOverdueLimit));
  }

  protected choose(): void {
    // The setting has to change before the event, so that a listener that loads the tasks again
    // already finds the new limit.
    this.#calendar.setCalendarControls({ taskOverdueLimit: this.limit.value });
    this.chosen.emit();
  }
}
