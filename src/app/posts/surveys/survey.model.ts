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

/** The comparisons of a condition. Only automation rules use `changed`, `unchanged`, `in` and `like`. */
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

/** How a condition is joined to the one before it. Careful: a label filter uses 1 for And and 2 for Or. */
export const Combinator = { or: 1, and: 2 } as const;

export const SurveyType = { stay: 1, checklist: 2 } as const;
export const surveyTypeNames: Record<number, string> = {
  [SurveyType.stay]: 'Stay Survey',
  [SurveyType.checklist]: 'Task Checklist',
};

/** One condition of a sub-question. Together, the conditions form an expression with brackets about the parent's answer. */
export interface SubQuestionCondition {
  /** "And" or "Or", see `Combinator`. Missing in the first row. */
  combinator?: number | null;
  openBrackets?: number | null;
  operatorId: number;
  /** If the parent question has a scale, this is the `response` of one of its levels. */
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
  /** Whether the answer can have an additional text or file. */
  addText?: Flag;
  addFile?: Flag;
  active?: Flag;
  subQuestions?: SubQuestion[];
  /** Only for questions about a label: the label's types of record as JSON text, and the label itself. */
  moduleIds?: string;
  tag?: Label | null;
}

export interface ScaleLevel {
  refResponseId: number;
  /** The value of the level. It is at least 1 and unique within its scale. */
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

/** The heading for questions without a group. */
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
  /** The ids of all questions, in order. */
  questions: number[];
  filterLines?: LabelFilterRow[];
  preventLowFeedback?: Flag;
  sendSurveyNotification?: Flag;
  customerMessageId?: number | null;
  includeSignature?: Flag;
  requirePrintedName?: Flag;
  signatureHeader?: string | null;
  customerDocumentId?: number | null;
  /** If set, the survey is offered only for stays with these statuses, or for tasks of these departments. */
  statuses?: number[];
  departments?: number[];
  /** With `widgetSurvey`, the booking widget shows this survey. Only one survey can have it. */
  anomwebAuth?: number;
}

/** Whether a checklist is for tasks of this department. 0 stands for no department. */
export const isForDepartment = ({ departments = [] }: Pick<QuestionSurvey, 'departments'>, departmentId: number) =>
  !departments.length || departments.some((id) => Number(id) === Number(departmentId));

/** One answer in a submitted survey. A multiple choice has one for each chosen level. */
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

/** The types of questions that can be answered with one click. */
export const quickAnswerTypes: readonly number[] = [QuestionType.scale, QuestionType.singleChoice];

/** The lists that the forms for questions need. */
export interface QuestionsInfo {
  questions: CustomerQuestion[];
  questionTypes: { refQuestionTypeId: number; questionTypeName: string }[];
  scaleDetails: ResponseScale[];
}

/** Posts can't show questions for a number or for a label's value. */
export const isAskedInPosts = ({ refQuestionTypeId: type }: Pick<CustomerQuestion, 'refQuestionTypeId'>): boolean =>
  type <= QuestionType.date;

/** The questions of a post that are answered in `responseText`. */
export const typedInPosts: readonly number[] = [QuestionType.longText, QuestionType.shortText, QuestionType.date];
