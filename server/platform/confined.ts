import { fork, type ChildProcess } from 'node:child_process';
import { join } from 'node:path';

import type { FastifyRequest } from 'fastify';

import type { Caller } from './credentials.ts';
import { Refusal } from './refusal.ts';

interface Limits {
  /** Processor time, not elapsed time: on a busy machine the same work takes longer. */
  seconds: number;
  /** For the whole process. An idle one already takes about 80. */
  megabytes: number;
  /** The sentence that the user reads when the function throws or exceeds a limit. */
  refusal: string;
}

/** A message from the child process: one when its module has loaded, then one for each call. */
export type Outcome = { value: unknown } | { status: number; message: string } | { failure: string };

/** Who asked for the work. Calls of the same requester run one after the other, so that they can't block other users. */
export interface Requester {
  who: string;
  /** True when the result is of no use any more, because the browser has closed the connection. */
  hasGone?(): boolean;
}

const poolSize = 3;
const mostCallsOfOne = 5;
const longestLoading = 60_000;
const longestIdle = 60_000;
/** Elapsed time may be this many times the allowed processor time. After that the process is taken for stuck. */
const longestWait = 4;

/**
 * Runs a module's default export in a pool of child processes. It is for foreign input (a mail, a spreadsheet, a template)
 * that can make a library loop for ever or use up all memory. The first argument says who waits for the result.
 *
 *     import type read from './read-mail.ts';
 *     const readMail = confined<typeof read>(import.meta.dirname, 'read-mail.ts', limits);
 *     const mail = await readMail(userOf(call), file);
 *
 * Use `import type`: the server's own process must not load that module. Arguments and result are copied between the
 * processes, so they are plain data, buffers and dates. A `Refusal` that the module throws reaches the caller.
 */
export function confined<Work extends (...input: never[]) => unknown>(
  folder: string,
  file: string,
  limits: Limits,
): (requester: Requester, ...input: Parameters<Work>) => Promise<Awaited<ReturnType<Work>>> {
  const pool = new ProcessPool(Array.from({ length: poolSize }, () => new WorkerProcess(join(folder, file), limits)));
  return (requester, ...input) => pool.call(requester, input) as Promise<never>;
}

export const userOf = ({ user }: Caller): Requester => ({ who: `user ${user.id}` });

/** The requester for work that only produces an answer. If the browser disconnects before the work starts, it is skipped. */
export const readerOf = (call: Caller & { http: FastifyRequest }): Requester => ({
  ...userOf(call),
  hasGone: () => call.http.raw.socket.destroyed,
});

/** Each requester uses at most one process at a time, however many calls they make. */
class ProcessPool {
  readonly #free: WorkerProcess[];
  readonly #waiting: ((worker: WorkerProcess) => void)[] = [];
  readonly #calls = new Map<string, { count: number; last: Promise<unknown> }>();

  constructor(workers: WorkerProcess[]) {
    this.#free = workers;
  }

  async call(requester: Requester, input: unknown[]): Promise<unknown> {
    const { who } = requester;
    const own = this.#calls.get(who) ?? { count: 0, last: Promise.resolve() };
    if (own.count >= mostCallsOfOne)
      throw new Refusal(429, 'The server is still working on your last requests. Please try again in a moment.');
    this.#calls.set(who, own);
    own.count += 1;
    const result = own.last.then(() => this.#run(requester, input));
    own.last = result.catch(() => {}).then(() => --own.count || this.#calls.delete(who));
    return result;
  }

  async #run({ hasGone }: Requester, input: unknown[]): Promise<unknown> {
    // Takes the process that was used last, so that the others become idle and end.
    const worker = this.#free.pop() ?? (await new Promise<WorkerProcess>((resolve) => this.#waiting.push(resolve)));
    try {
      if (hasGone?.()) throw new Refusal(408, 'The browser has closed the connection');
      return await worker.run(input);
    } finally {
      const next = this.#waiting.shift();
      if (next) next(worker);
      else this.#free.push(worker);
    }
  }
}

/** A process and not a thread: no limit holds for a thread's buffers, and a thread that crashes ends the whole server. */
class WorkerProcess {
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
    // The failure may have left the process in a bad state, so the next call starts a new one.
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
        // This limit only makes the garbage collector run in time. The watchdog in the process watches its whole memory.
        execArgv: [`--max-old-space-size=${Math.round(megabytes / 2)}`],
        env: { TZ: process.env['TZ'] },
        serialization: 'advanced',
        stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
      },
    );
    this.#process = child;
    // Errors of the channel are ignored: they end as a call without an answer. `unref` lets the server exit while it is idle.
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
