import { Directive, type DoCheck, ElementRef, inject } from '@angular/core';
import { NgControl } from '@angular/forms';

import { captions, checkBoxes } from './field';

/** Registers each check box and switch with its text, which names the field in messages about the form. */
@Directive({
  selector:
    'mat-checkbox[formControl], mat-checkbox[formControlName], mat-slide-toggle[formControl], mat-slide-toggle[formControlName]',
})
export class CheckBoxDirective implements DoCheck {
  readonly #control = inject(NgControl, { self: true });
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #caption = () => this.#element.textContent.trim();

  ngDoCheck(): void {
    const { control } = this.#control;
    if (!control) return;
    checkBoxes.add(control);
    captions.set(control, this.#caption);
  }
}
