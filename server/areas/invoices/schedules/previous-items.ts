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

/**
 * Of the items that were there when a schedule was linked, those of its rate type that were entered by hand, or made by one
 * that was over. What runs on beside it, like furniture beside the rent, is no previous item.
 */
export function keepPrevious(store: Store, link: ScheduleLink, wereThere: StoredItem[]): ScheduleLink {
  const { id: templateId, ratetypeId } = itemTemplates(store).get(link.invoiceitemtemplateId)!;
  const runs = runsFor(store, link);
  const until = runs.find((one) => one.link.id === link.id)?.run.whole.enddate ?? openEnd;
  const isBeside = ({ invoiceitemscheduleId, invoiceitemtemplateId, pricetypeId }: StoredItem) =>
    invoiceitemscheduleId &&
    runs
      .filter(({ link }) => link.invoiceitemtemplateId === invoiceitemtemplateId)
      .some(({ run }) => run.whole.enddate >= until || nextPeriod(run, () => pricetypeId));
  // In place of a former one it goes on from there.
  const goesOn = wereThere.some((item) => item.invoiceitemscheduleId && item.invoiceitemtemplateId === templateId);
  const previous = wereThere.filter(
    (item) => !goesOn && isByTime(item) && item.price > 0 && item.ratetypeId === ratetypeId && !isBeside(item),
  );
  return scheduleLinks(store).update(link.id, { previousItemIds: previous.map(({ id }) => id) });
}
