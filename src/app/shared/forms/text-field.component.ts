import { Component, ElementRef, inject, input, numberAttribute, output } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { MatInputModule } from '@angular/material/input';

import { plainAmount } from '../money/written-amount.model';
import { AmountDirective } from './amount.directive';
import { insertAtCaret } from './caret';
import { Field } from './field';
import { FinishedDirective, refuseUnreadable } from './finished.directive';

/**
 * A field that is typed into. With `type="number"` its value is a whole number, with `type="amount"` one that may have
 * decimals, like money; with `lines` it grows up to so many lines, from `fromLines`.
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
  /** Stands before what is typed, like "$". */
  readonly prefix = input('');
  /** Staff enter other people's data: the browser's memory of their own is of no use. */
  readonly autocomplete = input('off');

  /** The user has left the field or pressed Enter: for one that saves itself. */
  readonly finished = output();

  /** Puts the text where the caret is. */
  insertContent(text: string): void {
    insertAtCaret(this.#element.querySelector<HTMLInputElement>('input, textarea')!, text);
  }

  /** On the host, this runs after the control has taken what was typed. */
  protected read({ target }: Event): void {
    const box = target as HTMLInputElement;
    refuseUnreadable(box, this.control());
    // An amount may be pasted as the pages show it.
    if (this.type() === 'text' && this.prefix() === '$' && plainAmount(box.value) !== box.value)
      this.control().setValue(plainAmount(box.value));
  }
}
