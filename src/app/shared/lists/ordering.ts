import { computed, inject, linkedSignal, signal } from '@angular/core';
import { defer, EMPTY, endWith, ignoreElements, map, type Observable } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import type { ListSource } from '../../core/requests/loaded-list';
import { Gone, injectOnNewest } from '../../core/requests/newest';
import { arranged } from './order.model';

/** The move of a row, as `appOrderable` reports it. */
export interface Move<T> {
  row: T;
  /** All rows of the list after the move. */
  shown: T[];
}

interface Change<T> {
  /** The changed row. If a colleague has deleted it, the change fails. */
  row?: T;
  /** Applies the change to a list. It must be idempotent, and must also work with a newer version of the list. */
  step(rows: T[]): T[];
  /** Saves the change. It gets all rows after the change and before it. */
  save(rows: T[], before: T[]): Observable<unknown>;
}

/** A `LoadedList`, or an object with these methods of it. */
interface OrderSource<T> extends ListSource<T> {
  /** Reads the rows from the server. */
  newest(): Observable<T[]>;
  /** Sets the new order in the source too. Without it, only this `Ordering` shows the new order. */
  set?(rows: T[]): void;
}

interface OrderRules<T> {
  /** The name of the field with the id of a row. */
  id: keyof T;
  /** Saves a `move`. It gets all rows in their new order, the rows that were shown during the move, and all rows before it. */
  save?(rows: T[], moved: T[], before: T[]): Observable<unknown>;
}

/**
 * Repeats a move in a newer version of the list. The row gets its place after the same neighbour, or after the nearest one
 * above that still exists. A row that was moved to the end comes to the end.
 */
export function moveStep<T>(id: keyof T, { row, shown }: Move<T>): Change<T>['step'] {
  const ids = shown.map((shownRow) => shownRow[id]);
  const idsAbove = ids.slice(0, ids.indexOf(row[id])).reverse();
  return (rows) => {
    const byId = new Map(rows.map((other) => [other[id], other]));
    const moved = byId.get(row[id]);
    if (!moved) return rows;
    const others = rows.filter((other) => other !== moved && ids.includes(other[id]));
    const neighbour = idsAbove.find((idAbove) => byId.has(idAbove));
    const isLast = ids.at(-1) === row[id];
    const place = isLast ? others.length : others.findIndex((other) => other[id] === neighbour) + 1;
    return arranged(rows, others.toSpliced(place, 0, moved));
  };
}

/**
 * While a request is running, events can add, change and delete rows on the page. The `answer` may not contain these changes
 * yet, so they are applied to it. `before` are the rows of the page at the time of the request, `now` the present ones.
 */
function withEvents<T>(id: keyof T, answer: T[], before: readonly T[], now: readonly T[]): T[] {
  const find = (rows: readonly T[], row: T) => rows.find((other) => other[id] === row[id]);
  const added = now.filter((row) => !find(before, row) && !find(answer, row));
  const others = answer.flatMap((row) => {
    const present = find(now, row);
    return present === find(before, row) ? row : (present ?? []);
  });
  return [...others, ...added];
}

/**
 * A list that the user can put in order. It shows a new order at once, and saves the changes one after the other. Each change
 * is applied to the newest stored list, so that the changes of colleagues are kept (optimistic locking). If a save fails, the
 * user sees the error and the stored order. An `Ordering` is a list source itself: for a search field, make a `ListView` of it.
 */
export class Ordering<T> implements ListSource<T> {
  readonly #notices = inject(NoticeService);
  readonly #onNewest = injectOnNewest({ blocks: false });
  readonly #source: OrderSource<T>;
  readonly #rules: OrderRules<T>;
  readonly #stored = linkedSignal(() => [...this.#source.rows()]);
  /** The changes that aren't saved yet. */
  readonly #changes = signal<Change<T>[]>([]);

  readonly rows = computed<readonly T[]>(() => this.#changes().reduce((rows, { step }) => step(rows), this.#stored()));

  constructor(source: OrderSource<T>, rules: OrderRules<T>) {
    this.#source = source;
    this.#rules = rules;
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

  /** Handles the event `moved` of an `appOrderable`. */
  move(move: Move<T>): void {
    const { id } = this.#rules;
    const shown = new Set(move.shown.map((row) => row[id]));
    this.change({
      row: move.row,
      step: moveStep(id, move),
      save: (rows, before) => {
        const moved = rows.filter((row) => shown.has(row[id]));
        return this.#rules.save?.(rows, moved, before) ?? EMPTY;
      },
    });
  }

  /** For a change that isn't a move, or that has its own request. */
  change(change: Change<T>): void {
    const { id } = this.#rules;
    const { row, step, save } = change;
    const holdsIt = (rows: readonly T[]) => !row || rows.some((other) => other[id] === row[id]);
    const show = (rows: T[]) => {
      // The page may show another list in the meantime.
      if (!holdsIt(this.#stored())) return;
      if (this.#source.set) this.#source.set(rows);
      else this.#stored.set(rows);
    };
    // `newest` is called at once, while the page still shows this list. The request is sent later, when it is subscribed to.
    const newest = this.#source.newest();
    this.#changes.update((changes) => [...changes, change]);
    // After a failure, the changes that followed it are dropped too.
    const asked = defer(() => {
      const atRequest = this.#stored();
      return (this.#changes().includes(change) ? newest : EMPTY).pipe(
        map((answer) => withEvents(id, answer, atRequest, this.#stored())),
      );
    });
    const saved = this.#onNewest(asked, (before) => {
      show(before);
      if (!holdsIt(before)) throw new Gone();
      return save(step(before), before).pipe(ignoreElements(), endWith(true));
    });
    saved.subscribe({
      next: () => {
        // Applied to the present rows, because events may have changed them during the request.
        show(step(this.#stored()));
        this.#changes.update((changes) => changes.filter((other) => other !== change));
      },
      error: (failure: unknown) => {
        this.#changes.set([]);
        this.#notices.failed(failure);
      },
    });
  }
}
