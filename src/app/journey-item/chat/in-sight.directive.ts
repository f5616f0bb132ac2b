import { DestroyRef, Directive, ElementRef, inject, output } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent, merge } from 'rxjs';

/** An open window proves no reader: these do. */
const touches = ['pointermove', 'pointerdown', 'wheel', 'keydown'];
/** In milliseconds: what brings it into sight is over before the browser says that it is there. */
const presence = 1000;

/** Tells when somebody uses the page while its element is on the screen, in a tab that is in front. */
@Directive({ selector: '[appInSight]', host: { '(document:visibilitychange)': 'look()' } })
export class InSightDirective {
  readonly appInSight = output();
  #isOnScreen = false;
  #touchedAt = -Infinity;
  #isTold = false;

  constructor() {
    const sight = new IntersectionObserver((changes) => {
      this.#isOnScreen = changes.at(-1)!.isIntersecting;
      this.look();
    });
    sight.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => sight.disconnect());
    merge(...touches.map((name) => fromEvent(document, name)))
      .pipe(takeUntilDestroyed())
      .subscribe(() => {
        this.#touchedAt = performance.now();
        this.look();
      });
  }

  /** Once each time that it comes into sight. */
  protected look(): void {
    const isInSight = this.#isOnScreen && document.visibilityState === 'visible';
    const isSeen = isInSight && performance.now() - this.#touchedAt < presence;
    if (isSeen && !this.#isTold) this.appInSight.emit();
    this.#isTold = isInSight && (this.#isTold || isSeen);
  }
}
