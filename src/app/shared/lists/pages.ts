import { computed, linkedSignal } from '@angular/core';

/**
 * Divides loaded rows into pages, for an `app-pager`. When the rows or the page size change, it goes back to the first page.
 * With `keepsPage`, for rows that are edited in place, it stays on the page if that still exists.
 */
export class Pages<T> {
  readonly #rows: () => readonly T[];
  readonly #size: () => number;
  readonly #keepsPage: boolean;

  readonly page = linkedSignal<number, number>({
    source: () => Math.ceil(this.#rows().length / this.size) || 1,
    computation: (last, before) => (this.#keepsPage && before ? Math.min(last, before.value) : 1),
  });
  readonly total = computed(() => this.#rows().length);
  readonly shown = computed(() => this.#rows().slice((this.page() - 1) * this.size, this.page() * this.size));

  constructor(rows: () => readonly T[], size: number | (() => number), { keepsPage = false } = {}) {
    this.#rows = rows;
    this.#size = typeof size === 'number' ? () => size : size;
    this.#keepsPage = keepsPage;
  }

  get size(): number {
    return this.#size();
  }
}
