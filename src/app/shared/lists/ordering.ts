import { inject, linkedSignal } from '@angular/core';
import { lastValueFrom, type Observable } from 'rxjs';

import type { ListSource } from '../../core/loaded-list';
import { NoticeService } from '../../core/notices/notice.service';
import { arranged } from './order.model';

/** What the user did in an `appOrderable`. */
export interface Move<T> {
  row: T;
  /** The rows of the list that it has come to, as they are shown from now on. */
  shown: T[];
}

/** Gets all rows in their new order, and those among which the move was made. */
type SaveOrder<T> = (rows: T[], moved: T[]) => Observable<unknown>;

/**
 * A list whose order the user makes. It shows a new order at once, saves one order after the other, and after a failure
 * tells it and goes back to the last that was stored. It is a list source itself: put a `ListView` over it to search.
 */
export class Ordering<T> implements ListSource<T> {
  readonly #notices = inject(NoticeService);
  readonly #source: ListSource<T>;
  readonly #save: SaveOrder<T>;
  readonly #stored = linkedSignal(() => this.#source.rows());
  /** Rows that arrive while an order is on its way don't know of it yet. */
  readonly #shown = linkedSignal<readonly T[], readonly T[]>({
    source: () => this.#source.rows(),
    computation: (rows, before) => (before && this.#waiting ? before.value : rows),
  });
  #waiting = 0;
  #saving = Promise.resolve(true);

  readonly rows = this.#shown.asReadonly();

  constructor(source: ListSource<T>, save: SaveOrder<T>) {
    this.#source = source;
    this.#save = save;
  }

  loading(): boolean {
    return this.#source.loading();
  }

  failure(): string {
    return this.#source.failure();
  }

  retry(): void {
    this.#source.retry();
  }

  /** For `(moved)`. */
  move({ shown }: Pick<Move<T>, 'shown'>): void {
    this.change(arranged(this.rows(), shown), this.#save, shown);
  }

  /** For a change that is more than a move, or that has a request of its own. */
  change(rows: T[], save = this.#save, moved = rows): void {
    this.#shown.set(rows);
    this.#waiting++;
    // What was moved on top of an order that fails goes back with it.
    this.#saving = this.#saving
      .then((isStored) => isStored && this.#send(rows, () => save(rows, moved)))
      .finally(() => this.#waiting--);
  }

  async #send(rows: T[], save: () => Observable<unknown>): Promise<boolean> {
    try {
      await lastValueFrom(save(), { defaultValue: undefined });
      this.#stored.set(rows);
      return true;
    } catch (failure) {
      this.#shown.set(this.#stored());
      this.#saving = Promise.resolve(true);
      this.#notices.failed(failure);
      return false;
    }
  }
}
