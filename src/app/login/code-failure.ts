import { failureText } from '../core/notices/failure-text';

/** What to say under the code field. */
export const codeFailure = (failure: unknown): string => {
  const text = failureText(failure);
  return text === 'Code rejected' ? 'This code is not right. Please check it, or ask for a new one.' : text;
};
