/*
 * Starts one real server on a temporary console folder and asks it over HTTP, so that headers and
 * status codes are tested as a browser would get them. All tests share this server: what one of
 * them allows in the policy stays allowed for the next. `ask` opens a new connection for each
 * request and throws the body of the answer away.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { request, type IncomingMessage, type RequestOptions } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';

import { startServer } from '../start.ts';

const consoleFolder = mkdtempSync(join(tmpdir(), 'console-'));
let started: Awaited<ReturnType<typeof startServer>>;
beforeAll(async () => {
  // Each file holds just its own name, even the `.gz`, which is enough because the tests look only
  // at headers and status codes.
  for (const name of ['index.html', 'chunk-aB3_x-9Z.js', 'chunk-aB3_x-9Z.js.gz', 'push-messages.js']) {
    writeFileSync(join(consoleFolder, name), name);
  }
  // Port 0 lets the system choose a free port, so the address is known only from the result.
  started = await startServer({ port: 0, dataFolder: ':memory:', consoleFolder, samplePassword: 'x' });
});
afterAll(async () => {
  await started.server.close();
  rmSync(consoleFolder, { recursive: true });
});

/** Sends the head of a request and no body, whatever the head announces. */
const ask = (path: string, options: RequestOptions = {}) =>
  new Promise<IncomingMessage>((resolve, reject) =>
    request(started.address + path, { agent: false, ...options }, (answer) => resolve(answer.resume()))
      .on('error', reject)
      .flushHeaders(),
  );

test.each(['/', '/index.html', '/main/records/list'])('the console at %s comes with its policy', async (path) => {
  // The source is added while the server runs, and the next answer must already name it.
  started.server.policy.allow({ 'frame-src': ['https://pay.example'] });
  const { headers } = await ask(path, { headers: { accept: 'text/html' } });
  expect(headers['content-security-policy']).toMatch(
    /frame-src 'self' [^;]*https:\/\/pay.example;.*frame-ancestors 'none'/,
  );
  expect(headers['cache-control']).toBe('no-cache');
});

test('only a file that is named by its contents is kept for good, and it comes compressed without brotli too', async () => {
  // Brotli isn't accepted here, and the folder has only a `.gz` beside the chunk.
  const { headers } = await ask('/chunk-aB3_x-9Z.js', { headers: { 'accept-encoding': 'gzip, deflate' } });
  expect(headers).toMatchObject({ 'cache-control': expect.stringContaining('immutable'), 'content-encoding': 'gzip' });
  expect((await ask('/push-messages.js')).headers['cache-control']).toBe('no-cache');
});

test.each([
  ['/config/getConfigObject', 401],
  ['/employee/forgotPassword', 413],
])('a stranger’s long body for %s is refused before it is read', async (path, status) => {
  // `ask` never sends these 20 million bytes. A server that waited for them would not answer, and
  // the test would run into its time limit.
  const headers = { 'content-type': 'application/json', 'content-length': 20_000_000 };
  expect((await ask(path, { method: 'POST', headers })).statusCode).toBe(status);
});

test('the outbox opens on this machine, and for others with its key alone', async () => {
  // Only the `Host` header differs; the connection still comes from this machine.
  const elsewhere = { headers: { host: 'desk.example' } };
  expect((await ask('/outbox')).statusCode).toBe(200);
  expect((await ask('/outbox?key=guess', elsewhere)).statusCode).toBe(403);
  expect((await ask(`/outbox?key=${started.server.outbox.key}`, elsewhere)).statusCode).toBe(200);
  // Only Linux has a second address without setting one up.
  if (process.platform === 'linux') expect((await ask('/outbox', { localAddress: '127.0.0.2' })).statusCode).toBe(403);
});
