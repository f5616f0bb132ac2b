/*
 * Checks against a running test server that a request repeated after a lost connection is carried
 * out once. A raw socket sends a company and hangs up, then `fetch` sends the same or another one.
 * The number of stored companies with that name shows whether the server acted again.
 */
import { once } from 'node:events';
import { connect } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, expect, test } from 'vitest';

import { startTestServer } from '../test-client.ts';

const running = await startTestServer();
afterAll(running.close);
const desk = running.as('frontdesk@demo.test');

/**
 * Both ways of sending share these, since a repetition is recognised by session, method, address
 * and body. `Repetitions` carries out a request without an origin straight away.
 */
const [path, headers] = [
  '/company/addCompany',
  { authorization: desk.authorization, 'content-type': 'application/json', origin: running.address },
];
const add = async (companyname: string): Promise<number> => {
  const body = JSON.stringify({ companyname });
  const answer = await fetch(running.address + path, { method: 'POST', headers, body });
  return ((await answer.json()) as { data: { insertId: number } }).data.insertId;
};
const companies = running.server.store.collection<{ id: number; companyname: string }>('companies');
const stored = (name: string) => companies.by('companyname', name).length;

/** Sends what `add` sends, and hangs up before any answer can come. */
async function addAndHangUp(companyname: string): Promise<void> {
  const body = JSON.stringify({ companyname });
  const socket = connect(Number(new URL(running.address).port), '127.0.0.1');
  await once(socket, 'connect');
  // `body.length` counts characters, which equals the bytes only for ASCII names.
  const head = Object.entries({ host: 'desk', 'content-length': body.length, ...headers });
  socket.end([`POST ${path} HTTP/1.1`, ...head.map(([name, value]) => `${name}: ${value}`), '', body].join('\r\n'));
  socket.destroy();
  // Waits until the company is stored, so the next request can't overtake this one. The name must
  // be new, or the count passes 1.
  await expect.poll(() => stored(companyname)).toBe(1);
}

test('a request that comes again because its answer was lost gets that answer, and is done once', async () => {
  await addAndHangUp('Lost Ltd');
  expect(companies.get(await add('Lost Ltd'))?.companyname).toBe('Lost Ltd');
  expect(stored('Lost Ltd')).toBe(1);

  // That answer came: whoever sends it now means it.
  await add('Lost Ltd');
  expect(stored('Lost Ltd')).toBe(2);
});

test('whoever sends the same again after a while, or something else, is obeyed', async () => {
  await addAndHangUp('Twice Ltd');
  await add('Other Ltd');
  expect(stored('Other Ltd')).toBe(1);
  // Longer than the 1000 ms for which an outcome that has written is remembered.
  await wait(1100);
  await add('Twice Ltd');
  expect(stored('Twice Ltd')).toBe(2);
});
