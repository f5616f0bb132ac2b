/*
 * Runs `Jobs` against a real store in memory. The jobs here read from the `letters` collection
 * what is due and insert into it, so its contents show which steps took effect and in which order.
 * Each test gets a new store and a new scheduler.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { Jobs } from './jobs.ts';
import { Store, type Stored } from './store.ts';

let store: Store;
let jobs: Jobs;
const letters = () => store.collection<Stored & { text: string }>('letters');
const texts = () => [...letters().all()].map(({ text }) => text);

beforeEach(() => {
  store = new Store(':memory:');
  jobs = new Jobs(store);
});
afterEach(async () => {
  // `stop` waits for the job that is running, so the store may be closed only after it.
  await jobs.stop();
  store.close();
  vi.restoreAllMocks();
});

test('a step that fails is taken back, logged and tried again, and stops no other', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  let isFaulty = true;
  jobs.add('letters', function* () {
    for (const text of ['first', 'second']) {
      if (letters().by('text', text).length) continue;
      // The insert comes before the error, so `first` is missing after the first run only because
      // the transaction was taken back.
      yield () => {
        letters().insert({ text });
        if (text === 'first' && isFaulty) throw new Error('No paper');
      };
    }
  });
  await jobs.run('letters');
  expect(texts()).toEqual(['second']);
  expect(log).toHaveBeenCalledOnce();

  isFaulty = false;
  await jobs.run('letters');
  await jobs.run('letters');
  // `first` was stored one run later, hence the order. The third run found both texts and yielded
  // nothing.
  expect(texts()).toEqual(['second', 'first']);
});

test('slow work writes at its end, and two runs never do the same', async () => {
  jobs.add('letters', function* () {
    // If the runs overlapped, both would find the collection empty during the 20 milliseconds, and
    // each would insert a letter.
    if (letters().size) return;
    yield async () => {
      await new Promise((resolve) => setTimeout(resolve, 20));
      return () => void letters().insert({ text: 'slow' });
    };
  });
  await Promise.all([jobs.run('letters'), jobs.run('letters')]);
  expect(letters().size).toBe(1);
});

test('requests get their turn while much is due', async () => {
  jobs.add('letters', function* () {
    for (let count = 0; count < 40; count++) {
      yield () => {
        const until = performance.now() + 5;
        // Blocks the thread on purpose. A turn lasts 20 milliseconds, so the immediate below gets
        // in after four steps of 5 at the latest.
        while (performance.now() < until);
        letters().insert({ text: '' });
      };
    }
  });
  let sizeAtRequest = 0;
  setImmediate(() => (sizeAtRequest = letters().size));
  await jobs.run('letters');
  expect(sizeAtRequest).toBeLessThan(40);
  expect(letters().size).toBe(40);
});

test('a job that follows changes runs once for several of them', async () => {
  let rounds = 0;
  const follow = function* () {
    rounds++;
    // The answer is the third letter, so the round that it causes yields nothing and the chain
    // ends.
    if (letters().size === 2) yield () => void letters().insert({ text: 'answer' });
  };
  jobs.add('answers', follow, { afterChanges: true });
  jobs.start();
  await vi.waitFor(() => expect(rounds).toBe(1));
  for (const text of ['first', 'second']) store.transaction(() => letters().insert({ text }));
  await vi.waitFor(() => expect(texts()).toEqual(['first', 'second', 'answer']));
  // The answer is a change too.
  await vi.waitFor(() => expect(rounds).toBe(3));
});
