/** Switches come as 1, "1" or true. */
export const isOn = (value: unknown): boolean => ['1', 'true'].includes(String(value));

/** Ids come as comma-separated text, and as a list once they were changed here. */
export const idsOf = (stored: string | readonly (string | number)[] | null | undefined): number[] =>
  String(stored ?? '')
    .split(',')
    .filter(Boolean)
    .map((id) => parseInt(id, 10));
