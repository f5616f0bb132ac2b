import { Injectable } from '@angular/core';
import {
  defer,
  finalize,
  type Observable,
  type ObservableInput,
  of,
  ReplaySubject,
  retry,
  switchMap,
  throwError,
} from 'rxjs';

import { changedMeanwhile } from './save-order.model';

const mostTries = 4;

/**
 * Two who save the same at the same moment: each has asked what is stored before the other's change was there. A server that
 * counts its changes tells with every reply how many there were. The save hands back the count that its question was answered
 * with; when the same has been changed since, it is refused, and asks again.
 */
@Injectable({ providedIn: 'root' })
export class SaveOrder {
  /**
   * While a save asks: the lowest count that it has been answered with. A request that leaves meanwhile takes it along; the
   * answer to an earlier one would tell an older count, and have the save refused for what it knows.
   */
  question: { asOf?: number } | undefined;
  /** Tells once the user's last save has ended. */
  #last: Observable<unknown> = of(true);

  /** `save` asks what is stored and sends the change; it is repeated as long as somebody else comes in between. */
  keep<T>(save: () => ObservableInput<T>): Observable<T> {
    let tries = 0;
    return defer(() => {
      tries += 1;
      // The last one is sent as to a server that counts nothing.
      this.question = tries < mostTries ? {} : undefined;
      return save();
    }).pipe(
      retry({
        count: mostTries - 1,
        delay: (failure) => (failure === changedMeanwhile ? of(true) : throwError(() => failure as unknown)),
      }),
      finalize(() => (this.question = undefined)),
    );
  }

  /** The user's next save asks only when this one has ended: else it would put back what this one changes. */
  inTurn<T>(save: Observable<T>): Observable<T> {
    return defer(() => {
      const [before, own] = [this.#last, new ReplaySubject<unknown>()];
      this.#last = own;
      return before.pipe(
        switchMap(() => save),
        finalize(() => before.subscribe(own)),
      );
    });
  }

  heard(reply: unknown, question: SaveOrder['question']): void {
    const { asOf } = Object(reply) as { asOf?: unknown };
    if (question && typeof asOf === 'number') question.asOf = Math.min(asOf, question.asOf ?? asOf);
  }

  /** Goes with the first change that a save sends. Those that follow it would be refused for that one. */
  handOver(): { asOf?: number } {
    const known = this.question ?? {};
    this.question = undefined;
    return known;
  }
}
