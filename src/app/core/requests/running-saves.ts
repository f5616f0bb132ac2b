import { DOCUMENT, inject, Injectable } from '@angular/core';
import { defer, finalize, firstValueFrom, type Observable, of, ReplaySubject, switchMap, timeout, timer } from 'rxjs';

import { LoginService } from '../session/login.service';

/** The longest time that a save waits for earlier changes. All requests end sooner. In milliseconds. */
const timeLimit = 60_000;
/** The longest time that leaving a page or dialog waits for running saves. Then the user is asked. In milliseconds. */
const leavingTimeLimit = 3000;

/** The user's changes that the server hasn't answered yet. Closing the window or signing out would cancel them. */
@Injectable({ providedIn: 'root' })
export class RunningSaves {
  #leaving: object | undefined;
  /** Emits once all changes that have been sent so far are answered. */
  answered: Observable<unknown> = of(true);
  /** The number of running requests that block the page. */
  covering = 0;
  count = 0;

  constructor() {
    inject(LoginService).sessionEnded.subscribe(() => (this.answered = of(true)));
    inject(DOCUMENT).defaultView!.addEventListener('beforeunload', (event) => {
      if (this.count) event.preventDefault();
    });
  }

  /** Counts the change as pending until it has ended, however it ends. */
  track<T>(change: Observable<T>): Observable<T> {
    return defer(() => {
      const [before, own] = [this.answered, new ReplaySubject<unknown>()];
      this.answered = own;
      this.count += 1;
      return change.pipe(
        finalize(() => {
          this.count -= 1;
          before.subscribe(own);
        }),
      );
    });
  }

  /** The same for a change that may only begin once the user's earlier ones are answered. */
  inTurn<T>(change: Observable<T>): Observable<T> {
    return defer(() => {
      const before = this.answered.pipe(timeout({ first: timeLimit, with: () => of(true) }));
      return this.track(before.pipe(switchMap(() => change)));
    });
  }

  /**
   * Waits for running saves before the user leaves a page or dialog, but only for a few seconds. Returns false if the user has
   * left in another way since. With `isSent`, the input that would be lost is being saved itself. Then it waits for the answer,
   * because the user could no longer discard that input.
   */
  async settled(isSent = false): Promise<boolean> {
    const own = (this.#leaving = {});
    const soon = firstValueFrom(timer(isSent ? timeLimit : leavingTimeLimit));
    for (let last; last !== this.answered;) {
      last = this.answered;
      const ended = firstValueFrom(last);
      await Promise.race([ended, soon]);
      // While "Please wait" covers the page, no question could be answered.
      if (this.covering) await ended;
      // Pages that wait for a promise learn only now how the save has ended, and may send another request.
      await new Promise((done) => setTimeout(done));
    }
    return this.#leaving === own;
  }
}
