import { forget, keyOfInput, readStored, store } from '../../core/stored-input/preferences';
import type { Answer } from '../../posts/surveys/answer-form';

/** The unsent changes of a checklist, as they are stored on the device. The answers are stored by `ChecklistQuestion.place`. */
export interface UnsentAnswers {
  comment?: string;
  answers: Record<string, (Omit<Answer, 'day'> & { day: string | null }) | undefined>;
}

const keyOf = (taskId: number) => keyOfInput(`taskChecklist ${taskId}`);

export const isUnsent = ({ comment, answers }: UnsentAnswers): boolean =>
  comment !== undefined || Object.keys(answers).length > 0;

export const keptAnswers = (taskId: number): Promise<UnsentAnswers | undefined> => readStored(keyOf(taskId));

export const keepAnswers = (taskId: number, unsent: UnsentAnswers): Promise<void> =>
  isUnsent(unsent) ? store(keyOf(taskId), unsent) : forgetAnswers(taskId);

export const forgetAnswers = (taskId: number): Promise<void> => forget(keyOf(taskId));

/** A sentence that tells how many answers are only stored on this device. Empty if there are none. */
export async function unsentInWords(taskId: number): Promise<string> {
  const { comment, answers = {} } = (await keptAnswers(taskId)) ?? {};
  const { length } = Object.keys(answers);
  const parts = [
    length > 0 && `${length} ${length === 1 ? 'answer' : 'answers'}`,
    comment !== undefined && 'the comment',
  ].filter(Boolean);
  return parts.length ? `Not sent yet: ${parts.join(' and ')}. They are stored on this device only.` : '';
}
