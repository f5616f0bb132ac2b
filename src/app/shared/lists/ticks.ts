import { computed, signal } from '@angular/core';

/**
 * The rows that the user has selected with check boxes. They stay selected while the user looks at other pages.
 *
 *     <td class="tick"><input type="checkbox" [checked]="ticks.has(row)" (change)="ticks.toggle([row])" /></td>
 *
 * For the check box in the table's head, use `hasAll` and, for `indeterminate`, `hasPartOf`.
 */
export class Ticks<T> {
  readonly #idOf: (row: T) => unknown;
  readonly #ticked = signal(new Map<unknown, T>());

  /** The selected rows, in the order in which the user has selected them. */
  readonly rows = computed(() => [...this.#ticked().values()]);

  constructor(idOf: (row: T) => unknown) {
    this.#idOf = idOf;
  }

  has(row: T): boolean {
    return this.#ticked().has(this.#idOf(row));
  }

  hasAll(rows: readonly T[]): boolean {
    return rows.length > 0 && rows.every((row) => this.has(row));
  }

  hasPartOf(rows: readonly T[]): boolean {
    return rows.some((row) => this.has(row)) && !this.hasAll(rows);
  }

  /** Selects these rows, or deselects them if all of them were selected. */
  toggle(rows: readonly T[]): void {
    this.set(rows, !this.hasAll(rows));
  }

  set(rows: readonly T[], isTicked: boolean): void {
    const ticked = new Map(this.#ticked());
    for (const row of rows) {
      if (isTicked) ticked.set(this.#idOf(row), row);
      else ticked.delete(this.#idOf(row));
    }
    this.#ticked.set(ticked);
  }

  /** After a reload: keeps only those selected rows that still exist. */
  keepAmong(rows: readonly T[]): void {
    this.#ticked.set(new Map(rows.filter((row) => this.has(row)).map((row) => [this.#idOf(row), row])));
  }

  clear(): void {
    this.#ticked.set(new Map());
  }
}
