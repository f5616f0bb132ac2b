import { FormGroup } from '@angular/forms';

import { isOn, parsedList } from '../../../core/stored-values.model';
import { type LabelFilterRow, plainRows } from '../../../label-filter/label-filter.model';
import { LabelValueType, ModuleId } from '../../../labels/label.model';
import { optional, preset, required } from '../../../shared/forms/controls';
import { type CustomerQuestion, type QuestionSurvey, SurveyType } from '../survey.model';

/** A group of questions in the form. It contains only their ids, so editing a question doesn't change the survey. */
export interface AskedGroup {
  groupId: number | null;
  groupName: string;
  questionIds: number[];
}

export const surveyForm = () =>
  new FormGroup({
    surveyName: required(),
    active: preset(true),
    surveyHeader: optional(),
    /** Only for a new survey. A stored one has the button "Make Default". */
    startsAsDefault: preset(false),
    questionSurveyTypeId: required<number>(),
    groups: preset<AskedGroup[]>([]),
    /** The question that was chosen but not added yet. */
    nextQuestion: optional<number>(),
    preventLowFeedback: preset(false),
    sendSurveyNotification: preset(false),
    customerMessageId: required<number>(),
    includeSignature: preset(false),
    requirePrintedName: preset(false),
    signatureHeader: optional(),
    customerDocumentId: optional<number>(),
    statuses: preset<number[]>([]),
    departments: preset<number[]>([]),
    anomwebAuth: preset(0),
    labelRows: preset<LabelFilterRow[]>([]),
  });

export type SurveyForm = ReturnType<typeof surveyForm>;

export const questionIdOf = (question: CustomerQuestion & { customerQuestionId?: number }): number =>
  question.customerquestionId ?? question.customerQuestionId;

export const surveyValues = (survey: QuestionSurvey) => ({
  ...survey,
  active: isOn(survey.active),
  groups: (survey.groupedQuestions ?? []).map(({ groupId, groupName, questions }): AskedGroup => ({
    groupId,
    groupName,
    questionIds: questions.map(questionIdOf),
  })),
  labelRows: plainRows(survey.filterLines),
});

/**
 * Converts the form for a request. Limits that belong only to the other type of survey are removed, because they would apply
 * although the user can't see them.
 */
export function sentSurvey(
  { groups, labelRows, startsAsDefault, nextQuestion: _next, ...values }: ReturnType<SurveyForm['getRawValue']>,
  questions: ReadonlyMap<number, CustomerQuestion>,
) {
  const isChecklist = values.questionSurveyTypeId === SurveyType.checklist;
  return {
    ...values,
    ...(isChecklist ? { statuses: [], anomwebAuth: 0 } : { departments: [] }),
    ...(startsAsDefault && { defaultSurvey: true }),
    groupedQuestions: groups.map(({ questionIds, ...group }) => ({
      ...group,
      questions: questionIds.map((id) => questions.get(id)!),
    })),
    questions: groups.flatMap(({ questionIds }) => questionIds),
    filterLines: labelRows.map(storedRow),
  };
}

const storedRow = (row: LabelFilterRow, place: number): LabelFilterRow => ({
  connectorId: 0,
  negation: 0,
  numberOpenBrackets: 0,
  numberCloseBrackets: 0,
  ...row,
  linenumber: place + 1,
  ...(row.tagValueTypeId === LabelValueType.yesNo && { valuebool: true }),
});

/** Whether this type of survey can contain the question. A question about a label needs a label of stays or tasks. */
export function isAvailable({ tagId, moduleIds, tag }: CustomerQuestion, surveyType: number | null): boolean {
  if (!tagId) return true;
  const modules = parsedList<number | null>(moduleIds);
  if (modules.includes(ModuleId.room) || modules.includes(ModuleId.label)) return true;
  const valueType = tag?.tagValueTypeId;
  const namesRecord = valueType === LabelValueType.contact || valueType === LabelValueType.company;
  return modules.includes(surveyType) && (surveyType === SurveyType.checklist || !namesRecord);
}
