import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { dayPlus, shownDay } from '../../../platform/days.ts';
import type { Store } from '../../../platform/store.ts';
import type { Stay } from '../../records/records.service.ts';
import { itemsFor } from '../invoices.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';
import { runsFor } from './next-item.ts';
import { spanOf } from './periods.service.ts';
import type { ScheduleLink } from './schedules.service.ts';

/**
 * The schedules that reached the end of a stay while that was on `formerEnd`, and now end before it: in a sentence each, where
 * no charge goes on either.
 */
export function outlastedSchedules(
  store: Store,
  stay: Stay,
  formerEnd: string,
): { link: ScheduleLink; text: string }[] {
  const { id: stayId, departure } = stay;
  if (departure <= formerEnd) return [];
  const ofStay = { stayId, contactId: null, assignedguestinstanceId: null };
  const runs = runsFor(store, { ...ofStay, invoiceitemtemplateId: null, invoiceitemscheduleId: null });
  const byTemplate = Map.groupBy(runs, ({ link }) => link.invoiceitemtemplateId);
  return [...byTemplate].flatMap(([templateId, alike]) => {
    const { link, run } = alike.toSorted((one, other) =>
      one.run.whole.enddate < other.run.whole.enddate ? 1 : -1,
    )[0]!;
    const last = run.whole.enddate;
    const next = dayPlus(last, { days: 1 });
    if (last >= departure || next < formerEnd) return [];
    const { invoiceitemtemplatename, ratetypeId } = itemTemplates(store).get(templateId)!;
    const goesOn = itemsFor(store, stayId).some(
      (item) => isByTime(item) && item.ratetypeId === ratetypeId && spanOf(item).nextStart > next,
    );
    if (goesOn) return [];
    const why = `its schedule "${run.schedule.invoiceitemschedulename}" ends there, the stay on ${shownDay(departure)}`;
    return { link, text: `"${invoiceitemtemplatename}" is billed by nobody after ${shownDay(last)}: ${why}.` };
  });
}
