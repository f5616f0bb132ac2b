import { Component, computed, input, linkedSignal, output } from '@angular/core';

import { buttonParts } from '../page/button-parts';

/**
 * The buttons for a list with pages: `<app-pager [page]="1" [perPage]="50" [total]="312" (pageChange)="load($event)" />`.
 * Its content (a choice of the page size, for example) is shown before the buttons.
 */
@Component({
  selector: 'app-pager',
  imports: [buttonParts],
  host: { role: 'group', 'aria-label': 'Pages' },
  template: `
    <ng-content />
    <div>
      <span role="status">{{ range() }}</span>
      @for (turn of turns(); track turn.name) {
        <button
          matIconButton
          type="button"
          disabledInteractive
          [attr.aria-label]="turn.name"
          [disabled]="turn.to === from()"
          (click)="turnTo(turn.to)"
        >
          <mat-icon [svgIcon]="turn.icon" />
        </button>
      }
    </div>
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: end;
      color: var(--mat-sys-on-surface-variant);
      white-space: nowrap;
    }
    div {
      display: flex;
      align-items: center;
    }
    span {
      margin-inline: 0.5rem;
    }
  `,
})
export class PagerComponent {
  /** The page that is shown, counted from 1. Change it when the next page has been loaded. */
  readonly page = input.required<number>();
  readonly perPage = input.required<number>();
  readonly total = input.required<number>();
  /** Whether a page is being loaded. Further clicks on "Next page" then count from that page, not from the one shown. */
  readonly coming = input(false);
  readonly pageChange = output<number>();

  readonly #asked = linkedSignal(() => this.page());
  protected readonly from = computed(() => (this.coming() ? this.#asked() : this.page()));

  protected readonly range = computed(() => {
    const end = Math.min(this.page() * this.perPage(), this.total());
    const start = Math.min((this.page() - 1) * this.perPage() + 1, end);
    const [from, to, all] = [start, end, this.total()].map((count) => count.toLocaleString('en-US'));
    return `${from} – ${to} of ${all}`;
  });
  protected readonly turns = computed(() => {
    const last = Math.max(1, Math.ceil(this.total() / this.perPage()));
    return [
      { name: 'First page', icon: 'first_page', to: 1 },
      { name: 'Previous page', icon: 'chevron_left', to: Math.max(1, this.from() - 1) },
      { name: 'Next page', icon: 'chevron_right', to: Math.min(last, this.from() + 1) },
      { name: 'Last page', icon: 'last_page', to: last },
    ];
  });

  protected turnTo(page: number): void {
    if (page === this.from()) return;
    this.#asked.set(page);
    this.pageChange.emit(page);
  }
}
