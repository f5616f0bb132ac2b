/*
 * Starts a server that allows a single origin, then sends each origin by `fetch` and by a
 * Socket.IO client. Requests are judged by the CORS headers in the answer, the socket by whether
 * it connects.
 */
import { io } from 'socket.io-client';
import { afterAll, beforeAll, expect, test } from 'vitest';

import { startServer } from '../start.ts';

const named = 'https://console.example';
let started: Awaited<ReturnType<typeof startServer>>;
beforeAll(async () => {
  started = await startServer({ port: 0, dataFolder: ':memory:', samplePassword: 'x', allowedOrigins: [named] });
});
afterAll(() => started.server.close());

function connects(origin: string): Promise<boolean> {
  // Without polling, the handshake's origin check alone decides, because CORS headers don't apply
  // to WebSockets.
  const socket = io(started.address, { forceNew: true, transports: ['websocket'], extraHeaders: { origin } });
  return new Promise<boolean>((resolve) => {
    socket.on('connect', () => resolve(true)).on('connect_error', () => resolve(false));
  }).finally(() => socket.disconnect());
}

// The second origin begins with the allowed one, so comparing only the beginning would let it in.
test.each([
  [named, true],
  ['https://console.example.evil.test', false],
  ['http://console.example', false],
  ['null', false],
])('a page of %s is let in: %s', async (origin, isLetIn) => {
  for (const [method, path] of [
    ['OPTIONS', '/company/rename'],
    ['GET', '/upload/secure/refused-without-a-credential'],
    ['GET', '/socket.io/?EIO=4&transport=polling'],
  ]) {
    const { headers } = await fetch(started.address + path, { method, headers: { origin } });
    expect(headers.get('access-control-allow-origin'), path).toBe(isLetIn ? origin : null);
    expect(headers.get('vary'), path).toMatch(/origin/i);
  }
  expect(await connects(origin)).toBe(isLetIn);
});
