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
  return scheduleLinks(store).update(link.id, { previousItemIds: previousItems(store, link).map(({ id }) => id) });
}

/**
 * The items of its rate type that were there when a schedule was linked: entered by hand, or made by a schedule that was over.
 * What runs on beside it, like furniture beside the rent, is no previous item.
 */
export function previousItems(store: Store, link: ScheduleLink): StoredItem[] {
  const { id: templateId, ratetypeId } = itemTemplates(store).get(link.invoiceitemtemplateId)!;
  const items = alike(store, invoiceItems(store), link);
  const isScheduled = ({ invoiceitemscheduleId }: StoredItem) => Boolean(invoiceitemscheduleId);
  // In place of a former one it goes on from there.
  if (items.some((item) => isScheduled(item) && item.invoiceitemtemplateId === templateId)) return [];
  const runs = runsFor(store, link);
  const until = runs.find((one) => one.link.id === link.id)?.run.whole.enddate ?? openEnd;
  const runsOn = ({ invoiceitemtemplateId, pricetypeId }: StoredItem) =>
    runs.some(
      ({ link, run }) =>
        link.invoiceitemtemplateId === invoiceitemtemplateId &&
        (run.whole.enddate >= until || nextPeriod(run, () => pricetypeId)),
    );
  return items
    .filter((item) => isByTime(item) && item.price > 0 && item.ratetypeId === ratetypeId)
    .filter((item) => item.startdate <= link.linkedOn && !(isScheduled(item) && runsOn(item)));
}
