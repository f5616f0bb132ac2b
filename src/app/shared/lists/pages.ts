import { computed, linkedSignal } from '@angular/core';

/** Rows that are all at hand, page by page under an `app-pager`. Other rows start at the first page. */
export class Pages<T> {
  readonly #rows: () => readonly T[];

  readonly size: number;
  readonly page = linkedSignal({ source: () => this.#rows(), computation: () => 1 });
  readonly shown = computed(() => this.#rows().slice((this.page() - 1) * this.size, this.page() * this.size));

  constructor(rows: () => readonly T[], size: number) {
    this.#rows = rows;
    this.size = size;
  }
}
