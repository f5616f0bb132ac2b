/*
 * Loads a survey into a form, checks it and saves it as a new entry or as an edit. The editor
 * connects these steps: it calls load with the id from the address, fills the form through
 * surveyValues, asks for a problem and then saves. Signals derived from the values of the form,
 * above all the type of the survey, determine which labels are offered and which questions and
 * labels pass the check.
 */
import { Location } from '@angular/common';
import { Component, computed, effect, inject, input, untracked } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { map, type Observable, switchMap } from 'rxjs';

import { NoticeService } from '../../../core/notices/notice.service';
import { TranslationService } from '../../../core/translation.service';
import { UsersService } from '../../../core/users.service';
import { DocumentsService } from '../../../documents/documents.service';
import { GuestMessageService } from '../../../guest-messages/guest-message.service';
import { bracketProblem } from '../../../label-filter/label-filter.model';
import { LabelRowsComponent } from '../../../label-filter/label-rows.component';
import type { Label } from '../../../labels/label.model';
import { LabelsService } from '../../../labels/labels.service';
import { GuestStatusService } from '../../../records/guest-status.service';
import { applyIf } from '../../../shared/forms/controls';
import { Editor } from '../../../shared/forms/editor';
import { formParts } from '../../../shared/forms/form-parts';
import { changes, filledIn } from '../../../shared/forms/sent-values';
import { type CustomerQuestion, type QuestionSurvey, SurveyType, surveyTypeNames, widgetSurvey } from '../survey.model';
import { SurveyService } from '../survey.service';
import { AskedQuestionsComponent } from './asked-questions.component';
import { isAvailable, questionIdOf, sentSurvey, surveyForm, type SurveyForm, surveyValues } from './survey-form';

/** The form of a survey or a checklist: its questions, and where it is used. */
@Component({
  selector: 'survey-form',
  imports: [AskedQuestionsComponent, formParts, LabelRowsComponent],
  templateUrl: './survey-form.page.html',
})
export class SurveyFormComponent {
  readonly #labels = inject(LabelsService);
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);
  readonly #surveys = inject(SurveyService);
  protected readonly location = inject(Location);
  protected readonly words = inject(TranslationService);

  readonly surveyId = input.required<string>();

  protected readonly form = surveyForm();
  /**
   * The type is written out because callbacks in the initializer read this.editor, so inferring it
   * would be circular.
   */
  protected readonly editor: Editor<SurveyForm, QuestionSurvey, number | undefined> = new Editor<
    SurveyForm,
    QuestionSurvey,
    number | undefined
  >({
    form: this.form,
    values: surveyValues,
    captions: () => ({ groups: 'Questions', labelRows: 'Label Filter' }),
    // For "new" there is nothing to load. The editor then has no stored survey, and that is what
    // makes the save function add one instead of editing.
    load: () => (this.surveyId() === 'new' ? undefined : this.#surveys.findSurvey(Number(this.surveyId()))),
    problem: () => this.#problem(),
    save: (values, stored) => this.#save(values, stored),
    saved: (addedId) => {
      void this.#notices.show(this.editor.stored() ? 'Survey Edited' : 'Survey Added');
      this.#surveys.getSurveys();
      // Only adding a survey gives an id, so an edit stays on the page. The new address replaces
      // the one with "new", so the back button doesn't lead to an empty form again.
      if (addedId) void this.#router.navigate(['/main/manage/surveys', addedId], { replaceUrl: true });
    },
  });

  protected readonly values = this.editor.values;
  protected readonly type = computed(() => this.values().questionSurveyTypeId);
  protected readonly isChecklist = computed(() => this.type() === SurveyType.checklist);
  /** The survey as it is in the list, because the list is updated when it is saved here or made the default. */
  protected readonly listed = computed(() => {
    const stored = this.editor.stored();
    return (
      this.#surveys.surveyList.rows().find((survey) => survey.questionSurveyId === stored?.questionSurveyId) ?? stored
    );
  });
  protected readonly questions = computed((): ReadonlyMap<number, CustomerQuestion> => {
    const asked = this.editor.stored()?.groupedQuestions?.flatMap(({ questions }) => questions) ?? [];
    // For a duplicate id, the last entry of a map wins. The question list therefore comes second,
    // so that its version replaces the one stored with the survey. Questions that are missing from
    // the list are still found through the survey.
    return new Map(
      [...asked, ...this.#surveys.questionList.rows()].map((question) => [questionIdOf(question), question]),
    );
  });
  protected readonly labels = toSignal(
    toObservable(this.type).pipe(
      switchMap((type) => this.#labels.filteredLabelsObservable(type ?? SurveyType.stay, -1, !this.isChecklist())),
      map((labels) => labels as Label[]),
    ),
    { initialValue: [] },
  );

  protected readonly labelLists = this.#labels.lists;
  protected readonly messages = inject(GuestMessageService).list;
  protected readonly documents = inject(DocumentsService).templates;
  protected readonly statuses = inject(GuestStatusService).stayStatusList;
  protected readonly departments = inject(UsersService).taskDepartments;
  protected readonly types = Object.values(SurveyType).map((value) => ({ value, text: surveyTypeNames[value] }));
  protected readonly otherUses = [
    { value: 0, text: 'None' },
    { value: widgetSurvey, text: 'Widget Survey' },
  ];

  constructor() {
    this.#surveys.getSurveys();
    this.#surveys.getQuestionsInfo();
    this.#surveys.getGroups();
    this.messages.load();
    this.documents.load();
    this.departments.loadOnce();
    effect(() => {
      // The message is a required field, but it depends on this switch. Without untracked, signals
      // that are read while the control is updated could run the effect again.
      const { sendSurveyNotification } = this.values();
      untracked(() => applyIf(sendSurveyNotification, this.form.controls.customerMessageId));
    });
  }

  protected makeDefault(survey: QuestionSurvey): void {
    this.#surveys.updateDefault(survey).subscribe(this.#notices.outcome('Default Survey Updated'));
  }

  protected checkOtherUse(): void {
    const use = this.form.controls.anomwebAuth;
    // Comparing by identity works because listed returns the very object from this list when the
    // survey is in it.
    const others = this.#surveys.surveyList.rows().filter((survey) => survey !== this.listed());
    // Only one survey can have a use other than 0, while 0, "None", can be shared. If another
    // survey already has the chosen use, the control goes back to the value in the list, or to 0
    // for a new survey.
    if (!use.value || !others.some(({ anomwebAuth }) => anomwebAuth === use.value)) return;
    void this.#notices.show('Already selected.');
    use.setValue(this.listed()?.anomwebAuth ?? 0);
  }

  #problem(): string {
    const { nextQuestion, labelRows, groups } = this.values();
    if (nextQuestion) return "You have chosen a question, but you haven't added it yet";
    // With an unchanged type, only the brackets are checked. A new survey has no listed type, so
    // its questions and labels are checked as soon as a type is chosen.
    if (!this.type() || this.type() === this.listed()?.questionSurveyTypeId) return bracketProblem(labelRows);
    // Checks the questions, which may have been chosen for another type of survey.
    const asked = groups.flatMap(({ questionIds }) => questionIds).map((id) => this.questions().get(id));
    // Ids without a known question give undefined and are skipped, because there is nothing to
    // check them against.
    const misfit = asked.find((question) => question && !isAvailable(question, this.type()));
    if (misfit) return `This type of survey can't ask "${misfit.questionTitle}"`;
    // Both ids are converted, so that "12" and 12 count as the same label.
    const isOffered = (id: number) => this.labels().some(({ tagId }) => Number(tagId) === Number(id));
    const hasForeignLabel = labelRows.some(({ tagId }) => tagId && !isOffered(tagId));
    return hasForeignLabel
      ? "The label filter has a label that this type of survey can't use"
      : bracketProblem(labelRows);
  }

  #save(values: ReturnType<SurveyForm['getRawValue']>, stored?: QuestionSurvey): Observable<number | undefined> {
    const survey = sentSurvey(values, this.questions());
    const { filterLines, questions } = survey;
    // The filter lines and the questions are added again after filledIn, so they are part of the
    // request even if they are empty.
    if (!stored) return this.#surveys.addSurvey({ ...filledIn(survey), filterLines, questions });
    // If the type changes, the survey is no longer a default, so that it doesn't replace the default of the new type unnoticed.
    const lostMark = survey.questionSurveyTypeId !== stored.questionSurveyTypeId && { defaultSurvey: null };
    // The order matters: the changes replace stored values, the questions are sent whether they
    // changed or not, and the lost default mark comes last so that nothing restores it. If the
    // type is the same, lostMark is false, and spreading that adds nothing.
    return this.#surveys
      .editSurvey({ ...stored, ...changes(survey, stored), questions, ...lostMark })
      .pipe(map(() => undefined));
  }
}
