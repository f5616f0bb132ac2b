/*
 * Fills in data that stored charges and schedule links lack. Each charge that names a schedule but
 * has no period is run as if it were a link, and the period around its start is stored. Then links
 * without a list of previous charges get one, so a repeated run passes over the records already
 * filled.
 */
import { dayIn, dayPlus, zoneOf } from '../../../platform/days.ts';
import type { Store } from '../../../platform/store.ts';
import { invoiceItems, servedStay, type StoredItem } from '../invoices.service.ts';
import { alike, runIfDated } from './next-item.ts';
import { nextPeriod, type Period, type Run } from './periods.service.ts';
import { earlierItems } from './previous-items.ts';
import { scheduleLinks, type ScheduleLink } from './schedules.service.ts';

/** The period for which a schedule would make what lies on this day, were it not there. */
export function periodAround(run: Run, day: string, pricetypeId: number): Period | undefined {
  let next = nextPeriod(run, () => pricetypeId);
  // With monthly periods and a day of 10 March, January and February are stepped over and March
  // ends the loop.
  while (next && next.period.enddate < day)
    next = nextPeriod(run, () => pricetypeId, dayPlus(next.enddate, { days: 1 }));
  // A day before the first period or in a gap between two gives undefined.
  return next && next.startdate <= day ? next.period : undefined;
}

/** Charges of an earlier version don't tell for which time a schedule made them, nor its links what was charged before. */
export function fillInSchedules(store: Store): void {
  const isUntold = (item: StoredItem) =>
    Boolean(item.invoiceitemscheduleId && item.invoiceitemtemplateId && (servedStay(item) ?? item.contactId)) &&
    !item.period;
  for (const item of invoiceItems(store).filter(isUntold)) {
    const { id, startdate, enddate, pricetypeId } = item;
    const link = { ...item, linkedOn: '', previousItemIds: [] } as ScheduleLink & StoredItem;
    const run = runIfDated(store, link, item);
    const period = run && periodAround(run, startdate, pricetypeId);
    // Without a matching period, the charge's own dates stand in.
    invoiceItems(store).update(id, { period: period ?? { startdate, enddate } });
  }
  const links = scheduleLinks(store).filter(({ previousItemIds }) => !previousItemIds);
  // Every list exists before the first one is worked out.
  for (const { id } of links) scheduleLinks(store).update(id, { previousItemIds: [] });
  for (const link of links) {
    // A charge created on the linking day itself doesn't count.
    const wasThere = ({ createdDate }: StoredItem) =>
      dayIn(zoneOf(store, link.customerId), createdDate) < link.linkedOn;
    const earlier = earlierItems(store, link, alike(store, invoiceItems(store), link).filter(wasThere));
    scheduleLinks(store).update(link.id, { previousItemIds: earlier.map(({ item }) => item.id) });
  }
}
