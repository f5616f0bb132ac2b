import { Refusal } from '../../platform/refusal.ts';

const allowed = 10;
const lockedFor = 15 * 60_000;
const remembered = 10_000;

/** Counts failures by name, known or not, and locks a name after too many in a row. */
export class Attempts {
  readonly #failures = new Map<string, { count: number; last: number }>();

  /** Refuses while the name is locked. */
  check(name: string): void {
    const failures = this.#failures.get(name);
    if (failures && failures.count >= allowed && failures.last > Date.now() - lockedFor) {
      throw new Refusal(429, 'Too many failed attempts. Please wait 15 minutes, then try again.');
    }
  }

  failed(name: string): void {
    const before = this.#failures.get(name);
    const count = before && before.last > Date.now() - lockedFor ? before.count + 1 : 1;
    this.#failures.delete(name);
    this.#failures.set(name, { count, last: Date.now() });
    if (this.#failures.size > remembered) this.#failures.delete(this.#failures.keys().next().value!);
  }

  succeeded(name: string): void {
    this.#failures.delete(name);
  }
}
