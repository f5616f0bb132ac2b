import type { ListOption } from '../../../../src/app/automation/workflow-rule.model.ts';
import { confined } from '../../../platform/confined.ts';
import type { Asker } from '../../../platform/owned.ts';
import { Refusal } from '../../../platform/refusal.ts';
import { mostOptions } from '../rule-fields.ts';
import type { default as select, Table } from './select.ts';
import { queryTables } from './tables.ts';

const limits = { seconds: 3, megabytes: 400, refusal: 'The query takes too long or needs too much memory' };
const run = confined<typeof select>(import.meta.dirname, 'select.ts', limits);
const busy = new Set<number>();

/** Runs a query that a user has typed, on a copy of the rows that this user may see. */
export async function runTypedQuery(asker: Asker, sql: string): Promise<ListOption[]> {
  const { id } = asker.user;
  // This check comes first, because copying the tables takes time.
  if (busy.has(id)) throw new Refusal(429, 'Your last query is still running');
  busy.add(id);
  try {
    return await run({ who: `user ${id}` }, sql, await tablesFor(asker, sql), mostOptions);
  } finally {
    busy.delete(id);
  }
}

/** Fills only the tables whose names occur in the query. */
async function tablesFor(asker: Asker, sql: string): Promise<Table[]> {
  const words = new Set(sql.toLowerCase().split(/\W+/));
  const tables: Table[] = [];
  for (const [name, { columns, copy }] of Object.entries(queryTables)) {
    tables.push({ name, columns, pieces: words.has(name) ? await copy(asker) : [] });
  }
  return tables;
}
