/*
 * Flattens submitted checklists into single answers that rules can work with, each under an id
 * that leads back to its submission and position.
 */
import type { Store } from '../../../platform/store.ts';
import { tasks } from '../../tasks/tasks.service.ts';
import { type Submission, submissions } from '../../tasks/work/submissions.service.ts';

/** An answer of a checklist, in the format that rules need. */
export interface SurveyAnswer {
  /** The id of the submission and the position of the answer in it, e.g. "12.3". */
  id: string;
  customerId: number;
  taskId: number;
  questionId: number;
  score: number | null;
  text: string | null | undefined;
  at: string;
}

export function answersOf(store: Store, { id, taskId, at, answers }: Submission): SurveyAnswer[] {
  // A submission doesn't hold the customer, so it comes from the task, which must still exist.
  const { customerId } = tasks(store).get(taskId)!;
  return answers.map(({ questionId, response, responseDescription, responseText }, place) => ({
    id: `${id}.${place}`,
    customerId,
    taskId,
    questionId,
    score: response,
    text: responseText ?? responseDescription,
    at,
  }));
}

export function findAnswer(store: Store, id: string): SurveyAnswer | undefined {
  // parseInt stops at the dot, so "12.3" loads submission 12. The full id then picks the answer at
  // index 3, or undefined if there is none.
  const submission = submissions(store).get(parseInt(id, 10));
  return submission && answersOf(store, submission).find((answer) => answer.id === id);
}

export const allAnswers = (store: Store, customerId: number): SurveyAnswer[] =>
  [...submissions(store).all()]
    .flatMap((submission) => answersOf(store, submission))
    .filter((answer) => answer.customerId === customerId);
