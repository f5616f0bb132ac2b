import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import { tellResults } from '../../records/announce.service.ts';
import { invoiceItems, servedStay, stayFor, stayIdOf, type StoredItem } from '../invoices.service.ts';
import { chargedAfter, nowCharged } from './billed-days.service.ts';
import { chargeBooks } from './charged-days.ts';
import { scheduleLinks, scheduleOf, templateOf } from './schedules.service.ts';

/**
 * Deletes or changes charges. The user reads which schedules charge their days now (rule 3 in `billed-days.service.ts`), and
 * which don't make them again (rule 1).
 */
export function tellingWhoCharges<R>(server: Server, call: Call, items: readonly StoredItem[], change: () => R): R {
  const { store } = call;
  const records = Map.groupBy(items, (item) => servedStay(item) ?? `contact ${item.contactId}`);
  const all = [...records.values()].map(([item]) => chargeBooks(store, item!));
  let result: R;
  const charged = chargedAfter(all, () => {
    result = change();
  });
  const again = charged.map(({ link, days }) => {
    const name = templateOf(store, link).invoiceitemtemplatename;
    return nowCharged(name, days, 'charge');
  });
  const texts = new Set([...again, ...items.flatMap((item) => notAgain(call, item))]);
  const notifications = [...texts].map((text) => ({ notificationtypeId: 2, icon: 'schedule', text }));
  if (call.user.id) tellResults(server, call, 'invoices', stayIdOf(items[0]!) ?? undefined, notifications);
  return result!;
}

/** How to charge the days of a deleted charge, if its schedule runs on. */
function notAgain({ store }: Call, item: StoredItem): string[] {
  const link = scheduleLinks(store).get(item.linkId ?? 0);
  const isCancelled = stayFor(store, item)?.statusFlag === StayStatus.cancelled;
  if (!link || isCancelled || invoiceItems(store).get(item.id)) return [];
  return [
    `The schedule "${scheduleOf(store, link).invoiceitemschedulename}" doesn't make this charge again. ` +
      `If it is owed after all, press "Add Charge" and apply the template "${templateOf(store, link).invoiceitemtemplatename}".`,
  ];
}
