import { Refusal } from '../../platform/refusal.ts';

const allowed = 10;
const lockedFor = 15 * 60_000;
const remembered = 10_000;

/** Limits failed attempts by name, whether or not the name exists. After too many in a row, the name is locked. */
export class Attempts {
  readonly #made = new Map<string, { count: number; last: number }>();
  readonly #tooMany: string;

  constructor(tooMany = 'Too many failed attempts.') {
    this.#tooMany = tooMany;
  }

  /**
   * Counts an attempt, or throws an error if the name is locked. It counts before the result is known, so that parallel
   * attempts don't get around the limit.
   */
  begin(name: string): void {
    const before = this.#made.get(name);
    const count = before && before.last > Date.now() - lockedFor ? before.count : 0;
    if (count >= allowed) throw new Refusal(429, `${this.#tooMany} Please wait 15 minutes, then try again.`);
    this.#made.delete(name);
    this.#made.set(name, { count: count + 1, last: Date.now() });
    if (this.#made.size > remembered) this.#made.delete(this.#made.keys().next().value!);
  }

  succeeded(name: string): void {
    this.#made.delete(name);
  }
}

const mostAtOnce = 40;
let running = 0;

/** Limits how many passwords are checked at the same time. Hashing is slow on purpose, and anybody can cause it. */
export async function unlessCrowded<T>(work: () => Promise<T>): Promise<T> {
  if (running >= mostAtOnce) throw new Refusal(503, 'Too many people are signing in. Please try again in a moment.');
  running += 1;
  try {
    return await work();
  } finally {
    running -= 1;
  }
}
