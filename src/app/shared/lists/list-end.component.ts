import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  output,
} from '@angular/core';

/** Stands below a long list that is drawn piece by piece, and tells when the user comes near its end. */
@Component({ selector: 'app-list-end', changeDetection: ChangeDetectionStrategy.OnPush, template: '' })
export class ListEndComponent {
  readonly reached = output<void>();

  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    const destroyed = inject(DestroyRef);
    afterNextRender(() => {
      const observer = new IntersectionObserver(([entry]) => entry!.isIntersecting && this.reached.emit(), {
        scrollMargin: '600px',
      });
      observer.observe(nativeElement);
      destroyed.onDestroy(() => observer.disconnect());
    });
  }
}
