import { fork, type ChildProcess } from 'node:child_process';
import { join } from 'node:path';

import type { FastifyRequest } from 'fastify';

import type { Caller } from './credentials.ts';
import { Refusal } from './refusal.ts';

interface Limits {
  /** Of its own work: on a busy machine, the same takes longer. */
  seconds: number;
  /** For the whole process, which needs some 80 before it does anything. */
  megabytes: number;
  /** The sentence for input that makes the function throw, or run into a limit. */
  refusal: string;
}

/** What the process says: once when it has loaded, then once for each call. */
export type Outcome = { value: unknown } | { status: number; message: string } | { failure: string };

/** For whom the work is done: their calls run one after the other, so that nobody else waits behind them all. */
export interface Asker {
  who: string;
  /** For work whose result is of use to nobody else: it isn't begun once they have gone. */
  hasGone?(): boolean;
}

const processes = 3;
const mostCallsOfOne = 5;
const longestLoading = 60_000;
const longestIdle = 60_000;
/** Times its seconds: what then isn't done will never be. */
const longestWait = 4;

/**
 * For work on foreign input (a mail, a spreadsheet, a template), which can make a library loop or eat all memory:
 * gives a function that runs the module's default export in a process of its own. It names first who waits for it.
 *
 *     import type read from './read-mail.ts';
 *     const readMail = confined<typeof read>(import.meta.dirname, 'read-mail.ts', limits);
 *     const mail = await readMail(userOf(call), file);
 *
 * The server itself never loads that module. Arguments and result are copied: plain data, buffers, dates.
 * A `Refusal` thrown there arrives as it is.
 */
export function confined<Work extends (...input: never[]) => unknown>(
  folder: string,
  file: string,
  limits: Limits,
): (asker: Asker, ...input: Parameters<Work>) => Promise<Awaited<ReturnType<Work>>> {
  const line = new Line(Array.from({ length: processes }, () => new Cell(join(folder, file), limits)));
  return (asker, ...input) => line.call(asker, input) as Promise<never>;
}

export const userOf = ({ user }: Caller): Asker => ({ who: `user ${user.id}` });

/** A user who only looks at the result. */
export const readerOf = (call: Caller & { http: FastifyRequest }): Asker => ({
  ...userOf(call),
  hasGone: () => call.http.raw.socket.destroyed,
});

/** Everybody has one place in it, whatever they ask for. */
class Line {
  readonly #free: Cell[];
  readonly #waiting: ((cell: Cell) => void)[] = [];
  readonly #calls = new Map<string, { count: number; last: Promise<unknown> }>();

  constructor(cells: Cell[]) {
    this.#free = cells;
  }

  async call(asker: Asker, input: unknown[]): Promise<unknown> {
    const { who } = asker;
    const own = this.#calls.get(who) ?? { count: 0, last: Promise.resolve() };
    if (own.count >= mostCallsOfOne)
      throw new Refusal(429, 'The server still works on your last requests. Please try again in a moment.');
    this.#calls.set(who, own);
    own.count += 1;
    const result = own.last.then(() => this.#run(asker, input));
    own.last = result.catch(() => {}).then(() => --own.count || this.#calls.delete(who));
    return result;
  }

  async #run({ hasGone }: Asker, input: unknown[]): Promise<unknown> {
    // The one that was used last: the others end when they aren't needed.
    const cell = this.#free.pop() ?? (await new Promise<Cell>((resolve) => this.#waiting.push(resolve)));
    try {
      if (hasGone?.()) throw new Refusal(408, 'Nobody waits for this any more');
      return await cell.run(input);
    } finally {
      const next = this.#waiting.shift();
      if (next) next(cell);
      else this.#free.push(cell);
    }
  }
}

/** A process, not a thread: a thread's buffers count against no limit, and it can take the server down with it. */
class Cell {
  readonly #module: string;
  readonly #limits: Limits;
  #process?: ChildProcess;
  #idle?: NodeJS.Timeout;

  constructor(module: string, limits: Limits) {
    this.#module = module;
    this.#limits = limits;
  }

  async run(input: unknown[]): Promise<unknown> {
    clearTimeout(this.#idle);
    const child = this.#process?.connected ? this.#process : await this.#start();
    child.send(input);
    const outcome = await this.#outcome(child, this.#limits.seconds * 1000 * longestWait);
    this.#idle = setTimeout(() => this.#end(), longestIdle).unref();
    if ('value' in outcome) return outcome.value;
    if ('status' in outcome) throw new Refusal(outcome.status, outcome.message);
    // Whatever went wrong there must not meet the next call.
    this.#end();
    console.warn(`${this.#module} gave up: ${outcome.failure}`);
    throw new Refusal(400, this.#limits.refusal);
  }

  async #start(): Promise<ChildProcess> {
    const { megabytes, seconds } = this.#limits;
    const child = fork(
      join(import.meta.dirname, 'confined-process.ts'),
      [this.#module, String(megabytes), String(seconds)],
      {
        // The heap's limit only makes it clear up in time; the process watches its whole memory itself.
        execArgv: [`--max-old-space-size=${Math.round(megabytes / 2)}`],
        env: { TZ: process.env['TZ'] },
        serialization: 'advanced',
        stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
      },
    );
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
      const ended = () => settle({ failure: 'its process ended, most likely for want of memory or time' });
      const timer = setTimeout(() => settle({ failure: 'it took too long' }), longest);
      child.on('message', settle).on('exit', ended);
    });
  }

  #end(): void {
    this.#process?.kill('SIGKILL');
    this.#process = undefined;
  }
}
