// Runs in a separate, restricted process, because a thread that is busy in SQLite can't be stopped.
import { constants, DatabaseSync, type SQLInputValue } from 'node:sqlite';

import type { ListOption } from '../../../../src/app/automation/workflow-rule.model.ts';
import { Refusal } from '../../../platform/refusal.ts';

export interface Table {
  name: string;
  columns: string[];
  /** The rows as JSON, in several pieces. Sending texts to this process costs the server almost no time. */
  pieces: string[];
}

const longestText = 500;
const reading = new Set<number>([
  constants.SQLITE_SELECT,
  constants.SQLITE_READ,
  constants.SQLITE_FUNCTION,
  constants.SQLITE_RECURSIVE,
]);

const withoutComments = (sql: string) => sql.replace(/--[^\n]*|\/\*.*?(\*\/|$)/gs, ' ');
const notOneSelect = () => new Refusal(400, 'The query must be one SELECT');

/** Runs a single SELECT on copies of these tables. Returns options: the first column is the id, the second the text. */
export default function select(sql: string, tables: Table[], mostRows: number): ListOption[] {
  // SQLite's authorizer isn't called for EXPLAIN, nor for statements without an effect, so these are refused here.
  if (!/^\s*(select|with)\b/i.test(withoutComments(sql))) throw notOneSelect();
  const database = filled(tables);
  try {
    database.setAuthorizer((action) => (reading.has(action) ? constants.SQLITE_OK : constants.SQLITE_DENY));
    const statement = database.prepare(sql);
    // SQLite would silently ignore everything after the first statement.
    const isAlone = /^[\s;]*$/.test(withoutComments(sql.slice(statement.sourceSQL.length)));
    if (!isAlone) throw notOneSelect();
    statement.setReturnArrays(true);
    const options: ListOption[] = [];
    for (const [id, text] of statement.iterate() as Iterable<unknown> as Iterable<unknown[]>) {
      if (options.length === mostRows) throw new Refusal(400, `The query returns more than ${mostRows} rows`);
      options.push({ id: plain(id), value: String(plain(text ?? id)) });
    }
    return options;
  } catch (failure) {
    throw failure instanceof Refusal ? failure : new Refusal(400, explained((failure as Error).message, tables));
  } finally {
    database.close();
  }
}

function filled(tables: Table[]): DatabaseSync {
  const database = new DatabaseSync(':memory:');
  // A large sort would use temporary files, which the memory limit doesn't cover.
  database.exec('PRAGMA temp_store = MEMORY; BEGIN');
  for (const { name, columns, pieces } of tables) {
    const typed = columns.map((column) => (/id$/i.test(column) ? `${column} INTEGER` : column));
    database.exec(`CREATE TABLE ${name} (${typed.join()}, PRIMARY KEY (id))`);
    const insert = database.prepare(`INSERT INTO ${name} VALUES (${columns.map(() => '?').join()})`);
    for (const piece of pieces) for (const row of JSON.parse(piece) as SQLInputValue[][]) insert.run(...row);
  }
  database.exec('COMMIT');
  return database;
}

function plain(value: unknown): string | number {
  if (value === null) return '';
  if (Number.isFinite(value) || (typeof value === 'string' && value.length <= longestText))
    return value as string | number;
  throw new Refusal(400, `The query must return numbers, or texts of at most ${longestText} characters`);
}

function explained(message: string, tables: Table[]): string {
  const said = `The query failed: ${message.slice(0, 200)}.`;
  if (message.startsWith('no such table')) return `${said} There are: ${tables.map(({ name }) => name).join(', ')}.`;
  if (!message.startsWith('no such column')) return said;
  const used = tables.filter(({ pieces }) => pieces.length);
  return [said, ...used.map(({ name, columns }) => `${name} has: ${columns.join(', ')}.`)].join(' ');
}
