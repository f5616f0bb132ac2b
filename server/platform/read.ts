import { Refusal } from './refusal.ts';

// Reading what a caller sent: each function gives a value of the type it names or refuses with a sentence.

/** Ids and numbers arrive as numbers or as their text. */
export function wholeNumber(value: unknown, name: string): number {
  const number = optionalNumber(value, name);
  if (number === undefined || !Number.isSafeInteger(number)) {
    throw new Refusal(400, `"${name}" must be a whole number`);
  }
  return number;
}

export function optionalNumber(value: unknown, name: string): number | undefined {
  if (value === undefined || value === null || value === '') return undefined;
  const number = typeof value === 'string' ? Number(value.trim() || NaN) : value;
  if (typeof number !== 'number' || !Number.isFinite(number)) {
    throw new Refusal(400, `"${name}" must be a number`);
  }
  return number;
}

export function text(value: unknown, name: string, longest = 1000): string {
  const read = optionalText(value, name, longest);
  if (!read?.trim()) throw new Refusal(400, `"${name}" is missing`);
  return read;
}

export function optionalText(value: unknown, name: string, longest = 1000): string | undefined {
  if (value === undefined || value === null) return undefined;
  if (typeof value !== 'string' && typeof value !== 'number') {
    throw new Refusal(400, `"${name}" must be text`);
  }
  const read = String(value);
  if (read.length > longest) {
    throw new Refusal(400, `"${name}" is longer than ${longest} characters`);
  }
  return read;
}

export function list(value: unknown, name: string, longest = 10_000): unknown[] {
  if (value === undefined || value === null) return [];
  if (!Array.isArray(value)) throw new Refusal(400, `"${name}" must be a list`);
  if (value.length > longest) throw new Refusal(400, `"${name}" has more than ${longest} entries`);
  return value;
}

export function record(value: unknown, name: string): Record<string, unknown> {
  if (typeof value !== 'object' || value === null || Array.isArray(value)) {
    throw new Refusal(400, `"${name}" must be a record`);
  }
  return value as Record<string, unknown>;
}

export { isOn } from './fields.ts';

/** Ids arrive as a list or as comma-separated text. */
export function idList(value: unknown, name: string): number[] {
  if (value === undefined || value === null || value === '') return [];
  const entries = Array.isArray(value) ? value : String(value).split(',');
  return entries.map((entry) => wholeNumber(entry, name));
}

/** The day of a sent date, "YYYY-MM-DD", whatever time follows it: a picked day stays that day in every time zone. */
export function optionalDay(value: unknown, name: string): string | undefined {
  const sent = optionalText(value, name, 40);
  if (!sent) return undefined;
  const day = sent.slice(0, 10);
  const read = new Date(`${day}T00:00:00Z`);
  if (Number.isNaN(read.getTime()) || read.toISOString().slice(0, 10) !== day) {
    throw new Refusal(400, `"${name}" must be a date`);
  }
  return day;
}
