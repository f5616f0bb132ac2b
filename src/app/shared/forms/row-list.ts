import { signal, untracked } from '@angular/core';
import { type AbstractControl, FormArray } from '@angular/forms';

interface Options {
  onlySelf?: boolean;
  emitEvent?: boolean;
}

/**
 * A `FormArray` whose rows the user can add, remove and reorder. It creates as many rows as its new value has. An `Editor`
 * treats it as one field and compares it as text, so the values of a row need the same names in the same order as its controls.
 */
export class RowList<Row extends AbstractControl> extends FormArray<Row> {
  readonly #newRow: () => Row;
  readonly #rows = signal<Row[]>([]);
  readonly #trash = signal<Row[]>([]);

  readonly rows = this.#rows.asReadonly();
  /** The removed rows. The newest is the last. */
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

  /** Puts the last removed row back, at the end of the list. */
  restore(): void {
    const row = this.#trash().at(-1);
    this.#trash.update((trash) => trash.slice(0, -1));
    if (row) this.add(row);
  }

  /** Sets the rows in their new order. Use it for `(moved)` of an `appOrderable`. */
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
