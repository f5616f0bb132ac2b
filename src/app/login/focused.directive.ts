import { afterNextRender, Directive, ElementRef, inject } from '@angular/core';

/** The field that somebody wants to type in next has the focus as soon as it shows. */
@Directive({ selector: '[appFocused]' })
export class FocusedDirective {
  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    afterNextRender(() => nativeElement.focus());
  }
}
