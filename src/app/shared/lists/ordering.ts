import { computed, inject, linkedSignal, signal } from '@angular/core';
import { defer, EMPTY, endWith, ignoreElements, map, type Observable } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import type { ListSource } from '../../core/requests/loaded-list';
import { Gone, injectOnNewest } from '../../core/requests/newest';
import { arranged } from './order.model';

/** What the user did in an `appOrderable`. */
export interface Move<T> {
  row: T;
  /** The rows of the list that it has come to, as they are shown from now on. */
  shown: T[];
}

interface Change<T> {
  /** The row that it is about. Once a colleague has deleted that, it fails. */
  row?: T;
  /** It can be made to a newer version of the list too, and comes to the same when it is made twice. */
  step(rows: T[]): T[];
  /** Gets all rows after the change, and as they stood before. */
  save(rows: T[], before: T[]): Observable<unknown>;
}

/** A `LoadedList`, or what is made of one. */
interface OrderSource<T> extends ListSource<T> {
  /** The rows as they are stored now. */
  newest(): Observable<T[]>;
  /** Takes them in their new order. Without it, only this list shows them so. */
  set?(rows: T[]): void;
}

interface OrderRules<T> {
  /** The member that tells which row it is. */
  id: keyof T;
  /** For a `move`: gets all rows in their new order, those among which it was made, and all as they stood before. */
  save?(rows: T[], moved: T[], before: T[]): Observable<unknown>;
}

/** The row comes behind the one that it was put behind, as far as that is still there, and else to the top; or to the end. */
export function moveStep<T>(id: keyof T, { row, shown }: Move<T>): Change<T>['step'] {
  const ids = shown.map((one) => one[id]);
  const before = ids.slice(0, ids.indexOf(row[id])).reverse();
  return (rows) => {
    const places = new Map(rows.map((one) => [one[id], one]));
    const moved = places.get(row[id]);
    if (!moved) return rows;
    const others = rows.filter((one) => one !== moved && ids.includes(one[id]));
    const neighbour = before.find((one) => places.has(one));
    const isLast = ids.at(-1) === row[id];
    const place = isLast ? others.length : others.findIndex((one) => one[id] === neighbour) + 1;
    return arranged(rows, others.toSpliced(place, 0, moved));
  };
}

/** An answer that may be older than what the page has learnt since it asked: `known` are its rows at that time. */
function withNews<T>(id: keyof T, answer: T[], known: readonly T[], now: readonly T[]): T[] {
  const find = (rows: readonly T[], row: T) => rows.find((one) => one[id] === row[id]);
  const added = now.filter((row) => !find(known, row) && !find(answer, row));
  const news = answer.flatMap((row) => {
    const is = find(now, row);
    return is === find(known, row) ? row : (is ?? []);
  });
  return [...news, ...added];
}

/**
 * A list whose order the user makes. It shows a new order at once, and saves one change after the other: each is made again
 * to the list as it is stored by then, so that what a colleague has put in order stays. After a failure it tells it and goes
 * back to the last that was stored. It is a list source itself: put a `ListView` over it to search.
 */
export class Ordering<T> implements ListSource<T> {
  readonly #notices = inject(NoticeService);
  readonly #onNewest = injectOnNewest({ blocks: false });
  readonly #source: OrderSource<T>;
  readonly #rules: OrderRules<T>;
  readonly #stored = linkedSignal(() => [...this.#source.rows()]);
  /** What isn't stored yet. */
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

  /** For `(moved)`. */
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

  /** For what is more than a move, or has a request of its own. */
  change(change: Change<T>): void {
    const { id } = this.#rules;
    const { row, step, save } = change;
    const holdsIt = (rows: readonly T[]) => !row || rows.some((one) => one[id] === row[id]);
    const show = (rows: T[]) => {
      // The page may show another list by now.
      if (!holdsIt(this.#stored())) return;
      if (this.#source.set) this.#source.set(rows);
      else this.#stored.set(rows);
    };
    // Made now, for the list that is shown now, and sent when it is its turn.
    const newest = this.#source.newest();
    this.#changes.update((changes) => [...changes, change]);
    // What was changed on top of something that failed has gone back with it.
    const asked = defer(() => {
      const known = this.#stored();
      return (this.#changes().includes(change) ? newest : EMPTY).pipe(
        map((answer) => withNews(id, answer, known, this.#stored())),
      );
    });
    const saved = this.#onNewest(asked, (before) => {
      show(before);
      if (!holdsIt(before)) throw new Gone();
      return save(step(before), before).pipe(ignoreElements(), endWith(true));
    });
    saved.subscribe({
      next: () => {
        // What has happened to a row since stays.
        show(step(this.#stored()));
        this.#changes.update((changes) => changes.filter((one) => one !== change));
      },
      error: (failure: unknown) => {
        this.#changes.set([]);
        this.#notices.failed(failure);
      },
    });
  }
}
