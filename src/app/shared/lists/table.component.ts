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
 * A list's table: write its `thead`, and a `tbody` over `list.shown()`. Where its columns don't fit, each row is a card.
 * The classes for its cells are told in `styles/_lists.scss`.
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
  /** Left out for a few rows that nobody sorts. */
  readonly list = input<DrawnList>();
  /** Its rows come page by page, not as the user scrolls. */
  readonly paged = input(false, { transform: booleanAttribute });

  constructor() {
    // A card has no heads above it: a cell that needs one takes it from here.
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
    // Drawn from the start again, it shows others.
    let drawn = 0;
    effect(() => {
      const before = drawn;
      drawn = this.list()?.shown().length ?? 0;
      if (drawn < before) this.#holdColumns(false);
    });
  }

  /** The columns stay as wide as they are, or rows would move sideways under the eyes of who reads them. */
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

  /** Where the last columns would be out of sight, the cells move together, and then get a limit where long names break. */
  #fit(): void {
    const { style } = this.#host;
    // Where rows are cards, there is no head.
    const isTooWide = () => (this.#table.tHead ?? this.#table).offsetWidth > this.#host.clientWidth + 1;
    for (const name of ['--cell-limit', '--cell-padding']) style.removeProperty(name);
    if (getComputedStyle(this.#host).overflowX !== 'visible' || !isTooWide()) return;
    style.setProperty('--cell-padding', '0.5rem');
    for (let share = 30; share > 5 && isTooWide(); share -= 5) style.setProperty('--cell-limit', `${share}cqi`);
  }

  /** The arrow keys go from one row to the next. */
  step(event: Event, by: 1 | -1): void {
    const openers = [...this.#host.querySelectorAll<HTMLElement>('.opens')];
    const place = openers.indexOf(event.target as HTMLElement);
    if (place < 0 || event.defaultPrevented) return;
    event.preventDefault();
    openers[place + by]?.focus();
  }
}
