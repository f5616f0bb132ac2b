import type { LabelValue } from '../../../../src/app/labels/label.model.ts';
import type { PastAnswer } from '../../../../src/app/tasks/checklist/checklist.model.ts';
import type { Store, Stored } from '../../../platform/store.ts';
import type { Deed } from '../tasks.service.ts';

/** An answer with the texts of its question and response. So past results stay the same when the checklist changes. */
export interface Answer extends PastAnswer {
  questionId: number;
  /** The questions above this one, if it is a sub-question. Undefined if the place isn't known. */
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
