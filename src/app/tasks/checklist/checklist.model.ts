import type { ValuedLabel } from '../../labels/label.model';
import type {
  CustomerQuestion,
  ScaleLevel,
  SubQuestionCondition,
  SurveyResponse,
} from '../../posts/surveys/survey.model';

/** A question with the answer that was given last. A multiple choice comes in a row for each ticked level. */
export interface QuestionRow extends Omit<CustomerQuestion, 'subQuestions' | 'tag'> {
  questionSurveyId?: number;
  surveyQuestionGroupId?: number | null;
  groupName?: string | null;
  /** Of a sub-question, a list. For a scale it is the slider's position, else the level's value. */
  response?: number | number[] | null;
  /** A date is written "DD-MM-YYYY". */
  responseText?: string | number | null;
  responseMedia?: string | null;
  additionalText?: string | null;
  additionalFile?: string | null;
  tag?: ValuedLabel | null;
  subQuestions?: QuestionRow[];
  /** Of a sub-question: the levels of its scale, and when it is asked. */
  responses?: ScaleLevel[];
  condition?: SubQuestionCondition[];
}

/** What a date question without an answer is sent with. */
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

/** A task's checklist as it arrives. */
export interface QuestionData {
  questions: QuestionRow[];
  scales: (ScaleLevel & { responseScaleId: number })[];
  responseInfo?: { comment: string | null }[];
  pastEvaluations?: PastEvaluation[];
}

export interface ChecklistResponse extends SurveyResponse {
  maintenanceId: number;
  /** Of a sub-question: the questions that it is asked below, the first one first. It may stand below others too. */
  above?: number[];
  tag?: ValuedLabel;
}
