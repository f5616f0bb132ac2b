import { LiveAnnouncer } from '@angular/cdk/a11y';
import { CdkDrag, CdkDragHandle, CdkDropList, CdkDropListGroup } from '@angular/cdk/drag-drop';
import { afterNextRender, Component, Directive, inject, Injector, input, output } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatIcon } from '@angular/material/icon';

import type { Move } from './ordering';

/**
 * Rows that the user can reorder, by dragging a handle, or by the arrow keys, Home and End while the handle has the focus:
 *
 *     <tbody [appOrderable]="list.shown()" (moved)="order.move($event)">
 *       @for (row of list.shown(); track row.id) {
 *         <tr [appOrderRow]="row">
 *           <td class="tick"><button [appOrderHandle]="row.name"></button></td>
 *
 * `order` is an `Ordering`, which saves each move. If the rows are saved together with a form, use `$event.shown` instead. The
 * elements needn't be table rows. Rows can be dragged between lists inside one `cdkDropListGroup`; `moved` then fires on the
 * list that gets the row.
 */
@Directive({
  selector: '[appOrderable]',
  hostDirectives: [
    { directive: CdkDropList, inputs: ['cdkDropListDisabled: fixed', 'cdkDropListOrientation: orientation'] },
  ],
})
export class OrderableDirective<T> {
  readonly #announcer = inject(LiveAnnouncer);
  readonly #injector = inject(Injector);
  readonly #list = inject<CdkDropList<unknown>>(CdkDropList);
  /** The order after a move that isn't rendered yet. A quick second key press continues from it. */
  #undrawn: readonly T[] | undefined;

  /** The rows in the order in which they are shown. */
  readonly rows = input.required<readonly T[]>({ alias: 'appOrderable' });
  readonly moved = output<Move<T>>();

  constructor() {
    this.#list.dropped
      .pipe(takeUntilDestroyed())
      .subscribe(({ item, currentIndex }) => this.put(item.data as T, currentIndex));
  }

  step(row: T, by: number): void {
    this.put(row, (this.#undrawn ?? this.rows()).indexOf(row) + by);
  }

  /** Moves a row to this position. Positions outside the list are limited to its first and last one. */
  put(row: T, wanted: number): void {
    const rows = this.#undrawn ?? this.rows();
    const others = rows.filter((other) => other !== row);
    const place = Math.max(0, Math.min(wanted, others.length));
    if (this.#list.disabled || rows[place] === row) return;
    const shown = [...others.slice(0, place), row, ...others.slice(place)];
    this.#undrawn = shown;
    afterNextRender(() => (this.#undrawn = undefined), { injector: this.#injector });
    this.moved.emit({ row, shown });
    void this.#announcer.announce(`Place ${place + 1} of ${others.length + 1}`);
  }
}

@Directive({
  selector: '[appOrderRow]',
  hostDirectives: [{ directive: CdkDrag, inputs: ['cdkDragData: appOrderRow'] }],
})
export class OrderRowDirective {
  constructor() {
    inject(CdkDrag).previewContainer = 'parent';
  }
}

const steps: Record<string, number | undefined> = {
  ArrowUp: -1,
  ArrowLeft: -1,
  ArrowDown: 1,
  ArrowRight: 1,
  Home: -Infinity,
  End: Infinity,
};

/** The handle of a row: `[appOrderHandle]` is the row's name for screen readers. Own content replaces the icon. */
@Component({
  selector: 'button[appOrderHandle]',
  imports: [MatIcon],
  hostDirectives: [CdkDragHandle],
  host: {
    type: 'button',
    class: 'order-handle',
    title: 'Drag, or use the arrow keys',
    '[attr.aria-label]': '"Move " + name()',
    '(keydown)': 'step($event)',
  },
  template: `<ng-content><mat-icon svgIcon="unfold_more" aria-hidden="true" /></ng-content>`,
})
export class OrderHandleComponent {
  readonly #list = inject<OrderableDirective<unknown>>(OrderableDirective);
  readonly #row = inject<CdkDrag<unknown>>(CdkDrag);

  readonly name = input.required<string>({ alias: 'appOrderHandle' });

  protected step(event: KeyboardEvent): void {
    const by = steps[event.key];
    if (!by || event.altKey) return;
    event.preventDefault();
    this.#list.step(this.#row.data, by);
  }
}

/** The directives for a list that the user can reorder: `imports: [orderParts]`. */
export const orderParts = [CdkDropListGroup, OrderableDirective, OrderHandleComponent, OrderRowDirective] as const;
