import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import { ScheduleFrequency } from '../../../../src/app/invoices/schedule.model.ts';
import { latest, todayOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Draft, Store } from '../../../platform/store.ts';
import { pointSettled } from '../../journey/open-points.service.ts';
import { isBooked, type Stay } from '../../records/records.service.ts';
import { roomsInTurn } from '../../records/room-nights.service.ts';
import { itemsFor, stayFor, type StoredItem } from '../invoices.service.ts';
import { pricingRates } from '../pricing/from-template.ts';
import { allBefore, asLeftOut, decided, predecessorsOf, remove, without } from '../schedules/billed-days.service.ts';
import { nextPeriod, type Run, unlessRefused } from '../schedules/periods.service.ts';
import { areForSameThing, joinLinks, undecided } from '../schedules/same-thing.service.ts';
import { payerOf, type ScheduleLink, scheduleLinks, templateOf } from '../schedules/schedules.service.ts';
import { chargeBooks, daysOf, standingDays } from './charged-days.ts';
import { nextItem } from './next-item.ts';

// Adds and removes the schedules by which a stay or a contact is billed, and finds their next charges.

/** The job that makes the charges. With the id of a link, it names what staff are told of that link. */
export const chargesJob = 'scheduled charges';

/** A template and a schedule for a stay or a contact, before they are linked. */
type NewLink = Omit<ScheduleLink, 'id' | keyof typeof undecided>;

const asDraft = (store: Store, link: NewLink): ScheduleLink => ({
  ...undecided,
  id: scheduleLinks(store).nextId,
  ...link,
});

/** Links a template and a schedule to a record. */
export const addLink = (store: Store, draft: NewLink): ScheduleLink =>
  scheduleLinks(store).insert(asLinked(store, draft));

/** Removes a schedule, and resolves the open entry about it. Its charges stay. */
export function removeLink(server: Server, link: ScheduleLink): void {
  const { id, customerId, stayId, contactId } = link;
  remove(chargeBooks(server.store, link), link, todayOf(server.store, customerId));
  pointSettled(server, stayId ? 'stay' : 'contact', (stayId ?? contactId)!, `${chargesJob} ${id}`);
}

/** Whether two schedules charge the same thing, like two prices of the rent, but not rent and furniture. */
export const chargeSameThing = (store: Store, link: ScheduleLink, other: NewLink): boolean =>
  areForSameThing(chargeBooks(store, link), link, asDraft(store, other));

export const booksOf = (store: Store, { id }: Stay) =>
  chargeBooks(store, { stayId: id, contactId: null, assignedguestinstanceId: null });

/** Runs the merge of two stays, and decides which schedules and charges by hand of the two are for the same thing. */
export const joinCharged = (store: Store, merged: Stay, target: Stay, merge: () => void): void =>
  joinLinks(booksOf(store, merged), booksOf(store, target), merge);

/** A link as `addLink` would store it. A room's first schedule leaves out the nights in former rooms. */
function asLinked(store: Store, draft: NewLink): ScheduleLink {
  const books = chargeBooks(store, draft);
  const link = decided(books, asDraft(store, draft));
  const isFirstOfRoom = link.roomId !== undefined && !predecessorsOf(books, link).length;
  const start = isFirstOfRoom && roomsInTurn(stayFor(store, link)!).at(-1)!.start;
  const formerRooms = start ? [{ ...allBefore(start), pricetypeId: PriceType.daily }] : [];
  return { ...link, leftOut: [...link.leftOut, ...formerRooms] };
}

/**
 * Sets the first day of a schedule that was added after the arrival, by leaving out the days before.
 *
 * - `entered` is set if the stay was entered late. Then the schedule begins with the running period, or if it charges only once, with
 *   this day. Otherwise, it begins with the arrival.
 * - With `isWithPrice`, it doesn't begin before the first price: the job waits for a price of the first day, and would never charge.
 *
 * Returns the first day that is charged, and whether days with a price were left out. Returns undefined if staff needn't be told,
 * because all days that were left out are in former periods and had no price.
 */
export function beginLate(
  store: Store,
  link: ScheduleLink,
  { entered, isWithPrice }: { entered: string | undefined; isWithPrice: boolean },
) {
  const books = chargeBooks(store, link);
  const run = books.runOf(link);
  const first = run && nextPeriod(withPast(run, true), () => PriceType.daily);
  if (!first) return undefined;
  const isOnce = run.schedule.invoiceitemschedulefrequencyId === ScheduleFrequency.once;
  const running = isOnce
    ? (entered ?? link.linkedOn)
    : nextPeriod(withPast(run, false), () => PriceType.daily)?.startdate;
  const start = entered ? running : first.startdate;
  const begin = start && isWithPrice ? pricedFrom(store, link, start) : start;
  if (!begin || begin <= first.startdate) return undefined;
  const past = asLeftOut(books, link, { firstDay: first.startdate, nextStart: begin });
  scheduleLinks(store).update(link.id, { leftOut: [...link.leftOut, past] });
  const hadPrice = !isWithPrice || pricedFrom(store, link, first.startdate) < begin;
  return hadPrice || !running || begin > running ? { firstDay: begin, hadPrice } : undefined;
}

/** This day, or if the rates have no price for it, the first later day with a price. */
function pricedFrom(store: Store, link: ScheduleLink, day: string): string {
  const { stay } = payerOf(store, link);
  const rates = unlessRefused(() => pricingRates(store, templateOf(store, link), stay, link.assignedguestinstanceId));
  const [start = day] = (rates ?? [])
    .filter(({ enddate }) => enddate >= day)
    .map(({ startdate }) => startdate)
    .sort();
  return latest(day, start);
}

/**
 * Whether a schedule has left out days from the start, and all of them since the arrival are charged by now. Here, a charge with the
 * schedule's template counts with any price type, also as "Full".
 */
export function isPastCharged(store: Store, link: ScheduleLink): boolean {
  if (!link.leftOut.length) return false;
  const { id, arrival } = stayFor(store, link)!;
  const fromTemplate = itemsFor(store, id).filter(
    ({ invoiceitemtemplateId }) => invoiceitemtemplateId === link.invoiceitemtemplateId,
  );
  const charged = [...fromTemplate.flatMap(standingDays), ...chargeBooks(store, link).byHandDays(link)];
  return !without(link.leftOut, [allBefore(arrival), ...charged]).length;
}

const withPast = (run: Run, createinpast: boolean): Run => ({ ...run, schedule: { ...run.schedule, createinpast } });

/** The next charge that a schedule makes by itself, and on which day. Refuses if the record lacks something. */
export function nextCharge(call: Call, link: ScheduleLink): { item: Draft<StoredItem>; createOn: string } | undefined {
  const guest = stayFor(call.store, link);
  // Staff decide what a cancelled stay or a lead owes.
  if (guest && !isBooked(guest)) return undefined;
  const { item, createOn, finished } = nextItem(call, link);
  return finished ? undefined : { item, createOn };
}

interface AtOnce {
  charges: Draft<StoredItem>[];
  /** The first charge that is made later. */
  next?: ReturnType<typeof nextCharge>;
  /** Why the schedule can't go on after these charges. */
  err?: string;
}

/** The charges that a schedule would make today if it were linked now. Stores nothing. */
export function chargesAtOnce(call: Call, draft: NewLink): AtOnce {
  const today = todayOf(call.store, draft.customerId);
  const charges: Draft<StoredItem>[] = [];
  let link = asLinked(call.store, draft);
  try {
    for (;;) {
      const next = nextCharge(call, link);
      if (!next || next.createOn > today) return { charges, next };
      charges.push(next.item);
      link = { ...link, leftOut: [...link.leftOut, daysOf(next.item)] };
    }
  } catch (failure) {
    if (failure instanceof Refusal) return { charges, err: failure.message };
    throw failure;
  }
}
