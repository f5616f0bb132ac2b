import { changedMeanwhile } from '../version.model';
import { parsedJson } from '../stored-values.model';

const unreachable = "The server can't be reached. Please check your connection and try again.";
const notLoaded = "This part of the console can't be loaded. Please check your connection or load the page again.";
/** For an answer that is no refusal, but lacks what a save has to bring back. */
export const notConfirmed = 'The server has not confirmed that this was saved';

/** A proxy on the way answers with a page of its own, and with one of these when the server behind it is away. */
const markup = /<(!doctype|html|head|body|title|h1)\b/i;
const gatewayStatuses = [502, 503, 504];

/** No word of the server came back: nobody knows whether it was done, and "not saved" may be wrong. The user reads its message. */
export class NoAnswer extends Error {
  constructor(message = unreachable) {
    super(message);
  }
}

/** A colleague has changed what this save is based on. `newest.ts` makes it again. */
export class ChangedMeanwhile extends Error {
  constructor() {
    super(changedMeanwhile);
  }
}

/** The server's reason as what it is: it names only this one by its sentence. */
export const refusalOf = (reason: unknown): unknown => (reason === changedMeanwhile ? new ChangedMeanwhile() : reason);

/** Whether a request ended without a word of the server, or with one that can't be read. A refusal brings its reason. */
export function isWithoutAnswer(failure: unknown): boolean {
  const { status = NaN, error } = Object(failure) as { status?: number; error?: unknown };
  if (failure instanceof NoAnswer || status < 300) return true;
  return gatewayStatuses.includes(status) && !(Object(error) as { error?: unknown }).error;
}

/** Whether a part of the console that is fetched on first use didn't come. Each browser says it in words of its own. */
export const isMissingCode = (failure: unknown): boolean =>
  failure instanceof TypeError && /\bmodule\b|MIME/.test(failure.message);

/** A sentence for whatever a failed call delivers: a text, a reply body, or the HTTP client's own failure (also as JSON text). */
export function failureText(failure: unknown): string {
  if (isMissingCode(failure)) return notLoaded;
  return readable(failure) ?? 'Something went wrong. Please try again.';
}

/** "Not saved" and why. Without an answer nobody knows whether it was, and only the latter is said. */
export const refusalText = (what: string, failure: unknown): string =>
  failure instanceof NoAnswer ? failure.message : `${what} ${failureText(failure)}`;

function readable(failure: unknown): string | undefined {
  if (typeof failure === 'string') {
    const parsed = failure.startsWith('{') ? parsedJson(failure) : undefined;
    if (parsed) return readable(parsed);
    return markup.test(failure) ? undefined : failure.trim() || undefined;
  }
  if (typeof failure !== 'object' || failure === null) return undefined;
  const { status, error, message } = failure as { status?: unknown; error?: unknown; message?: unknown };
  if (status === 0) return unreachable;
  const inner = readable(error);
  if (inner) return inner;
  if (gatewayStatuses.includes(status as number)) return unreachable;
  return typeof status === 'number' || typeof message !== 'string' ? undefined : readable(message);
}

/** A failed download brings its reason as bytes. */
export async function withTextBody(failure: unknown): Promise<unknown> {
  const { status, error } = Object(failure) as { status?: unknown; error?: unknown };
  return error instanceof Blob ? { status, error: await error.text() } : failure;
}
