// Runs in a confined process: a thread that is stuck in SQLite can't be ended.
import { constants, DatabaseSync, type SQLInputValue } from 'node:sqlite';

import type { ListOption } from '../../../../src/app/workflowengine/workflow-rule.model.ts';
import { Refusal } from '../../../platform/refusal.ts';

export interface Table {
  name: string;
  columns: string[];
  /** Its rows, some at a time, as JSON: a text crosses to this process at no cost to the server. */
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

/** The rows of one SELECT over these tables, as options: the first column is stored, the second shown. */
export default function select(sql: string, tables: Table[], mostRows: number): ListOption[] {
  // The authorizer isn't asked about EXPLAIN, nor about a statement that finds nothing to do.
  if (!/^\s*(select|with)\b/i.test(withoutComments(sql))) throw notOneSelect();
  const database = filled(tables);
  try {
    database.setAuthorizer((action) => (reading.has(action) ? constants.SQLITE_OK : constants.SQLITE_DENY));
    const statement = database.prepare(sql);
    // What follows the first statement would be ignored without a word.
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
  // A large sort would spill onto the disk, where no limit holds.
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
