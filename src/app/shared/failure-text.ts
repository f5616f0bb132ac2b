const unreachable = "The server can't be reached. Please check your connection and try again.";

export const isUnreachable = (failure: unknown): boolean => readable(failure) === unreachable;

/** A sentence for whatever a failed call delivers: a text, a reply body, or the HTTP client's own failure (also as JSON text). */
export function failureText(failure: unknown): string {
  const known = readable(failure);
  if (known === undefined) return 'Something went wrong. Please try again.';
  return known;
}

function readable(failure: unknown): string | undefined {
  if (typeof failure === 'string') {
    const parsed = failure.startsWith('{') ? parse(failure) : undefined;
    return parsed ? readable(parsed) : failure.trim() || undefined;
  }
  if (typeof failure !== 'object' || failure === null) return undefined;
  const { status, error, message } = failure as { status?: unknown; error?: unknown; message?: unknown };
  if (status === 0) return unreachable;
  const inner = readable(error);
  if (inner) return inner;
  return typeof status === 'number' || typeof message !== 'string' ? undefined : message;
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** A failed download brings its reason as bytes. */
export async function withTextBody(failure: unknown): Promise<unknown> {
  const { status, error } = Object(failure) as { status?: unknown; error?: unknown };
  return error instanceof Blob ? { status, error: await error.text() } : failure;
}
