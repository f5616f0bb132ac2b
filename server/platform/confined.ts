import { fork, type ChildProcess } from 'node:child_process';
import { join } from 'node:path';

import { Refusal } from './refusal.ts';

interface Limits {
  seconds: number;
  /** For the whole process, which needs some 80 before it does anything. */
  megabytes: number;
  /** The sentence for input that makes the function throw, or run into a limit. */
  refusal: string;
}

/** What the process says: once when it has loaded, then once for each call. */
export type Outcome = { value: unknown } | { status: number; message: string } | { failure: string };

const mostWaiting = 20;
const longestLoading = 60_000;
const longestIdle = 60_000;

/**
 * For work on foreign input (a mail, a spreadsheet, a template), which can make a library loop or eat all memory:
 * gives a function that runs the module's default export in a process of its own, one call after the other.
 *
 *     import type read from './read-mail.ts';
 *     const readMail = confined<typeof read>(import.meta.dirname, 'read-mail.ts', limits);
 *
 * The server itself never loads that module. Arguments and result are copied: plain data, buffers, dates.
 * A `Refusal` thrown there arrives as it is.
 */
export function confined<Work extends (...input: never[]) => unknown>(
  folder: string,
  file: string,
  limits: Limits,
): (...input: Parameters<Work>) => Promise<Awaited<ReturnType<Work>>> {
  const cell = new Cell(join(folder, file), limits);
  return (...input) => cell.call(input) as Promise<never>;
}

/** A process, not a thread: a thread's buffers count against no limit, and it can take the server down with it. */
class Cell {
  readonly #module: string;
  readonly #limits: Limits;
  #process?: ChildProcess;
  #idle?: NodeJS.Timeout;
  #queue: Promise<unknown> = Promise.resolve();
  #waiting = 0;

  constructor(module: string, limits: Limits) {
    this.#module = module;
    this.#limits = limits;
  }

  async call(input: unknown[]): Promise<unknown> {
    if (this.#waiting >= mostWaiting) throw new Refusal(503, 'The server is busy. Please try again in a moment.');
    this.#waiting += 1;
    const result = this.#queue.then(() => this.#run(input));
    this.#queue = result.catch(() => {}).then(() => (this.#waiting -= 1));
    return result;
  }

  async #run(input: unknown[]): Promise<unknown> {
    clearTimeout(this.#idle);
    const child = this.#process?.connected ? this.#process : await this.#start();
    child.send(input);
    const outcome = await this.#outcome(child, this.#limits.seconds * 1000);
    this.#idle = setTimeout(() => this.#end(), longestIdle).unref();
    if ('value' in outcome) return outcome.value;
    if ('status' in outcome) throw new Refusal(outcome.status, outcome.message);
    // Whatever went wrong there must not meet the next call.
    this.#end();
    console.warn(`${this.#module} gave up: ${outcome.failure}`);
    throw new Refusal(400, this.#limits.refusal);
  }

  async #start(): Promise<ChildProcess> {
    const { megabytes } = this.#limits;
    const child = fork(join(import.meta.dirname, 'confined-process.ts'), [this.#module, String(megabytes)], {
      // The heap's limit only makes it clear up in time; the process watches its whole memory itself.
      execArgv: [`--max-old-space-size=${Math.round(megabytes / 2)}`],
      env: { TZ: process.env['TZ'] },
      serialization: 'advanced',
      stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
    });
    this.#process = child;
    // A process that can't be reached shows as one that doesn't answer. An idle one doesn't keep the server alive.
    child.on('error', () => {}).unref();
    child.channel?.unref();
    const loaded = await this.#outcome(child, longestLoading);
    if (!('failure' in loaded)) return child;
    this.#end();
    throw new Error(`${this.#module} did not load: ${loaded.failure}`);
  }

  #outcome(child: ChildProcess, longest: number): Promise<Outcome> {
    return new Promise((resolve) => {
      const settle = (outcome: Outcome) => {
        clearTimeout(timer);
        child.off('message', settle).off('exit', ended);
        resolve(outcome);
      };
      const ended = () => settle({ failure: 'its process ended, most likely for want of memory' });
      const timer = setTimeout(() => settle({ failure: 'it took too long' }), longest);
      child.on('message', settle).on('exit', ended);
    });
  }

  #end(): void {
    this.#process?.kill('SIGKILL');
    this.#process = undefined;
  }
}
