import { computed, linkedSignal } from '@angular/core';

/** Rows that are all at hand, page by page under an `app-pager`. Other rows, or another size, start at the first page. */
export class Pages<T> {
  readonly #rows: () => readonly T[];

  readonly #size: () => number;
  readonly page = linkedSignal({ source: () => [this.#rows(), this.size], computation: () => 1 });
  readonly shown = computed(() => this.#rows().slice((this.page() - 1) * this.size, this.page() * this.size));

  constructor(rows: () => readonly T[], size: number | (() => number)) {
    this.#rows = rows;
    this.#size = typeof size === 'number' ? () => size : size;
  }

  get size(): number {
    return this.#size();
  }
}
