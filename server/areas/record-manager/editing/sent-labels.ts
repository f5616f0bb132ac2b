import { isOn } from '../../../../src/app/core/stored-values.model.ts';
import type { LabelValue } from '../../../../src/app/labels/label.model.ts';
import { field, type Sent } from '../../../platform/fields.ts';
import type { Asker } from '../../../platform/owned.ts';
import type { Store } from '../../../platform/store.ts';
import { labels, ownLabels } from '../../labels/labels.service.ts';
import { acceptedLabels, readLabelValue } from '../../records/label-values.service.ts';

/** The sent label values by label id. A label that the form showed but that has no value is undefined: it will be cleared. */
export type SentLabels = ReadonlyMap<number, LabelValue | undefined>;

/** A label with its value. The console sends it in two different forms. */
export const labelEntry = field
  .group({
    tagId: field.id().optional(),
    tagvalue: field.unread(),
    tag: field.group({ tagId: field.id() }).optional(),
    guestList: field.list({ value: field.unread() }),
  })
  .map(({ tagId, tagvalue, tag, guestList: [first] }, asker): [number, LabelValue | undefined] => {
    const id = tag?.tagId ?? tagId ?? 0;
    return [id, readLabelValue(asker, id, first ? first.value : tagvalue)];
  });

/** The label fields of a request: the values, and the ids of all labels that the form showed. */
export const labelFields = {
  labels: field.list(labelEntry, 1000).like([]),
  availableTagIds: field.list(field.id()),
};

export const sentLabels = (asker: Asker, sent: Sent<typeof labelFields>): SentLabels =>
  new Map([
    ...sent.availableTagIds.filter((id) => ownLabels.find(asker, id)).map((id) => [id, undefined] as const),
    ...sent.labels,
  ]);

/** The sent labels that belong to the stay, or those that belong to its contact. */
export const labelsOf = (store: Store, subject: 'stay' | 'contact', sent: SentLabels): SentLabels =>
  new Map([...sent].filter(([tagId]) => isOn(labels(store).get(tagId)?.isguestinstance) === (subject === 'stay')));

/** Puts the sent values into the stored ones. Labels that the form didn't show keep their value. */
export function withLabels(asker: Asker, stored: readonly LabelValue[], sent: SentLabels): LabelValue[] {
  const changed = [...sent.values()].filter((value) => value !== undefined);
  return acceptedLabels(asker, stored, [...stored.filter(({ tagId }) => !sent.has(tagId)), ...changed]);
}
