import { Directive, ElementRef, inject, output } from '@angular/core';
import { type AbstractControl, NgControl } from '@angular/forms';

/** The browser reports "1e" or half a time as an empty field. */
export function refuseUnreadable({ validity, type }: HTMLInputElement, control: AbstractControl): void {
  if (validity.badInput) {
    control.markAsDirty();
    control.setErrors({ unreadable: type === 'number' ? 'This is not a number' : 'This time is not complete' });
  } else if (control.hasError('unreadable')) control.updateValueAndValidity();
}

/**
 * Tells when an entry is finished: its field is left, or Enter is pressed. The browser's `change` comes earlier, with each
 * digit of a time and each step of a number's arrows.
 */
@Directive({
  selector: 'input[finished], textarea[finished]',
  host: {
    '(focus)': 'isIn = true',
    '(blur)': 'leave()',
    // The browser fills in fields without going there.
    '(change)': 'isIn || finish()',
    '(keydown.enter)': 'enter()',
  },
})
export class FinishedDirective {
  readonly #box = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;
  readonly #field = inject(NgControl, { self: true });

  readonly finished = output();

  protected isIn = false;

  /** Who looks into another window comes back to half an entry. */
  protected leave(): void {
    if (document.activeElement === this.#box) return;
    this.isIn = false;
    this.finish();
  }

  /** In a text of several lines, it begins the next one. */
  protected enter(): void {
    if (this.#box.localName === 'input') this.finish();
  }

  protected finish(): void {
    refuseUnreadable(this.#box, this.#field.control!);
    this.finished.emit();
  }
}
