import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { dayPlus, daysBetween, shownDays } from '../../../platform/days.ts';
import type { Draft, Store } from '../../../platform/store.ts';
import { priceTypeName } from '../../core/rate-types.service.ts';
import type { StoredItem } from '../invoices.service.ts';
import { covers, nextPeriod, spanOf, unlessRefused } from '../schedules/periods.service.ts';
import { nameWithDays } from '../schedules/schedule-texts.service.ts';
import { type ScheduleLink, templateOf } from '../schedules/schedules.service.ts';
import { linksFor, pricesOf } from './by-hand.ts';
import { chargedBefore, itemsBeside, runOfLink, runsFor } from './charged-days.ts';

// What users read if a charge by hand and a schedule are for the same thing and the same days.

/** For a new or changed charge by hand: which of its days schedules charge, too, and which they leave out because of it. */
export function notesOnCharge(store: Store, item: Draft<StoredItem>): string[] {
  const compared = comparedVersions(store, item);
  const charged = new Set(compared.flatMap((version) => chargedBefore(store, version)));
  return [
    ...[...charged].map(
      (made) =>
        `These days are charged already: ${nameWithDays(made)}. If they are owed only once, delete or shorten one of the two charges.`,
    ),
    ...linksForAny(store, compared).flatMap((link) => noteOnBoth(store, item, link)),
  ];
}

/** For a new schedule: which days it charges, although a charge as "Full" was entered for them before. */
export const notesOnNewSchedule = (store: Store, added: ScheduleLink): string[] =>
  itemsBeside(store, added)
    .filter((item) => !item.linkId && !isByTime(item))
    .flatMap((item) => {
      const link = linksForAny(store, comparedVersions(store, item)).find(({ id }) => id === added.id);
      return link ? noteOnBoth(store, item, link) : [];
    });

/** The schedules for which one of these versions of a charge counts. */
const linksForAny = (store: Store, versions: Draft<StoredItem>[]): ScheduleLink[] => [
  ...new Set(versions.flatMap((version) => linksFor(store, version))),
];

/** Empty if the schedule has no open days in the time of the charge. */
function noteOnBoth(store: Store, item: Draft<StoredItem>, link: ScheduleLink): string[] {
  const { firstDay, nextStart } = spanOf(item);
  const lastDay = dayPlus(nextStart, { days: -1 });
  // Waived days are charged after all if the stay is cancelled and booked again. A charge as "Full" doesn't prevent that.
  const run = unlessRefused(() => runOfLink(store, isByTime(item) ? link : { ...link, waived: [] }));
  const next = run && nextPeriod(run, () => (isByTime(item) ? item.pricetypeId : PriceType.daily), firstDay);
  if (!next || next.startdate > lastDay) return [];
  const days = shownDays(next.startdate, firstDay === lastDay ? next.enddate : lastDay);
  const { invoiceitemtemplatename: template } = templateOf(store, link);
  return [
    isByTime(item)
      ? `The schedule of "${template}" doesn't charge ${days}, because "${item.invoiceitemname}" does. If both are owed, give your charge the price type "Full".`
      : `"${item.invoiceitemname}" doesn't stop the schedule of "${template}" from charging ${days}. If these days are owed only once, give "${item.invoiceitemname}" ${asOwedOnce(store, item, link)}.`,
  ];
}

/**
 * What staff change in a charge as "Full", so that it counts for the schedule. With the price type "Monthly", the console makes a
 * single date a whole month. With others, staff have to enter the dates.
 */
function asOwedOnce(store: Store, { startdate, enddate }: Draft<StoredItem>, link: ScheduleLink): string {
  const price = pricesOf(store, link, startdate).find(isByTime);
  if (!price) return 'another price type than "Full"';
  const isByDay = price.pricetypeId === PriceType.nightly || price.pricetypeId === PriceType.daily;
  // Not "Nightly": its end date is the morning after the last night.
  if (isByDay && startdate === enddate) return 'the price type "Daily" and these dates';
  return `the price type "${priceTypeName(price.pricetypeId)}"`;
}

/**
 * The versions of a charge that are compared with schedules. Staff may enter a month's rent with the price type "Full", so such a
 * charge gets a price for each day. If it has a single date, there are two versions: it may be for the days that a schedule charges
 * next, or for a whole month, because the first period of a schedule may be shorter.
 */
function comparedVersions(store: Store, item: Draft<StoredItem>): Draft<StoredItem>[] {
  if (isByTime(item)) return [item];
  const { startdate, enddate, price } = item;
  // The end date may be the morning after the last night, so it isn't counted.
  const days = daysBetween(startdate, enddate);
  // A fee from the schedule's template may be owed in addition, like one more cleaning. So only the price is compared.
  const daily = { ...item, invoiceitemtemplateId: null, pricetypeId: PriceType.daily };
  return (days ? [days] : [daysScheduled(store, item), 30]).map((length) => ({ ...daily, baseprice: price / length }));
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
