import { io, type Socket } from 'socket.io-client';

import { users } from './platform/accounts.ts';
import { startSession } from './platform/credentials.ts';
import { startServer } from './start.ts';

export type TestServer = Awaited<ReturnType<typeof startTestServer>>;

/** A server for tests. It runs on a free port and keeps its data in memory. `as` sends requests as one of the sample users. */
export async function startTestServer() {
  const { server, address } = await startServer({ port: 0, dataFolder: ':memory:', samplePassword: 'Sample2024!' });

  const sockets: Socket[] = [];
  const close = async () => {
    for (const socket of sockets) socket.disconnect();
    await server.close();
  };

  const as = (username: string) => {
    const user = users(server.store).by('username', username)[0]!;
    const { token } = startSession(server.store, user.id, 'full', { ip: '127.0.0.1', remember: false });
    const authorization = `Bearer ${btoa(`user&&&${user.id}&&&${user.customerId}&&&${token}`)}`;
    /** Sends a GET request, or with a body a POST request. Returns the status with `data`, or with `error` after a refusal. */
    const call = async <T = never>(
      path: string,
      body?: object,
    ): Promise<{ status: number; data: T; error?: string }> => {
      const response = await fetch(address + path, {
        method: body ? 'POST' : 'GET',
        headers: { authorization, ...(body && { 'content-type': 'application/json' }) },
        ...(body && { body: JSON.stringify(body) }),
      });
      return { status: response.status, ...((await response.json()) as { data: T }) };
    };
    /** Connects to the event socket. Each call of `next` waits for a further event of this name. */
    const connect = async () => {
      const socket = io(address, { forceNew: true, transports: ['websocket'] });
      sockets.push(socket);
      const heard: { event: string; payload: unknown }[] = [];
      let arrived = () => {};
      socket.onAny((event: string, payload: unknown) => {
        heard.push({ event, payload });
        arrived();
      });
      const next = async <T>(event: string): Promise<T> => {
        // Only a failure waits this long. It is a bit less than the time limit of a test, so that the error names the event.
        const until = Date.now() + 170_000;
        for (;;) {
          const index = heard.findIndex((received) => received.event === event);
          if (index >= 0) return heard.splice(index, 1)[0]!.payload as T;
          if (Date.now() > until) throw new Error(`No event ${event} came`);
          await new Promise<void>((resolve) => {
            arrived = resolve;
            setTimeout(resolve, 200);
          });
        }
      };
      const send = (event: string, data: object) => socket.emitWithAck(event, data) as Promise<{ error?: string }>;
      socket.emit('customerId', { customerId: user.customerId, userId: user.id, userAuthenticationToken: token });
      await next('handshake_success');
      return { heard, next, send, disconnect: () => void socket.disconnect() };
    };
    return { user, token, authorization, call, connect };
  };
  return { server, address, as, close };
}
