/** One entry of a choice field. */
export interface Choice<T> {
  text: string;
  value: T;
  /** Stand in the list in place of the text: the first as large, the others small below it. */
  lines?: string[];
}

/** A list longer than this is slow to draw and to read. */
const mostShown = 50;

/** The choices whose text contains what was typed; of too many, the closest. */
export function matching<T>(all: Choice<T>[], typed: string): { choices: Choice<T>[]; more: number } {
  const part = typed.trim().toLowerCase();
  if (!part) return { choices: all.slice(0, mostShown), more: Math.max(0, all.length - mostShown) };
  const found = all.filter(({ text }) => text.toLowerCase().includes(part));
  if (found.length <= mostShown) return { choices: found, more: 0 };
  const elsewhere = ({ text }: Choice<T>) => (text.toLowerCase().startsWith(part) ? 0 : 1);
  found.sort((one, other) => elsewhere(one) - elsewhere(other) || one.text.length - other.text.length);
  return { choices: found.slice(0, mostShown), more: found.length - mostShown };
}
