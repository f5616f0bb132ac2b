import { DatabaseSync, type StatementSync } from 'node:sqlite';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';

export interface Stored {
  readonly id: number;
}

/** A record before it has an id; one that brings its id keeps it. */
export type Draft<T extends Stored> = Omit<T, 'id'> & { id?: number };

/**
 * Keeps collections of JSON records: read from memory, written to SQLite.
 * Records are frozen; a change is a new record given to `update`.
 */
export class Store {
  readonly #database: DatabaseSync;
  readonly #collections = new Map<string, Collection<Stored>>();
  readonly #write: StatementSync;
  readonly #delete: StatementSync;
  readonly #keepLast: StatementSync;
  #undo: (() => void)[] | undefined;
  #afterwards: (() => void)[] = [];

  constructor(folder: string) {
    if (folder !== ':memory:') mkdirSync(folder, { recursive: true });
    this.#database = new DatabaseSync(folder === ':memory:' ? folder : join(folder, 'store.sqlite'));
    // Everything is read from memory: a second server on the same data would overwrite the changes of the first.
    this.#database.exec(`
      PRAGMA locking_mode = EXCLUSIVE;
      PRAGMA journal_mode = WAL;
      PRAGMA synchronous = NORMAL;
      CREATE TABLE IF NOT EXISTS records (
        collection TEXT NOT NULL, id INTEGER NOT NULL, json TEXT NOT NULL,
        PRIMARY KEY (collection, id)
      ) WITHOUT ROWID;
      CREATE TABLE IF NOT EXISTS last_ids (collection TEXT PRIMARY KEY, id INTEGER NOT NULL);
    `);
    this.#write = this.#database.prepare('INSERT OR REPLACE INTO records VALUES (?, ?, ?)');
    this.#delete = this.#database.prepare('DELETE FROM records WHERE collection = ? AND id = ?');
    this.#keepLast = this.#database.prepare('INSERT OR REPLACE INTO last_ids VALUES (?, ?)');
  }

  collection<T extends Stored>(name: string): Collection<T> {
    let collection = this.#collections.get(name);
    if (!collection) {
      const rows = this.#database
        .prepare('SELECT json FROM records WHERE collection = ? ORDER BY id')
        .all(name)
        .map((row) => Object.freeze(JSON.parse(row['json'] as string) as Stored));
      const last = this.#database.prepare('SELECT id FROM last_ids WHERE collection = ?').get(name);
      collection = new Collection(rows, Number(last?.['id'] ?? 0), {
        written: (record, before) => this.#written(name, record, before),
        removed: (record, last) => this.#removed(name, record, last),
      });
      this.#collections.set(name, collection);
    }
    return collection as unknown as Collection<T>;
  }

  /** Everything that `work` writes is stored together, or not at all when it throws. */
  transaction<R>(work: () => R): R {
    if (this.#undo) return work();
    this.#undo = [];
    this.#database.exec('BEGIN IMMEDIATE');
    let result: R;
    try {
      result = work();
      this.#database.exec('COMMIT');
    } catch (failure) {
      this.#database.exec('ROLLBACK');
      for (const step of this.#undo.reverse()) step();
      this.#undo = undefined;
      this.#afterwards = [];
      throw failure;
    }
    this.#undo = undefined;
    const afterwards = this.#afterwards;
    this.#afterwards = [];
    for (const step of afterwards) step();
    return result;
  }

  /** Runs `step` once the open transaction is stored (at once when none is open): nobody hears of what did not happen. */
  afterwards(step: () => void): void {
    if (this.#undo) this.#afterwards.push(step);
    else step();
  }

  close(): void {
    this.#database.close();
  }

  #written(name: string, record: Stored, before: Stored | undefined): void {
    this.#write.run(name, record.id, JSON.stringify(record));
    const collection = this.#collections.get(name)!;
    this.#undo?.push(() => collection.restore(record.id, before));
  }

  #removed(name: string, record: Stored, last: number): void {
    this.#delete.run(name, record.id);
    this.#keepLast.run(name, last);
    const collection = this.#collections.get(name)!;
    this.#undo?.push(() => collection.restore(record.id, record));
  }
}

interface Writer<T> {
  written(record: T, before: T | undefined): void;
  removed(record: T, last: number): void;
}

export class Collection<T extends Stored> {
  readonly #rows = new Map<number, T>();
  readonly #indexes = new Map<keyof T, Map<unknown, Map<number, T>>>();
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

  /** The records whose `field` holds `value`, found without a search. */
  by<K extends keyof T>(field: K, value: T[K]): T[] {
    let index = this.#indexes.get(field);
    if (!index) {
      index = new Map();
      for (const row of this.#rows.values()) enter(index, row[field], row);
      this.#indexes.set(field, index);
    }
    return [...(index.get(value)?.values() ?? [])];
  }

  insert(draft: Draft<T>): T {
    const id = draft.id ?? this.#last + 1;
    const before = this.#rows.get(id);
    if (before) throw new Error(`Id ${id} is taken`);
    const record = Object.freeze({ ...draft, id }) as unknown as T;
    this.#writer.written(record, undefined);
    this.restore(id, record);
    return record;
  }

  update(id: number, changes: Partial<Omit<T, 'id'>>): T {
    const before = this.#rows.get(id);
    if (!before) throw new Error(`No record ${id}`);
    const record = Object.freeze({ ...before, ...changes, id });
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

  /** Puts the record with this id back to what it was, in memory only. */
  restore(id: number, record: T | undefined): void {
    const present = this.#rows.get(id);
    for (const [field, index] of this.#indexes) {
      if (present && present[field] !== record?.[field]) index.get(present[field])?.delete(id);
      if (record) enter(index, record[field], record);
    }
    if (record) this.#rows.set(id, record);
    else this.#rows.delete(id);
    this.#last = Math.max(this.#last, id);
  }
}

function enter<T extends Stored>(index: Map<unknown, Map<number, T>>, key: unknown, record: T): void {
  const entry = index.get(key);
  if (entry) entry.set(record.id, record);
  else index.set(key, new Map([[record.id, record]]));
}
