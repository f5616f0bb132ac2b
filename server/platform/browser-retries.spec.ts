/*
 * Tests over real connections that a POST repeated after a lost connection gets the first answer
 * instead of running again. One helper sends a request on a raw socket and closes it at once; the
 * repeat then goes through fetch. The tests share one server and its store, so they use different
 * company names.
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
 * The origin matters: without it a request isn't treated as a possible browser retry.
 */
const [path, headers] = [
  '/company/addCompany',
  { authorization: desk.authorization, 'content-type': 'application/json', origin: running.address },
];
const add = async (companyname: string): Promise<number> => {
  // Must be the same text that addAndHangUp sends, because the body is part of what identifies a
  // retry.
  const body = JSON.stringify({ companyname });
  const answer = await fetch(running.address + path, { method: 'POST', headers, body });
  return ((await answer.json()) as { data: { insertId: number } }).data.insertId;
};
const companies = running.server.store.collection<{ id: number; companyname: string }>('companies');
const stored = (name: string) => companies.by('companyname', name).length;

/** Sends this, and hangs up before any answer can come. */
async function sendAndHangUp(path: string, body: string, type = 'application/json'): Promise<void> {
  const socket = connect(Number(new URL(running.address).port), '127.0.0.1');
  await once(socket, 'connect');
  // The type comes last, so it replaces the JSON type in the shared headers. The length counts
  // characters, which equals bytes only for ASCII bodies like those here.
  const head = Object.entries({ host: 'desk', 'content-length': body.length, ...headers, 'content-type': type });
  socket.end([`POST ${path} HTTP/1.1`, ...head.map(([name, value]) => `${name}: ${value}`), '', body].join('\r\n'));
  socket.destroy();
}

async function addAndHangUp(companyname: string): Promise<void> {
  await sendAndHangUp(path, JSON.stringify({ companyname }));
  // Waits until the first request has saved its record, so the repeat comes after the write.
  await expect.poll(() => stored(companyname)).toBe(1);
}

test('a request that comes again because its answer was lost gets that answer, and is done once', async () => {
  await addAndHangUp('Lost Ltd');
  // The returned id leads to the record that the lost request made.
  expect(companies.get(await add('Lost Ltd'))?.companyname).toBe('Lost Ltd');
  expect(stored('Lost Ltd')).toBe(1);

  // That answer came: whoever sends it now means it.
  await add('Lost Ltd');
  expect(stored('Lost Ltd')).toBe(2);
});

test('so it is while many others save', async () => {
  // These bodies all differ, so none of them is taken for a retry of another.
  await Promise.all(Array.from({ length: 150 }, (_, index) => add(`Busy ${index}`)));
  await addAndHangUp('Late Ltd');
  await add('Late Ltd');
  expect(stored('Late Ltd')).toBe(1);
});

test('whoever sends the same again after a while, or something else, is obeyed', async () => {
  await addAndHangUp('Twice Ltd');
  await add('Other Ltd');
  expect(stored('Other Ltd')).toBe(1);
  // Just longer than the 1000 ms for which an answer is kept.
  await wait(1100);
  await add('Twice Ltd');
  expect(stored('Twice Ltd')).toBe(2);
});

test('a file that comes again is stored once; the next one, of the same name and size, too', async () => {
  const files = running.server.store.collection('files');
  // Counting from here leaves out files that are already in the store.
  const before = files.size;
  // The boundary tells a retry from a new upload, since it is part of the content type. The file
  // itself is the same each time.
  const upload = (boundary: string) =>
    [
      '/upload/file',
      `--${boundary}\r\nContent-Disposition: form-data; name="file"; filename="a.txt"\r\n\r\nHello\r\n--${boundary}--`,
      `multipart/form-data; boundary=${boundary}`,
    ] as const;
  const send = async (boundary: string) => {
    const [path, body, type] = upload(boundary);
    const answer = await fetch(running.address + path, {
      method: 'POST',
      headers: { ...headers, 'content-type': type },
      body,
    });
    expect(answer.status).toBe(200);
    return files.size - before;
  };
  await sendAndHangUp(...upload('one'));
  await expect.poll(() => files.size - before).toBe(1);
  expect(await send('one')).toBe(1);
  // A new boundary makes this a second upload: one file from the first, one from this.
  expect(await send('two')).toBe(2);
});
