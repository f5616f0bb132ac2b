import type { Fields, Sent } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';

/** Refuses if an optional field is empty although the value of another field requires it. */
export function demandFilled<F extends Fields>(form: F, sent: Sent<F>, asked: { [Name in keyof F]?: boolean }): void {
  for (const [name, isAsked] of Object.entries(asked)) {
    if (isAsked && (sent as Record<string, unknown>)[name] === null)
      throw new Refusal(400, `"${form[name]!.parts.title}" is missing`);
  }
}
