import type { Server as HttpServer } from 'node:http';
import { Server as SocketServer, type Socket } from 'socket.io';

import { findCaller, type Caller } from './credentials.ts';
import { record } from './read.ts';
import { Refusal } from './refusal.ts';
import type { Store } from './store.ts';

export interface EventCall extends Caller {
  data: Record<string, unknown>;
  /** Sends an event back to the console that asked, and to no other. */
  reply(event: string, payload: unknown): void;
}

type Identity = Parameters<typeof findCaller>[1];

/**
 * Named events between the server and the signed-in consoles.
 * A socket speaks for the user that it identified as last, and for nobody before that.
 */
export class Events {
  readonly #sockets: SocketServer;
  readonly #store: Store;
  readonly #handlers = new Map<string, (call: EventCall) => unknown>();
  readonly #presence: ((userId: number, customerId: number, online: boolean) => void)[] = [];

  constructor(store: Store, http: HttpServer) {
    this.#store = store;
    this.#sockets = new SocketServer(http, { serveClient: false, maxHttpBufferSize: 2_000_000 });
    this.#sockets.on('connection', (socket) => this.#welcome(socket));
  }

  on(event: string, handler: (call: EventCall) => unknown): void {
    this.#handlers.set(event, handler);
  }

  /** Called when a user's first console comes online and when the last one leaves. */
  onPresence(listener: (userId: number, customerId: number, online: boolean) => void): void {
    this.#presence.push(listener);
  }

  isOnline(userId: number): boolean {
    return Boolean(this.#sockets.sockets.adapter.rooms.get(`user ${userId}`)?.size);
  }

  toCustomer(customerId: number, event: string, payload: unknown): void {
    this.#send(`customer ${customerId}`, event, payload);
  }

  toUser(userId: number, event: string, payload: unknown): void {
    this.#send(`user ${userId}`, event, payload);
  }

  /** Ends the connections; the HTTP server below is closed by its owner. */
  close(): void {
    this.#sockets.engine.close();
  }

  #send(room: string, event: string, payload: unknown): void {
    this.#store.afterwards(() => this.#sockets.to(room).emit(event, payload));
  }

  #welcome(socket: Socket): void {
    let identity: Identity | undefined;
    const leave = () => {
      const left = identity;
      identity = undefined;
      for (const room of socket.rooms) if (room !== socket.id) void socket.leave(room);
      if (left && !this.isOnline(left.userId)) this.#announce(left, false);
    };
    const identify = (data: unknown) => {
      const offered = readIdentity(data);
      const accepted = offered && findCaller(this.#store, offered)?.session.state === 'full';
      // A console says more than once who it is: its colleagues must not see it leave and return.
      if (!accepted || offered.userId !== identity?.userId) leave();
      if (!accepted) {
        socket.emit('rejected');
        return;
      }
      const first = !this.isOnline(offered.userId);
      identity = offered;
      void socket.join([`user ${offered.userId}`, `customer ${offered.customerId}`]);
      socket.emit('handshake_success');
      if (first) this.#announce(offered, true);
    };

    socket.on('customerId', identify);
    socket.on('disconnecting', leave);
    socket.onAny(async (event: string, data: unknown, answer: unknown) => {
      const handler = this.#handlers.get(event);
      if (!handler) return;
      const caller = identity && findCaller(this.#store, identity);
      if (!caller) {
        leave();
        socket.emit('rejected');
        return;
      }
      const acknowledge = typeof answer === 'function' ? answer : () => {};
      try {
        const call = { ...caller, data: record(data ?? {}, event), reply: socket.emit.bind(socket) };
        const result = await this.#store.transaction(() => handler(call));
        acknowledge(result ?? {});
      } catch (failure) {
        if (!(failure instanceof Refusal)) console.error(`Event ${event} failed:`, failure);
        acknowledge({ error: failure instanceof Refusal ? failure.message : 'Something went wrong on the server' });
      }
    });
    socket.emit('customerId');
  }

  #announce({ userId, customerId }: Identity, online: boolean): void {
    for (const listener of this.#presence) listener(userId, customerId, online);
  }
}

function readIdentity(data: unknown): Identity | undefined {
  const { userId, customerId, userAuthenticationToken: token } = (data ?? {}) as Record<string, unknown>;
  if (typeof token !== 'string' || !token) return undefined;
  return { userId: Number(userId), customerId: Number(customerId), token };
}
