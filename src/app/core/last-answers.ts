import { inject } from '@angular/core';

import { LoginService } from './login.service';

/** Of so many questions the answer is kept. */
const most = 6;

/**
 * What was last answered to each question, until the session ends. Who opens a list again sees it as it was while it is asked
 * for; a list that was searched or filtered in another way is another question. A field of a service, as it outlives the pages.
 */
export class LastAnswers<T> {
  readonly #answers = new Map<string, T>();

  constructor() {
    inject(LoginService).sessionEnded.subscribe(() => this.clear());
  }

  /** After a change of the user's own, which would look undone until the new answer comes. */
  clear(): void {
    this.#answers.clear();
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
