import { afterRenderEffect, Component, ElementRef, inject, input, output } from '@angular/core';

/** In milliseconds. The rows that were just drawn can be used before the next ones are drawn. */
const pause = 200;

/** Infinite scrolling: stands below a long list and reports when the user comes near its end. */
@Component({ selector: 'app-list-end', template: '' })
export class ListEndComponent {
  /** The number of drawn rows. If it has changed and the end is still in view, `reached` fires again. */
  readonly drawn = input(0);
  /** While newer rows are loading, no old rows are added in advance, only when the end itself is in view. */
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
