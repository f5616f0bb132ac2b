import { parsedJson } from '../stored-values.model';

const unreachable = "The server can't be reached. Please check your connection and try again.";
const notLoaded = "This part of the console can't be loaded. Please check your connection or load the page again.";
/** For a successful answer that lacks the data which a save must return. */
export const notConfirmed = 'The server has not confirmed that this was saved';

/** A proxy answers with an HTML page, and with one of these statuses if it can't reach the server. */
const markup = /<(!doctype|html|head|body|title|h1)\b/i;
const gatewayStatuses = [502, 503, 504];

/** The server's answer was lost, so nobody knows whether the request was carried out. Its message is shown to the user. */
export class NoAnswer extends Error {
  constructor(message = unreachable) {
    super(message);
  }
}

/** Whether a request has failed without an answer from the server itself. */
export function isWithoutAnswer(failure: unknown): boolean {
  const { status = NaN, error } = Object(failure) as { status?: number; error?: unknown };
  if (failure instanceof NoAnswer || status < 300) return true;
  return gatewayStatuses.includes(status) && !(Object(error) as { error?: unknown }).error;
}

/** Whether a chunk of the console couldn't be loaded. Each browser has its own error text for this. */
export const isMissingCode = (failure: unknown): boolean =>
  failure instanceof TypeError && /\bmodule\b|MIME/.test(failure.message);

/** The error text for the user, from any kind of error: a text, the body of a reply, or an error of the HTTP client. */
export function failureText(failure: unknown): string {
  if (isMissingCode(failure)) return notLoaded;
  return readable(failure) ?? 'Something went wrong. Please try again.';
}

/** "Not saved" and the reason. If the answer was lost, only that is said, because the change may have been saved. */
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

/** The error of a failed download holds the server's text as a `Blob`. This reads it. */
export async function withTextBody(failure: unknown): Promise<unknown> {
  const { status, error } = Object(failure) as { status?: unknown; error?: unknown };
  return error instanceof Blob ? { status, error: await error.text() } : failure;
}
