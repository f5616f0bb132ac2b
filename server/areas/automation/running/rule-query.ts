import type { ConfigurationValue } from '../../../../src/app/automation/workflow-rule.model.ts';
import type { Asker } from '../../../platform/owned.ts';
import { runTypedQuery } from '../query/typed-query.ts';
import type { StoredAction } from '../workflow-rule.service.ts';

interface Query {
  sql: string;
  configurations: StoredAction['configHintAction'];
  /** The record that started the rule, e.g. "stay 42". */
  subject?: string;
}

/**
 * Runs a rule's query and returns the values of its first column. Placeholders in square brackets are replaced by the values
 * that the customer has chosen, and [recordId] by the id of the record that started the rule.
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
