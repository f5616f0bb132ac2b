import { afterNextRender, Directive, ElementRef, inject } from '@angular/core';

/** Sets the focus to this field as soon as it appears. */
@Directive({ selector: '[appFocused]' })
export class FocusedDirective {
  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    afterNextRender(() => nativeElement.focus());
  }
}
