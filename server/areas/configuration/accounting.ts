/*
 * Plays the accounting system's side of a connection: it hands out a secret address, shows a
 * question there and stores the administrator's answer. `authorisationAddress` starts a listener
 * if needed and remembers who asked under the secret. `#answer` later finds that entry by the
 * address, checks the session again and sends the browser back to the console. The waiting entries
 * live in memory, so a restart makes their addresses invalid.
 */
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingMessage, type Server as HttpServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';

import { may } from '../../../src/app/core/session/rights.model.ts';
import { callerOfSession } from '../../platform/credentials.ts';
import { escapeHtml } from '../../platform/html.ts';
import type { RequestCall, Server } from '../../platform/server.ts';
import { setConfig } from './options.ts';

interface Authorisation {
  sessionId: number;
  /** The address of the console that started the connection, to which the user returns. */
  console: string;
  /**
   * The end of its life in milliseconds, on the clock of `Date.now()`.
   */
  until: number;
}

const authorisationLife = 10 * 60_000;

/**
 * A stand-in for the website of the accounting system, on which an administrator allows access to the accounts. Like a real
 * one, it has another origin than the console: its own port, which is opened when it is first needed.
 */
export class AccountingSystem {
  readonly #server: Server;
  /** The waiting authorisations by the secret in their address. Each can be used once. */
  readonly #open = new Map<string, Authorisation>();
  /** One listener for each host name under which consoles reach this machine. */
  readonly #listeners = new Map<string, Promise<HttpServer>>();

  constructor(server: Server) {
    this.#server = server;
    // The map holds promises, so a listener that is still starting is awaited before it is closed.
    // `close()` alone would let active connections run on.
    server.onClose(async () => {
      for (const listener of this.#listeners.values()) (await listener).close().closeAllConnections();
    });
  }

  async authorisationAddress({ http, session }: RequestCall): Promise<string> {
    const { port } = (await this.#listenerAt(http.socket.localAddress!)).address() as AddressInfo;
    // `URL.parse` gives null for a missing or malformed origin instead of throwing. The request's
    // own protocol and host then serve as the way back.
    const asking = URL.parse(http.headers.origin ?? '');
    const secret = randomBytes(24).toString('base64url');
    // A session has at most one waiting authorisation: asking again makes its earlier address
    // invalid. Expired entries of other sessions are cleared on the way.
    for (const [key, { sessionId, until }] of this.#open) {
      if (sessionId === session.id || until < Date.now()) this.#open.delete(key);
    }
    this.#open.set(secret, {
      sessionId: session.id,
      console: asking?.protocol.startsWith('http') ? asking.origin : `${http.protocol}://${http.host}`,
      until: Date.now() + authorisationLife,
    });
    return `http://${http.hostname}:${port}/${secret}`;
  }

  #listenerAt(address: string): Promise<HttpServer> {
    if (!this.#listeners.has(address)) {
      // Port 0 lets the operating system pick a free port. The catch keeps a failing page from
      // ending the whole process with an uncaught exception.
      const listener = createServer((request, response) => {
        try {
          this.#answer(request, response);
        } catch (failure) {
          console.error('The page of the accounting system failed:', failure);
          response.writeHead(500).end();
        }
      }).listen(0, address);
      // The promise is stored at once, before the port is open, so that simultaneous requests for
      // one address share a listener.
      this.#listeners.set(
        address,
        once(listener, 'listening').then(() => listener),
      );
    }
    return this.#listeners.get(address)!;
  }

  #answer({ method, url = '' }: IncomingMessage, response: ServerResponse): void {
    const { store } = this.#server;
    // The path `/abc/allow` splits into an empty text, the secret `abc` and the choice `allow`.
    const [, secret = '', choice] = url.split('/');
    const asked = this.#open.get(secret);
    // The caller is looked up at each request, so the admin right counts as it is now, not as it
    // was when the address was made.
    const caller = asked && asked.until > Date.now() ? callerOfSession(store, asked.sessionId) : undefined;
    if (!asked || !caller || !may(caller.user, 'admin')) {
      return show(response, 404, '<p>This request has expired. Please close the window and connect again.</p>');
    }
    // Opening the page doesn't use up the secret, so it can be reloaded. Only a POST answers the
    // question.
    if (method !== 'POST') return show(response, 200, question(caller.customer.name, secret));
    // Deleted for either choice and before anything is stored, so a second POST gets the 404 page.
    this.#open.delete(secret);
    if (choice === 'allow') store.transaction(() => setConfig(store, caller.customer, 'QB_ACCESS', 1));
    // Status 303 makes the browser load the console's page with GET after the POST.
    response.writeHead(303, { location: `${asked.console}/main/administration/configuration` }).end();
  }
}

/**
 * The customer's name is free text and has to be escaped. The secret matched a key of `#open`, so
 * it consists of base64url characters and needs no escaping. `formaction` overrides the form's
 * address for the second button.
 */
const question = (customer: string, secret: string) => `
  <p>Allow the console to read and write the books of <b>${escapeHtml(customer)}</b>?</p>
  <form method="post" action="/${secret}/allow"><button>Connect</button> <button formaction="/${secret}/deny">Cancel</button></form>
  <p><small>This is a test page. It plays the accounting system.</small></p>`;

/**
 * The policy blocks scripts and other content except the inline style below, and forbids showing
 * the page in a frame. `no-referrer` keeps the secret in the address from being passed on to the
 * next page.
 */
function show(response: ServerResponse, status: number, content: string): void {
  response.writeHead(status, {
    'content-type': 'text/html; charset=utf-8',
    'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'; frame-ancestors 'none'",
    'referrer-policy': 'no-referrer',
  })
    .end(`<!doctype html><html lang="en"><meta name="viewport" content="width=device-width"><title>Accounting system</title>
    <style>
      body { max-width: 30rem; margin: 20vh auto; padding: 0 1rem; font: 1rem/1.5 system-ui, sans-serif; }
      button { padding: 0.5rem 1.25rem; font: inherit; }
    </style>
    <h1>Accounting system</h1>${content}`);
}
