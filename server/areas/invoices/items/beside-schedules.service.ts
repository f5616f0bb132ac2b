import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { dayPlus, daysBetween, shownDays } from '../../../platform/days.ts';
import type { Draft, Store } from '../../../platform/store.ts';
import type { StoredItem } from '../invoices.service.ts';
import { chargedBefore, itemsBeside, linksFor, runOfLink, runsFor } from '../schedules/charged-days.ts';
import { covers, nextPeriod, spanOf, unlessRefused } from '../schedules/periods.service.ts';
import { nameWithDays } from '../schedules/schedule-texts.service.ts';
import { type ScheduleLink, templateOf } from '../schedules/schedules.service.ts';

/** What the user reads about a charge by hand: which of its days schedules charge, too, and which they leave out because of it. */
export function besideSchedules(store: Store, item: Draft<StoredItem>): string[] {
  const compared = isByTime(item) ? item : asDaily(store, item);
  return [
    ...chargedBefore(store, compared).map(
      (made) =>
        `These days are charged already: ${nameWithDays(made)}. If they are owed only once, delete or shorten one of the two charges.`,
    ),
    ...linksFor(store, compared).flatMap((link) => besideSchedule(store, item, compared, link)),
  ];
}

/** What the user reads about a new schedule: which charges as "Full", entered before, don't stop it. */
export const besideCharges = (store: Store, link: ScheduleLink): string[] =>
  itemsBeside(store, link)
    .filter((item) => !item.linkId && !isByTime(item))
    .flatMap((item) => {
      const compared = asDaily(store, item);
      const alike = linksFor(store, compared).filter(({ id }) => id === link.id);
      return alike.flatMap((found) => besideSchedule(store, item, compared, found));
    });

/** `compared` is the charge with a price a day. */
function besideSchedule(
  store: Store,
  item: Draft<StoredItem>,
  compared: Draft<StoredItem>,
  link: ScheduleLink,
): string[] {
  const { firstDay, nextStart } = spanOf(item);
  const lastDay = dayPlus(nextStart, { days: -1 });
  // Waived days are charged after all if the stay is cancelled and booked again. A charge as "Full" doesn't prevent that.
  const run = unlessRefused(() => runOfLink(store, isByTime(item) ? link : { ...link, waived: [] }));
  const next = run && nextPeriod(run, () => compared.pricetypeId, firstDay);
  if (!next || next.startdate > lastDay) return [];
  const days = shownDays(next.startdate, firstDay === lastDay ? next.enddate : lastDay);
  const { invoiceitemtemplatename: template } = templateOf(store, link);
  return [
    isByTime(item)
      ? `The schedule of "${template}" doesn't charge ${days}, because "${item.invoiceitemname}" does. If both are owed, give your charge the price type "Full".`
      : `"${item.invoiceitemname}" doesn't stop the schedule of "${template}" from charging ${days}. If these days are owed only once, give "${item.invoiceitemname}" another price type than "Full".`,
  ];
}

/**
 * Staff may enter a month's rent with the price type "Full". So schedules are compared with its price a day. With a single date, it
 * may be for the period that a schedule charges then.
 */
function asDaily(store: Store, item: Draft<StoredItem>): Draft<StoredItem> {
  const { startdate, enddate, price } = item;
  // The end date may be the morning after the last night, so it isn't counted.
  const days = daysBetween(startdate, enddate) || daysScheduled(store, item);
  // A fee from the schedule's template may be owed in addition, like one more cleaning. So only the price is compared.
  return { ...item, invoiceitemtemplateId: null, pricetypeId: PriceType.daily, baseprice: price / days };
}

/** The number of days that a schedule of this rate type charges together with the start date of a charge. */
function daysScheduled(store: Store, item: Draft<StoredItem>): number {
  const { startdate, ratetypeId } = item;
  const found = runsFor(store, item).find(({ link }) => templateOf(store, link).ratetypeId === ratetypeId);
  if (!found) return 1;
  const charged = found.run.skipped.find(covers(startdate));
  if (charged) return daysBetween(charged.firstDay, charged.nextStart);
  const next = nextPeriod(found.run, () => PriceType.daily, startdate);
  return next ? daysBetween(next.startdate, next.enddate) + 1 : 1;
}
