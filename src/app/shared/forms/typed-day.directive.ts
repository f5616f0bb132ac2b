import { booleanAttribute, Directive, inject, input } from '@angular/core';
import { AbstractControl } from '@angular/forms';
import { DateAdapter } from '@angular/material/core';
import type { DateTime } from 'luxon';

import { ConsoleDateAdapter, type FieldDays } from '../dates/console-dates';

type Limit = DateTime | AbstractControl | null;

const dayOf = (limit: Limit) => (limit instanceof AbstractControl ? (limit.value as DateTime | null) : limit);

/** At the input of a date field: a year that is left out is that of the day which the field held, or is about. */
@Directive({
  selector: 'input[appTypedDay]',
  providers: [{ provide: DateAdapter, useClass: ConsoleDateAdapter }],
  host: { '(focus)': 'isTyping = false', '(change)': 'isTyping = false' },
})
export class TypedDayDirective {
  readonly control = input.required<AbstractControl>({ alias: 'appTypedDay' });
  /** A control tells its day at once, also to whoever types both faster than the page is drawn. */
  readonly min = input<Limit>(null);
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
      first: dayOf(this.min()),
      coming: this.coming(),
      past: this.past(),
      birthday: this.birthday(),
    };
  }
}
