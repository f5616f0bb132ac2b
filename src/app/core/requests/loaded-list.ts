import { computed, DestroyRef, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  BehaviorSubject,
  catchError,
  concatMap,
  EMPTY,
  finalize,
  type Observable,
  startWith,
  Subject,
  type Subscription,
  tap,
} from 'rxjs';

import { failureText } from '../notices/failure-text';
import { LoginService } from '../session/login.service';
import type { AnswerCache } from './answer-cache';
import { reuseRows } from './reuse-rows';

/** A list with its state. All members are signals, so templates follow their changes. */
export interface ListSource<T = unknown> {
  rows(): readonly T[];
  loading(): boolean;
  /** The error text if loading has failed. Otherwise empty. */
  failure(): string;
  retry(): void;
}

type Change<T> = (rows: T[]) => T[];

/**
 * A list that is loaded from the server, as a field of a service or component: `new LoadedList(() => appServer.getURL(…))`.
 * The newest request wins. If loading fails, the old rows are kept. When the session ends, the list is emptied.
 *
 * With `AnswerCache`, an empty list first shows the last answer to the same question, which is the first argument of `load`.
 */
export class LoadedList<T, Arguments extends unknown[] = []> implements ListSource<T> {
  readonly #ask: (...asked: Arguments) => Observable<T[]>;
  readonly #last: AnswerCache<T[]> | undefined;
  readonly #rows = signal<T[]>([]);
  readonly #state = signal<'unasked' | 'asked' | 'answered' | 'failed'>('unasked');
  readonly #failure = signal('');
  readonly #renewals = new Subject<Change<T> | undefined>();
  /** While a request is running: the changes from events since then. The answer may not contain them yet. */
  #heard: Change<T>[] | undefined;
  #asked: Arguments | undefined;
  #request: Subscription | undefined;

  readonly rows = this.#rows.asReadonly();
  /** The same rows as an observable. */
  readonly stream = new BehaviorSubject<T[]>([]);
  /** Also true before the first request, so that an unloaded list never looks empty. */
  readonly loading = computed(() => this.#state() === 'unasked' || this.#state() === 'asked');
  readonly failure = computed(() => (this.#state() === 'failed' ? this.#failure() : ''));

  constructor(ask: (...asked: Arguments) => Observable<T[]>, last?: AnswerCache<T[]>) {
    this.#ask = ask;
    this.#last = last;
    inject(LoginService)
      .sessionEnded.pipe(takeUntilDestroyed())
      .subscribe(() => this.clear());
    inject(DestroyRef).onDestroy(() => this.#request?.unsubscribe());
  }

  load(...asked: Arguments): void {
    untracked(() => {
      this.#request?.unsubscribe();
      this.#asked = asked;
      this.#state.set('asked');
      const last = this.#last?.to(asked[0]);
      if (last && !this.#rows().length) this.set(last);
      this.#request = this.#renewals
        .pipe(
          startWith(undefined),
          concatMap((change) => this.#answer(asked, change)),
        )
        .subscribe();
    });
  }

  /**
   * Repeats the last request in the background, if there was one. The old rows stay until the answer has arrived. `change` is
   * applied to the answer.
   */
  renew(change?: Change<T>): void {
    this.#renewals.next(change);
  }

  /** Loads the list unless it is loaded or loading already. */
  loadOnce(...asked: Arguments): void {
    if (['unasked', 'failed'].includes(untracked(this.#state))) this.load(...asked);
  }

  /** Reads the present rows from the server without changing this list. */
  newest(): Observable<T[]> {
    return this.#ask(...(this.#asked ?? ([] as unknown[] as Arguments)));
  }

  /** Repeats the last request. */
  retry(): void {
    if (this.#asked) this.load(...this.#asked);
  }

  /** Applies a change from an event to the rows, and also to the answer of a running request, which may not contain it yet. */
  change(change: Change<T>): void {
    this.#heard?.push(change);
    const changed = change(this.#rows());
    if (changed !== this.#rows()) this.set(changed);
  }

  /** Replaces the rows without a request, for example after a save. */
  set(rows: T[]): void {
    this.#rows.set(rows);
    this.stream.next(rows);
  }

  /**
   * Empties the list. Call it before you load the list of another record, so that the rows of the first one disappear at once.
   */
  clear(): void {
    this.#request?.unsubscribe();
    this.#asked = undefined;
    this.#state.set('unasked');
    this.set([]);
  }

  #answer(asked: Arguments, first?: Change<T>): Observable<unknown> {
    const heard = first ? [first] : [];
    this.#heard = heard;
    return this.#ask(...asked).pipe(
      tap((rows) => {
        this.#state.set('answered');
        const now = heard.splice(0).reduce((changed, change) => change(changed), rows);
        this.set(this.#last ? reuseRows(this.#rows(), now) : now);
        this.#last?.keep(asked[0], this.#rows());
      }),
      catchError((failure: unknown) => {
        if (this.#state() !== 'answered') {
          this.#failure.set(failureText(failure));
          this.#state.set('failed');
        }
        return EMPTY;
      }),
      finalize(() => {
        if (this.#heard === heard) this.#heard = undefined;
      }),
    );
  }
}

/** A list with its own rows that shares the loading and error state of another list. */
export const withRows = <T>(list: ListSource, rows: () => readonly T[]): ListSource<T> => ({
  rows,
  loading: () => list.loading(),
  failure: () => list.failure(),
  retry: () => list.retry(),
});
