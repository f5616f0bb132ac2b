import multipart from '@fastify/multipart';
import fastify, { type FastifyInstance, type FastifyReply, type FastifyRequest } from 'fastify';

import { sessions } from './accounts.ts';
import { compressJson } from './compress.ts';
import { serveConsole } from './console-files.ts';
import { ContentPolicy } from './content-policy.ts';
import { findCaller, readBearer, removeExpiredSessions, type Caller } from './credentials.ts';
import { allowOrigins } from './cross-origin.ts';
import { Download } from './download.ts';
import { demand, Endpoint, type Call, type Register } from './endpoint.ts';
import { Events } from './events.ts';
import { readPlain, type Fields, type Sent } from './fields.ts';
import { FileStore } from './files.ts';
import { Jobs } from './jobs.ts';
import { Outbox } from './outbox.ts';
import { Refusal } from './refusal.ts';
import { Repetitions } from './repetitions.ts';
import { Store } from './store.ts';

export interface Settings {
  /** Where the store and the files live; ":memory:" keeps nothing. */
  dataFolder: string;
  /** The built console; left out, only the endpoints are served. */
  consoleFolder?: string;
  samplePassword: string;
  /** The origin at which people open the console, when that isn't where this server listens. */
  publicAddress?: string;
  /** The origins of consoles that are served elsewhere and may call this server. */
  allowedOrigins?: string[];
  /** Whether it runs its jobs (`Jobs`) by itself. Tests run the job that they need. */
  runsJobs?: boolean;
}

interface RequestParts {
  /** For uploads; everything else is in `sent`. */
  http: FastifyRequest;
}

export type RequestCall<F = unknown> = Call<F> & RequestParts;

type Method = 'GET' | 'POST' | 'PUT' | 'DELETE';

/** A request to an open address: nobody is known to stand behind it. */
export interface OpenCall<F = unknown> {
  sent: Sent<F>;
  http: FastifyRequest;
  reply: FastifyReply;
}

/** In bytes. A body is held in memory: only who has shown a credential may send a long one. */
const longestBody = { open: 100_000, signedIn: 30_000_000 };

/** What every area builds on: endpoints, events, the store, files and the outbox. */
export class Server {
  readonly settings: Settings;
  readonly store: Store;
  readonly outbox: Outbox;
  readonly files: FileStore;
  readonly events: Events;
  readonly jobs: Jobs;
  readonly policy = new ContentPolicy();
  /** Every endpoint for signed-in users. */
  readonly endpoints: { method: Method; path: string; endpoint: Endpoint<RequestParts> }[] = [];
  readonly openAddresses: { method: Method; path: string; fields: Fields }[] = [];
  /** Where links in what it sends lead. Never taken from a request: its sender could name any host. */
  publicAddress = '';
  readonly #http: FastifyInstance;
  readonly #repetitions: Repetitions;
  readonly #closing: (() => unknown)[] = [];
  #tidying?: NodeJS.Timeout;

  // `server.post(path, right, fields, handler)`. Fields are taken from the path, the body and the query alike.
  readonly get = this.#register('GET');
  readonly post = this.#register('POST');
  readonly put = this.#register('PUT');
  readonly delete = this.#register('DELETE');

  private constructor(settings: Settings, http: FastifyInstance) {
    this.settings = settings;
    this.store = new Store(settings.dataFolder);
    this.outbox = new Outbox(this.store);
    this.files = new FileStore(this.store, settings.dataFolder);
    this.events = new Events(this.store, http.server, settings.allowedOrigins ?? []);
    this.jobs = new Jobs(this.store);
    this.#http = http;
    this.#repetitions = new Repetitions(this.store);
  }

  static async create(settings: Settings): Promise<Server> {
    const http = fastify({
      routerOptions: { caseSensitive: false, ignoreTrailingSlash: true, maxParamLength: 500 },
      bodyLimit: longestBody.open,
      forceCloseConnections: true,
    });
    await http.register(multipart, { limits: { fileSize: 100 * 1024 * 1024, files: 1 } });
    http.addContentTypeParser('application/x-www-form-urlencoded', { parseAs: 'string' }, (_request, body, done) =>
      done(null, Object.fromEntries(new URLSearchParams(String(body)))),
    );
    http.addHook('onSend', compressJson);
    allowOrigins(http, settings.allowedOrigins ?? []);
    http.setErrorHandler(answerFailure);
    const server = new Server(settings, http);
    await serveConsole(http, settings.consoleFolder, server.policy);
    return server;
  }

  /**
   * An address that asks for no credential of a signed-in user. Its fields can name no record, its answer is sent
   * as it is, and what it writes it puts in a `store.transaction` of its own. `bodyLimit` is for one that takes pictures.
   */
  open<F extends Fields>(
    method: Method,
    path: string,
    fields: F,
    handler: (call: OpenCall<F>) => unknown,
    { bodyLimit = longestBody.open } = {},
  ): void {
    this.openAddresses.push({ method, path, fields });
    this.#http.route({
      method,
      url: path,
      bodyLimit,
      handler: async (http, reply) => handler({ sent: readPlain(fields, sentWith(http)), http, reply }),
    });
  }

  /** `post` and `put` for endpoints that have a condition beside their right; `check` refuses who doesn't meet it. */
  checking(check: (call: Call) => void) {
    return { post: this.#register('POST', check), put: this.#register('PUT', check) };
  }

  /** Signs the user out everywhere, but for one session: requests are refused, and open consoles hear nothing more. */
  endSessions(userId: number, keptSessionId?: number): void {
    for (const { id } of sessions(this.store).by('userId', userId)) {
      if (id !== keptSessionId) sessions(this.store).remove(id);
    }
    this.events.dismissEnded(userId);
  }

  async listen(port: number, host: string): Promise<string> {
    const tidy = () => {
      try {
        removeExpiredSessions(this.store);
      } catch (failure) {
        console.error('Removing expired sessions failed:', failure);
      }
    };
    tidy();
    this.#tidying = setInterval(tidy, 3_600_000).unref();
    const address = await this.#http.listen({ port, host });
    this.publicAddress = this.settings.publicAddress ?? address;
    if (this.settings.runsJobs) this.jobs.start();
    return address;
  }

  /** For what an area holds open. */
  onClose(step: () => unknown): void {
    this.#closing.push(step);
  }

  async close(): Promise<void> {
    clearInterval(this.#tidying);
    await this.jobs.stop();
    for (const step of this.#closing) await step();
    this.events.close();
    await this.#http.close();
    this.store.close();
    this.files.close();
  }

  #register(method: Method, check?: (call: Call) => void): Register<RequestParts> {
    return Endpoint.register((path, endpoint) => this.#add(method, path, endpoint), check);
  }

  #add(method: Method, path: string, endpoint: Endpoint<RequestParts>): void {
    this.endpoints.push({ method, path, endpoint });
    const admit = (request: FastifyRequest, reply: FastifyReply): Caller | undefined => {
      const credential = readBearer(request.headers.authorization);
      const caller = credential && findCaller(this.store, credential);
      if (caller?.session.state !== 'full') {
        return void reply.code(401).type('text/plain').send('Authorization rejected');
      }
      demand(caller.user, endpoint.access);
      return caller;
    };
    this.#http.route({
      method,
      url: path,
      bodyLimit: longestBody.signedIn,
      // Asked before the body is read, and again after it: that may have taken any time.
      onRequest: async (request, reply) => (admit(request, reply) ? undefined : reply),
      handler: async (request, reply) => {
        const caller = admit(request, reply);
        if (!caller) return reply;
        const asOf = this.store.writes;
        const result = await this.#repetitions.answer(request, reply, caller.session.id, () =>
          endpoint.answer(this.store, caller, sentWith(request), { http: request }),
        );
        if (result instanceof Download) return reply.headers(result.headers).send(result.contents);
        return { data: result ?? {}, asOf };
      },
    });
  }
}

function sentWith({ query, body, params }: FastifyRequest): unknown {
  if (body && (typeof body !== 'object' || Array.isArray(body))) return body;
  return { ...(query as object), ...(body as object), ...(params as object) };
}

function answerFailure(failure: unknown, request: FastifyRequest, reply: FastifyReply): FastifyReply {
  if (failure instanceof Refusal) return reply.code(failure.status).send({ error: failure.message });
  const { statusCode = 500, message } = failure as { statusCode?: number; message: string };
  if (statusCode < 500) return reply.code(statusCode).send({ error: message });
  console.error(`${request.method} ${request.url.split('?')[0]} failed:`, failure);
  return reply.code(500).send({ error: 'Something went wrong on the server' });
}
