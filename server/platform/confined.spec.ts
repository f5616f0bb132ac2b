/*
 * Tests the process pool with real child processes, which run a small module written to a
 * temporary folder. The argument of each call chooses how that module behaves. All tests but one
 * share the same pool, so processes that survive one test serve the next. Ann and Ben are two
 * requesters: calls of one queue up, while those of the other run beside them.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';

import { confined } from './confined.ts';

const folder = mkdtempSync(join(tmpdir(), 'confined-'));
afterAll(() => rmSync(folder, { recursive: true }));
// Refusal is imported from its real place, because the child process recognizes it with instanceof
// and needs the same class.
writeFileSync(
  join(folder, 'work.mjs'),
  `import { Refusal } from ${JSON.stringify(join(import.meta.dirname, 'refusal.ts'))};
   export default (what) => {
     const kept = [];
     while (what === 'loops');
     if (what === 'takes long') return new Promise((resolve) => setTimeout(() => resolve(what), 1000));
     while (what === 'takes too much memory' && kept.length < 50) kept.push(Buffer.alloc(10_000_000, 1));
     if (what === 'takes too much memory') return new Promise((resolve) => setTimeout(() => resolve(kept.length), 500));
     if (what === 'throws') throw new Error('no');
     if (what === 'throws later') return new Promise(() => setTimeout(() => { throw new Error('no'); }));
     if (what === 'refuses') throw new Refusal(413, 'Too many rows');
     return Buffer.from(what);
   };`,
);
type Work = (what: string) => Buffer;
const [ann, ben] = [{ who: 'Ann' }, { who: 'Ben' }];
/**
 * Waiting on a timer uses hardly any processor time, so "takes long" stays within the limit. The
 * memory case asks for up to 50 times 10 MB, well above 200.
 */
const limits = { seconds: 2, megabytes: 200, refusal: 'Unreadable' };
const work = confined<Work>(folder, 'work.mjs', limits);
vi.spyOn(console, 'warn').mockImplementation(() => {});

test.each([
  ['loops', 400, 'Unreadable'],
  ['takes too much memory', 400, 'Unreadable'],
  ['throws', 400, 'Unreadable'],
  ['throws later', 400, 'Unreadable'],
  ['refuses', 413, 'Too many rows'],
])('work that %s is refused, and the call behind it is served', async (what, status, message) => {
  // Both calls start together, so the second waits for the first and then needs a working process.
  expect(await Promise.allSettled([work(ann, what), work(ann, 'fine')])).toMatchObject([
    { reason: { status, message } },
    { value: Buffer.from('fine') },
  ]);
});

test('a module that does not load is our fault, not that of the input', async () => {
  await expect(confined<Work>(folder, 'missing.mjs', limits)(ann, 'fine')).rejects.toThrow('did not load');
});

test('who asks for much waits for it alone, until even that is too much', async () => {
  // Each has a process by now.
  await Promise.all([work(ann, 'takes long'), work(ben, 'takes long')]);
  const ended: string[] = [];
  const asked = Array.from({ length: 6 }, () => work(ann, 'takes long').then(() => ended.push('Ann')));
  const many = Promise.allSettled(asked);
  await work(ben, 'fine').then(() => ended.push('Ben'));
  // Ann's calls take about a second each, one after another. Ben's entry is already in the list,
  // so at most one of hers may be.
  expect(ended.length).toBeLessThan(3);
  // Five calls of one requester may be pending, so the sixth is refused at once.
  expect((await many).map(({ status }) => status)).toEqual([...Array(5).fill('fulfilled'), 'rejected']);
  expect(await work(ann, 'fine')).toEqual(Buffer.from('fine'));
});

test('nothing is begun for somebody who has gone', async () => {
  let gone = false;
  const slow = work(ann, 'takes long');
  // The copy keeps the name Ann, so this call queues behind the slow one. hasGone is asked only
  // when its turn comes, and by then gone is true.
  const refused = expect(work({ ...ann, hasGone: () => gone }, 'fine')).rejects.toThrow('closed the connection');
  gone = true;
  await Promise.all([slow, refused]);
});
