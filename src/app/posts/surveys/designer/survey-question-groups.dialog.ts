/*
 * Shows a name field for each question group and an empty one below them for a new group. The
 * fields save through the service on their own, so the dialog has no save button and closing it
 * doesn't undo saved names.
 */
import { Component, inject } from '@angular/core';

import { injectDialog } from '../../../shared/dialogs/dialog';
import { DialogComponent } from '../../../shared/dialogs/dialog.component';
import { LoadFailureComponent } from '../../../shared/lists/load-failure.component';
import { ProgressComponent } from '../../../shared/page/progress.component';
import { SurveyService } from '../survey.service';
import { QuestionGroupNameComponent } from './question-group-name.component';

/** Edits the groups for questions, which all surveys share. Each name is saved separately. */
@Component({
  selector: 'app-survey-question-groups',
  imports: [DialogComponent, LoadFailureComponent, ProgressComponent, QuestionGroupNameComponent],
  template: `
    <app-dialog heading="Question Groups" size="small" cancel="Close">
      <app-load-failure what="groups" [lists]="[groups]" />
      @if (groups.loading()) {
        <app-progress aria-label="Loading the groups" />
      }
      <div class="names">
        @for (group of groups.rows(); track group.surveyQuestionGroupId) {
          <app-question-group-name [group]="group" />
        }
        <app-question-group-name />
      </div>
    </app-dialog>
  `,
  styles: '.names { display: grid; gap: 0.875rem; }',
})
export class SurveyQuestionGroupsComponent {
  readonly #surveys = inject(SurveyService);
  readonly dialog = injectDialog();

  protected readonly groups = this.#surveys.surveyQuestionGroups;

  constructor() {
    // The list belongs to the service, and the survey form reads it too. It is cleared before the
    // request, so the fields are built from newly loaded groups and not from rows of an earlier
    // visit.
    this.groups.clear();
    this.#surveys.getGroups();
  }
}
