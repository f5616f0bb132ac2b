/*
 * Exercises the store mostly against real SQLite files: a test writes through one `Store`, closes
 * it and opens a second one on the same folder to see what has reached the disk. The folder is
 * created before a test and deleted after it, so tests share no records. A store has to be closed
 * before the next one opens, because the lock on the database is exclusive.
 */
import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { Store, type Stored } from './store.ts';

interface Note extends Stored {
  text: string;
}

let folder: string;
beforeEach(() => (folder = mkdtempSync(join(tmpdir(), 'store-'))));
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * `collection` returns the same object for a name as long as the store lives, so repeated calls
 * work on the same records.
 */
const notes = (store: Store) => store.collection<Note>('notes');

test('records, look-ups and used ids are there again after a restart', () => {
  const first = new Store(folder);
  const [changed, removed] = ['a', 'b'].map((text) => notes(first).insert({ text }));
  notes(first).update(changed!.id, { text: 'c' });
  notes(first).remove(removed!.id);
  first.close();

  const second = new Store(folder);
  expect(notes(second).all().toArray()).toEqual([{ id: changed!.id, text: 'c' }]);
  expect(notes(second).by('text', 'c')).toHaveLength(1);
  expect(notes(second).by('text', 'a')).toHaveLength(0);
  // The removed record had id 2, the highest so far. Its removal saved that number in `last_ids`,
  // so the new record gets 3. Counting on from the records that are left would give 2 again.
  expect(notes(second).insert({ text: 'd' }).id).toBeGreaterThan(removed!.id);
  second.close();
});

test('a transaction that fails leaves nothing behind, in memory and on disk, and tells nobody', () => {
  const store = new Store(folder);
  const kept = notes(store).insert({ text: 'kept' });
  const heard: string[] = [];
  expect(() =>
    store.transaction(() => {
      notes(store).update(kept.id, { text: 'changed' });
      notes(store).insert({ text: 'new' });
      store.afterCommit(() => heard.push('told'));
      throw new Error('no');
    }),
  ).toThrow('no');
  // The undo steps run in reverse: first the new record is taken out, then the old value is put
  // back.
  expect(notes(store).all().toArray()).toEqual([kept]);
  expect(notes(store).by('text', 'changed')).toEqual([]);
  expect(heard).toEqual([]);
  store.close();
  const again = new Store(folder);
  expect(notes(again).all().toArray()).toEqual([kept]);
  again.close();
});

test('a full disk fails one transaction, and the next ones work as ever', () => {
  const opened = vi.spyOn(DatabaseSync.prototype, 'prepare');
  const store = new Store(folder);
  // The store keeps its connection private. The spy catches it as the `this` of the first
  // `prepare` call, which the constructor makes.
  const database = opened.mock.contexts[0] as DatabaseSync;
  opened.mockRestore();
  database.exec('PRAGMA max_page_count = 10');
  const tooMuch = () => notes(store).insert({ text: 'x'.repeat(100_000) });
  // Swallows the error of the full disk and goes on writing. SQLite has ended the transaction by
  // then, so without the check in the store the second insert would be stored on its own.
  const carelessly = () => {
    expect(tooMuch).toThrow('full');
    notes(store).insert({ text: 'goes on' });
  };
  expect(() => store.transaction(() => [notes(store).insert({ text: 'first' }), tooMuch()])).toThrow('full');
  expect(() => store.transaction(carelessly)).toThrow('rolled back');
  expect(notes(store).size).toBe(0);

  database.exec('PRAGMA max_page_count = 1000');
  const heard: number[] = [];
  store.transaction(() => {
    tooMuch();
    store.afterCommit(() => heard.push(notes(store).size));
  });
  expect(heard).toEqual([1]);
  store.close();
});

test('records come in the order of their ids, however they got their value or their place', () => {
  const store = new Store(':memory:');
  for (const text of ['a', 'b', 'a', 'b']) notes(store).insert({ text });
  const ids = (records: Iterable<Note>) => Array.from(records, ({ id }) => id);
  expect(ids(notes(store).by('text', 'b'))).toEqual([2, 4]);
  // The look-up above has built the index, so these updates must keep it in order: 3 and then 1
  // join a list that holds 2 and 4.
  for (const id of [3, 1]) notes(store).update(id, { text: 'b' });
  expect(ids(notes(store).by('text', 'b'))).toEqual([1, 2, 3, 4]);
  expect(() =>
    store.transaction(() => {
      notes(store).remove(2);
      throw new Error('no');
    }),
  ).toThrow('no');
  // The rollback adds record 2 to the map again, behind 4, so the rows have to be sorted before
  // they are listed.
  expect(ids(notes(store).all())).toEqual([1, 2, 3, 4]);
});

test('nothing inside a record can be changed behind the back of the store', () => {
  const lists = (store: Store) => store.collection<Stored & { entries: { done: boolean }[] }>('lists');
  const first = new Store(folder);
  const inserted = lists(first).insert({ entries: [{ done: false }] });
  const updated = lists(first).update(inserted.id, { entries: [{ done: false }] });
  first.close();
  const second = new Store(folder);
  // These records took different ways into memory: an insert, an update, and JSON loaded from the
  // disk. Each way has to freeze the nested values too.
  for (const { entries } of [inserted, updated, lists(second).get(inserted.id)!]) {
    expect(() => entries.pop()).toThrow(TypeError);
    expect(() => (entries[0]!.done = true)).toThrow(TypeError);
  }
  second.close();
});

test('every answered write is there after the process was killed in the middle', async () => {
  const program = `
    import { Store } from ${JSON.stringify(join(import.meta.dirname, 'store.ts'))};
    const notes = new Store(${JSON.stringify(folder)}).collection('notes');
    for (let i = 1; i <= 100_000; i++) process.stdout.write(notes.insert({ text: 'x' }).id + '\\n');
  `;
  const child = spawn(process.execPath, ['--input-type=module', '-e', program]);
  let answered = '';
  child.stdout.on('data', (chunk: Buffer) => {
    answered += String(chunk);
    // Ids up to 999 take 3,888 characters with their line breaks, and the next ones 5 each. Beyond
    // 5,000 characters, more than 1,200 writes have been answered.
    if (answered.length > 5000) child.kill('SIGKILL');
  });
  // `close` comes after the process has ended and its output is read, so the lock is free for the
  // store below.
  await new Promise((resolve) => child.once('close', resolve));
  // The output can break off inside a number, so whatever follows the last line break is dropped.
  const last = Number(answered.slice(0, answered.lastIndexOf('\n')).split('\n').at(-1));
  const store = new Store(folder);
  expect(last).toBeGreaterThan(1000);
  // There may be more records than answers, as the child can be killed between a commit and its
  // output.
  expect(notes(store).size).toBeGreaterThanOrEqual(last);
  store.close();
});

test('a change that is based on something older than what is stored is refused; its own writes are no news to it', () => {
  const store = new Store(folder);
  const [theirs, own] = ['a', 'b'].map((text) => notes(store).insert({ text }));
  const asOf = store.writes;
  notes(store).update(theirs!.id, { text: 'from a colleague' });
  const write = ({ id }: Note, ...texts: string[]) => texts.map((text) => notes(store).update(id, { text }));
  expect(() => store.transaction(() => write(theirs!, 'c'), asOf)).toThrow('Somebody else');
  // The second write passes because versions change only after the commit: it is still compared
  // with the version from before this transaction.
  store.transaction(() => write(own!, 'd', 'e'), asOf);
  store.transaction(() => write(own!, 'f'), store.writes);
  const since = store.writes;
  const refused = () => {
    write(own!, 'taken back');
    throw new Error('no');
  };
  expect(() => store.transaction(refused)).toThrow('no');
  // If `since` is 7, the write that was taken back raised the counter to 8, but the version of the
  // record is still 7. As 7 is not above 7, this write is accepted.
  store.transaction(() => write(own!, 'g'), since);
  expect(
    notes(store)
      .all()
      .map(({ text }) => text)
      .toArray(),
  ).toEqual(['from a colleague', 'g']);
  store.close();
});

test('the count of changes goes on rising after a restart, however many there were', () => {
  const first = new Store(folder);
  first.transaction(() => Array.from({ length: 10_000 }, () => notes(first).insert({ text: 'x' })));
  const { writes } = first;
  first.close();
  const second = new Store(folder);
  // The first start counts from 4,294,967,296 and gets 10,000 further. The second begins at twice
  // that base, 8,589,934,592.
  expect(second.writes).toBeGreaterThan(writes);
  second.close();
});
