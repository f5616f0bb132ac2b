import { DestroyRef, Directive, ElementRef, inject, output } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent, merge, NEVER, Subject, switchMap, take } from 'rxjs';

/** An open window proves no reader: these do. */
const touches = ['pointermove', 'pointerdown', 'wheel', 'keydown'];

/** Tells when somebody uses the page while its element is on the screen, in a tab that is in front. */
@Directive({ selector: '[appInSight]', host: { '(document:visibilitychange)': 'look()' } })
export class InSightDirective {
  readonly appInSight = output();
  readonly #isInSight = new Subject<boolean>();
  #isOnScreen = false;

  constructor() {
    const sight = new IntersectionObserver((changes) => {
      this.#isOnScreen = changes.at(-1)!.isIntersecting;
      this.look();
    });
    sight.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => sight.disconnect());
    const touched = merge(...touches.map((name) => fromEvent(document, name, { capture: true }))).pipe(take(1));
    this.#isInSight
      .pipe(
        switchMap((isInSight) => (isInSight ? touched : NEVER)),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.appInSight.emit());
  }

  protected look(): void {
    this.#isInSight.next(this.#isOnScreen && document.visibilityState === 'visible');
  }
}
