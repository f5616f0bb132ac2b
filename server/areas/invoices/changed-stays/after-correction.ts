import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import { tellStaff } from '../../journey/open-points.service.ts';
import { tellWarnings } from '../../records/announce.service.ts';
import { isBooked, type Stay } from '../../records/records.service.ts';
import { readsAboutCharges } from '../changes.ts';
import { invoiceItems, servedStay, stayFor, stayIdOf, type StoredItem } from '../invoices.service.ts';
import { daysFreedBy, forgetWaived } from '../schedules/billed-days.service.ts';
import { overlap, type Period } from '../schedules/periods.service.ts';
import { nowCharged } from '../schedules/schedule-texts.service.ts';
import { type ScheduleLink, scheduleOf, templateOf } from '../schedules/schedules.service.ts';
import { linksFor } from '../stay-schedules/by-hand.ts';
import { chargeBooks, daysOf, noteCorrection } from '../stay-schedules/charged-days.ts';
import { booksOf } from '../stay-schedules/linking.service.ts';
import { closeSettled } from './charge-updates.service.ts';

/**
 * Deletes or changes charges, for staff or for a rule. Their schedules leave out the days that the charges have lost (rule 2 in
 * `billed-days.service.ts`), but other schedules may charge these days now (rule 3). Tells the user which days are charged now, and
 * which aren't. Closes the questions that the correction has answered.
 */
export function correctCharges<R>(server: Server, call: Call, items: readonly StoredItem[], change: () => R): R {
  const { store } = call;
  const records = Map.groupBy(items, (item) => servedStay(item) ?? `contact ${item.contactId}`);
  const all = [...records.values()].map(([item]) => chargeBooks(store, item!));
  let result: R;
  const charged = daysFreedBy(all, () => {
    result = change();
    for (const item of items) noteCorrection(store, item);
  });
  // Staff may have assigned a charge to another stay. Then questions about both stays may be answered.
  const after = items.flatMap(({ id }) => invoiceItems(store).get(id) ?? []);
  closeSettled(server, [...new Set([...items, ...after].map(servedStay))]);
  const notCharged = items.flatMap((item) => notAgain(call, item));
  tellNowCharged(server, call, items.map(stayIdOf).find(Boolean), charged, notCharged);
  return result!;
}

/** Forgets waived days that a changed stay has lost. If it is booked again, tells staff that they are all charged. */
export function forgetWaivedCharges(server: Server, call: Call, before: Stay, after: Stay): void {
  const books = booksOf(server.store, after);
  const charged = daysFreedBy([books], () => forgetWaived(books, before, after));
  tellNowCharged(server, call, after.id, charged);
}

/**
 * Tells the user which days schedules charge because of a change, and the `other` texts. If nobody reads that who may see charges,
 * staff read in the journey which days are charged.
 */
function tellNowCharged(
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
