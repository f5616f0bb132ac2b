/*
 * Lets the user pick one question, some of its answer levels and the look of the links, and closes
 * with these as the dialog's result. The opener passes the survey and the ids of the questions
 * that may be offered. The chosen question determines its scale and thereby the levels, which both
 * the response field and the saved choice read.
 */
import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormGroup } from '@angular/forms';
import { of } from 'rxjs';

import { withRows } from '../core/requests/loaded-list';
import { isOn } from '../core/stored-values.model';
import { quickAnswerTypes } from '../posts/surveys/survey.model';
import { SurveyService } from '../posts/surveys/survey.service';
import { injectDialog } from '../shared/dialogs/dialog';
import { preset, required } from '../shared/forms/controls';
import { Editor } from '../shared/forms/editor';
import { formParts } from '../shared/forms/form-parts';
import type { QuickAnswerValue } from './placeholder.model';
import type { QuickAnswerChoice } from './tokens';

/** Chooses a question of a survey and those of its answers that guests can give by clicking a link. */
@Component({
  selector: 'app-placeholder-quick-answer',
  imports: [formParts],
  template: `
    <app-dialog heading="Quick Answer" size="small">
      <form [formGroup]="form" [appForm]="editor">
        <app-select-field
          label="Question"
          optionValue="customerquestionId"
          optionText="Description"
          [control]="form.controls.questionId"
          [options]="questions"
          (chosen)="form.controls.responses.reset()"
        />
        @if (questionId()) {
          <app-select-field
            label="Response"
            multiple
            optionValue="response"
            optionText="responseDescription"
            [control]="form.controls.responses"
            [options]="levels()"
          />
        }
        <mat-checkbox formControlName="htmlButton">HTML Button</mat-checkbox>
      </form>
      <app-save-bar label="SUBMIT" [editor]="editor" />
    </app-dialog>
  `,
})
export class PlaceholderQuickAnswerComponent {
  readonly dialog = injectDialog<QuickAnswerValue, QuickAnswerChoice>();
  readonly #surveys = inject(SurveyService);

  /**
   * `responses` holds level numbers of the current question's scale. The template resets it when
   * another question is chosen, because the same numbers could mean other answers there.
   */
  readonly form = new FormGroup({
    questionId: required<number>(),
    responses: required<number[]>(),
    htmlButton: preset(false),
  });
  readonly editor = new Editor({
    form: this.form,
    // Nothing is sent to the server here, because `of` emits the choice at once. The form holds
    // plain numbers, so the chosen levels are looked up again to add their descriptions. The
    // highest value comes from the levels on offer, not from the chosen ones: with 1 to 5 on offer
    // and 1 and 4 chosen, it is 5, so the button for 4 doesn't get the colour of the best answer.
    save: ({ questionId, responses, htmlButton }) =>
      of<QuickAnswerChoice>({
        surveyId: this.dialog.data.questionSurveyId,
        questionId: questionId!,
        response: this.levels().filter(({ response }) => responses!.includes(response)),
        htmlButton,
        highResponse: Math.max(...this.levels().map(({ response }) => response)),
      }),
    saved: (choice) => this.dialog.close(choice),
  });

  protected readonly questions = withRows(this.#surveys.questionList, () =>
    this.#surveys.questionList
      .rows()
      .filter(({ customerquestionId }) => this.dialog.data.questions.includes(customerquestionId))
      .filter(({ refQuestionTypeId }) => quickAnswerTypes.includes(refQuestionTypeId)),
  );
  /**
   * Undefined until the control first changes, which hides the response field.
   */
  protected readonly questionId = toSignal(this.form.controls.questionId.valueChanges);
  /**
   * The answers that can be chosen. Levels that were removed from the scale are excluded, because they can't be answered any
   * more.
   */
  protected readonly levels = computed(() => {
    const question = this.questions.rows().find(({ customerquestionId }) => customerquestionId === this.questionId());
    const scale = this.#surveys.scaleDetails.rows().find(({ scaleId }) => scaleId === question?.responseScaleId);
    // A level without `active` counts as 1. Without a chosen question or a matching scale, the
    // list is empty.
    return scale?.scaleList.filter(({ active }) => isOn(active ?? 1)) ?? [];
  });

  constructor() {
    this.#surveys.renewQuestionsInfo();
  }
}
