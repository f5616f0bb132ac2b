/*
 * Lists the questions with a search and a column for the type. The questions and the names of
 * their types come from the same reply, which the constructor requests through the shared service.
 */
import { Component, computed, inject } from '@angular/core';

import { listParts } from '../../../shared/lists/list-parts';
import { contains, ListView } from '../../../shared/lists/list-view';
import { SurveyService } from '../survey.service';

/** The list of all questions for surveys. */
@Component({
  selector: 'app-survey-questions',
  imports: [listParts],
  templateUrl: './survey-questions.page.html',
})
export class SurveyQuestionsComponent {
  readonly #surveys = inject(SurveyService);

  /**
   * Questions store only the number of their type, so the list sorts by the name found here.
   */
  protected readonly typeNames = computed(
    () => new Map(this.#surveys.questionTypes.rows().map((type) => [type.refQuestionTypeId, type.questionTypeName])),
  );
  protected readonly list = new ListView(this.#surveys.questionList, {
    filter: { search: '' },
    // Title and description are searched as one text, joined by a space.
    fits: ({ questionTitle, Description }, { search }) => contains(search, `${questionTitle} ${Description}`),
    sortValues: { type: ({ refQuestionTypeId }) => this.typeNames().get(refQuestionTypeId) },
  });

  constructor() {
    this.#surveys.getQuestionsInfo();
  }
}
