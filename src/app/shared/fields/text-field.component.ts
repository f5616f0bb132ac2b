import { Component, computed, ElementRef, inject, input, numberAttribute, output } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { MatInputModule } from '@angular/material/input';

import { plainAmount } from '../money/written-amount.model';
import { AmountDirective } from './amount.directive';
import { insertAtCaret } from './caret';
import { Field } from './field';
import { FinishedDirective, refuseUnreadable } from './finished.directive';

/**
 * A text field. Its value is a number with `type="number"` (whole numbers) and `type="amount"` (with decimals, such as money).
 * With `lines`, it is a text area that grows from `fromLines` to this number of lines.
 */
@Component({
  selector: 'app-text-field',
  imports: [AmountDirective, FinishedDirective, MatInputModule, ReactiveFormsModule],
  host: { '(input)': 'read($event)' },
  template: `
    <mat-form-field [floatLabel]="prefix() ? 'always' : 'auto'">
      <mat-label>{{ label() }}</mat-label>
      @if (lines()) {
        <textarea
          matInput
          [style.min-height]="fromLines() + 'lh'"
          [style.max-height]="lines() + 'lh'"
          [formControl]="control()"
          [errorStateMatcher]="afterTyping"
          [readonly]="readonly()"
          (finished)="finished.emit()"
        ></textarea>
      } @else if (type() === 'number') {
        <input
          matInput
          type="number"
          step="any"
          [formControl]="control()"
          [errorStateMatcher]="afterTyping"
          [readonly]="readonly()"
          (finished)="finished.emit()"
        />
      } @else if (type() === 'amount') {
        <input
          matInput
          appAmount
          autocomplete="off"
          [formControl]="control()"
          [errorStateMatcher]="afterTyping"
          [readonly]="readonly()"
          (finished)="finished.emit()"
        />
      } @else {
        <input
          matInput
          [class.unset]="isUnset()"
          [type]="type()"
          [autocomplete]="autocomplete()"
          [formControl]="control()"
          [errorStateMatcher]="afterTyping"
          [readonly]="readonly()"
          (finished)="finished.emit()"
        />
      }
      @if (prefix()) {
        <span matTextPrefix>{{ prefix() }}&nbsp;</span>
      }
      <span matSuffix class="field-end"><ng-content select="[fieldEnd]" /></span>
      @if (hint()) {
        <mat-hint>{{ hint() }}</mat-hint>
      }
      <mat-error>{{ error() }}</mat-error>
    </mat-form-field>
  `,
})
export class TextFieldComponent extends Field {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly type = input<'text' | 'number' | 'amount' | 'email' | 'tel' | 'url' | 'time' | 'password' | 'search'>(
    'text',
  );
  readonly lines = input(0, { transform: numberAttribute });
  readonly fromLines = input(1, { transform: numberAttribute });
  /** A text before the value, such as "$". */
  readonly prefix = input('');
  /** Off by default: staff enter the data of guests, so the browser must not suggest their own. */
  readonly autocomplete = input('off');

  /** The user has left the field or pressed Enter. For fields that save themselves. */
  readonly finished = output();

  /** Whether the field is empty. A time of which only a part is entered has no value yet, but the user must see that part. */
  protected readonly isUnset = computed(() => {
    this.events();
    return !this.control().value && !this.control().hasError('unreadable');
  });

  insertContent(text: string): void {
    insertAtCaret(this.#element.querySelector<HTMLInputElement>('input, textarea')!, text);
  }

  /** Runs on the host element, so that the control already has the new value. */
  protected read({ target }: Event): void {
    const box = target as HTMLInputElement;
    refuseUnreadable(box, this.control());
    // A pasted amount may have the format of the pages, such as "1,234.50".
    if (this.type() === 'text' && this.prefix() === '$' && plainAmount(box.value) !== box.value)
      this.control().setValue(plainAmount(box.value));
  }
}
