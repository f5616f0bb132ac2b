import type { LabelValue } from '../../../src/app/labels/label.model.ts';
import type { Collection, Store, Stored } from '../../platform/store.ts';
import { contacts, stays } from '../records/records.service.ts';
import { valueText } from '../records/label-values.service.ts';
import type { StoredLabel } from '../labels/labels.service.ts';

/**
 * Moves the values of a label after "Link to Guest Stay" was switched. The contact's value is copied to all their stays, or the
 * value of the newest stay goes to the contact.
 */
export function moveValues(store: Store, { id, customerId, isguestinstance }: StoredLabel): void {
  const valueOf = (record: { labels: LabelValue[] }) => record.labels.find(({ tagId }) => tagId === id);
  const put = <T extends Stored & { labels: LabelValue[] }>(into: Collection<T>, record: T, value?: LabelValue) => {
    if (!value && !valueOf(record)) return;
    const labels = [...record.labels.filter(({ tagId }) => tagId !== id), ...(value ? [value] : [])];
    into.update(record.id, { labels } as Partial<T>);
  };

  for (const contact of contacts(store).by('customerId', customerId)) {
    const ownStays = stays(store).by('contactId', contact.id);
    const newest = ownStays.map(valueOf).findLast(Boolean);
    for (const stay of ownStays) put(stays(store), stay, isguestinstance ? valueOf(contact) : undefined);
    // A contact without a stay keeps the value: there is no other place for it.
    if (ownStays.length) put(contacts(store), contact, isguestinstance ? undefined : newest);
  }
}

/** The number of guests whose stays have different values. A contact can hold only one, so the others would be lost. */
export function guestsWithSeveralValues(store: Store, { id, customerId, tagValueTypeId }: StoredLabel): number {
  const held = stays(store)
    .by('customerId', customerId)
    .flatMap(({ contactId, labels }) => {
      const value = labels.find(({ tagId }) => tagId === id);
      return value ? { contactId, text: valueText(store, value, tagValueTypeId) } : [];
    });
  return [...Map.groupBy(held, ({ contactId }) => contactId).values()].filter(
    (values) => new Set(values.map(({ text }) => text)).size > 1,
  ).length;
}
