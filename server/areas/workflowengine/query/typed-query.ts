import type { ListOption } from '../../../../src/app/workflowengine/workflow-rule.model.ts';
import { confined } from '../../../platform/confined.ts';
import type { Asker } from '../../../platform/owned.ts';
import { Refusal } from '../../../platform/refusal.ts';
import { mostOptions } from '../rule-fields.ts';
import type { default as select, Table } from './select.ts';
import { queryTables } from './tables.ts';

const limits = { seconds: 3, megabytes: 400, refusal: 'The query takes too long or needs too much memory' };
const run = confined<typeof select>(import.meta.dirname, 'select.ts', limits);
const busy = new Set<number>();

/** Runs a query that a user typed, over a copy of the rows that this user reaches. */
export async function runTypedQuery(asker: Asker, sql: string): Promise<ListOption[]> {
  const { id } = asker.user;
  // Before its tables are copied.
  if (busy.has(id)) throw new Refusal(429, 'Your last query is still running');
  busy.add(id);
  try {
    return await run({ who: `user ${id}` }, sql, await tablesFor(asker, sql), mostOptions);
  } finally {
    busy.delete(id);
  }
}

/** A table whose name isn't in the query stays empty. */
async function tablesFor(asker: Asker, sql: string): Promise<Table[]> {
  const words = new Set(sql.toLowerCase().split(/\W+/));
  const tables: Table[] = [];
  for (const [name, { columns, copy }] of Object.entries(queryTables)) {
    tables.push({ name, columns, pieces: words.has(name) ? await copy(asker) : [] });
  }
  return tables;
}
