import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import { tellStaff } from '../../journey/open-points.service.ts';
import { tellWarnings } from '../../records/announce.service.ts';
import { isBooked } from '../../records/records.service.ts';
import { invoiceItems, servedStay, stayFor, stayIdOf, type StoredItem } from '../invoices.service.ts';
import { daysFreedBy, overlap } from './billed-days.service.ts';
import { chargeBooks, daysOf, linksFor } from './charged-days.ts';
import { nowCharged } from './schedule-texts.service.ts';
import { scheduleOf, templateOf } from './schedules.service.ts';

/**
 * Deletes or changes charges. The user reads which schedules charge their days now (rule 3 in `billed-days.service.ts`), and
 * which don't (rule 2). If an automation rule has deleted them, staff read in the journey what is charged now.
 */
export function correctCharges<R>(server: Server, call: Call, items: readonly StoredItem[], change: () => R): R {
  const { store, user } = call;
  const records = Map.groupBy(items, (item) => servedStay(item) ?? `contact ${item.contactId}`);
  const all = [...records.values()].map(([item]) => chargeBooks(store, item!));
  let result: R;
  const charged = daysFreedBy(all, () => {
    result = change();
  });
  const again = charged.flatMap(({ link, days }) => {
    const guest = stayFor(store, link);
    if (guest && !isBooked(guest)) return [];
    return { link, text: nowCharged(templateOf(store, link).invoiceitemtemplatename, days, 'charge') };
  });
  if (user.id) {
    const texts = new Set([...again.map(({ text }) => text), ...items.flatMap((item) => notAgain(call, item))]);
    tellWarnings(server, call, 'invoices', items.map(stayIdOf).find(Boolean), 'schedule', [...texts]);
  } else
    for (const { link, text } of again) {
      const { id, stayId, contactId } = link;
      const about = `charged after a deletion ${id}`;
      tellStaff(server, stayId ? 'stay' : 'contact', (stayId ?? contactId)!, { about, text });
    }
  return result!;
}

/** How to charge the days of a deleted charge, if its schedule runs on and leaves them out. */
function notAgain({ store }: Call, item: StoredItem): string[] {
  const link = linksFor(store, item).find(({ waived }) => waived.some((days) => overlap(days, daysOf(item))));
  const isCancelled = stayFor(store, item)?.statusFlag === StayStatus.cancelled;
  if (!link || isCancelled || invoiceItems(store).get(item.id)) return [];
  return [
    `The schedule "${scheduleOf(store, link).invoiceitemschedulename}" doesn't make this charge again. ` +
      `If it is owed after all, press "Add Charge" and apply the template "${templateOf(store, link).invoiceitemtemplatename}".`,
  ];
}
