import { afterNextRender, Component, computed, DestroyRef, ElementRef, inject, input, signal } from '@angular/core';

/** One section with a title in an `app-scroll-nav-container`. */
@Component({
  selector: 'app-scroll-nav-section',
  host: { '[id]': 'uniqueId()', '[attr.title]': 'null', tabindex: '-1' },
  template: `
    <section>
      <h2>{{ title() }}</h2>
      <ng-content />
    </section>
  `,
  styles:
    ':host { display: block; outline: none; scroll-margin-top: 1rem; --panel-surface: var(--mat-sys-surface-container-lowest); }',
})
export class ScrollNavSectionComponent {
  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly title = input.required<string>();
  /** The element's id, which is also the fragment in the address. */
  readonly uniqueId = computed(() => this.title().replace(/\s/g, ''));
  /** Whether a part of the section is in view. */
  readonly active = signal(false);

  constructor() {
    const destroyed = inject(DestroyRef);
    afterNextRender(() => {
      const observer = new IntersectionObserver((entries) => this.active.set(entries.at(-1)!.isIntersecting));
      observer.observe(this.element);
      destroyed.onDestroy(() => observer.disconnect());
    });
  }
}
