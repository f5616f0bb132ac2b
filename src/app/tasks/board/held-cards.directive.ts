import { CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { Directive, inject, input, type OnChanges, type SimpleChanges } from '@angular/core';

import type { Task } from '../task.model';

/**
 * Keeps the card in place that the user is reading or writing on, when colleagues' changes add or remove cards above it in the
 * column.
 */
@Directive({ selector: 'cdk-virtual-scroll-viewport[appHeldCards]' })
export class HeldCardsDirective implements OnChanges {
  readonly #column = inject(CdkVirtualScrollViewport, { self: true });

  readonly tasks = input.required<readonly Task[]>({ alias: 'appHeldCards' });
  /** The height of a card in pixels. */
  readonly itemSize = input.required<number>();

  ngOnChanges({ tasks }: SimpleChanges<HeldCardsDirective>): void {
    if (!tasks || tasks.firstChange) return;
    const [before, now, size] = [tasks.previousValue, tasks.currentValue, this.itemSize()];
    const element = this.#column.elementRef.nativeElement;
    const offset = element.scrollTop;
    const written = element.querySelector('task-list-item:has(textarea:focus)');
    if (!offset && !written) return;
    const top = written ? written.getBoundingClientRect().top - element.getBoundingClientRect().top : 0;
    const first = Math.round((offset + top) / size);
    if (before[first]?.maintenanceId === now[first]?.maintenanceId) return;

    const places = new Map(now.map(({ maintenanceId }, place) => [maintenanceId, place]));
    const held = before.findIndex(({ maintenanceId }, place) => place >= first && places.has(maintenanceId));
    if (held < 0) return;
    // This must happen before the cards are rendered again. A card that disappears even for a moment would lose the focus.
    const spacer = element.querySelector<HTMLElement>('.cdk-virtual-scroll-spacer')!;
    spacer.style.height = `${now.length * size}px`;
    element.scrollTop = offset + (places.get(before[held]!.maintenanceId)! - held) * size;
    this.#column.checkViewportSize();
  }
}
