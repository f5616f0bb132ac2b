import { inject, Injectable } from '@angular/core';
import { catchError, defer, from, mergeMap, type Observable, of } from 'rxjs';

import { LoginService } from './login.service';
import { failureText, gatewayStatuses, unanswered, unreachable } from './notices/failure-text';

/** For what was sent without an answer and can be done twice without harm, like an upload. */
export const tryAgain = "The server didn't answer. Please try again.";
/** For what was sent without an answer, where the console looks by itself before it sends it again. */
export const unconfirmed = "The server hasn't confirmed this. Please send it again: it won't go out twice.";
/** For what the user would rather look for first. */
export const notAgain = 'Not sent again';

/** "Not saved" and why. Without an answer nobody knows whether it was, and only the latter is said. */
export function refusalText(what: string, failure: unknown): string {
  const why = failureText(failure);
  return [unanswered, tryAgain, unconfirmed, notAgain, unreachable].includes(why) ? why : `${what} ${why}`;
}

/** Looks whether something is there after all, and gives it. Each try to send the same has to bring the same function. */
export type Look<T> = () => Observable<T | undefined>;

/**
 * By the names that the server gives to its operations: what only reads, what gives one thing a value, and what else can be
 * done twice without harm. `checkForChargeUpdates` updates what it finds.
 */
const reads = /(^|\/)(get|check(?!For)|preview|search|test)/i;
const sets =
  /\/set$|\/(set|toggle)[A-Z]|(Setting|StatusFlag|ApiAccess|ConfigOption|BookingConfig|DefaultPayee|InstanceType|BaseRoom)\b/;
const repeats = /(^|\/)(update|delete|remove|upload|messageAttachment)/i;

/** Whether it is repeated by itself when its answer gets lost. A switch would else show the old value beside the stored one. */
export const isRepeated = (name: string): boolean => reads.test(name) || sets.test(name);

/** What was sent may have been corrected since: its ids tell what it is about. */
const onlyIds = (name: string, value: unknown) => (typeof value === 'object' || /id$/i.test(name) ? value : undefined);

/**
 * What has left and got no answer: nobody knows whether the server has done it. Before it is sent again, `look` finds out;
 * where nothing can, the user is asked.
 */
@Injectable({ providedIn: 'root' })
export class Unanswered {
  readonly #known = new Set<unknown>();
  #asked: Promise<boolean | undefined> | undefined;

  /** Whether to send it again; nothing when the question was dismissed. The frame gives it: dialogs build on this. */
  askUser = (): Promise<boolean | undefined> => Promise.resolve(true);

  constructor() {
    inject(LoginService).sessionEnded.subscribe(() => this.#known.clear());
  }

  /** The request, kept from being carried out twice. Without an answer it fails with a sentence that says what to do. */
  guard<T>(name: string, sent: object, request: Observable<T>, look?: Look<T>): Observable<T> {
    if (reads.test(name)) return request;
    const key = () => look ?? name + JSON.stringify(sent, onlyIds);
    const attempt = defer(() => {
      const hasLeft = navigator.onLine;
      return request.pipe(
        catchError((failure: unknown) => {
          if (!hasLeft || !isWithoutAnswer(failure)) throw failure;
          const isHarmless = repeats.test(name) || sets.test(name);
          if (!isHarmless) this.#known.add(key());
          throw look ? unconfirmed : isHarmless ? tryAgain : unanswered;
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
        if (!answer) throw notAgain;
        return attempt;
      }),
    );
  }
}

/** Whether a request ended without a word of the server, or with one that can't be read. A refusal brings its reason. */
export function isWithoutAnswer(failure: unknown): boolean {
  const { status = NaN, error } = Object(failure) as { status?: number; error?: unknown };
  return status < 300 || (gatewayStatuses.includes(status) && !(Object(error) as { error?: unknown }).error);
}
