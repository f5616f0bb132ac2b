import { booleanAttribute, Directive, inject, input } from '@angular/core';
import { AbstractControl } from '@angular/forms';
import { DateAdapter } from '@angular/material/core';
import type { DateTime } from 'luxon';

import { ConsoleDateAdapter, type FieldDays } from '../dates/console-dates';

type PeriodStart = DateTime | AbstractControl | null;

const dayOf = (start: PeriodStart) => (start instanceof AbstractControl ? (start.value as DateTime | null) : start);

/** At the input of a date field: a year that is left out is that of the day which the field held, or is about. */
@Directive({
  selector: 'input[appTypedDay]',
  providers: [{ provide: DateAdapter, useClass: ConsoleDateAdapter }],
  host: { '(focus)': 'isTyping = false', '(change)': 'isTyping = false' },
})
export class TypedDayDirective {
  readonly control = input.required<AbstractControl>({ alias: 'appTypedDay' });
  /**
   * The first day of the period that ends with this one. A control tells its day at once, also to whoever types both faster
   * than the page is drawn.
   */
  readonly first = input<PeriodStart>(null);
  readonly birthday = input(false, { transform: booleanAttribute });
  readonly coming = input(false, { transform: booleanAttribute });
  readonly past = input(false, { transform: booleanAttribute });

  #held: DateTime | null = null;
  protected isTyping = false;

  constructor() {
    const adapter = inject<DateAdapter<DateTime>>(DateAdapter, { self: true }) as ConsoleDateAdapter;
    adapter.about = () => this.#read();
  }

  #read(): FieldDays {
    // Text that is no day has emptied the control, and not the user's mind.
    if (!this.isTyping && !this.control().hasError('matDatepickerParse')) this.#held = dayOf(this.control());
    this.isTyping = true;
    return {
      held: this.#held,
      first: dayOf(this.first()),
      coming: this.coming(),
      past: this.past(),
      birthday: this.birthday(),
    };
  }
}
