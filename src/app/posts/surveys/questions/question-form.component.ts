/*
 * Edits one question together with the sub-questions that depend on its answer. The editor loads
 * the question from the service, spreads it over the form, asks for problems that span several
 * controls, and saves it as a new or an edited question. The question's type steers the rest: each
 * change of the form decides anew whether a scale or a label is needed and which controls the
 * conditions use. As a page, the id comes from the `questionId` input, and as a dialog, from the
 * dialog's data.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, inject, input } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { map, type Observable, startWith } from 'rxjs';

import { NoticeService } from '../../../core/notices/notice.service';
import { LoadedList } from '../../../core/requests/loaded-list';
import { isOn } from '../../../core/stored-values.model';
import { LabelsService } from '../../../labels/labels.service';
import { injectDialogIfAny } from '../../../shared/dialogs/dialog';
import { applyIf, preset, required } from '../../../shared/forms/controls';
import { Editor } from '../../../shared/forms/editor';
import { formParts } from '../../../shared/forms/form-parts';
import { injectLeaveIfMissing } from '../../../shared/forms/leave-if-missing';
import { RowList } from '../../../shared/forms/row-list';
import { changes, filledIn } from '../../../shared/forms/sent-values';
import { type CustomerQuestion, hasScale, QuestionType } from '../survey.model';
import { SurveyService } from '../survey.service';
import { conditionProblem, fitConditions, sentSubQuestion, subQuestionRow, subQuestionValues } from './conditions';
import { askedModules, labelChoice } from './label-choice';
import { SubQuestionComponent } from './sub-question.component';

/** The form of a question and its sub-questions. It is used as a page, and as a dialog of the survey's form. */
@Component({
  selector: 'question-form',
  imports: [formParts, NgTemplateOutlet, SubQuestionComponent],
  templateUrl: './question-form.component.html',
  styles:
    'p { margin: 0 0 0.5rem; color: var(--mat-sys-on-surface-variant); } h3 { margin: 0; font: var(--mat-sys-title-small); }',
})
export class QuestionFormComponent {
  readonly #labels = inject(LabelsService);
  readonly #leaveIfMissing = injectLeaveIfMissing('Question details not found', '/main/manage/questions');
  readonly #notices = inject(NoticeService);
  protected readonly surveys = inject(SurveyService);
  readonly dialog = injectDialogIfAny<{ questionId: number }>();

  /**
   * The text "new" stands for a question that isn't stored yet. In the dialog this input is
   * missing, and `#find` falls back to the dialog's data.
   */
  readonly questionId = input<string>();

  /**
   * Kept in its own field because the template code, the checks and the saving need the typed
   * rows, while the form holds the same instance.
   */
  protected readonly subQuestions = new RowList(subQuestionRow);
  protected readonly form = new FormGroup({
    questionTitle: required(),
    Description: required(),
    active: preset(true),
    required: preset(false),
    alertStaff: preset(false),
    refQuestionTypeId: required<number>(),
    responseScaleId: required<number>(),
    tagId: required<number>(),
    addText: preset(false),
    addFile: preset(false),
    subQuestions: this.subQuestions,
  });
  protected readonly editor = new Editor({
    form: this.form,
    // The sub-questions are converted with the stored type of their parent, because a stored
    // condition doesn't tell whether its value is a number, a text or a day.
    values: (question: CustomerQuestion) => ({
      ...question,
      active: isOn(question.active),
      subQuestions: question.subQuestions?.map((subQuestion) =>
        subQuestionValues(subQuestion, question.refQuestionTypeId),
      ),
    }),
    captions: () => ({ subQuestions: 'Conditional Questions' }),
    load: () => (this.questionId() === 'new' ? undefined : this.#find()),
    problem: () => this.#problem(),
    // The sub-questions are taken from the rows, not from `values`, because a row's separate value
    // controls must be merged first. When editing, the stored question comes first, so fields
    // without a control, such as its id, are kept. The changes overwrite it, and the list of
    // sub-questions is always sent whole.
    save: (values, stored) => {
      const subQuestions = this.subQuestions.controls.map(sentSubQuestion);
      return stored
        ? this.surveys.editQuestion({ ...stored, ...changes(values, stored), subQuestions })
        : this.surveys.addQuestion(filledIn({ ...values, subQuestions }));
    },
    next: this.dialog ? undefined : () => ({}),
    saved: () => this.#saved(),
  });
  protected readonly values = this.editor.values;
  /**
   * The labels are turned into options as they arrive, so the list holds values with texts instead
   * of label records.
   */
  protected readonly labels = new LoadedList(() =>
    this.#labels.getCustomerLabelsDirect(askedModules).pipe(map(labelChoice)),
  );

  constructor() {
    this.surveys.getQuestionsInfo();
    this.labels.load();
    const { refQuestionTypeId: type, responseScaleId, tagId } = this.form.controls;
    // `startWith` runs the rules once at the start, before the user changes anything. For type 1
    // the scale is needed and the label isn't. For type 9 it is the other way round.
    this.form.valueChanges.pipe(startWith(undefined)).subscribe(() => {
      applyIf(hasScale(type.value), responseScaleId);
      applyIf(type.value === QuestionType.label, tagId);
      // The rows are read again on each change, so added sub-questions are fitted as well, and a
      // new parent type reaches the conditions that already exist.
      for (const row of this.subQuestions.controls) fitConditions(row, type.value);
    });
  }

  /** Adds a sub-question. It needs at least one condition, so one is added too. */
  protected addSubQuestion(): void {
    const row = subQuestionRow();
    // The condition is added before the row joins the form, so the form's rules meet a row that
    // already has its first condition.
    row.controls.condition.add();
    this.subQuestions.add(row);
  }

  #find(): Observable<CustomerQuestion | undefined> {
    const found = this.surveys.findQuestion(Number(this.questionId() ?? this.dialog?.data.questionId));
    // Only the page leaves for the list of questions if nothing is found. A dialog has no page of
    // its own to leave.
    return this.dialog ? found : found.pipe(this.#leaveIfMissing);
  }

  /**
   * Returns the first error text among the sub-questions, or an empty text if there is none.
   */
  #problem(): string {
    const { refQuestionTypeId, responseScaleId } = this.form.getRawValue();
    // If no scale is chosen or the scales aren't loaded, `levels` is undefined, and
    // `conditionProblem` skips its comparison with the scale.
    const scale = this.surveys.scaleDetails.rows().find(({ scaleId }) => scaleId === responseScaleId);
    const levels = scale?.scaleList.map(({ response }) => response);
    return (
      this.subQuestions.controls.map((row) => conditionProblem(row, refQuestionTypeId, levels)).find(Boolean) ?? ''
    );
  }

  #saved(): void {
    // In the dialog `questionId` is undefined, so the notice there says that the question was
    // edited.
    const isNew = this.questionId() === 'new';
    void this.#notices.show(isNew ? 'Question Added' : 'Question Edited');
    this.dialog?.close();
  }
}
