import { LiveAnnouncer } from '@angular/cdk/a11y';
import { inject, signal } from '@angular/core';
import type { Sort } from '@angular/material/sort';

const names = new Intl.Collator('en', { numeric: true, sensitivity: 'base' });

/** The column that the user has sorted a table by: `<table matSort (matSortChange)="order.change($event)">`. */
export class TableOrder {
  readonly #announcer = inject(LiveAnnouncer);
  readonly #sort = signal<Sort>({ active: '', direction: '' });

  change(sort: Sort): void {
    this.#sort.set(sort);
    void this.#announcer.announce(sort.direction ? `Sorted ${sort.direction}ending` : 'Sorting cleared');
  }

  /** The rows in that order, empty cells last; unsorted they stay as they came. */
  of<T>(rows: T[], cell: (row: T, column: string) => string | number | null | undefined): T[] {
    const { active, direction } = this.#sort();
    if (!direction) return rows;
    const text = (row: T) => String(cell(row, active) ?? '');
    const turn = direction === 'asc' ? 1 : -1;
    return rows
      .map((row) => ({ row, text: text(row) }))
      .sort((one, other) => Number(!one.text) - Number(!other.text) || turn * names.compare(one.text, other.text))
      .map(({ row }) => row);
  }
}
