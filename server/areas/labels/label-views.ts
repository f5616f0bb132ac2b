/*
 * Reads and saves a customer's label views as one complete list. Saving removes the missing views,
 * then updates or adds the sent ones, and answers with the new list, including the ids of added
 * views.
 */
import type { Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { labels, labelViews, ownLabels, ownLabelViews } from './labels.service.ts';

/**
 * `before` is the stored view that `labelviewId` names. It is absent for a new view, which decides
 * between update and insert.
 */
export const labelViewsForm = {
  labelViews: field.list(
    {
      before: field.record(ownLabelViews).optional().sentAs('labelviewId'),
      labelviewname: field.text(100),
      moduleIds: field.list(field.id()),
    },
    500,
  ),
};

export const listedViews = (asker: Asker) =>
  ownLabelViews.list(asker).map(({ id, labelviewname, moduleIds }) => ({ labelviewId: id, labelviewname, moduleIds }));

/** Saves all label views. Views that are missing in the request are deleted. */
export function saveViews(call: Call<typeof labelViewsForm>) {
  const { store, customer, sent } = call;
  for (const { id } of ownLabelViews.list(call)) {
    if (!sent.labelViews.some(({ before }) => before?.id === id)) removeView(call, id);
  }
  for (const { before, ...view } of sent.labelViews) {
    if (before) labelViews(store).update(before.id, view);
    else labelViews(store).insert({ ...view, customerId: customer.id });
  }
  return listedViews(call);
}

function removeView(asker: Asker, id: number): void {
  labelViews(asker.store).remove(id);
  // Labels keep the ids of their views themselves, so a removed id must go there too: `[4, 9]`
  // becomes `[9]` without view 4.
  for (const { id: label, labelViewIds } of ownLabels.list(asker)) {
    if (!labelViewIds?.includes(id)) continue;
    labels(asker.store).update(label, { labelViewIds: labelViewIds.filter((view) => view !== id) });
  }
}
