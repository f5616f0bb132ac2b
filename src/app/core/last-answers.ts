import { inject, Injectable } from '@angular/core';
import { merge, Subject } from 'rxjs';

import { LoginService } from './login.service';

/** Of so many questions the answer is kept. */
const most = 6;

/** Emits when a change of the user's own has been answered, or its answer is lost. */
@Injectable({ providedIn: 'root' })
export class OwnChanges extends Subject<void> {}

/**
 * What was last answered to each question, until the session ends or the user changes something: that would look undone.
 * Who opens a list again sees it as it was while it is asked for; a list that was searched or filtered in another way is
 * another question. A field of a service, as it outlives the pages; a `LoadedList` that is given it does the rest.
 */
export class LastAnswers<T> {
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
