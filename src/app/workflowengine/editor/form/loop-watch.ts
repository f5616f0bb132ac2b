import { DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { AbstractControl } from '@angular/forms';
import { catchError, debounceTime, EMPTY, filter, type Observable, of, startWith, switchMap, tap } from 'rxjs';

import type { LoopRisk } from '../../workflow-rule.model';

interface Question<Part> {
  /** What the answer depends on: it is asked again when this changes, and not at all while it is empty. */
  about(part: Part): string;
  ask(part: Part): Observable<LoopRisk[]>;
}

/** Asks, once the user pauses, which other rules a condition or an action has to do with. */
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
        // The warning stays as it was; the server looks again when the rule is saved.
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
