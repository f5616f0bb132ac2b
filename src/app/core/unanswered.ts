import { inject, Injectable } from '@angular/core';
import { catchError, defer, finalize, from, mergeMap, type Observable, of } from 'rxjs';

import { LoginService } from './login.service';
import { isWithoutAnswer, NoAnswer } from './notices/failure-text';

const unanswered = "The server didn't answer. Please check whether it worked before you try again.";
/** Where the console looks by itself before it sends it again. */
export const unconfirmed = "The server hasn't confirmed this. Please send it again. It won't be sent twice.";
/** The user would rather look for it first. */
const notAgain = 'Not sent again';

/** Looks whether something is there after all, and gives it. Each try to send the same has to bring the same function. */
export type Look<T> = () => Observable<T | undefined>;

/** What was sent may have been corrected since: its ids tell what it is about. */
const onlyIds = (name: string, value: unknown) => (typeof value === 'object' || /id$/i.test(name) ? value : undefined);

/**
 * What would be there twice if it were done twice, and has left without an answer: nobody knows whether the server has
 * done it. Before it is sent again, `look` finds out; where nothing can, the user is asked.
 */
@Injectable({ providedIn: 'root' })
export class Unanswered {
  readonly #known = new Set<unknown>();
  #asked: Promise<boolean | undefined> | undefined;
  /** How many such requests have no answer yet. */
  underway = 0;

  /** Whether to send it again; nothing when the question was dismissed. The frame gives it: dialogs build on this. */
  askUser = (): Promise<boolean | undefined> => Promise.resolve(true);

  constructor() {
    inject(LoginService).sessionEnded.subscribe(() => this.#known.clear());
  }

  /** The request, kept from being carried out twice. Without an answer it fails with a sentence that says what to do. */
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
    // One answer holds for all that are sent together.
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
