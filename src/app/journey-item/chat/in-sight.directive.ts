import { DestroyRef, Directive, ElementRef, inject, output } from '@angular/core';

/** Tells when its element is on the screen, in a tab that is in front. */
@Directive({ selector: '[appInSight]', host: { '(document:visibilitychange)': 'tell()' } })
export class InSightDirective {
  readonly appInSight = output();
  #isOnScreen = false;

  constructor() {
    const sight = new IntersectionObserver((changes) => {
      this.#isOnScreen = changes.at(-1)!.isIntersecting;
      this.tell();
    });
    sight.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => sight.disconnect());
  }

  protected tell(): void {
    if (this.#isOnScreen && document.visibilityState === 'visible') this.appInSight.emit();
  }
}
