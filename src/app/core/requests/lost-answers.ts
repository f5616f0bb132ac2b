import { inject, Injectable } from '@angular/core';
import { catchError, defer, finalize, from, mergeMap, type Observable, of } from 'rxjs';

import { isWithoutAnswer, NoAnswer } from '../notices/failure-text';
import { LoginService } from '../session/login.service';

const unanswered = "The server didn't answer. Please check whether it worked before you try again.";
/** Shown when the console itself can check before it sends the same again. */
export const unconfirmed = "The server hasn't confirmed this. Please send it again. It won't be sent twice.";
/** Shown when the user decides not to send it again. */
const notAgain = 'Not sent again';

/**
 * Checks whether a request without an answer was carried out, and gives its result. Repeated requests must pass the same
 * function.
 */
export type Look<T> = () => Observable<T | undefined>;

/** Identifies a repeated request by its ids only, because the user may have corrected its texts. */
const onlyIds = (name: string, value: unknown) => (typeof value === 'object' || /id$/i.test(name) ? value : undefined);

/**
 * Protects requests that aren't idempotent. When the answer to one is lost, nobody knows whether the server has carried it out.
 * Before the same request is sent again, `look` checks this, or the user is asked.
 */
@Injectable({ providedIn: 'root' })
export class LostAnswers {
  readonly #known = new Set<unknown>();
  #asked: Promise<boolean | undefined> | undefined;
  /** The number of such requests that are running. */
  underway = 0;

  /** Asks the user whether to send it again. The main layout sets it, because dialogs can't be imported here. */
  askUser = (): Promise<boolean | undefined> => Promise.resolve(true);

  constructor() {
    inject(LoginService).sessionEnded.subscribe(() => this.#known.clear());
  }

  /**
   * Wraps a request so that it isn't carried out twice. If its answer is lost, it fails with a sentence that says what to do.
   */
  guard<T>(name: string, sent: object, request: Observable<T>, look?: Look<T>): Observable<T> {
    const key = () => look ?? name + JSON.stringify(sent, onlyIds);
    const attempt = defer(() => {
      const hasLeft = navigator.onLine;
      this.underway += 1;
      return request.pipe(
        finalize(() => (this.underway -= 1)),
        catchError((failure: unknown) => {
          if (!hasLeft || !isWithoutAnswer(failure)) throw failure;
          this.#known.add(key());
          throw new NoAnswer(look ? unconfirmed : unanswered);
        }),
      );
    });
    return defer(() => (this.#known.size && this.#known.has(key()) ? this.#again(key(), attempt, look) : attempt));
  }

  #again<T>(key: unknown, attempt: Observable<T>, look?: Look<T>): Observable<T> {
    if (look) {
      return look().pipe(
        mergeMap((found) => {
          this.#known.delete(key);
          return found === undefined ? attempt : of(found);
        }),
      );
    }
    // Several requests that are sent together share one question.
    this.#asked ??= this.askUser().finally(() => (this.#asked = undefined));
    return from(this.#asked).pipe(
      mergeMap((answer) => {
        if (answer !== undefined) this.#known.delete(key);
        if (!answer) throw new NoAnswer(notAgain);
        return attempt;
      }),
    );
  }
}
