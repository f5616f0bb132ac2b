import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import type { Store } from '../../../platform/store.ts';
import { invoiceItems, type StoredItem } from '../invoices.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';
import { alike, runsFor } from './next-item.ts';
import { nextPeriod, openEnd } from './periods.service.ts';
import { scheduleLinks, type ScheduleLink } from './schedules.service.ts';

/** Links a template and a schedule to a record. */
export function addLink(store: Store, draft: Omit<ScheduleLink, 'id' | 'previousItemIds'>): ScheduleLink {
  const link = scheduleLinks(store).insert({ ...draft, previousItemIds: [] });
  return keepPrevious(store, link, alike(store, invoiceItems(store), link));
}

/** Takes a schedule off. What it has charged comes before one that was linked in its place already, and has billed nothing. */
export function removeLink(store: Store, link: ScheduleLink): void {
  const { id, invoiceitemtemplateId: templateId } = link;
  scheduleLinks(store).remove(id);
  const items = alike(store, invoiceItems(store), link);
  const madeFrom = (one: number) => items.filter(({ invoiceitemtemplateId }) => invoiceitemtemplateId === one);
  for (const other of alike(store, scheduleLinks(store), link)) {
    if (other.id < id || madeFrom(other.invoiceitemtemplateId).length) continue;
    const previous = items.filter((item) => other.previousItemIds.includes(item.id));
    keepPrevious(store, other, [...previous, ...madeFrom(templateId)]);
  }
}

/**
 * Of the items that were there when a schedule was linked, those of its rate type that were entered by hand, or made by one
 * that was over. What runs on beside it, like furniture beside the rent, is no previous item.
 */
export function keepPrevious(store: Store, link: ScheduleLink, wereThere: StoredItem[]): ScheduleLink {
  const { id: templateId, ratetypeId } = itemTemplates(store).get(link.invoiceitemtemplateId)!;
  const runs = runsFor(store, link);
  const until = runs.find((one) => one.link.id === link.id)?.run.whole.enddate ?? openEnd;
  const runsOn = ({ invoiceitemtemplateId, pricetypeId }: StoredItem) =>
    runs.some(
      ({ link, run }) =>
        link.invoiceitemtemplateId === invoiceitemtemplateId &&
        (run.whole.enddate >= until || nextPeriod(run, () => pricetypeId)),
    );
  const isScheduled = ({ invoiceitemscheduleId }: StoredItem) => Boolean(invoiceitemscheduleId);
  // In place of a former one it goes on from there.
  const isFirst = !wereThere.some((item) => isScheduled(item) && item.invoiceitemtemplateId === templateId);
  const previous = wereThere
    .filter((item) => isFirst && isByTime(item) && item.price > 0 && item.ratetypeId === ratetypeId)
    .filter((item) => !(isScheduled(item) && runsOn(item)));
  return scheduleLinks(store).update(link.id, { previousItemIds: previous.map(({ id }) => id) });
}
