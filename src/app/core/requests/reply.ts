import { setVersion } from './version.model';

/**
 * The answer in a server's reply: `success`, else `data`, else the reply itself. Null is an empty list. Nothing else is
 * converted: records have the types that are declared.
 */
export function answerOf(reply: unknown): unknown {
  const { success, data, asOf } = Object(reply) as { success?: unknown; data?: unknown; asOf?: unknown };
  const answer = success || data || (data === null || reply === null ? [] : reply || {});
  if (typeof asOf === 'number') markVersion(answer, asOf);
  return answer;
}

/** Marks every record and list in the answer with the server's version at which it was read. */
function markVersion(value: unknown, asOf: number): void {
  if (typeof value !== 'object' || !value) return;
  setVersion(value, asOf);
  for (const member of Object.values(value)) markVersion(member, asOf);
}
