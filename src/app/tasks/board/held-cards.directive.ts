import { CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { Directive, inject, input, type OnChanges, type SimpleChanges } from '@angular/core';

import type { Task } from '../task.model';

/** Cards come and go by themselves: in a column, the one that somebody reads or writes on stays where it is on the screen. */
@Directive({ selector: 'cdk-virtual-scroll-viewport[appHeldCards]' })
export class HeldCardsDirective implements OnChanges {
  readonly #column = inject(CdkVirtualScrollViewport, { self: true });

  readonly tasks = input.required<readonly Task[]>({ alias: 'appHeldCards' });
  /** The height of a card. */
  readonly itemSize = input.required<number>();

  ngOnChanges({ tasks }: SimpleChanges<HeldCardsDirective>): void {
    if (!tasks || tasks.firstChange) return;
    const [before, now, size] = [tasks.previousValue, tasks.currentValue, this.itemSize()];
    const element = this.#column.elementRef.nativeElement;
    const offset = element.scrollTop;
    const placeOf = (card: Element) =>
      Math.round((offset + card.getBoundingClientRect().top - element.getBoundingClientRect().top) / size);
    const places = new Map(now.map(({ maintenanceId }, place) => [maintenanceId, place]));
    const placeNow = (place: number) => places.get(before[place]?.maintenanceId ?? 0) ?? -1;

    // What was just done has gone below, and nobody follows it there: the next card takes its place.
    const left = element.querySelector('task-list-item:focus-within');
    if (left && now[placeNow(placeOf(left))]?.isOver && placeNow(placeOf(left)) > placeOf(left))
      left.nextElementSibling?.querySelector<HTMLElement>('.issue')?.focus({ preventScroll: true });

    const written = element.querySelector('task-list-item:has(textarea:focus)');
    if (!offset && !written) return;
    const first = written ? placeOf(written) : Math.round(offset / size);
    if (before[first]?.maintenanceId === now[first]?.maintenanceId) return;
    const held = before.findIndex(
      (_task, place) => place >= first && now[placeNow(place)] && (written || !now[placeNow(place)]!.isOver),
    );
    if (held < 0) return;
    // Before the cards are drawn anew: one that is out of sight for a moment would lose the focus.
    const spacer = element.querySelector<HTMLElement>('.cdk-virtual-scroll-spacer')!;
    spacer.style.height = `${now.length * size}px`;
    element.scrollTop = offset + (placeNow(held) - held) * size;
    this.#column.checkViewportSize();
  }
}
