import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';

import { confined } from './confined.ts';

const folder = mkdtempSync(join(tmpdir(), 'confined-'));
afterAll(() => rmSync(folder, { recursive: true }));
writeFileSync(
  join(folder, 'work.mjs'),
  `import { Refusal } from ${JSON.stringify(join(import.meta.dirname, 'refusal.ts'))};
   export default (what) => {
     const kept = [];
     while (what === 'loops');
     while (what === 'takes too much memory' && kept.length < 50) kept.push(Buffer.alloc(10_000_000, 1));
     if (what === 'takes too much memory') return new Promise((resolve) => setTimeout(() => resolve(kept.length), 500));
     if (what === 'throws') throw new Error('no');
     if (what === 'throws later') return new Promise(() => setTimeout(() => { throw new Error('no'); }));
     if (what === 'refuses') throw new Refusal(413, 'Too many rows');
     return Buffer.from(what);
   };`,
);
type Work = (what: string) => Buffer;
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
  expect(await Promise.allSettled([work(what), work('fine')])).toMatchObject([
    { reason: { status, message } },
    { value: Buffer.from('fine') },
  ]);
});

test('a module that does not load is our fault, not that of the input', async () => {
  await expect(confined<Work>(folder, 'missing.mjs', limits)('fine')).rejects.toThrow('did not load');
});
