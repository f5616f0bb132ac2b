import { computed, DestroyRef, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { BehaviorSubject, type Observable, type Subscription } from 'rxjs';

import { LoginService } from './login.service';
import { failureText } from './notices/failure-text';

/** What it takes to show a list in any of its states. Reading it in a template follows its changes. */
export interface ListSource<T = unknown> {
  rows(): readonly T[];
  loading(): boolean;
  /** Why the rows didn't come, as a sentence; empty when they did. */
  failure(): string;
  retry(): void;
}

/**
 * A list from the server, as a field of a service or component: `new LoadedList(() => appServer.getURL(…))`.
 * The newest request wins, a failed one leaves the rows as they were, and the end of the session empties it.
 */
export class LoadedList<T, Arguments extends unknown[] = []> implements ListSource<T> {
  readonly #ask: (...asked: Arguments) => Observable<T[]>;
  readonly #rows = signal<T[]>([]);
  readonly #state = signal<'unasked' | 'asked' | 'answered' | 'failed'>('unasked');
  readonly #failure = signal('');
  #asked: Arguments | undefined;
  #request: Subscription | undefined;

  readonly rows = this.#rows.asReadonly();
  /** The same rows for those who listen. */
  readonly stream = new BehaviorSubject<T[]>([]);
  /** Also before anybody has asked: what isn't known yet never reads as "empty". */
  readonly loading = computed(() => this.#state() === 'unasked' || this.#state() === 'asked');
  readonly failure = computed(() => (this.#state() === 'failed' ? this.#failure() : ''));

  constructor(ask: (...asked: Arguments) => Observable<T[]>) {
    this.#ask = ask;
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
      this.#request = this.#ask(...asked).subscribe({
        next: (rows) => {
          this.#state.set('answered');
          this.set(rows);
        },
        error: (failure: unknown) => {
          this.#failure.set(failureText(failure));
          this.#state.set('failed');
        },
      });
    });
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
}

/** A list that comes and fails with another, and has rows of its own making. */
export const withRows = <T>(list: ListSource, rows: () => readonly T[]): ListSource<T> => ({
  rows,
  loading: () => list.loading(),
  failure: () => list.failure(),
  retry: () => list.retry(),
});
