import { inject, Injectable } from '@angular/core';
import { merge, Subject } from 'rxjs';

import { LoginService } from '../session/login.service';

/** How many answers are kept. */
const most = 6;

/** Emits after each change that the user has made, also if its answer was lost. */
@Injectable({ providedIn: 'root' })
export class OwnChanges extends Subject<void> {}

/**
 * A cache of answers ("stale while revalidate"): when the user opens a list again, the last answer is shown until the new one
 * has arrived. The key is the whole question, with search text and filter. The cache is emptied when the session ends, and
 * after each change by the user, which would look undone otherwise. Make it a field of a service and pass it to a `LoadedList`.
 */
export class AnswerCache<T> {
  readonly #answers = new Map<string, T>();

  constructor() {
    merge(inject(LoginService).sessionEnded, inject(OwnChanges)).subscribe(() => this.#answers.clear());
  }

  to(question: unknown): T | undefined {
    return this.#answers.get(JSON.stringify(question));
  }

  keep(question: unknown, answer: T): void {
    const key = JSON.stringify(question);
    this.#answers.delete(key);
    this.#answers.set(key, answer);
    if (this.#answers.size > most) this.#answers.delete(this.#answers.keys().next().value!);
  }
}
