import { inject, Injectable } from '@angular/core';
import {
  defer,
  finalize,
  firstValueFrom,
  from,
  isObservable,
  Observable,
  of,
  ReplaySubject,
  retry,
  switchMap,
  takeUntil,
  tap,
  throwError,
  timeout,
  timer,
} from 'rxjs';

import { LoginService } from './login.service';
import { ChangedMeanwhile } from './notices/failure-text';
import { Presses } from './presses';

const mostTries = 4;
/** In milliseconds. No request takes longer: what lasts on is no reason to keep the user's next save from leaving. */
const patience = 60_000;
/** Nobody waits longer, without a word, for a page to open or a dialog to close. */
const leavingPatience = 3000;

/** One try of a save, from its question to its answer, and the lowest count that it has been told on the way. */
class Attempt {
  #asOf: number | undefined;
  /** The last one is sent as to a server that counts nothing. */
  #counts: boolean;
  wasOvertaken = false;

  constructor(counts: boolean) {
    this.#counts = counts;
  }

  heard(reply: unknown): void {
    const { asOf } = Object(reply) as { asOf?: unknown };
    if (this.#counts && typeof asOf === 'number') this.#asOf = Math.min(asOf, this.#asOf ?? asOf);
  }

  /** What goes with a request. Those that follow the first change would be refused for that one. */
  known(isChange: boolean): { asOf?: number } {
    const known = this.#counts && this.#asOf !== undefined ? { asOf: this.#asOf } : {};
    if (isChange) this.#counts = false;
    return known;
  }
}

/**
 * For `newest.ts` and the requests, which are counted here; pages call the former.
 *
 * Two who save the same at the same moment: each has asked what is stored before the other's change was there. A server that
 * counts its changes tells with every reply how many there were. The save hands back the count that its question was answered
 * with; when the same has been changed since, it is refused, and asks again.
 */
@Injectable({ providedIn: 'root' })
export class SaveOrder {
  readonly #presses = inject(Presses);
  readonly #sessionEnded = inject(LoginService).sessionEnded;
  /** Tells once all that the user has changed so far has been answered. */
  answered: Observable<unknown> = of(true);
  /** On whose behalf the code that runs this moment asks and sends. */
  current: Attempt | undefined;
  /** Whose turn it is to ask what is stored. */
  #asking: Attempt | undefined;
  #leaving: object | undefined;
  /** How many requests keep input waiting. */
  covering = 0;

  constructor() {
    this.#sessionEnded.subscribe(() => (this.answered = of(true)));
  }

  /**
   * `question` asks what is stored, once the user's earlier changes are there: else it would put back what these change. `send`
   * sends the change that is laid over that. Both are repeated as long as somebody else comes in between. What a save calls on
   * its way doesn't wait for it.
   */
  inTurn<T, R>(
    question: Observable<T>,
    send: (stored: T) => Observable<R> | Promise<R | Observable<R>>,
  ): Observable<R> {
    return defer(() => {
      const outer = this.current;
      const before = outer ? of(true) : this.answered;
      const resume = this.#presses.resumed();
      const end = this.#begin();
      let tries = 0;
      let attempt: Attempt;
      const sent = (stored: T): Observable<R> => {
        this.#asking = undefined;
        const sending = send(stored);
        if (isObservable(sending)) return sending;
        // While the user is asked something, or other forms are saved first, these go ahead.
        end();
        return this.#within(attempt, from(sending)).pipe(
          switchMap((reply) => (isObservable(reply) ? reply : of(reply))),
        );
      };
      const tried = defer(() => {
        tries += 1;
        this.#asking = attempt = new Attempt(tries < mostTries);
        return this.#within(attempt, question).pipe(
          switchMap((stored) =>
            this.#within(
              attempt,
              defer(() => sent(stored)),
            ),
          ),
        );
      }).pipe(
        retry({
          count: mostTries - 1,
          // Whatever the page has made of the refusal.
          delay: (failure) => (attempt.wasOvertaken ? of(true) : throwError(() => failure as unknown)),
        }),
      );
      return before.pipe(
        timeout({ first: patience, with: () => of(true) }),
        tap(resume),
        switchMap(() => this.#within(outer, tried)),
        takeUntil(this.#sessionEnded),
        finalize(end),
      );
    });
  }

  /**
   * For who leaves what is being saved, which is not lost: waits for the answers, but without a word not for long. False when
   * the user has chosen another way since.
   */
  async settled(): Promise<boolean> {
    const own = (this.#leaving = {});
    const soon = firstValueFrom(timer(leavingPatience));
    for (let last; last !== this.answered;) {
      last = this.answered;
      const ended = firstValueFrom(last);
      await Promise.race([ended, soon]);
      // "Please wait" can be read, and no question be answered.
      if (this.covering) await ended;
      // By then the pages know how it has ended, also where they wait for promises, and send what follows.
      await new Promise((done) => setTimeout(done));
    }
    return this.#leaving === own;
  }

  /** The user's next save asks only when this has ended, however it ends. */
  awaited<T>(change: Observable<T>): Observable<T> {
    return defer(() => change.pipe(finalize(this.#begin())));
  }

  /**
   * Who learns the count that comes with the answer to a request that leaves now. A question may read something of the device
   * first, and then nobody knows whose it is. The count of another question makes the save a careful one at worst.
   */
  get listener(): Attempt | undefined {
    return this.current ?? this.#asking;
  }

  /** What follows from an answer belongs to the same attempt as its request. */
  asNow<T>(answer: Observable<T>): Observable<T> {
    return this.current ? this.#within(this.current, answer) : answer;
  }

  /** Gives what ends it. */
  #begin(): () => void {
    const [before, own] = [this.answered, new ReplaySubject<unknown>()];
    this.answered = own;
    return () => void before.subscribe(own);
  }

  /** What `source` asks and sends counts as this attempt's, also after an answer; what follows from its values doesn't. */
  #within<T>(attempt: Attempt | undefined, source: Observable<T>): Observable<T> {
    const during = (act: () => void) => {
      const outer = this.current;
      this.current = attempt;
      try {
        act();
      } finally {
        this.current = outer;
      }
    };
    return new Observable<T>((to) =>
      during(() =>
        to.add(
          source.subscribe({
            next: (value) => during(() => to.next(value)),
            error: (failure: unknown) => {
              if (attempt && failure instanceof ChangedMeanwhile) attempt.wasOvertaken = true;
              during(() => to.error(failure));
            },
            complete: () => during(() => to.complete()),
          }),
        ),
      ),
    );
  }
}
