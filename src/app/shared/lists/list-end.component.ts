import { afterRenderEffect, Component, ElementRef, inject, input, output } from '@angular/core';

/** Stands below a long list that is drawn piece by piece, and tells when the user comes near its end. */
@Component({ selector: 'app-list-end', template: '' })
export class ListEndComponent {
  /** How many rows there are above it, where a piece may be too short to push it out of sight: it then tells again. */
  readonly drawn = input(0);
  readonly reached = output<void>();

  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    afterRenderEffect((onCleanup) => {
      this.drawn();
      const observer = new IntersectionObserver(([entry]) => entry!.isIntersecting && this.reached.emit(), {
        scrollMargin: '1000px',
      });
      observer.observe(nativeElement);
      onCleanup(() => observer.disconnect());
    });
  }
}
