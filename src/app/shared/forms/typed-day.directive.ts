import { booleanAttribute, Directive, effect, inject, input } from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import { DateAdapter } from '@angular/material/core';
import { DateTime } from 'luxon';

import { ConsoleDateAdapter, type DayHints } from '../dates/console-dates';
import { dayText, nights, today } from '../dates/days';

type DayControl = AbstractControl<DateTime | null>;

/** The first and the last day of a period, each in a field of its own. */
interface Period {
  controls: [first: DayControl, last: DayControl];
  /** The two days as they were before the user changed one of them, and as the last typed entry left them. */
  before: string[];
  typed: string[];
}

const periods = new WeakMap<DayControl, Period>();

/** Text that is no day has emptied the control, and not the user's mind. */
const isUnreadable = (control: DayControl) => control.hasError('matDatepickerParse');

const daysOf = ({ controls, typed }: Period) =>
  controls.map((control, index) =>
    control.value ? dayText(control.value) : (isUnreadable(control) && typed[index]) || '',
  );

/**
 * At the input of a date field: a year that is left out is the one that the field is about. Who changes both days of a period
 * moves it, in either order: the second day goes as far as the first one went.
 */
@Directive({
  selector: 'input[appTypedDay]',
  providers: [{ provide: DateAdapter, useClass: ConsoleDateAdapter }],
  host: { '(focus)': 'settle()', '(change)': 'settle()' },
})
export class TypedDayDirective {
  readonly control = input.required({
    alias: 'appTypedDay',
    transform: (control: AbstractControl): DayControl => control,
  });
  /** The day on which the period begins that ends here. */
  readonly after = input<DayControl>();
  readonly min = input<DateTime | null>(null);
  readonly max = input<DateTime | null>(null);
  readonly birthday = input(false, { transform: booleanAttribute });
  readonly coming = input(false, { transform: booleanAttribute });
  readonly past = input(false, { transform: booleanAttribute });

  #held: DateTime | null = null;
  /** While something is being typed. */
  #hints: DayHints | undefined;

  constructor() {
    const adapter = inject<DateAdapter<DateTime>>(DateAdapter, { self: true }) as ConsoleDateAdapter;
    adapter.hints = () => (this.#hints ??= this.#read());
    effect(() => {
      const [first, last] = [this.after(), this.control()];
      if (!first || periods.get(last)?.controls[0] === first) return;
      const period: Period = { controls: [first, last], before: [], typed: [] };
      for (const control of period.controls) periods.set(control, period);
    });
  }

  protected settle(): void {
    const period = periods.get(this.control());
    if (this.#hints && period) period.typed = daysOf(period);
    this.#hints = undefined;
  }

  #read(): DayHints {
    const control = this.control();
    if (!isUnreadable(control)) this.#held = control.value;
    const held = this.#held;
    const period = periods.get(control);
    const moved = period ? this.#movedBy(period) : 0;
    const [first, last] = period?.controls.map(({ value }) => value) ?? [];
    const isLast = period?.controls[1] === control;
    const begins = isLast ? first : this.min();
    const isBound = !held || moved !== 0 || (begins && held < begins);
    // What began with today may stay open over midnight.
    const isToCome = !held || held >= today().minus({ days: 1 });
    const isPast = !held || held <= today();
    return {
      near: held?.plus({ days: moved }),
      first: isBound ? begins : null,
      earliest: this.coming() && isToCome ? today() : null,
      latest:
        (!isLast && isBound && last) || (!this.birthday() && this.max()) || (this.past() && isPast ? today() : null),
      isBirthday: this.birthday(),
    };
  }

  /** By how many days the user has moved the period's other day, while this one has stayed. */
  #movedBy(period: Period): number {
    const own = period.controls.indexOf(this.control());
    const now = daysOf(period);
    const isMoved = (index: number) => now[index] !== period.before[index];
    const isSettled = period.controls.every(({ pristine }) => pristine) || (isMoved(0) && isMoved(1));
    if (isSettled || now.join() !== period.typed.join()) period.before = period.typed = now;
    const [before, after] = [period.before[1 - own], now[1 - own]].map((day) =>
      DateTime.fromISO(day!, { zone: 'utc' }),
    );
    return before!.isValid && after!.isValid ? nights(before!, after!) : 0;
  }
}
