// Servers and the device keep much as text: these read it.

/** Switches come as 1, "1" or true. */
export const isOn = (value: unknown): boolean => value === true || value === 1 || value === '1' || value === 'true';

/** Ids come as text with commas, some in brackets, and as a list once they were changed here. */
export const listedIds = (ids: string | readonly (string | number)[] | null | undefined): number[] =>
  (String(ids ?? '').match(/-?\d+/g) ?? []).map(Number);

/** Nothing where the text is no JSON. */
export function parsedJson(text: string | null | undefined): unknown {
  try {
    return JSON.parse(text ?? '');
  } catch {
    return undefined;
  }
}

/** Empty where the text is no JSON list. */
export function parsedList<T>(text: string | null | undefined): T[] {
  const parsed = parsedJson(text);
  return Array.isArray(parsed) ? (parsed as T[]) : [];
}
