import { LiveAnnouncer } from '@angular/cdk/a11y';
import { CdkDrag, CdkDragHandle, CdkDropList, CdkDropListGroup } from '@angular/cdk/drag-drop';
import { afterNextRender, Component, Directive, inject, Injector, input, output } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatIcon } from '@angular/material/icon';

import type { Move } from './ordering';

/**
 * Rows that the user puts in order, by dragging a handle or with the arrow keys, Home and End on it:
 *
 *     <tbody [appOrderable]="list.shown()" (moved)="order.move($event)">
 *       @for (row of list.shown(); track row.id) {
 *         <tr [appOrderRow]="row">
 *           <td class="tick"><button [appOrderHandle]="row.name"></button></td>
 *
 * `order` is an `Ordering`; rows that are saved with their form take `$event.shown`. Any elements will do. Lists inside one
 * `cdkDropListGroup` exchange rows, and the one that gets a row tells of it.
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
  /** Until the page has drawn a move: the next key may come before that, and goes on from there. */
  #undrawn: readonly T[] | undefined;

  /** The rows as they are shown. */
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

  /** A place beyond either end is that end. */
  put(row: T, wanted: number): void {
    const rows = this.#undrawn ?? this.rows();
    const others = rows.filter((one) => one !== row);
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

/** What a row is moved by. It is given the row's name; content of its own stands in place of the icon. */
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

/** For the `imports` of a component with such a list. */
export const orderParts = [CdkDropListGroup, OrderableDirective, OrderHandleComponent, OrderRowDirective] as const;
