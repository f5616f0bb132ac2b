import type { NamedValue, OptionValue } from '../../../src/app/dashboard/dashboard.model.ts';
import type { LabelValue } from '../../../src/app/labels/label.model.ts';
import { readPlain } from '../../platform/fields.ts';
import type { Store } from '../../platform/store.ts';
import { labelFilter, labelTest } from '../labels/label-filter.service.ts';
import { labels } from '../labels/labels.service.ts';
import { shownValue } from '../records/label-values.service.ts';

/** The names and values of the chosen labels as text. A label without a value has an empty text. */
export const namedValues = (store: Store, chosen: OptionValue[], values: LabelValue[]): NamedValue[] =>
  chosen.flatMap(({ listValue }) => {
    const label = labels(store).get(listValue ?? 0);
    if (!label) return [];
    const held = values.find(({ tagId }) => tagId === label.id);
    return { name: label.tagName, value: shownValue(store, held, label.tagValueTypeId) ?? '' };
  });

/**
 * Returns a function that finds the colour for a record: that of the first rule whose filter matches. A rule without a filter
 * never matches.
 */
export function colorRule(options: OptionValue[]): (values: LabelValue[]) => string | undefined {
  const rules = options.map(({ labels, colorValue }) => ({
    holds: labelTest(readPlain(labelFilter, labels)),
    color: colorValue ?? undefined,
  }));
  return (values) => rules.find(({ holds, color }) => color && holds?.(values))?.color;
}
