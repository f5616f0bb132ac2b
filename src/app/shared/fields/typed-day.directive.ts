import { booleanAttribute, Directive, inject, input } from '@angular/core';
import { AbstractControl } from '@angular/forms';
import { DateAdapter } from '@angular/material/core';
import type { DateTime } from 'luxon';

import { ConsoleDateAdapter, type FieldDays } from '../dates/console-dates';

type PeriodStart = DateTime | AbstractControl | null;

const dayOf = (start: PeriodStart) => (start instanceof AbstractControl ? (start.value as DateTime | null) : start);

/**
 * For the input of a date field. If the user types a day without a year, the year is taken from the previous value, or from the
 * first day of the period.
 */
@Directive({
  selector: 'input[appTypedDay]',
  providers: [{ provide: DateAdapter, useClass: ConsoleDateAdapter }],
  host: {
    '(focus)': 'isTyping = false; hasJustCome = true',
    '(input)': 'hasJustCome = false',
    '(change)': 'isTyping = false',
    '(mouseup)': 'holdCaret($event)',
    '(click)': 'selectDay($event)',
  },
})
export class TypedDayDirective {
  readonly control = input.required<AbstractControl>({ alias: 'appTypedDay' });
  /**
   * For the end of a period: its first day. Pass a control instead of its value if the user can type both days before the next
   * render.
   */
  readonly first = input<PeriodStart>(null);
  readonly birthday = input(false, { transform: booleanAttribute });
  readonly coming = input(false, { transform: booleanAttribute });
  readonly past = input(false, { transform: booleanAttribute });

  #held: DateTime | null = null;
  protected isTyping = false;
  /** The user has neither clicked into the field nor typed since it got the focus. */
  protected hasJustCome = false;

  readonly #adapter = inject<DateAdapter<DateTime>>(DateAdapter, { self: true }) as ConsoleDateAdapter;

  constructor() {
    this.#adapter.about = () => this.#read();
  }

  /** The first click is for typing another day, unless the user has selected a part, or corrects what is no day. */
  #isReplacing({ target }: Event): boolean {
    const { selectionStart, selectionEnd } = target as HTMLInputElement;
    return this.hasJustCome && selectionStart === selectionEnd && !this.control().hasError('matDatepickerParse');
  }

  /** Safari would put the caret where it was clicked only after this event, and so undo the selection. */
  protected holdCaret(release: Event): void {
    if (this.#isReplacing(release)) release.preventDefault();
  }

  protected selectDay(click: Event): void {
    if (this.#isReplacing(click)) (click.target as HTMLInputElement).select();
    this.hasJustCome = false;
  }

  #read(): FieldDays {
    const first = dayOf(this.first());
    const day = dayOf(this.control());
    // If the start of the period has led to the wrong year, the next entry must not keep it.
    const isGuess = first && day && day === this.#adapter.guessed;
    // Unreadable text empties the control. Then keep the previous day, as the user is still correcting it.
    if (!this.isTyping && !isGuess && !this.control().hasError('matDatepickerParse')) this.#held = day;
    this.isTyping = true;
    return {
      held: this.#held,
      first,
      coming: this.coming(),
      past: this.past(),
      birthday: this.birthday(),
    };
  }
}
