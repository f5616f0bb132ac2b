/*
 * Prepares a question for the shared answer component by putting the texts of the selected
 * language into it, and adds the two file fields. The answer form comes from the parent, so a
 * switch of language changes the texts and leaves the entered answers alone.
 */
import { Component, computed, input } from '@angular/core';

import type { PostQuestion } from '../post.model';
import type { AnswerForm } from '../surveys/answer-form';
import { SurveyAnswerComponent } from '../surveys/survey-answer.component';
import { SurveyFileComponent } from './survey-file.component';
import { injectSurveyTexts } from './survey-texts';

/**
 * A question in the survey of a post. It uses the same controls as checklists, with texts in the reader's language and with
 * secure files.
 */
@Component({
  selector: 'tol-survey-question',
  imports: [SurveyAnswerComponent, SurveyFileComponent],
  template: `
    <app-survey-answer [question]="asked()" [levels]="levels()" [answer]="answer()" [texts]="texts()">
      <app-survey-file answerFile [control]="answer().controls.responseMedia" />
      <app-survey-file additionalFile [control]="answer().controls.additionalFile">
        <span>{{ texts().survey_file_desc }}: </span>
      </app-survey-file>
    </app-survey-answer>
  `,
})
export class SurveyQuestionComponent {
  readonly question = input.required<PostQuestion>();
  readonly answer = input.required<AnswerForm>();
  readonly showTranslated = input(false);

  protected readonly texts = injectSurveyTexts();
  /**
   * Falls back to the original text when there is no translation. The copy keeps the parent's
   * question unchanged.
   */
  protected readonly asked = computed(() => {
    const question = this.question();
    const Description = (this.showTranslated() && question.translated) || question.Description;
    return { ...question, Description };
  });
  /**
   * Each level keeps its `response` number, so a chosen answer means the same in both languages. A
   * question without levels gives an empty list.
   */
  protected readonly levels = computed(
    () =>
      this.question().responses?.map((level) => ({
        ...level,
        responseDescription: (this.showTranslated() && level.translated) || level.responseDescription,
      })) ?? [],
  );
}
