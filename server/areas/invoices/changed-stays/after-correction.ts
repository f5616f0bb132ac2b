import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import { tellStaff } from '../../journey/open-points.service.ts';
import { tellWarnings } from '../../records/announce.service.ts';
import { isBooked } from '../../records/records.service.ts';
import { invoiceItems, servedStay, stayFor, stayIdOf, type StoredItem } from '../invoices.service.ts';
import { daysFreedBy } from '../schedules/billed-days.service.ts';
import { overlap, type Period } from '../schedules/periods.service.ts';
import { nowCharged } from '../schedules/schedule-texts.service.ts';
import { type ScheduleLink, scheduleOf, templateOf } from '../schedules/schedules.service.ts';
import { linksFor } from '../stay-schedules/by-hand.ts';
import { chargeBooks, daysOf } from '../stay-schedules/charged-days.ts';
import { readsAboutCharges } from './cancelled-stay.service.ts';

/**
 * Deletes or changes charges. The user reads which schedules charge their days now (rule 3 in `billed-days.service.ts`), and
 * which don't (rule 2).
 */
export function correctCharges<R>(server: Server, call: Call, items: readonly StoredItem[], change: () => R): R {
  const records = Map.groupBy(items, (item) => servedStay(item) ?? `contact ${item.contactId}`);
  const all = [...records.values()].map(([item]) => chargeBooks(call.store, item!));
  let result: R;
  const charged = daysFreedBy(all, () => {
    result = change();
  });
  const notCharged = items.flatMap((item) => notAgain(call, item));
  tellNowCharged(server, call, items.map(stayIdOf).find(Boolean), charged, notCharged);
  return result!;
}

/**
 * Tells the user which days schedules charge because of a change, and the `other` texts. If nobody reads that who may see charges,
 * staff read in the journey which days are charged.
 */
export function tellNowCharged(
  server: Server,
  call: Call,
  stayId: number | null | undefined,
  charged: { link: ScheduleLink; days: Period }[],
  other: string[] = [],
): void {
  const { store } = call;
  const isCharged = (link: ScheduleLink) => {
    const guest = stayFor(store, link);
    return !guest || isBooked(guest);
  };
  const textOf = ({ link, days }: (typeof charged)[number]) => nowCharged(chargeBooks(store, link), link, days);
  const found = charged.filter(({ link }) => isCharged(link));
  if (readsAboutCharges(call)) {
    const texts = new Set([...found.map(textOf), ...other]);
    return tellWarnings(server, call, 'invoices', stayId, 'schedule', [...texts]);
  }
  for (const [link, all] of Map.groupBy(found, (days) => days.link)) {
    const { id, contactId } = link;
    const point = { about: `charged after a change ${id}`, text: all.map(textOf).join(' ') };
    tellStaff(server, link.stayId ? 'stay' : 'contact', (link.stayId ?? contactId)!, point);
  }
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
