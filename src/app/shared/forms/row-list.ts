import { signal, untracked } from '@angular/core';
import { type AbstractControl, FormArray } from '@angular/forms';

interface Options {
  onlySelf?: boolean;
  emitEvent?: boolean;
}

/**
 * Rows of a form that the user adds, removes and puts in order. It takes as many rows as a record brings, so an `Editor`
 * treats it as one field: give it values with the members of a row, in their order.
 */
export class RowList<Row extends AbstractControl> extends FormArray<Row> {
  readonly #newRow: () => Row;
  readonly #rows = signal<Row[]>([]);
  readonly #trash = signal<Row[]>([]);

  readonly rows = this.#rows.asReadonly();
  /** What has been removed, the latest last. */
  readonly trash = this.#trash.asReadonly();

  constructor(newRow: () => Row) {
    super([]);
    this.#newRow = newRow;
  }

  add(row: Row = this.#newRow()): void {
    this.arrange([...this.#rows(), row]);
  }

  remove(row: Row | undefined = this.#rows().at(-1)): void {
    if (!row) return;
    this.#trash.update((trash) => [...trash, row]);
    this.arrange(this.#rows().filter((other) => other !== row));
  }

  /** The row that was removed last comes back, at the end. */
  restore(): void {
    const row = this.#trash().at(-1);
    this.#trash.update((trash) => trash.slice(0, -1));
    if (row) this.add(row);
  }

  /** For `(moved)` of an `appOrderable`. */
  arrange(rows: Row[]): void {
    this.#hold(rows);
    this.markAsDirty();
    this.updateValueAndValidity();
  }

  override reset(value?: Parameters<FormArray<Row>['reset']>[0], options?: Options): void {
    this.#fit(value);
    super.reset(value ?? undefined, options);
  }

  override patchValue(value: Parameters<FormArray<Row>['patchValue']>[0], options?: Options): void {
    this.#fit(value);
    super.patchValue(value ?? [], options);
  }

  #fit(value: unknown): void {
    const length = Array.isArray(value) ? value.length : 0;
    const before = untracked(this.#rows);
    this.#hold(Array.from({ length }, (_none, place) => before[place] ?? this.#newRow()));
  }

  #hold(rows: Row[]): void {
    this.clear({ emitEvent: false });
    for (const row of rows) this.push(row, { emitEvent: false });
    this.#rows.set(rows);
  }
}
