import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { dayPlus, shownDay } from '../../../platform/days.ts';
import type { Store } from '../../../platform/store.ts';
import { invoiceItems, type StoredItem } from '../invoices.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';
import { alike, isOfOther, runIfDated, runsFor } from './next-item.ts';
import { nextPeriod, openEnd, spanOf } from './periods.service.ts';
import { scheduleLinks, type ScheduleLink } from './schedules.service.ts';

/** Links a template and a schedule to a record. */
export function addLink(store: Store, draft: Omit<ScheduleLink, 'id' | 'previousItemIds'>): ScheduleLink {
  const link = scheduleLinks(store).insert({ ...draft, previousItemIds: [], firstItemId: invoiceItems(store).nextId });
  const earlier = earlierItems(store, link, alike(store, invoiceItems(store), link));
  // What runs on beside it, like furniture beside the rent, is no previous item.
  const previousItemIds = earlier.flatMap(({ item, beside }) => (beside ? [] : item.id));
  return scheduleLinks(store).update(link.id, { previousItemIds });
}

/** The items after which a schedule might start, each with the schedule that goes on billing the like. */
export function earlierItems(store: Store, link: ScheduleLink, wereThere: StoredItem[]) {
  const { id: templateId, ratetypeId } = itemTemplates(store).get(link.invoiceitemtemplateId)!;
  // In place of a former one it goes on from there.
  const isFormer = (item: StoredItem) =>
    item.invoiceitemscheduleId && item.invoiceitemtemplateId === templateId && !isOfOther(store, link, item);
  if (wereThere.some(isFormer)) return [];
  const runs = runsFor(store, link);
  const until = runs.find((one) => one.link.id === link.id)?.run.whole.enddate ?? openEnd;
  const besideOf = ({ invoiceitemscheduleId, invoiceitemtemplateId, pricetypeId }: StoredItem) =>
    invoiceitemscheduleId
      ? runs
          .filter((one) => one.link.id !== link.id && one.link.invoiceitemtemplateId === invoiceitemtemplateId)
          .find(({ run }) => run.whole.enddate >= until || nextPeriod(run, () => pricetypeId))
      : undefined;
  return wereThere
    .filter((item) => isByTime(item) && item.price > 0 && item.ratetypeId === ratetypeId)
    .map((item) => ({ item, beside: besideOf(item) }));
}

/**
 * Who links a schedule that starts after previous items may want it in place of one that still runs. For each that has charged
 * days which the new one bills too, a word on this.
 */
export function billedBeside(store: Store, link: ScheduleLink): string[] {
  const own = runIfDated(store, link, undefined);
  if (!own?.schedule.createfollowingii) return [];
  const nameOf = (one: ScheduleLink) =>
    `"${itemTemplates(store).get(one.invoiceitemtemplateId)!.invoiceitemtemplatename}"`;
  const earlier = earlierItems(store, link, alike(store, invoiceItems(store), link));
  return [...Map.groupBy(earlier, ({ beside }) => beside)].flatMap(([beside, items]) => {
    const lastDays = items.map(({ item }) => dayPlus(spanOf(item).nextStart, { days: -1 }));
    const twice = items.flatMap(({ item }, index) => {
      const next = nextPeriod(own, () => item.pricetypeId, spanOf(item).firstDay);
      return next && next.startdate <= lastDays[index]! ? next.startdate : [];
    });
    if (!beside || !twice[0]) return [];
    const [from, until] = [twice.sort()[0]!, lastDays.sort().at(-1)!].map(shownDay);
    const [name, former] = [nameOf(link), nameOf(beside.link)];
    return (
      `${former} on the schedule "${beside.run.schedule.invoiceitemschedulename}" is charged until ${until} already, and ` +
      `${name} is billed beside it from ${from} on. ` +
      `If ${name} is to replace ${former}, remove both from "Scheduled Templates", then add ${name} again.`
    );
  });
}
