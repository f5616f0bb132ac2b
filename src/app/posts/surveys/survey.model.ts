import type { LabelFilterRow } from '../../label-filter/label-filter.model';
import type { Flag, Label } from '../../labels/label.model';

/** How a question is answered, by its `refQuestionTypeId`. */
export const QuestionType = {
  scale: 1,
  multipleChoice: 2,
  longText: 3,
  shortText: 4,
  file: 5,
  singleChoice: 6,
  date: 7,
  number: 8,
  label: 9,
} as const;

/** The test of a condition row. `changed`, `unchanged`, `in` and `like` belong to automation rules alone. */
export const ConditionOperator = {
  any: 1,
  changed: 2,
  equal: 3,
  notEqual: 4,
  greater: 5,
  atLeast: 6,
  less: 7,
  atMost: 8,
  between: 9,
  empty: 10,
  unchanged: 11,
  in: 12,
  like: 13,
} as const;

/** The reverse of a label filter's connectors. */
export const Combinator = { or: 1, and: 2 } as const;

export const SurveyType = { stay: 1, checklist: 2 } as const;
export const surveyTypeNames: Record<number, string> = {
  [SurveyType.stay]: 'Stay Survey',
  [SurveyType.checklist]: 'Task Checklist',
};

/** The rows of a sub-question, read from first to last, make one bracketed expression about the parent's answer. */
export interface SubQuestionCondition {
  /** Missing on the first row. */
  combinator?: number | null;
  openBrackets?: number | null;
  operatorId: number;
  /** For a parent with a scale, the `response` of one of its levels. */
  value?: number | string | null;
  maxvalue?: number | string | null;
  closeBrackets?: number | null;
}

export interface SubQuestion {
  customerQuestionId: number;
  condition: SubQuestionCondition[];
}

export interface CustomerQuestion {
  customerquestionId: number;
  customerId?: number;
  questionTitle: string;
  Description: string;
  refQuestionTypeId: number;
  responseScaleId?: number | null;
  tagId?: number | null;
  required?: Flag;
  alertStaff?: Flag;
  /** A text or a file may be given besides the answer. */
  addText?: Flag;
  addFile?: Flag;
  active?: Flag;
  subQuestions?: SubQuestion[];
  /** Of a label question: the label's modules as JSON text, and the label itself. */
  moduleIds?: string;
  tag?: Label | null;
}

export interface ScaleLevel {
  refResponseId: number;
  /** At least 1, and unique within its scale. */
  response: number;
  responseDescription: string;
  responseMedia?: string | null;
  active?: Flag;
}

export interface ResponseScale {
  scaleId: number;
  customerId?: number;
  scaleName: string;
  active: Flag;
  /** Answers up to this value count as low. */
  lowRating: number | null;
  alertStaff: Flag;
  scaleList: ScaleLevel[];
}

export interface SurveyQuestionGroup {
  surveyQuestionGroupId: number;
  groupName: string;
  customerId?: number;
}

/** What the questions without a group stand under. */
export const ungrouped = 'Ungrouped';

export const widgetSurvey = 3;

export interface QuestionSurvey {
  questionSurveyId: number;
  customerId?: number;
  surveyName: string;
  surveyHeader?: string | null;
  active: Flag;
  questionSurveyTypeId: number;
  defaultSurvey?: Flag;
  groupedQuestions: { groupId: number | null; groupName: string; questions: CustomerQuestion[] }[];
  /** The ids of all of them, in order. */
  questions: number[];
  filterLines?: LabelFilterRow[];
  preventLowFeedback?: Flag;
  sendSurveyNotification?: Flag;
  customerMessageId?: number | null;
  includeSignature?: Flag;
  requirePrintedName?: Flag;
  signatureHeader?: string | null;
  customerDocumentId?: number | null;
  /** When set, it shows only for stays of these statuses, or tasks of these departments. */
  statuses?: number[];
  departments?: number[];
  /** Its other use: 0 or `widgetSurvey`. One survey at most has it. */
  anomwebAuth?: number;
}

/** One row of a submitted survey; a multiple choice has one for each ticked level. */
export interface SurveyResponse {
  customerquestionId: number;
  userId: number;
  slider?: number;
  response?: number | null;
  responseText?: string | number | null;
  responseMedia?: string | null;
  additionalText?: string | null;
  additionalFile?: string | null;
}

/** Whether a question of this type is answered with the levels of a scale. */
export const hasScale = (questionType: number | null): boolean =>
  questionType === QuestionType.scale ||
  questionType === QuestionType.multipleChoice ||
  questionType === QuestionType.singleChoice;

/** The questions that one click can answer. */
export const quickAnswerTypes: readonly number[] = [QuestionType.scale, QuestionType.singleChoice];

/** What questions are made of. */
export interface QuestionsInfo {
  questions: CustomerQuestion[];
  questionTypes: { refQuestionTypeId: number; questionTypeName: string }[];
  scaleDetails: ResponseScale[];
}

/** A post has no field for a number or a label's value, and so doesn't ask for them. */
export const isAskedInPosts = ({ refQuestionTypeId: type }: Pick<CustomerQuestion, 'refQuestionTypeId'>): boolean =>
  type <= QuestionType.date;

/** The questions of a post that are answered in `responseText`. */
export const typedInPosts: readonly number[] = [QuestionType.longText, QuestionType.shortText, QuestionType.date];
