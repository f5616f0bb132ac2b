import type { ConfigurationValue } from '../../../../src/app/workflowengine/workflow-rule.model.ts';
import type { Asker } from '../../../platform/owned.ts';
import { runTypedQuery } from '../query/typed-query.ts';
import type { StoredAction } from '../workflow-rule.service.ts';

interface Query {
  sql: string;
  configurations: StoredAction['configHintAction'];
  /** The record that the rule runs for, as in "stay 42". */
  subject?: string;
}

/**
 * What a rule's query gives: the first column of its rows. In it, a configuration's placeholder in square brackets stands for
 * the values that were chosen, and [recordId] for the id of the record that the rule runs for.
 */
export async function queriedValues(
  asker: Asker,
  { sql, configurations, subject = '' }: Query,
): Promise<ConfigurationValue[]> {
  const values = new Map<string, ConfigurationValue[]>([['recordId', [parseInt(subject.split(' ')[1] ?? '0', 10)]]]);
  for (const { configurationId, values: chosen } of configurations)
    values.set(
      configurationId,
      [chosen].flat().flatMap((value) => value || []),
    );
  const written = (value: ConfigurationValue) =>
    typeof value === 'number' ? String(value) : `'${value.replaceAll("'", "''")}'`;
  const filled = sql.replace(
    /\[([^\]]+)\]/g,
    (token, name: string) => values.get(name)?.map(written).join(', ') ?? token,
  );
  const rows = await runTypedQuery(asker, filled);
  return rows.map(({ id }) => id);
}
