import { DestroyRef, Directive, ElementRef, inject, output } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent, merge } from 'rxjs';

/** Events that prove that a user is present. An open window alone doesn't. */
const touches = ['pointermove', 'pointerdown', 'wheel', 'keydown'];
/**
 * How long after such an event the user counts as present, in milliseconds. The browser reports that an element is visible only
 * after the scrolling that made it visible.
 */
const presence = 1000;

/** Emits when the element is on the screen, the tab is in the foreground, and the user is active. */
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

  /** Emits once each time that the element becomes visible. */
  protected look(): void {
    const isInSight = this.#isOnScreen && document.visibilityState === 'visible';
    const isSeen = isInSight && performance.now() - this.#touchedAt < presence;
    if (isSeen && !this.#isTold) this.appInSight.emit();
    this.#isTold = isInSight && (this.#isTold || isSeen);
  }
}
