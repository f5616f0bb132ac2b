import { Directive, ElementRef, inject, output } from '@angular/core';
import { type AbstractControl, NgControl } from '@angular/forms';

/** Sets an error if the browser can't read the text, such as "1e" or half a time. The browser reports such a field as empty. */
export function refuseUnreadable({ validity, type }: HTMLInputElement, control: AbstractControl): void {
  if (validity.badInput) {
    control.markAsDirty();
    control.setErrors({ unreadable: type === 'number' ? 'This is not a number' : 'This time is not complete' });
  } else if (control.hasError('unreadable')) control.updateValueAndValidity();
}

/**
 * Emits when the user has finished typing: by leaving the field or pressing Enter. The browser's `change` event is too early
 * for saving, as it also comes with each digit of a time and each click on a number's arrows.
 */
@Directive({
  selector: 'input[finished], textarea[finished]',
  host: {
    '(focus)': 'isIn = true',
    '(blur)': 'leave()',
    // Autofill changes a field without focusing it.
    '(change)': 'isIn || finish()',
    '(keydown.enter)': 'enter()',
  },
})
export class FinishedDirective {
  readonly #box = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;
  readonly #field = inject(NgControl, { self: true });

  readonly finished = output();

  protected isIn = false;

  /** If the user only switches to another window, the field stays the active element, and the input isn't finished. */
  protected leave(): void {
    if (document.activeElement === this.#box) return;
    this.isIn = false;
    this.finish();
  }

  /** In a textarea, Enter starts a new line. */
  protected enter(): void {
    if (this.#box.localName === 'input') this.finish();
  }

  protected finish(): void {
    refuseUnreadable(this.#box, this.#field.control!);
    this.finished.emit();
  }
}
