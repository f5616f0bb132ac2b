/*
 * Shows one question of a checklist and, below it, renders itself again for each sub-question that
 * `shown()` returns. When an answer is committed, the question checks its sub-questions, which
 * decides what appears below. `tried` is handed down unchanged, so every level starts to mark
 * missing answers at the same time.
 */
import { Component, computed, input } from '@angular/core';

import { SurveyAnswerComponent } from '../../posts/surveys/survey-answer.component';
import { controlEvents } from '../../shared/fields/field';
import type { ChecklistQuestion } from './checklist';

/** A question of a checklist, with those sub-questions that its answer requires. */
@Component({
  selector: 'app-task-evaluation-question',
  imports: [SurveyAnswerComponent],
  template: `
    <app-survey-answer
      [class.missing]="isMissing()"
      [question]="q().row"
      [levels]="q().scale"
      [answer]="q().answer"
      [mistake]="isMissing() ? mistakeId() : undefined"
      (committed)="q().checkSubQuestions()"
    />
    @if (isMissing()) {
      <p [id]="mistakeId()">An answer is required</p>
    }
    @for (sub of q().shown(); track sub.row.customerquestionId) {
      <app-task-evaluation-question class="sub" [q]="sub" [tried]="tried()" />
    }
  `,
  styles: `
    :host,
    app-survey-answer {
      display: block;
    }
    .sub {
      margin-top: 1rem;
      padding-left: 0.75rem;
      border-left: 3px solid var(--mat-sys-secondary-container);
    }
    p {
      margin: 0.25rem 0 0;
      color: var(--mat-sys-error);
      font: var(--mat-sys-body-small);
    }
  `,
})
export class TaskEvaluationQuestionComponent {
  readonly q = input.required<ChecklistQuestion>();
  /** Whether the user has tried to submit. Missing answers are marked after that. */
  readonly tried = input(false);

  readonly #events = controlEvents(computed(() => this.q().answer));
  protected readonly mistakeId = computed(() => `missing-${this.q().place}`);
  /**
   * The comma drops the value of `#events`, which is read only for its dependency. The state of a
   * form control isn't a signal, so the mark could otherwise stay after the user has answered.
   */
  protected readonly isMissing = computed(() => (this.#events(), this.tried() && this.q().lacksAnswer()));
}
