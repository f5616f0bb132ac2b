import type { Server as HttpServer } from 'node:http';
import { Server as SocketServer, type Socket } from 'socket.io';

import { may, type Access } from '../../src/app/core/session/rights.model.ts';
import { callerOfSession, findCaller, type Caller } from './credentials.ts';
import { socketOrigins } from './cross-origin.ts';
import { Endpoint } from './endpoint.ts';
import { Refusal } from './refusal.ts';
import type { Store } from './store.ts';

interface EventParts {
  /** Sends an event to the console that sent this one, and to no other. */
  reply(event: string, payload: unknown): void;
}

interface Identity {
  userId: number;
  customerId: number;
  sessionId: number;
}

/**
 * Named events between the server and the signed-in consoles. A socket belongs to the user whose credential it sent last, and
 * to nobody before its handshake. Session and rights are checked again at every event, in both directions.
 */
export class Events {
  /** The events that consoles may send, by their names. */
  readonly endpoints = new Map<string, Endpoint<EventParts>>();
  /** With `refusals.set('newTask', 'taskError')`, a refused "newTask" is answered by the event "taskError", too. */
  readonly refusals = new Map<string, string>();
  readonly #sockets: SocketServer;
  readonly #store: Store;
  readonly #identities = new WeakMap<Socket, Identity>();
  readonly #gathered = new Map<string, unknown[]>();
  /** Events for browsers that were not connected. They are sent with the next handshake of the session. */
  readonly #missed = new Set<{ sessionId: number; tell: () => void }>();
  readonly #presence: ((userId: number, customerId: number, online: boolean) => void)[] = [];

  constructor(store: Store, http: HttpServer, allowedOrigins: string[]) {
    this.#store = store;
    this.#sockets = new SocketServer(http, {
      serveClient: false,
      maxHttpBufferSize: 2_000_000,
      ...socketOrigins(allowedOrigins),
    });
    this.#sockets.on('connection', (socket) => this.#welcome(socket));
  }

  /** `events.on(name, right, fields, handler)`. The handler's result is sent as the acknowledgement. */
  readonly on = Endpoint.register<EventParts>((event, endpoint) => {
    if (this.endpoints.has(event)) throw new Error(`The event "${event}" has a handler already`);
    this.endpoints.set(event, endpoint);
  });

  /** The listener is called when a user's first console connects, and when the last one disconnects. */
  onPresence(listener: (userId: number, customerId: number, online: boolean) => void): void {
    this.#presence.push(listener);
  }

  isOnline(userId: number): boolean {
    return Boolean(this.#sockets.sockets.adapter.rooms.get(`user ${userId}`)?.size);
  }

  /** Sends an event to all users of the customer, or only to those who pass the test `hears`. */
  toCustomer(customerId: number, event: string, payload: unknown, hears?: (caller: Caller) => boolean): void {
    this.toEach(customerId, event, (caller) => (!hears || hears(caller) ? payload : undefined));
  }

  /** Sends each user of the customer a payload of their own. Users for whom it is undefined get no event. */
  toEach(customerId: number, event: string, payloadFor: (caller: Caller) => unknown): void {
    this.#send(`customer ${customerId}`, event, payloadFor);
  }

  /** Batches news: `tell` is called once, with everything that the current request has reported under this topic. */
  together<T>(topic: string, news: T, tell: (all: T[]) => void): void {
    this.#store.afterCommit(() => {
      const waiting = this.#gathered.get(topic) as T[] | undefined;
      if (waiting) return void waiting.push(news);
      const all = [news];
      this.#gathered.set(topic, all);
      const told = Promise.resolve().then(() => {
        this.#gathered.delete(topic);
        tell(all);
      });
      told.catch((failure: unknown) => console.error(`Telling ${topic} failed:`, failure));
    });
  }

  /** Sends an event to one user, if that user has this right at the moment. */
  toUser(userId: number, access: Access, event: string, payload: unknown): void {
    this.#send(`user ${userId}`, event, ({ user }) => (may(user, access) ? payload : undefined));
  }

  /**
   * Sends an event to the caller's own browser only, not to the user's other devices. A page connects some time after it was
   * opened, and again after a break in the network. So the event waits for a browser that isn't connected, for a minute.
   */
  toBrowser({ user: { id }, session }: Caller, access: Access, event: string, payload: unknown): void {
    const tell = () =>
      this.#send(`user ${id}`, event, (caller) =>
        caller.session.id === session.id && may(caller.user, access) ? payload : undefined,
      );
    this.#store.afterCommit(() => {
      if (this.#socketsIn(`user ${id}`).some((tab) => this.#identities.get(tab)?.sessionId === session.id))
        return tell();
      const missed = { sessionId: session.id, tell };
      this.#missed.add(missed);
      setTimeout(() => this.#missed.delete(missed), 60_000).unref();
    });
  }

  /** Disconnects the user's consoles whose session has ended. Without this, they would notice at their next event. */
  dismissEnded(userId: number): void {
    this.#store.afterCommit(() => {
      for (const socket of this.#socketsIn(`user ${userId}`)) this.#callerOf(socket);
    });
  }

  /** Closes the sockets. The HTTP server that carries them is closed by `Server`. */
  close(): void {
    this.#sockets.engine.close();
  }

  #send(room: string, event: string, payloadFor: (caller: Caller) => unknown): void {
    this.#store.afterCommit(() => {
      for (const socket of this.#socketsIn(room)) {
        const caller = this.#callerOf(socket);
        const payload = caller && payloadFor(caller);
        if (payload !== undefined) socket.emit(event, payload);
      }
    });
  }

  #socketsIn(room: string): Socket[] {
    const { adapter, sockets } = this.#sockets.sockets;
    return [...(adapter.rooms.get(room) ?? [])].flatMap((id) => sockets.get(id) ?? []);
  }

  /** The user behind a socket. If the session has ended, the socket is rejected and gets no more events. */
  #callerOf(socket: Socket): Caller | undefined {
    const identity = this.#identities.get(socket);
    const caller = identity && callerOfSession(this.#store, identity.sessionId);
    if (!caller) this.#reject(socket);
    return caller;
  }

  #identify(socket: Socket, data: unknown): void {
    const offered = readCredential(data);
    const caller = offered && findCaller(this.#store, offered);
    if (caller?.session.state !== 'full') return this.#reject(socket);
    const identity = { userId: caller.user.id, customerId: caller.customer.id, sessionId: caller.session.id };
    // Consoles repeat the handshake. The same user must not appear offline for a moment because of it.
    if (identity.userId !== this.#identities.get(socket)?.userId) this.#leave(socket);
    const first = !this.isOnline(identity.userId);
    this.#identities.set(socket, identity);
    void socket.join([`user ${identity.userId}`, `customer ${identity.customerId}`]);
    socket.emit('handshake_success', { asOf: this.#store.writes });
    for (const missed of this.#missed) {
      if (missed.sessionId !== identity.sessionId) continue;
      this.#missed.delete(missed);
      missed.tell();
    }
    if (first) this.#announce(identity, true);
  }

  #reject(socket: Socket): void {
    this.#leave(socket);
    socket.emit('rejected');
  }

  #leave(socket: Socket): void {
    const left = this.#identities.get(socket);
    this.#identities.delete(socket);
    for (const room of socket.rooms) if (room !== socket.id) void socket.leave(room);
    if (left && !this.isOnline(left.userId)) this.#announce(left, false);
  }

  #welcome(socket: Socket): void {
    socket.on('customerId', (data: unknown) => this.#identify(socket, data));
    socket.on('disconnecting', () => this.#leave(socket));
    socket.onAny(async (event: string, data: unknown, answer: unknown) => {
      const endpoint = this.endpoints.get(event);
      if (!endpoint) return;
      const caller = this.#callerOf(socket);
      if (!caller) return;
      const acknowledge = typeof answer === 'function' ? answer : () => {};
      try {
        const parts = { reply: socket.emit.bind(socket) };
        const result = await endpoint.answer(this.#store, caller, data ?? {}, parts);
        acknowledge(result ?? {});
      } catch (failure) {
        if (!(failure instanceof Refusal)) console.error(`Event ${event} failed:`, failure);
        else if (this.refusals.has(event)) socket.emit(this.refusals.get(event)!, failure.message);
        acknowledge({ error: failure instanceof Refusal ? failure.message : 'Something went wrong on the server' });
      }
    });
    socket.emit('customerId');
  }

  #announce({ userId, customerId }: Identity, online: boolean): void {
    for (const listener of this.#presence) {
      try {
        listener(userId, customerId, online);
      } catch (failure) {
        // An exception in a socket's listener would end the process.
        console.error('Announcing who is online failed:', failure);
      }
    }
  }
}

function readCredential(data: unknown): Parameters<typeof findCaller>[1] | undefined {
  const { userId, customerId, userAuthenticationToken: token } = (data ?? {}) as Record<string, unknown>;
  if (typeof token !== 'string' || !token) return undefined;
  // `Number()` throws for an object with a faulty `valueOf`.
  const id = (sent: unknown) => (typeof sent === 'object' ? NaN : Number(sent));
  return { userId: id(userId), customerId: id(customerId), token };
}
