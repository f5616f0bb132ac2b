import { createHash } from 'node:crypto';
import type { ServerResponse } from 'node:http';
import type { Socket } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import type { FastifyReply, FastifyRequest } from 'fastify';

import { Download } from './download.ts';
import type { Store } from './store.ts';

/** In milliseconds. Whoever sends the same again knowingly has read a notice and answered a question first. */
const memory = 1000;
/** The repetition may come before the end of the first one's connection does. */
const delay = 20;

interface Outcome {
  result: unknown;
  /** Whether doing it again would change something again. */
  hasWritten: boolean;
}

interface Answered {
  outcome: Promise<Outcome>;
  response: ServerResponse;
  socket: Socket;
}

/**
 * A browser whose connection ends before any answer has come sends its request again by itself, up to six times, also
 * one that changes something. Such a repetition gets the first one's answer, and nothing is done twice.
 */
export class Repetitions {
  readonly #store: Store;
  readonly #recent = new Map<string, Answered>();

  constructor(store: Store) {
    this.#store = store;
  }

  async answer(
    request: FastifyRequest,
    { raw: response }: FastifyReply,
    sessionId: number,
    act: () => Promise<unknown>,
  ): Promise<unknown> {
    const { method, url, headers, socket } = request;
    // An upload isn't read yet, but browsers separate the parts of each by a text of its own.
    const sent = request.isMultipart() ? headers['content-type'] : request.body;
    // Only browsers name an origin.
    if (method === 'GET' || !headers.origin || !sent) return act();
    const key = createHash('sha256')
      .update(JSON.stringify([sessionId, method, url, sent]))
      .digest('base64');
    const done = await this.#undelivered(key);
    const answered = { outcome: done ? Promise.resolve(done) : this.#carryOut(act), response, socket };
    this.#recent.set(key, answered);
    const forget = () => this.#recent.get(key) === answered && this.#recent.delete(key);
    try {
      const { result, hasWritten } = await answered.outcome;
      setTimeout(forget, hasWritten ? memory : 0).unref();
      return result;
    } catch (failure) {
      forget();
      throw failure;
    }
  }

  async #undelivered(key: string): Promise<Outcome | undefined> {
    const first = this.#recent.get(key);
    if (!first || !(await isLost(first))) return undefined;
    const outcome = await first.outcome.catch(() => undefined);
    return outcome?.hasWritten ? outcome : undefined;
  }

  async #carryOut(act: () => Promise<unknown>): Promise<Outcome> {
    const before = this.#store.writes;
    const result = await act();
    return { result, hasWritten: this.#store.writes > before && !(result instanceof Download) };
  }
}

/** A browser keeps the connection on which an answer has come, unless it was to be closed anyway. */
async function isLost({ response, socket }: Answered): Promise<boolean> {
  if (!socket.destroyed) await wait(delay);
  return socket.destroyed && (response.shouldKeepAlive || !response.writableFinished);
}
