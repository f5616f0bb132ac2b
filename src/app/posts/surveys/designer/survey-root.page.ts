/*
 * Shows the surveys from the shared list of the service, which the constructor requests again
 * whenever the page is created. ListView receives the rules for searching, filtering and sorting.
 */
import { Component, inject } from '@angular/core';

import { injectDialogs, lazyDialog } from '../../../shared/dialogs/dialogs';
import { listParts } from '../../../shared/lists/list-parts';
import { contains, ListView } from '../../../shared/lists/list-view';
import { active, all, statusChoices } from '../../../shared/lists/status-filter';
import { surveyTypeNames } from '../survey.model';
import { SurveyService } from '../survey.service';

const surveyQuestionGroupsDialog = lazyDialog(() => import('./survey-question-groups.dialog'));

/** The list of the customer's surveys and checklists. */
@Component({
  selector: 'app-survey-root',
  imports: [listParts],
  templateUrl: './survey-root.page.html',
})
export class SurveyRootComponent {
  readonly #dialogs = injectDialogs();
  readonly #surveys = inject(SurveyService);

  protected readonly list = new ListView(this.#surveys.surveyList, {
    storedAs: 'surveyFilterOptions',
    // True only if the search text occurs in the name of at least one survey in the list.
    keeps: ({ searchSurvey }) =>
      this.#surveys.surveyList.rows().some(({ surveyName }) => contains(searchSurvey, surveyName)),
    filter: { filterVal: active, searchSurvey: '' },
    all: { filterVal: all },
    // A survey must pass both filters. The status is compared as a number: 1 for active, 0
    // otherwise. A survey without a status becomes NaN, which equals neither, so it appears only
    // under "all".
    fits: (survey, { filterVal, searchSurvey }) =>
      contains(searchSurvey, survey.surveyName) &&
      (filterVal === all || Number(survey.active ?? NaN) === Number(filterVal === active)),
    sortValues: { questions: ({ questions }) => questions?.length },
  });
  protected readonly statuses = statusChoices;
  protected readonly typeNames = surveyTypeNames;

  constructor() {
    this.#surveys.getSurveys();
  }

  protected openGroups(): void {
    void this.#dialogs.open(surveyQuestionGroupsDialog);
  }
}
