import { forget, keyOfInput, readStored, store } from '../../core/preferences';
import type { Answer } from '../../posts/surveys/answer-form';

/**
 * What the device keeps of a checklist that isn't sent: what was changed in it, the answers by the places of their questions.
 */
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

/** How much of the checklist is on this device only, in a sentence; empty when all of it is sent. */
export async function unsentInWords(taskId: number): Promise<string> {
  const { comment, answers = {} } = (await keptAnswers(taskId)) ?? {};
  const { length } = Object.keys(answers);
  const parts = [
    length > 0 && `${length} ${length === 1 ? 'answer' : 'answers'}`,
    comment !== undefined && 'the comment',
  ].filter(Boolean);
  return parts.length ? `Not sent yet: ${parts.join(' and ')}. They are stored on this device only.` : '';
}
