import formbody from '@fastify/formbody';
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
import { BrowserRetries } from './browser-retries.ts';
import { Store } from './store.ts';

export interface Settings {
  /** The folder of the store and the files. With ":memory:" nothing is kept. */
  dataFolder: string;
  /** The folder of the built console. Without it, only the endpoints are served. */
  consoleFolder?: string;
  samplePassword: string;
  /** The origin at which people open the console, if it isn't the address of this server (behind a proxy, for example). */
  publicAddress?: string;
  /** The origins of consoles on other hosts that may call this server. */
  allowedOrigins?: string[];
  /** Whether it runs its jobs (`Jobs`) by itself. Tests run the job that they need. */
  runsJobs?: boolean;
}

interface RequestParts {
  /** Only needed for uploads. Everything else is in `sent`. */
  http: FastifyRequest;
  /** For sentences that the user reads with the answer, about something that was saved all the same. */
  remarks: string[];
}

export type RequestCall<F = unknown> = Call<F> & RequestParts;

type Method = 'GET' | 'POST' | 'PUT' | 'DELETE';

/** A request to an address that needs no sign-in. */
export interface OpenCall<F = unknown> {
  sent: Sent<F>;
  http: FastifyRequest;
  reply: FastifyReply;
}

/** Limits of a request's body in bytes. Bodies are held in memory, so only signed-in users may send long ones. */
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
  /** The origin for links in messages. It never comes from a request's headers, because these can be forged. */
  publicAddress = '';
  readonly #http: FastifyInstance;
  readonly #browserRetries: BrowserRetries;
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
    this.#browserRetries = new BrowserRetries(this.store);
  }

  static async create(settings: Settings): Promise<Server> {
    const http = fastify({
      routerOptions: { caseSensitive: false, ignoreTrailingSlash: true, maxParamLength: 500 },
      bodyLimit: longestBody.open,
      forceCloseConnections: true,
    });
    await http.register(multipart, { limits: { fileSize: 100 * 1024 * 1024, files: 1 } });
    await http.register(formbody);
    http.addHook('onSend', compressJson);
    allowOrigins(http, settings.allowedOrigins ?? []);
    http.setErrorHandler(answerFailure);
    const server = new Server(settings, http);
    await serveConsole(http, settings.consoleFolder, server.policy);
    return server;
  }

  /**
   * Registers an address that needs no sign-in. Its fields can't refer to records, its answer isn't wrapped, and it must open
   * its own `store.transaction` to write. Raise `bodyLimit` for an address that receives pictures.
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

  /** Gives `post` and `put` for endpoints that share a further condition. `check` throws a `Refusal` when it isn't met. */
  checking(check: (call: RequestCall) => void) {
    return { post: this.#register('POST', check), put: this.#register('PUT', check) };
  }

  /** Signs the user out on all devices, except in the session to keep. */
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

  /** Registers a step for `close`, for an area that holds a connection or a timer. */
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

  #register(method: Method, check?: (call: RequestCall) => void): Register<RequestParts> {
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
      // The credential is checked before the body is read, and again after it, because an upload can take long.
      onRequest: async (request, reply) => (admit(request, reply) ? undefined : reply),
      handler: async (request, reply) => {
        const caller = admit(request, reply);
        if (!caller) return reply;
        const asOf = this.store.writes;
        const remarks: string[] = [];
        const result = await this.#browserRetries.answer(request, reply, caller.session.id, () =>
          endpoint.answer(this.store, caller, sentWith(request), { http: request, remarks }),
        );
        if (result instanceof Download) return reply.headers(result.headers).send(result.contents);
        return { data: result ?? {}, asOf, ...(remarks.length && { remarks }) };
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
