import { createHash } from 'node:crypto';
import type { ServerResponse } from 'node:http';
import type { Socket } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import type { FastifyReply, FastifyRequest } from 'fastify';

import { Download } from './download.ts';
import type { Store } from './store.ts';

/** How long an answer is kept for a retry, in milliseconds. A user who repeats an action on purpose takes longer. */
const keptFor = 1000;
/** The retry can arrive before the server has noticed that the first connection is closed. */
const delay = 20;

interface Outcome {
  result: unknown;
  /** Whether the request has changed something, so that it must not run twice. */
  hasWritten: boolean;
}

interface Answered {
  outcome: Promise<Outcome>;
  response: ServerResponse;
  socket: Socket;
}

/**
 * Makes automatic retries idempotent. When a connection ends before the answer, browsers send the request again by themselves
 * (up to six times), also a POST. The retry gets the answer of the first request, and nothing is done twice.
 */
export class BrowserRetries {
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
    // The body of an upload hasn't been read yet, but its content type holds a boundary that is new for each upload.
    const sent = request.isMultipart() ? headers['content-type'] : request.body;
    // Only browsers retry by themselves, and only they send an origin.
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
      setTimeout(forget, hasWritten ? keptFor : 0).unref();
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

/** Whether the answer never reached the browser: then its connection was closed although it should have been kept alive. */
async function isLost({ response, socket }: Answered): Promise<boolean> {
  if (!socket.destroyed) await wait(delay);
  return socket.destroyed && (response.shouldKeepAlive || !response.writableFinished);
}
