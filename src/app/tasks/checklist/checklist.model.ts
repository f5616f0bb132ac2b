import type { ValuedLabel } from '../../labels/label.model';
import type {
  CustomerQuestion,
  ScaleLevel,
  SubQuestionCondition,
  SurveyResponse,
} from '../../posts/surveys/survey.model';

/** A question with its newest answer. A multiple-choice question has a row for each selected level. */
export interface QuestionRow extends Omit<CustomerQuestion, 'subQuestions' | 'tag'> {
  questionSurveyId?: number;
  surveyQuestionGroupId?: number | null;
  groupName?: string | null;
  /**
   * The answer as a number. For a scale it is the position of the slider, for choices the value of the level. Sub-questions
   * have a list.
   */
  response?: number | number[] | null;
  /** The answer as a text. Dates have the format "DD-MM-YYYY". */
  responseText?: string | number | null;
  responseMedia?: string | null;
  additionalText?: string | null;
  additionalFile?: string | null;
  tag?: ValuedLabel | null;
  subQuestions?: QuestionRow[];
  /** Only for sub-questions: the levels of the scale, and the conditions under which the question is asked. */
  responses?: ScaleLevel[];
  condition?: SubQuestionCondition[];
}

/** The text that is sent for a date question without an answer. */
export const noDate = 'Invalid date';

export interface PastAnswer {
  groupName?: string | null;
  questionText: string;
  responseDescription?: string | null;
  responseText?: string | null;
  additionalText?: string | null;
  responseMedia?: string | null;
  additionalFile?: string | null;
}

export interface PastEvaluation {
  firstname: string;
  lastname: string;
  createddate: string;
  comment: string | null;
  responses: PastAnswer[];
}

/** A task's checklist, as the server sends it. */
export interface QuestionData {
  questions: QuestionRow[];
  scales: (ScaleLevel & { responseScaleId: number })[];
  responseInfo?: { comment: string | null }[];
  pastEvaluations?: PastEvaluation[];
}

export interface ChecklistResponse extends SurveyResponse {
  maintenanceId: number;
  /**
   * Only for sub-questions: the ids of the parent questions, outermost first. They are needed because the same question can
   * have several parents.
   */
  above?: number[];
  tag?: ValuedLabel;
}
