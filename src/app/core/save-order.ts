import { DOCUMENT, ErrorHandler, inject, Injectable } from '@angular/core';
import {
  defer,
  EMPTY,
  finalize,
  firstValueFrom,
  merge,
  type Observable,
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

const mostTries = 4;
/** In milliseconds. No request takes longer: what lasts on is no reason to keep the user's next save from leaving. */
const patience = 60_000;
/** Nobody waits longer, without a word, for a page to open or a dialog to close. */
const leavingPatience = 3000;

/** One try of a save, from its question to its answer. */
class Attempt {
  /** The lowest count that it was told while it asked. */
  #asOf: number | undefined;
  /** The last one is sent as to a server that counts nothing. */
  readonly #counts: boolean;
  hasSent = false;
  wasOvertaken = false;

  constructor(counts: boolean) {
    this.#counts = counts;
  }

  heard(reply: unknown): void {
    const { asOf } = Object(reply) as { asOf?: unknown };
    if (this.#counts && typeof asOf === 'number') this.#asOf = Math.min(asOf, this.#asOf ?? asOf);
  }

  /** What it sends from now on would be based on nothing. */
  isLate(): boolean {
    return !this.hasSent && this.#asOf !== undefined;
  }

  /** What goes with a request. */
  basis(): { asOf?: number } {
    this.hasSent = true;
    return this.#asOf === undefined ? {} : { asOf: this.#asOf };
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
  readonly #errors = inject(ErrorHandler);
  readonly #sessionEnded = inject(LoginService).sessionEnded;
  /** Tells once all that the user has changed so far has been answered. */
  answered: Observable<unknown> = of(true);
  /** It asks what is stored now, and hears each answer: the count that comes with another's makes it careful at worst. */
  asking: Attempt | undefined;
  /** What changes something this very moment is its change. */
  #sending: Attempt | undefined;
  #leaving: object | undefined;
  /** How many requests keep input waiting. */
  covering = 0;
  /** How many of the user's changes haven't been answered. They end with the window, and with the sign-in. */
  open = 0;

  constructor() {
    this.#sessionEnded.subscribe(() => (this.answered = of(true)));
    inject(DOCUMENT).defaultView!.addEventListener('beforeunload', (event) => {
      if (this.open) event.preventDefault();
    });
  }

  /**
   * `question` asks what is stored, once the user's earlier changes are there: else it would put back what these change. `send`
   * gives the change that is laid over that, and this leaves at once. Both are repeated as long as somebody else comes in
   * between. What a save calls on its way doesn't wait for it.
   */
  inTurn<T, R>(question: Observable<T>, send: (stored: T) => Observable<R>): Observable<R> {
    return defer(() => {
      const before = this.#sending ? of(true) : this.answered;
      if (this.#sending) this.#sending.hasSent = true;
      const end = this.#begin();
      let tries = 0;
      let attempt: Attempt;
      const tried = defer(() => {
        tries += 1;
        this.asking = attempt = new Attempt(tries < mostTries);
        return question.pipe(switchMap((stored) => this.#atOnce(attempt, () => send(stored))));
      }).pipe(
        retry({
          count: mostTries - 1,
          // Whatever the page has made of the refusal.
          delay: (failure) =>
            attempt.wasOvertaken || failure instanceof ChangedMeanwhile
              ? of(true)
              : throwError(() => failure as unknown),
        }),
      );
      return before.pipe(
        timeout({ first: patience, with: () => of(true) }),
        switchMap(() => tried),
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

  /** For a request that changes something: in a save, it brings the count that this is based on. An upload needs none. */
  based<T>(body: object, request: (sent: object) => Observable<T>): Observable<T> {
    return defer(() => {
      const save = this.#sending;
      if (!save || body instanceof FormData) return request(body);
      // A record may bring the count with which it came.
      return request({ ...save.basis(), ...body }).pipe(
        tap({ error: (failure) => (save.wasOvertaken ||= failure instanceof ChangedMeanwhile) }),
      );
    });
  }

  /** Gives what ends it. */
  #begin(): () => void {
    const [before, own] = [this.answered, new ReplaySubject<unknown>()];
    this.answered = own;
    this.open += 1;
    return () => {
      this.open -= 1;
      before.subscribe(own);
    };
  }

  /** Only what `send` calls at once belongs to the save: what comes later would put back what was changed meanwhile. */
  #atOnce<R>(attempt: Attempt, send: () => Observable<R>): Observable<R> {
    const outer = this.#sending;
    const ended = () => {
      attempt.hasSent = true;
      if (this.#sending === attempt) this.#sending = outer;
    };
    const change = defer(() => {
      [this.asking, this.#sending] = [undefined, attempt];
      return send();
    }).pipe(tap({ next: ended, error: ended, complete: ended }));
    // Its turn comes as soon as the change has left, or has begun to wait.
    const check = defer(() => {
      if (attempt.isLate()) this.#errors.handleError(new Error('A save has to wait before it asks what is stored'));
      ended();
      return EMPTY;
    });
    return merge(change, check);
  }
}
