import type { LabelValue } from '../../../../src/app/labels/label.model.ts';
import type { PastAnswer } from '../../../../src/app/tasks/checklist/checklist.model.ts';
import type { Store, Stored } from '../../../platform/store.ts';
import type { Deed } from '../tasks.service.ts';

/** It keeps the words that question and answer had: past results don't change with the checklist. */
export interface Answer extends PastAnswer {
  questionId: number;
  /** The questions that it was asked below. Unknown where it was asked in several places, and nobody has said in which. */
  above?: number[];
  response: number | null;
  label?: LabelValue;
}

export interface Submission extends Stored, Deed {
  taskId: number;
  surveyId: number;
  comment: string | null;
  answers: Answer[];
}

export const submissions = (store: Store) => store.collection<Submission>('taskSubmissions');

export const saysSomething = ({ response, responseText, responseMedia, label }: Answer): boolean =>
  Boolean(response || responseMedia || (label ? Object.keys(label).length > 1 : responseText));
