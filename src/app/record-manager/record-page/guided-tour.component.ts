import { CdkTrapFocus } from '@angular/cdk/a11y';
import { Overlay, type OverlayRef } from '@angular/cdk/overlay';
import { TemplatePortal } from '@angular/cdk/portal';
import {
  afterEveryRender,
  Component,
  DestroyRef,
  inject,
  input,
  output,
  signal,
  type TemplateRef,
  viewChild,
  ViewContainerRef,
} from '@angular/core';

import { buttonParts } from '../../shared/page/button-parts';

export interface TourStep {
  /** The `data-tour` attribute of the element that this step explains. */
  anchor: string;
  title: string;
  content: string;
  hint?: string;
}

type Styles = Record<string, string>;
const equal = (a: Styles, b: Styles) => JSON.stringify(a) === JSON.stringify(b);

const gap = 12;
const cardWidth = 300;

/** A guided tour. It explains the elements of a page one after the other and dims the rest. */
@Component({
  selector: 'app-guided-tour',
  imports: [buttonParts, CdkTrapFocus],
  templateUrl: './guided-tour.component.html',
  styleUrl: './guided-tour.component.scss',
  host: { '(window:resize)': 'place()' },
})
export class GuidedTourComponent {
  readonly #overlay = inject(Overlay);
  readonly #view = inject(ViewContainerRef);
  private readonly card = viewChild.required<TemplateRef<unknown>>('card');
  #open: OverlayRef | undefined;

  readonly steps = input.required<TourStep[]>();
  /** Emits when the tour ends, by a button or the Escape key. */
  readonly tourEnd = output();

  readonly index = signal(0);
  readonly spot = signal<Styles>({}, { equal });
  readonly position = signal<Styles>({}, { equal });

  constructor() {
    inject(DestroyRef).onDestroy(() => this.#open?.dispose());
    // The explained element can move while the page is still loading, so the position is updated after every render.
    afterEveryRender({ read: () => this.place() });
  }

  start(): void {
    this.#open?.dispose();
    this.#open = this.#overlay.create({
      hasBackdrop: true,
      backdropClass: 'cdk-overlay-transparent-backdrop',
      positionStrategy: this.#overlay.position().global(),
    });
    this.#open.attach(new TemplatePortal(this.card(), this.#view));
    this.#open.keydownEvents().subscribe(({ key }) => {
      if (key === 'Escape') this.end();
    });
    this.go(0);
  }

  go(index: number): void {
    if (index >= this.steps().length) return this.end();
    this.index.set(index);
    this.place();
  }

  end(): void {
    this.#open?.dispose();
    this.#open = undefined;
    this.tourEnd.emit();
  }

  /** Places the card below the explained element, or above it if there is more room. */
  place(): void {
    const anchor = this.#open && this.#anchor();
    if (!anchor) return;
    if (!isInView(anchor)) anchor.scrollIntoView({ block: 'center' });
    const rect = anchor.getBoundingClientRect();
    const { innerWidth, innerHeight } = window;
    const px = (value: number) => `${Math.round(value)}px`;
    const left = px(Math.max(gap, Math.min(rect.left, innerWidth - cardWidth - gap)));
    this.spot.set({
      left: px(rect.left - 4),
      top: px(rect.top - 4),
      width: px(rect.width + 8),
      height: px(rect.height + 8),
    });
    const below = rect.bottom < innerHeight / 2;
    this.position.set(
      below ? { left, top: px(rect.bottom + gap) } : { left, bottom: px(innerHeight - rect.top + gap) },
    );
  }

  #anchor(): Element | null {
    return document.querySelector(`[data-tour="${this.steps()[this.index()]!.anchor}"]`);
  }
}

function isInView(element: Element): boolean {
  const { top, bottom } = element.getBoundingClientRect();
  return top > 0 && bottom < window.innerHeight;
}
