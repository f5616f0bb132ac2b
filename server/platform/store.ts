import { DatabaseSync, type StatementSync } from 'node:sqlite';
import { mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';

import { changedMeanwhile } from '../../src/app/core/requests/version.model.ts';
import { Refusal } from './refusal.ts';

export interface Stored {
  readonly id: number;
}

/** A record before it has an id; one that brings its id keeps it. */
export type Draft<T extends Stored> = Omit<T, 'id'> & { id?: number };

/**
 * Collections of JSON records. They are read from memory, and every change is written to SQLite in a transaction.
 * Records are immutable (deeply frozen): to change one, call `update` with the new values.
 */
export class Store {
  readonly #database: DatabaseSync;
  readonly #collections = new Map<string, Collection<Stored>>();
  readonly #write: StatementSync;
  readonly #delete: StatementSync;
  readonly #keepLast: StatementSync;
  #undo: (() => void)[] | undefined;
  #afterCommit: (() => void)[] = [];
  #writes: number;
  /** Called after each transaction that has written something. */
  onWritten?: () => void;
  /** The value of `writes` at each record's last change, oldest first. This is the version for optimistic locking. */
  readonly #lastWrites = new Map<string, number>();
  /** The value of `writes` on which the open transaction is based (optimistic locking). */
  #basis = Infinity;

  constructor(folder: string) {
    this.#database = openDatabase(folder);
    this.#writes = countedStart(this.#database) * mostWritesOfAStart;
    this.#write = this.#database.prepare('INSERT OR REPLACE INTO records VALUES (?, ?, ?)');
    this.#delete = this.#database.prepare('DELETE FROM records WHERE collection = ? AND id = ?');
    this.#keepLast = this.#database.prepare('INSERT OR REPLACE INTO last_ids VALUES (?, ?)');
  }

  /** Deletes the store in this folder, also a damaged one. Throws while a server is using it. */
  static erase(folder: string): void {
    try {
      openDatabase(folder).close();
    } catch (failure) {
      if (storeTrouble(failure) !== 'damaged') throw failure;
    }
    for (const ending of ['', '-wal', '-shm']) rmSync(join(folder, fileName + ending), { force: true });
  }

  collection<T extends Stored>(name: string): Collection<T> {
    let collection = this.#collections.get(name);
    if (!collection) {
      const rows = this.#database
        .prepare('SELECT json FROM records WHERE collection = ? ORDER BY id')
        .all(name)
        .map((row) => frozen(JSON.parse(row['json'] as string) as Stored));
      const last = this.#database.prepare('SELECT id FROM last_ids WHERE collection = ?').get(name);
      collection = new Collection(rows, Number(last?.['id'] ?? 0), {
        written: (record, before) => this.#written(name, record, before),
        removed: (record, last) => this.#removed(name, record, last),
      });
      this.#collections.set(name, collection);
    }
    return collection as unknown as Collection<T>;
  }

  /** A counter that grows with every write and never falls, not even after a restart. It is the version of the whole store. */
  get writes(): number {
    return this.#writes;
  }

  /**
   * Runs `work` in a transaction: when it throws, everything that it has written is rolled back.
   *
   * With `asOf`, records are protected by optimistic locking: it is the value of `writes` when the caller read the records. A
   * write to a record that has changed since then is refused with status 409.
   */
  transaction<R>(work: () => R, asOf = Infinity): R {
    if (this.#undo) return work();
    this.#database.exec('BEGIN IMMEDIATE');
    const writesBefore = this.#writes;
    this.#undo = [];
    this.#basis = asOf;
    let result: R;
    try {
      result = work();
      this.#database.exec('COMMIT');
    } catch (failure) {
      for (const step of this.#undo.reverse()) step();
      this.#undo = undefined;
      this.#afterCommit = [];
      // With a full disk, SQLite has already rolled back.
      if (this.#database.isTransaction) this.#database.exec('ROLLBACK');
      throw failure;
    }
    this.#undo = undefined;
    const afterwards = this.#afterCommit;
    this.#afterCommit = [];
    for (const step of afterwards) {
      try {
        step();
      } catch (failure) {
        // The transaction is committed, so the caller must not get an error.
        console.error('A step after a transaction failed:', failure);
      }
    }
    if (this.#writes > writesBefore) this.onWritten?.();
    return result;
  }

  /** Runs `work` as a part of the transaction that can fail alone: when it throws, only its own writes are rolled back. */
  savepoint<R>(work: () => R): R {
    const undo = this.#undo;
    if (!undo) return this.transaction(work);
    const [written, planned] = [undo.length, this.#afterCommit.length];
    this.#database.exec('SAVEPOINT part');
    try {
      return work();
    } catch (failure) {
      for (const step of undo.splice(written).reverse()) step();
      this.#afterCommit.length = planned;
      if (this.#database.isTransaction) this.#database.exec('ROLLBACK TO part');
      throw failure;
    } finally {
      if (this.#database.isTransaction) this.#database.exec('RELEASE part');
    }
  }

  /** Runs `step` after the commit, or at once outside a transaction. Events are sent here, so that none tells of a rollback. */
  afterCommit(step: () => void): void {
    if (this.#undo) this.#afterCommit.push(step);
    else step();
  }

  close(): void {
    this.#database.close();
  }

  /** Counts a write that is about to happen, or refuses it. */
  #countWrite(name: string, { id }: Stored): void {
    // SQLite may have rolled back by itself (a full disk). Further writes would then be stored without a transaction.
    if (this.#undo && !this.#database.isTransaction) throw new Error('The transaction has been rolled back');
    this.#writes += 1;
    const key = `${name} ${id}`;
    const last = this.#lastWrites.get(key) ?? 0;
    if (this.#undo && last > this.#basis) throw new Refusal(409, changedMeanwhile);
    const count = this.#writes;
    // Versions change only after the commit: a rollback leaves them as they were, and a transaction may write a record twice.
    this.afterCommit(() => {
      this.#lastWrites.delete(key);
      this.#lastWrites.set(key, count);
      if (this.#lastWrites.size > remembered) this.#lastWrites.delete(this.#lastWrites.keys().next().value!);
    });
  }

  #written(name: string, record: Stored, before: Stored | undefined): void {
    this.#countWrite(name, record);
    this.#write.run(name, record.id, JSON.stringify(record));
    const collection = this.#collections.get(name)!;
    this.#undo?.push(() => collection.restore(record.id, before));
  }

  #removed(name: string, record: Stored, last: number): void {
    this.#countWrite(name, record);
    this.#keepLast.run(name, last);
    this.#delete.run(name, record.id);
    const collection = this.#collections.get(name)!;
    this.#undo?.push(() => collection.restore(record.id, record));
  }
}

const fileName = 'store.sqlite';
/** How many versions are remembered. Clients read a record right before they save it, so older ones aren't needed. */
const remembered = 10_000;
/** The counter starts at a multiple of this, so it is always higher than before the restart. */
const mostWritesOfAStart = 2 ** 32;

/** How often this database has been opened, including this time. */
function countedStart(database: DatabaseSync): number {
  const starts = Number(database.prepare('PRAGMA user_version').get()!['user_version']) + 1;
  database.exec(`PRAGMA user_version = ${starts}`);
  return starts;
}

function openDatabase(folder: string): DatabaseSync {
  if (folder !== ':memory:') mkdirSync(folder, { recursive: true });
  const database = new DatabaseSync(folder === ':memory:' ? folder : join(folder, fileName));
  try {
    // The lock is exclusive: a second server would have its own copy in memory and overwrite the changes of the first.
    database.exec(`
      PRAGMA locking_mode = EXCLUSIVE;
      PRAGMA journal_mode = WAL;
      PRAGMA synchronous = FULL;
      BEGIN IMMEDIATE;
      CREATE TABLE IF NOT EXISTS records (
        collection TEXT NOT NULL, id INTEGER NOT NULL, json TEXT NOT NULL,
        PRIMARY KEY (collection, id)
      ) WITHOUT ROWID;
      CREATE TABLE IF NOT EXISTS last_ids (collection TEXT PRIMARY KEY, id INTEGER NOT NULL);
      COMMIT;
    `);
    // Collections are loaded on first use. This check finds a damaged store at the start instead of in a later request.
    const damage = database.prepare(`
      SELECT 1 FROM pragma_quick_check WHERE quick_check <> 'ok'
      UNION ALL SELECT 1 FROM records WHERE NOT json_valid(json)
    `);
    if (damage.get()) throw Object.assign(new Error('The store is damaged'), { errcode: sqlite.corrupt });
    return database;
  } catch (failure) {
    database.close();
    throw failure;
  }
}

/** An area throws it at the start if it can't work with what an older version has stored. */
export class OutdatedData extends Error {}

/** SQLite's result codes. */
const sqlite = { busy: 5, readOnly: 8, inputOutput: 10, corrupt: 11, full: 13, cantOpen: 14, noDatabase: 26 };

/** The kind of trouble with the store that an error stands for, if any. */
export function storeTrouble(failure: unknown): 'in use' | 'damaged' | 'unwritable' | undefined {
  const code = Number((failure as { errcode?: number }).errcode) & 0xff;
  if (code === sqlite.busy) return 'in use';
  if (code === sqlite.corrupt || code === sqlite.noDatabase) return 'damaged';
  return [sqlite.readOnly, sqlite.inputOutput, sqlite.full, sqlite.cantOpen].includes(code) ? 'unwritable' : undefined;
}

/** Freezes a value deeply. Frozen parts come from a stored record and need no second pass. */
function frozen<T>(value: T): T {
  if (typeof value !== 'object' || value === null || Object.isFrozen(value)) return value;
  for (const key in value) frozen(value[key]);
  return Object.freeze(value);
}

interface Writer<T> {
  written(record: T, before: T | undefined): void;
  removed(record: T, last: number): void;
}

export class Collection<T extends Stored> {
  readonly #rows = new Rows<T>();
  readonly #indexes = new Map<keyof T, Map<unknown, Rows<T>>>();
  readonly #writer: Writer<T>;
  #last: number;

  constructor(rows: T[], last: number, writer: Writer<T>) {
    this.#writer = writer;
    this.#last = last;
    for (const row of rows) this.restore(row.id, row);
  }

  get size(): number {
    return this.#rows.size;
  }

  /** The id of the next record. Ids are never used again, not even after a deletion. */
  get nextId(): number {
    return this.#last + 1;
  }

  get(id: number): T | undefined {
    return this.#rows.get(id);
  }

  /** All records, oldest first. */
  all(): IteratorObject<T, undefined, unknown> {
    return this.#rows.values();
  }

  find(test: (record: T) => boolean): T | undefined {
    return this.all().find(test);
  }

  filter(test: (record: T) => boolean): T[] {
    return this.all().filter(test).toArray();
  }

  /** The records whose `field` equals `value`, oldest first. The first call for a field builds an index. */
  by<K extends keyof T>(field: K, value: T[K]): readonly T[] {
    let index = this.#indexes.get(field);
    if (!index) {
      index = new Map();
      for (const row of this.#rows.values()) enter(index, row[field], row);
      this.#indexes.set(field, index);
    }
    return index.get(value)?.list ?? none;
  }

  insert(draft: Draft<T>): T {
    const id = draft.id ?? this.nextId;
    const before = this.#rows.get(id);
    if (before) throw new Error(`Id ${id} is taken`);
    const record = frozen({ ...draft, id }) as unknown as T;
    this.#writer.written(record, undefined);
    this.restore(id, record);
    return record;
  }

  update(id: number, changes: Partial<Omit<T, 'id'>>): T {
    const before = this.#rows.get(id);
    if (!before) throw new Error(`No record ${id}`);
    const record = frozen({ ...before, ...changes, id });
    this.#writer.written(record, before);
    this.restore(id, record);
    return record;
  }

  remove(id: number): void {
    const record = this.#rows.get(id);
    if (!record) return;
    this.#writer.removed(record, this.#last);
    this.restore(id, undefined);
  }

  /** Sets or removes the record with this id in memory only: at the start, and to undo a change. */
  restore(id: number, record: T | undefined): void {
    const present = this.#rows.get(id);
    for (const [field, index] of this.#indexes) {
      if (present && (!record || present[field] !== record[field])) leave(index, present[field], id);
      if (record) enter(index, record[field], record);
    }
    if (record) this.#rows.set(record);
    else this.#rows.delete(id);
    this.#last = Math.max(this.#last, id);
  }
}

/** The shared result for "no records". As it is always the same array, callers can compare results with `===`. */
const none: readonly never[] = [];

/** Records by id. They are listed in the order of their ids, whatever the order in which they were added. */
class Rows<T extends Stored> {
  #byId = new Map<number, T>();
  #highest = -Infinity;
  #inOrder = true;
  /** A cached array, until the next change: copying a long list would take longer than searching it. */
  #list: readonly T[] | undefined;

  get size(): number {
    return this.#byId.size;
  }

  get(id: number): T | undefined {
    return this.#byId.get(id);
  }

  set(record: T): void {
    if (record.id >= this.#highest) this.#highest = record.id;
    else if (!this.#byId.has(record.id)) this.#inOrder = false;
    this.#byId.set(record.id, record);
    this.#list = undefined;
  }

  delete(id: number): void {
    this.#byId.delete(id);
    this.#list = undefined;
  }

  get list(): readonly T[] {
    return (this.#list ??= [...this.values()]);
  }

  values(): MapIterator<T> {
    if (!this.#inOrder) this.#byId = new Map([...this.#byId].sort((a, b) => a[0] - b[0]));
    this.#inOrder = true;
    return this.#byId.values();
  }
}

function enter<T extends Stored>(index: Map<unknown, Rows<T>>, key: unknown, record: T): void {
  let rows = index.get(key);
  if (!rows) index.set(key, (rows = new Rows()));
  rows.set(record);
}

function leave<T extends Stored>(index: Map<unknown, Rows<T>>, key: unknown, id: number): void {
  const rows = index.get(key);
  rows?.delete(id);
  if (!rows?.size) index.delete(key);
}
