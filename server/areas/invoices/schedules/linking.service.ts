import { dayPlus, todayOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Draft, Store } from '../../../platform/store.ts';
import { isBooked } from '../../records/records.service.ts';
import { stayFor, type StoredItem } from '../invoices.service.ts';
import { addItem } from '../items/save-item.ts';
import { daysBefore, remove } from './billed-days.service.ts';
import { chargeBooks, chargedBeside, daysOf, remember } from './charged-days.ts';
import { nextItem } from './next-item.ts';
import { type ScheduleLink, scheduleLinks } from './schedules.service.ts';

// Adds and removes the schedules by which a stay or a contact is billed, and makes their charges.

/** The job that makes the charges. With the id of a link, it names what staff are told of that link. */
export const chargesJob = 'scheduled charges';

/** A template and a schedule for a stay or a contact, before they are linked. */
export type NewLink = Omit<ScheduleLink, 'id' | 'billed' | 'chargedBefore' | 'startsOn'>;

/** Links a template and a schedule to a record. */
export const addLink = (store: Store, draft: NewLink): ScheduleLink =>
  scheduleLinks(store).insert({ ...asLinked(store, draft), id: undefined });

/** Removes a schedule. Its charges stay. */
export const removeLink = (store: Store, link: ScheduleLink): void => remove(chargeBooks(store, link), link);

/** A link as `addLink` would store it. */
function asLinked(store: Store, draft: NewLink): ScheduleLink {
  const { linkedOn } = draft;
  const link = { ...draft, id: 0, billed: [], chargedBefore: [], startsOn: linkedOn };
  const started = { ...link, chargedBefore: daysBefore(chargeBooks(store, link), link) };
  return chargedBeside(store, started) ? { ...started, startsOn: dayPlus(linkedOn, { days: 1 }) } : started;
}

/** The next charge that a schedule makes by itself, and on which day. Refuses if the record lacks something. */
export function nextCharge(call: Call, link: ScheduleLink): { item: Draft<StoredItem>; createOn: string } | undefined {
  const guest = stayFor(call.store, link);
  // Whether a cancelled stay or a lead owes something is for staff to say.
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
      link = { ...link, billed: [...link.billed, daysOf(next.item)] };
    }
  } catch (failure) {
    if (failure instanceof Refusal) return { charges, err: failure.message };
    throw failure;
  }
}

/** Creates a charge of a schedule and marks its days as billed. */
export function makeCharge(server: Server, call: Call, link: ScheduleLink, item: Draft<StoredItem>) {
  remember(call.store, link, [daysOf(item)]);
  return addItem(server, call, item);
}
