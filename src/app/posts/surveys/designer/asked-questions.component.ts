/*
 * Works directly on the groups control of the survey form that it receives and keeps no copy of
 * the groups. Adding, removing and reordering questions all end in setGroups, which replaces the
 * whole array. The signals that are derived from the value of the form then update the groups and
 * the questions on offer.
 */
import { Component, computed, inject, input } from '@angular/core';

import { withRows } from '../../../core/requests/loaded-list';
import { injectDialogs, lazyDialog } from '../../../shared/dialogs/dialogs';
import { controlValue } from '../../../shared/fields/field';
import { optional } from '../../../shared/forms/controls';
import { formParts } from '../../../shared/forms/form-parts';
import { orderParts } from '../../../shared/lists/orderable';
import { type CustomerQuestion, ungrouped } from '../survey.model';
import { SurveyService } from '../survey.service';
import { type AskedGroup, isAvailable, type SurveyForm } from './survey-form';

const questionFormDialog = lazyDialog(() => import('../questions/question-form.component'));

/** Edits the questions of a survey and their groups. Users can reorder both. */
@Component({
  selector: 'app-asked-questions',
  imports: [formParts, orderParts],
  templateUrl: './asked-questions.component.html',
  styleUrl: './asked-questions.component.scss',
})
export class AskedQuestionsComponent {
  readonly #dialogs = injectDialogs();
  readonly #surveys = inject(SurveyService);

  readonly form = input.required<SurveyForm>();
  /** All known questions, by their ids. */
  readonly questions = input.required<ReadonlyMap<number, CustomerQuestion>>();

  readonly #values = controlValue(this.form);
  protected readonly groups = computed(() => this.#values().groups);
  protected readonly ungrouped = ungrouped;
  protected readonly nextGroup = optional<number>();
  protected readonly groupList = this.#surveys.surveyQuestionGroups;
  /**
   * Depends on the chosen type of survey. Changing the type changes what is offered, but questions
   * that are already in a group stay there.
   */
  protected readonly offered = withRows(
    this.#surveys.questionList,
    computed(() =>
      this.#surveys.questionList
        .rows()
        .filter((question) => isAvailable(question, this.#values().questionSurveyTypeId)),
    ),
  );
  protected readonly isFree = ({ customerquestionId }: CustomerQuestion) =>
    !this.groups().some(({ questionIds }) => questionIds.includes(customerquestionId));

  protected add(): void {
    const { nextQuestion } = this.form().controls;
    const questionId = nextQuestion.value;
    if (!questionId) return;
    const groupId = this.nextGroup.value;
    const group = this.groups().find((group) => group.groupId === groupId);
    // The name is needed only if the survey doesn't have this group yet. Without a chosen group,
    // nothing is found here and the new group gets the name for ungrouped questions.
    const named = this.groupList.rows().find(({ surveyQuestionGroupId }) => surveyQuestionGroupId === groupId);
    if (group) this.setQuestions(group, [...group.questionIds, questionId]);
    else
      this.setGroups([
        ...this.groups(),
        { groupId, groupName: named?.groupName ?? ungrouped, questionIds: [questionId] },
      ]);
    // The survey can't be saved while this control has a value, so it must be emptied once the
    // question is added. The chosen group stays for the next question.
    nextQuestion.reset();
  }

  protected remove(group: AskedGroup, questionId: number): void {
    this.setQuestions(
      group,
      group.questionIds.filter((id) => id !== questionId),
    );
  }

  protected setQuestions(group: AskedGroup, questionIds: number[]): void {
    // Finds the group by identity, so callers must pass an object from the current groups. A copy
    // or an outdated object would match nothing, and the change would be lost.
    this.setGroups(this.groups().map((current) => (current === group ? { ...current, questionIds } : current)));
  }

  protected setGroups(groups: AskedGroup[]): void {
    // Setting a value from code doesn't mark a control as dirty, so this is done here, before
    // listeners receive the new value.
    this.form().controls.groups.markAsDirty();
    this.form().controls.groups.setValue(groups);
  }

  protected view(questionId: number): void {
    void this.#dialogs.open(questionFormDialog, { questionId });
  }
}
