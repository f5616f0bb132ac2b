// Functions that read values which servers send, or which the device stores, as text.

/** Whether a switch is on. Servers send 1, "1" or true. */
export const isOn = (value: unknown): boolean => value === true || value === 1 || value === '1' || value === 'true';

/** Reads a list of ids from an array or from a text such as "1,2" or "[1,2]". */
export const listedIds = (ids: string | readonly (string | number)[] | null | undefined): number[] =>
  (String(ids ?? '').match(/-?\d+/g) ?? []).map(Number);

/** Parses JSON. Undefined if the text isn't valid. */
export function parsedJson(text: string | null | undefined): unknown {
  try {
    return JSON.parse(text ?? '');
  } catch {
    return undefined;
  }
}

/** Parses a JSON array. Empty if the text isn't one. */
export function parsedList<T>(text: string | null | undefined): T[] {
  const parsed = parsedJson(text);
  return Array.isArray(parsed) ? (parsed as T[]) : [];
}
