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

import type { LastAnswers } from './last-answers';
import { LoginService } from './login.service';
import { failureText } from './notices/failure-text';
import { keepUnchanged } from './unchanged';

/** What it takes to show a list in any of its states. Reading it in a template follows its changes. */
export interface ListSource<T = unknown> {
  rows(): readonly T[];
  loading(): boolean;
  /** Why the rows didn't come, as a sentence; empty when they did. */
  failure(): string;
  retry(): void;
}

type Change<T> = (rows: T[]) => T[];

/**
 * A list from the server, as a field of a service or component: `new LoadedList(() => appServer.getURL(…))`.
 * The newest request wins, a failed one leaves the rows as they were, and the end of the session empties it.
 *
 * Where a page asks in many ways, it gives the `LastAnswers` of its service too: an empty list then shows at once what was last
 * answered to the same question, which is the first argument of `load`.
 */
export class LoadedList<T, Arguments extends unknown[] = []> implements ListSource<T> {
  readonly #ask: (...asked: Arguments) => Observable<T[]>;
  readonly #last: LastAnswers<T[]> | undefined;
  readonly #rows = signal<T[]>([]);
  readonly #state = signal<'unasked' | 'asked' | 'answered' | 'failed'>('unasked');
  readonly #failure = signal('');
  readonly #renewals = new Subject<Change<T> | undefined>();
  /** While an answer is on its way, the changes that were heard of since its request has left. */
  #heard: Change<T>[] | undefined;
  #asked: Arguments | undefined;
  #request: Subscription | undefined;

  readonly rows = this.#rows.asReadonly();
  /** The same rows for those who listen. */
  readonly stream = new BehaviorSubject<T[]>([]);
  /** Also before anybody has asked: what isn't known yet never reads as "empty". */
  readonly loading = computed(() => this.#state() === 'unasked' || this.#state() === 'asked');
  readonly failure = computed(() => (this.#state() === 'failed' ? this.#failure() : ''));

  constructor(ask: (...asked: Arguments) => Observable<T[]>, last?: LastAnswers<T[]>) {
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
          concatMap((over) => this.#answer(asked, over)),
        )
        .subscribe();
    });
  }

  /**
   * Asks for the same once more, if anybody has asked: quietly, so rows that are there stay until the answer has come. What is
   * to outlast that is laid `over` it.
   */
  renew(over?: Change<T>): void {
    this.#renewals.next(over);
  }

  /** Asks unless the rows are there or on their way. */
  loadOnce(...asked: Arguments): void {
    if (['unasked', 'failed'].includes(untracked(this.#state))) this.load(...asked);
  }

  /** The rows as they are stored now; those of the list stay as they are. */
  newest(): Observable<T[]> {
    return this.#ask(...(this.#asked ?? ([] as unknown[] as Arguments)));
  }

  /** Repeats the last request. */
  retry(): void {
    if (this.#asked) this.load(...this.#asked);
  }

  /** Lays something that was heard of over the rows, and over those of an answer that is on its way and may not know it. */
  change(change: Change<T>): void {
    this.#heard?.push(change);
    const changed = change(this.#rows());
    if (changed !== this.#rows()) this.set(changed);
  }

  /** Other rows without a request, as after a save. */
  set(rows: T[]): void {
    this.#rows.set(rows);
    this.stream.next(rows);
  }

  /** Call it before loading another record's list, so that one's rows never stand under the other's name. */
  clear(): void {
    this.#request?.unsubscribe();
    this.#asked = undefined;
    this.#state.set('unasked');
    this.set([]);
  }

  #answer(asked: Arguments, over?: Change<T>): Observable<unknown> {
    const heard = over ? [over] : [];
    this.#heard = heard;
    return this.#ask(...asked).pipe(
      tap((rows) => {
        this.#state.set('answered');
        const now = heard.splice(0).reduce((changed, change) => change(changed), rows);
        this.set(this.#last ? keepUnchanged(this.#rows(), now) : now);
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

/** A list that comes and fails with another, and has rows of its own making. */
export const withRows = <T>(list: ListSource, rows: () => readonly T[]): ListSource<T> => ({
  rows,
  loading: () => list.loading(),
  failure: () => list.failure(),
  retry: () => list.retry(),
});
