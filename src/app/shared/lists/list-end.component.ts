import { afterRenderEffect, Component, ElementRef, inject, input, output } from '@angular/core';

/** In milliseconds: what the page has just shown can be used first. */
const pause = 200;

/** Stands below a long list that is drawn piece by piece, and tells when the user comes near its end. */
@Component({ selector: 'app-list-end', template: '' })
export class ListEndComponent {
  /** How many rows there are above it, where a piece may be too short to push it out of sight: it then tells again. */
  readonly drawn = input(0);
  /** Newer rows are on their way: they come first, so only who sees the end gets more of the old ones. */
  readonly loading = input(false);
  readonly reached = output<void>();

  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    afterRenderEffect((onCleanup) => {
      this.drawn();
      this.loading();
      let later: ReturnType<typeof setTimeout> | undefined;
      const tell = () => {
        clearTimeout(later);
        this.reached.emit();
      };
      const observers = [
        new IntersectionObserver(
          (entries) => {
            clearTimeout(later);
            if (entries.at(-1)!.isIntersecting && !this.loading()) later = setTimeout(tell, pause);
          },
          { scrollMargin: '1000px' },
        ),
        new IntersectionObserver((entries) => entries.at(-1)!.isIntersecting && tell()),
      ];
      for (const observer of observers) observer.observe(nativeElement);
      onCleanup(() => {
        clearTimeout(later);
        for (const observer of observers) observer.disconnect();
      });
    });
  }
}
