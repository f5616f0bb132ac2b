/*
 * Links a text box to its form control, as value accessor and as validator in one instance. Typing
 * hands the control a number, or null for text that is blank or unreadable. Validation reads the
 * box and not the control's value, since null alone can't tell those two cases apart.
 */
import { Directive, ElementRef, forwardRef, inject } from '@angular/core';
import { type ControlValueAccessor, NG_VALIDATORS, NG_VALUE_ACCESSOR, type Validator } from '@angular/forms';

import { writtenAmount } from '../money/written-amount.model';

/**
 * For the input of an amount. It reads a decimal comma and a decimal point. A browser's number field can read "1,50" as 150.
 */
@Directive({
  selector: 'input[appAmount]',
  providers: [
    { provide: NG_VALUE_ACCESSOR, useExisting: forwardRef(() => AmountDirective), multi: true },
    { provide: NG_VALIDATORS, useExisting: forwardRef(() => AmountDirective), multi: true },
  ],
  host: { inputmode: 'decimal', '(input)': 'read()', '(blur)': 'touched()' },
})
export class AmountDirective implements ControlValueAccessor, Validator {
  readonly #box = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;
  #changed?: (amount: number | null) => void;
  protected touched = (): void => undefined;

  protected read(): void {
    const amount = writtenAmount(this.#box.value);
    this.#changed?.(this.#box.value.trim() && !isNaN(amount) ? amount : null);
  }

  validate() {
    return isNaN(writtenAmount(this.#box.value)) ? { unreadAmount: true } : null;
  }

  writeValue(amount: number | null): void {
    // `setValue` writes the box before it validates, so `validate` already reads the new text.
    // Zero is shown as "0"; null empties the box.
    this.#box.value = String(amount ?? '');
  }

  registerOnChange(changed: (amount: number | null) => void): void {
    this.#changed = changed;
  }

  registerOnTouched(touched: () => void): void {
    this.touched = touched;
  }
}
