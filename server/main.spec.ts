/*
 * Starts the program as a child process on a data folder that the test has prepared, and checks
 * whether it comes up and what it prints as an error. `startHere` runs the server inside the test
 * instead, to fill that folder or to keep it in use. Both work on the same temporary folder, which
 * is new for each test and removed afterwards, so a server must be closed before the test ends.
 */
import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';

import { Store } from './platform/store.ts';
import { startServer } from './start.ts';

let folder: string;
beforeEach(() => (folder = mkdtempSync(join(tmpdir(), 'start-'))));
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * Port 0 lets the system choose a free port, so a server here and one in a child process don't
 * collide.
 */
const startHere = () => startServer({ port: 0, dataFolder: folder, samplePassword: 'x' });

/** Runs the program until it has started or failed, and returns its error output. */
async function run(settings: Record<string, string> = {}, ...options: string[]) {
  // The child gets just these variables, not those of the shell that runs the tests. `settings`
  // comes last, so a test can replace the port or the folder.
  const child = spawn(process.execPath, ['--no-warnings', join(import.meta.dirname, 'main.ts'), ...options], {
    env: { PORT: '0', DATA_DIR: folder, ...settings },
  });
  let [started, said] = [false, ''];
  // The first output counts as started. The 200 ms leave time for a warning that follows it. A
  // program that fails ends by itself.
  child.stdout.once('data', () => (started = true) && setTimeout(() => child.kill(), 200));
  child.stderr.on('data', (chunk) => (said += chunk));
  // `close` comes after the output streams have ended, unlike `exit`, so no part of the message is
  // lost.
  await new Promise((resolve) => child.once('close', resolve));
  return { started, said: said.trim() };
}

/**
 * `start` is part of a pattern, so it may contain `.*`. As the dot doesn't match a line break, a
 * stack trace below the sentence would fail.
 */
const refused = (start: string) => ({ started: false, said: expect.stringMatching(new RegExp(`^${start}.*\\.$`)) });

test('a setting that cannot work gets one sentence', async () => {
  // A folder can't be created below a plain file, so the second start can't make its data folder.
  writeFileSync(join(folder, 'file'), '');
  expect(await run({ PORT: 'http' })).toEqual(refused('PORT must be a number'));
  expect(await run({ DATA_DIR: join(folder, 'file', 'data') })).toEqual(refused("The data folder .* can't be written"));
});

test('an address that is no origin is refused', async () => {
  expect(await run({ PUBLIC_URL: 'console.example.com' })).toEqual(refused('PUBLIC_URL takes an address'));
  expect(await run({ ALLOWED_ORIGINS: 'https://a.example, *' })).toEqual(refused('ALLOWED_ORIGINS takes .* not "\\*"'));
});

test('damage in the middle of the store is named at the start, and a reset gets over it', async () => {
  await (await startHere()).server.close();
  const file = join(folder, 'store.sqlite');
  // Overwrites the bytes from 200,000 up to 219,999. The beginning of the file stays intact, so it
  // still looks like a database.
  writeFileSync(file, readFileSync(file).fill(7, 200_000, 220_000));
  expect(await run()).toEqual(refused('The data in .* is damaged'));
  expect(await run({}, '--reset')).toEqual({ started: true, said: '' });
});

test('a reset leaves the data of a running server alone', async () => {
  const { server, address } = await startHere();
  expect(await run({}, '--reset')).toEqual(refused('Another server is running'));
  expect(existsSync(join(folder, 'store.sqlite'))).toBe(true);
  expect((await fetch(`${address}/files/harbour-residences.png`)).status).toBe(200);
  await server.close();
});

test('data of another version is named, and kept', async () => {
  const store = new Store(folder);
  // One record written without the server is enough to make the data look foreign. The program
  // reports it, but starts all the same.
  store.collection('customers').insert({});
  store.close();
  expect(await run()).toEqual({ started: true, said: expect.stringContaining('comes from another version') });
});

test.each([{}, { leftOut: [], waived: [] }])(
  'data of a version that stored schedules as %o is refused',
  async (link) => {
    // Unlike the data in the test above, both forms of a link stop the start.
    const store = new Store(folder);
    store.collection('scheduleLinks').insert(link);
    store.close();
    expect(await run()).toEqual(refused('The data in .* comes from an older version .*--reset'));
  },
);

test('half an upload is cleared away at the start, and a file that is gone is not found', async () => {
  // The first start creates the `files` folder and the sample image that the next lines work on.
  await (await startHere()).server.close();
  writeFileSync(join(folder, 'files', 'lease.pdf.part'), 'half');
  rmSync(join(folder, 'files', 'harbour-residences.png'));
  const { server, address, fromOtherVersion } = await startHere();
  const answer = await fetch(`${address}/files/harbour-residences.png`);
  expect([answer.status, answer.headers.get('cache-control'), fromOtherVersion]).toEqual([404, null, false]);
  expect(existsSync(join(folder, 'files', 'lease.pdf.part'))).toBe(false);
  await server.close();
});
