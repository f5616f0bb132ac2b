import { setImmediate as nextTurn } from 'node:timers/promises';

import type { Store } from './store.ts';

/**
 * One piece of work that is due: one message, one charge. It runs in a transaction of its own and also stores there that
 * it is done, so that it happens exactly once. For slow work, a step is `async`, like a `Handler`: it writes nothing itself, and
 * returns a function that writes.
 */
export type JobStep = () => void | Promise<() => void>;

/** Yields the steps that are due now. It runs at least once a minute, so it must be quick when nothing is due. */
type Job = () => Iterable<JobStep>;

interface Timing {
  /** It also runs shortly after each change in the store, once the request that made the change has its answer. */
  afterChanges?: boolean;
}

const interval = 60_000;
/** Jobs with `afterChanges` run this many milliseconds after a change, so that they see several changes at once. */
const afterChange = 30;
/** For how many milliseconds steps may run before waiting requests get their turn. */
const longestTurn = 20;

/**
 * Scheduler for what the server does by itself. An area adds its jobs in `setUp`:
 *
 *     server.jobs.add('scheduled messages', function* () {
 *       for (const message of dueMessages(server)) yield () => sendAndMarkAsSent(server, message);
 *     });
 *
 * A step that fails is logged and stops no other. It is still due, so it is tried again a minute later.
 */
export class Jobs {
  readonly #store: Store;
  readonly #jobs = new Map<string, Job>();
  readonly #followers: string[] = [];
  #timer?: NodeJS.Timeout;
  #changeTimer?: NodeJS.Timeout;
  #running = Promise.resolve();
  #stopped = false;

  constructor(store: Store) {
    this.#store = store;
  }

  add(name: string, job: Job, { afterChanges }: Timing = {}): void {
    this.#jobs.set(name, job);
    if (afterChanges) this.#followers.push(name);
  }

  /** Runs all jobs now and then once a minute. */
  start(): void {
    let isBusy = false;
    const round = async () => {
      if (isBusy) return;
      isBusy = true;
      for (const name of this.#jobs.keys()) await this.run(name);
      isBusy = false;
    };
    void round();
    this.#timer = setInterval(() => void round(), interval).unref();
    this.#store.onWritten = () => (this.#changeTimer ??= setTimeout(() => this.#runFollowers(), afterChange).unref());
  }

  /** Does what is due in one job. Two runs never overlap. */
  run(name: string): Promise<void> {
    const job = this.#jobs.get(name);
    if (!job) throw new Error(`There is no job "${name}"`);
    this.#running = this.#running.then(() => this.#runSteps(name, job));
    return this.#running;
  }

  async stop(): Promise<void> {
    this.#stopped = true;
    clearInterval(this.#timer);
    clearTimeout(this.#changeTimer);
    this.#store.onWritten = undefined;
    await this.#running;
  }

  #runFollowers(): void {
    this.#changeTimer = undefined;
    for (const name of this.#followers) void this.run(name);
  }

  async #runSteps(name: string, job: Job): Promise<void> {
    const log = (failure: unknown) => console.error(`The job "${name}" failed:`, failure);
    let turnEnds = performance.now() + longestTurn;
    try {
      for (const step of job()) {
        if (this.#stopped) return;
        await this.#runStep(step).catch(log);
        if (performance.now() < turnEnds) continue;
        await nextTurn();
        turnEnds = performance.now() + longestTurn;
      }
    } catch (failure) {
      log(failure);
    }
  }

  async #runStep(step: JobStep): Promise<void> {
    // Wrapped in an array, because `transaction` must not return a promise.
    const [prepared] = this.#store.transaction(() => [step()]);
    const write = await prepared;
    if (write) this.#store.transaction(write);
  }
}
