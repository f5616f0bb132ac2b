/*
 * Builds warnings for a stay whose departure has moved later while its billing stays behind. Runs
 * come from `runsFor`, are grouped by template and cut to the last day that `pricedUntil` finds a
 * price for. What then stops short of the new departure becomes a sentence, unless an existing
 * charge reaches further. Nothing is stored, and days are compared as "YYYY-MM-DD" text, which
 * sorts by date.
 */
import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { ScheduleFrequency } from '../../../../src/app/invoices/schedule.model.ts';
import { dayPlus, shownDay } from '../../../platform/days.ts';
import type { Store } from '../../../platform/store.ts';
import { ratesForStay } from '../../rates/stay-rates.service.ts';
import { stays, type Stay } from '../../records/records.service.ts';
import { itemsFor } from '../invoices.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';
import { runsFor } from './next-item.ts';
import { openEnd, spanOf } from './periods.service.ts';
import { schedules, type ScheduleLink } from './schedules.service.ts';

/**
 * The schedules that reached the end of a stay while that was on `formerEnd`, and now end before it, or find no price any more:
 * in a sentence each, where no charge goes on either.
 */
export function outlastedSchedules(
  store: Store,
  stay: Stay,
  formerEnd: string,
): { link: ScheduleLink; text: string }[] {
  const { id: stayId, departure } = stay;
  if (departure <= formerEnd) return [];
  const ofStay = { stayId, contactId: null, assignedguestinstanceId: null };
  // Links whose record lacks a date are missing here, since `runsFor` drops refused runs.
  const runs = runsFor(store, { ...ofStay, invoiceitemtemplateId: null, invoiceitemscheduleId: null });
  const byTemplate = Map.groupBy(runs, ({ link }) => link.invoiceitemtemplateId);
  return [...byTemplate].flatMap(([templateId, alike]) => {
    // Only the link that ends last counts, so a schedule that another one of its template outlasts
    // gives no warning.
    const { link, run } = alike.toSorted((one, other) =>
      one.run.whole.enddate < other.run.whole.enddate ? 1 : -1,
    )[0]!;
    const priced = pricedUntil(store, link);
    // The departure day itself needs no price: with a departure on the 12th, rates until the 11th
    // suffice, but rates until the 10th don't.
    const lacksPrice = dayPlus(priced, { days: 1 }) < [run.whole.enddate, departure].sort()[0]!;
    const last = lacksPrice ? priced : run.whole.enddate;
    const next = dayPlus(last, { days: 1 });
    // With a former end on the 10th, a last day on the 9th still reached it; one on the 8th had
    // stopped earlier.
    if (last >= departure || next < formerEnd) return [];
    const { invoiceitemtemplatename, ratetypeId } = itemTemplates(store).get(templateId)!;
    // A charge that ends on `last` has a `nextStart` equal to `next`, so only a later one passes.
    const goesOn = itemsFor(store, stayId).some(
      (item) => isByTime(item) && item.ratetypeId === ratetypeId && spanOf(item).nextStart > next,
    );
    if (goesOn) return [];
    const ended = lacksPrice ? 'its rates end' : `its schedule "${run.schedule.invoiceitemschedulename}" ends`;
    const why = `${ended} there, the stay on ${shownDay(departure)}`;
    return { link, text: `"${invoiceitemtemplatename}" is billed by nobody after ${shownDay(last)}: ${why}.` };
  });
}

/** The last day with a price, where a template takes it from the rates for each of its periods. */
function pricedUntil(store: Store, link: ScheduleLink): string {
  const { priceFrom, priceratetypeId } = itemTemplates(store).get(link.invoiceitemtemplateId)!;
  const { invoiceitemschedulefrequencyId } = schedules(store).get(link.invoiceitemscheduleId)!;
  const stay = stays(store).get(link.stayId ?? link.assignedguestinstanceId ?? 0);
  // `openEnd` means that prices set no limit, so only the schedule's own end counts.
  if (priceFrom !== 'rate' || invoiceitemschedulefrequencyId === ScheduleFrequency.once || !stay) return openEnd;
  const rates = ratesForStay(store, stay, priceratetypeId ?? 0, link.assignedguestinstanceId);
  return (
    rates
      .map(({ enddate }) => enddate)
      .sort()
      .at(-1) ?? openEnd
  );
}
