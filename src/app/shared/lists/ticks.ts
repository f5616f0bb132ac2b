import { computed, signal } from '@angular/core';

/**
 * The rows that the user has ticked. They stay ticked while other pages are shown, until `clear`.
 *
 *     <td class="tick"><input type="checkbox" [checked]="ticks.has(row)" (change)="ticks.toggle([row])" /></td>
 *
 * The box in the head does the same for the rows shown, with `hasAll` and (for `indeterminate`) `hasPartOf`.
 */
export class Ticks<T> {
  readonly #idOf: (row: T) => unknown;
  readonly #ticked = signal(new Map<unknown, T>());

  /** In the order in which they were ticked. */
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

  /** Ticks them all, or none of them when all were ticked. */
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

  /** For a list that was cleared when it was asked for: what the user has ticked since stays so, as far as it has come again. */
  keepAmong(rows: readonly T[]): void {
    this.#ticked.set(new Map(rows.filter((row) => this.has(row)).map((row) => [this.#idOf(row), row])));
  }

  clear(): void {
    this.#ticked.set(new Map());
  }
}
