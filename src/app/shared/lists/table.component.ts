import {
  afterEveryRender,
  afterNextRender,
  booleanAttribute,
  Component,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
} from '@angular/core';

import { ListEndComponent } from './list-end.component';
import type { ListView } from './list-view';

type DrawnList = Pick<ListView<unknown>, 'rows' | 'shown' | 'loading' | 'drawMore' | 'order' | 'sortBy'>;

/**
 * The table of a list. Write a `thead`, and a `tbody` with the rows of `list.shown()`. On narrow windows, each row is shown as
 * a card. `styles/_lists.scss` explains the classes for cells.
 */
@Component({
  selector: 'app-table',
  imports: [ListEndComponent],
  host: { '(keydown.arrowdown)': 'step($event, 1)', '(keydown.arrowup)': 'step($event, -1)' },
  template: `
    <table class="list">
      <ng-content />
    </table>
    @if (list(); as list) {
      @if (!paged() && list.shown().length < list.rows().length) {
        <app-list-end [drawn]="list.shown().length" [loading]="list.loading()" (reached)="drawMore(list)" />
      }
    }
  `,
})
export class TableComponent {
  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** Leave it out for a short table that can't be sorted. */
  readonly list = input<DrawnList>();
  /** For a list with an `app-pager`: no rows are added while the user scrolls. */
  readonly paged = input(false, { transform: booleanAttribute });

  constructor() {
    // Cards have no column headings. Their cells show the heading from these CSS variables.
    afterEveryRender({
      write: () => {
        for (const head of this.#table.tHead?.rows[0]?.cells ?? []) {
          this.#host.style.setProperty(`--head-${head.cellIndex + 1}`, JSON.stringify(head.textContent.trim()));
        }
      },
    });
    const size = new ResizeObserver(() => requestAnimationFrame(() => this.#fit()));
    afterNextRender(() => {
      for (const box of [this.#host, this.#table]) size.observe(box);
    });
    inject(DestroyRef).onDestroy(() => size.disconnect());
    // Fewer rows than before means that the list was filtered or sorted, so the columns are measured anew.
    let drawn = 0;
    effect(() => {
      const before = drawn;
      drawn = this.list()?.shown().length ?? 0;
      if (drawn < before) this.#holdColumns(false);
    });
  }

  /** Fixes the widths of the columns before rows are added. Otherwise the columns could move while the user reads. */
  protected drawMore(list: DrawnList): void {
    this.#holdColumns(true);
    list.drawMore();
  }

  #holdColumns(isHeld: boolean): void {
    const heads = [...(this.#table.tHead?.rows[0]?.cells ?? [])];
    const widths = heads.map((head) => (isHeld ? head.getBoundingClientRect().width : 0));
    const whole = widths.reduce((sum, width) => sum + width, 0);
    heads.forEach((head, column) => (head.style.width = whole ? `${(100 * widths[column]!) / whole}%` : ''));
  }

  get #table(): HTMLTableElement {
    return this.#host.querySelector('table')!;
  }

  /** If the table is wider than the page, it first reduces the padding of the cells, and then limits their widths. */
  #fit(): void {
    const { style } = this.#host;
    // Cards have no table head.
    const isTooWide = () => (this.#table.tHead ?? this.#table).offsetWidth > this.#host.clientWidth + 1;
    for (const name of ['--cell-limit', '--cell-padding']) style.removeProperty(name);
    if (getComputedStyle(this.#host).overflowX !== 'visible' || !isTooWide()) return;
    style.setProperty('--cell-padding', '0.5rem');
    for (let share = 30; share > 5 && isTooWide(); share -= 5) style.setProperty('--cell-limit', `${share}cqi`);
  }

  /** The up and down arrows move the focus from row to row. */
  step(event: Event, by: 1 | -1): void {
    const openers = [...this.#host.querySelectorAll<HTMLElement>('.opens')];
    const place = openers.indexOf(event.target as HTMLElement);
    if (place < 0 || event.defaultPrevented) return;
    event.preventDefault();
    openers[place + by]?.focus();
  }
}
