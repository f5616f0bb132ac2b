import { DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { AbstractControl } from '@angular/forms';
import { catchError, debounceTime, EMPTY, filter, type Observable, of, startWith, switchMap, tap } from 'rxjs';

import type { LoopRisk } from '../../workflow-rule.model';

interface Question<Part> {
  /** The values on which the reply depends. A change repeats the request. No request is sent while the text is empty. */
  about(part: Part): string;
  ask(part: Part): Observable<LoopRisk[]>;
}

/** Checks for endless loops: asks the server (debounced) which other rules could start this one, or be started by it. */
export class LoopWatch<Part extends AbstractControl> {
  readonly #destroyRef = inject(DestroyRef);
  readonly #question: Question<Part>;
  readonly #answers = signal(new Map<Part, LoopRisk[]>());

  constructor(question: Question<Part>) {
    this.#question = question;
  }

  risks(part: Part): LoopRisk[] {
    const answer = this.#answers().get(part);
    return answer && this.#question.about(part) ? answer : [];
  }

  watch(part: Part): Part {
    let answered = '';
    const ask = (about: string) =>
      (about ? this.#question.ask(part) : of([])).pipe(
        tap(() => (answered = about)),
        // After a failure the last warning stays. The server checks again when the rule is saved.
        catchError(() => EMPTY),
      );
    part.valueChanges
      .pipe(
        startWith(null),
        debounceTime(500),
        filter(() => this.#question.about(part) !== answered),
        switchMap(() => ask(this.#question.about(part))),
        takeUntilDestroyed(this.#destroyRef),
      )
      .subscribe((risks) => this.#answers.update((answers) => new Map(answers).set(part, risks)));
    return part;
  }
}
