/*
 * Shows one sub-question row that belongs to the parent's form, and derives its choices from the
 * parent's type and scale. The row is an ordinary reactive form, so its control events are turned
 * into a signal that makes the computed values follow the user's input. This component saves
 * nothing itself: edits go straight into the row that it was given.
 */
import { Component, computed, inject, input } from '@angular/core';

import { withRows } from '../../../core/requests/loaded-list';
import { controlEvents } from '../../../shared/fields/field';
import { formParts } from '../../../shared/forms/form-parts';
import { Combinator, type CustomerQuestion, hasScale } from '../survey.model';
import { SurveyService } from '../survey.service';
import { operatorsFor, type SubQuestionRow } from './conditions';

/**
 * `brackets('(')` offers 1 as "(" and 2 as "((".
 */
const brackets = (bracket: string) => [1, 2].map((value) => ({ value, text: bracket.repeat(value) }));

/** The form of a sub-question. It is asked only if the answer to its parent question meets the conditions. */
@Component({
  selector: 'app-sub-question',
  imports: [formParts],
  templateUrl: './sub-question.component.html',
  styleUrl: './sub-question.component.scss',
})
export class SubQuestionComponent {
  readonly #surveys = inject(SurveyService);

  readonly row = input.required<SubQuestionRow>();
  readonly parentId = input<number>();
  readonly parentResponseTypeId = input.required<number | null>();
  readonly parentScaleId = input.required<number | null>();

  readonly #events = controlEvents(this.row);
  /**
   * Reading the events makes this run again after a change inside a row. The copy matters too: a
   * signal with the same array would count as unchanged, and `isUnbalanced` would keep its old
   * result.
   */
  protected readonly conditions = computed(() => (this.#events(), [...this.row().controls.condition.rows()]));
  protected readonly questions = this.#surveys.questionList;
  /**
   * A question can't be its own sub-question. A new parent has no id yet, so nothing is left out.
   */
  protected readonly isOther = ({ customerquestionId }: CustomerQuestion) => customerquestionId !== this.parentId();
  protected readonly operators = computed(() => operatorsFor(this.parentResponseTypeId()));
  protected readonly comparesLevels = computed(() => hasScale(this.parentResponseTypeId()));
  protected readonly levels = withRows(
    this.#surveys.scaleDetails,
    computed(
      () => this.#surveys.scaleDetails.rows().find(({ scaleId }) => scaleId === this.parentScaleId())?.scaleList ?? [],
    ),
  );
  /**
   * Adds up opened minus closed brackets over all rows. With 2 opened in the first row and 1
   * closed in each of the next two, the sum is 2 - 1 - 1 = 0.
   */
  protected readonly isUnbalanced = computed(
    () =>
      this.conditions().reduce(
        (open, { value }) => open + (value.openBrackets ?? 0) - (value.closeBrackets ?? 0),
        0,
      ) !== 0,
  );

  protected readonly combinators = [
    { value: Combinator.or, text: 'Or' },
    { value: Combinator.and, text: 'And' },
  ];
  protected readonly opening = brackets('(');
  protected readonly closing = brackets(')');
}
