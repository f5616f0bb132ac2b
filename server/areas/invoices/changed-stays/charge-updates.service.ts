import { may } from '../../../../src/app/core/session/rights.model.ts';
import type { InvoiceItem } from '../../../../src/app/invoices/invoice-item.model.ts';
import { namedAnew, shownEnd } from '../../../../src/app/invoices/pricing/naming.model.ts';
import { isByTime, refreshInvoiceItemCharges } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import type { RecordUpdateReply } from '../../../../src/app/records/open-record.model.ts';
import { shownMoney, sum } from '../../../../src/app/shared/money/money.model.ts';
import { shownDay, shownDays } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { pointSettled, tellStaff } from '../../journey/open-points.service.ts';
import { tellResults, tellWarnings } from '../../records/announce.service.ts';
import { contactName, stayRights, stays, type Stay } from '../../records/records.service.ts';
import { realRoom } from '../../rooms/rooms.service.ts';
import { changedStays, type ChangedStay, isWithinStay, outdatedItems, standingOf } from '../charges/after-change.ts';
import { deleteItem, saveItem } from '../charges/save-item.ts';
import { invoiceItems, itemsFor, ownItems, servedStay, shares, type StoredItem } from '../invoices.service.ts';
import { settlePast } from '../room-billing/room-schedules.service.ts';
import { fixedDayOf, overlap, spanOf } from '../schedules/periods.service.ts';
import { nameWithDays } from '../schedules/schedule-texts.service.ts';
import { schedules } from '../schedules/schedules.service.ts';
import { noteCorrection } from '../stay-schedules/charged-days.ts';
import { billingNotes, keptOutside } from './billing-notes.ts';
import { tellWhatIsOpen } from './leaving-guest.service.ts';
import { correctionFor, creditInvoices } from './lost-days.ts';

type Caller = Omit<Call, 'sent'>;

/** Whether the user may see an item. The payee of a stay may belong to another company. */
export function maySee(call: Caller): (item: StoredItem) => boolean {
  const reaches = ownItems.reachedBy(call);
  return (item) => may(call.user, 'invoices') && reaches(item);
}

/** Whether the user may see all charges of a stay. If not, the question about them waits for the next user who may. */
const seesAll = (call: Caller, stayId: number) =>
  may(call.user, 'invoices') && itemsFor(call.store, stayId).every(maySee(call));

/**
 * Opens the question whether the charges follow a change of their stay. If one is open already, it is about both changes.
 * Undefined if the change has no influence on charges.
 */
export function openChargeQuestion(store: Store, before: Stay, transactionId: number): ChangedStay | undefined {
  const { id: stayId, customerId } = before;
  const [former, now] = [before, stays(store).get(stayId)!].map(standingOf);
  if (JSON.stringify(former) === JSON.stringify(now)) return undefined;
  const [open] = changedStays(store).by('stayId', stayId);
  if (open) return changedStays(store).update(open.id, { transactionId, between: [...open.between, former!] });
  const { nextId: nextItemId } = invoiceItems(store);
  return changedStays(store).insert({ customerId, stayId, transactionId, before: former!, nextItemId, between: [] });
}

/**
 * For the reply to a saved stay: returns the charges that the user can update. If there are none, the user reads about billing
 * problems. Users who may not see the charges read nothing: the stay's journey asks their colleagues. `transactionId` is missing
 * if the save has changed nothing.
 */
export function offerChargeUpdates(
  server: Server,
  call: Call,
  stayId: number,
  transactionId?: number,
): Pick<RecordUpdateReply, 'chargeUpdates' | 'transactionId'> {
  const { store } = call;
  closeSettled(server, [stayId]);
  const [changed] = changedStays(store).by('stayId', stayId);
  if (!changed) return {};
  const outdated = outdatedItems(store, changed);
  if (!seesAll(call, stayId)) {
    tellColleagues(server, changed);
  } else if (outdated.length) {
    const own = outdated.flatMap(({ old }) => shares(store).by('invoiceitemId', old.id));
    return { chargeUpdates: own.map(({ id }) => id), transactionId: changed.transactionId };
  } else if (!hasLostDaysOnInvoice(store, changed)) closeAndTell(server, call, changed);
  else if (transactionId) tellAndAskLater(server, call, changed);
  return {};
}

/** Like `offerChargeUpdates`, but for requests whose reply can't ask the user. The stay's journey asks instead. */
export function tellChargeQuestion(server: Server, call: Call, changed: ChangedStay): void {
  if (offerChargeUpdates(server, call, changed.stayId, changed.transactionId).chargeUpdates)
    tellColleagues(server, changed);
}

const notesOn = (store: Store, { stayId, before }: ChangedStay): string[] =>
  billingNotes(store, stays(store).get(stayId)!, before);

/** The name of an open question in the journey. */
const aboutCharges = ({ id }: ChangedStay) => `changed stay ${id}`;

function tellColleagues(server: Server, changed: ChangedStay): void {
  const stay = stays(server.store).get(changed.stayId)!;
  const room = stay.roomId !== changed.before.roomId && realRoom(server.store, stay);
  const dates = [stay.arrival, stay.departure].map(shownDay).join(' to ');
  const now = room ? `room ${room.LocationNumber}, ${dates}` : dates;
  tellOpenPrice(server, changed, `The stay was changed (now ${now}), and its price isn't confirmed.`);
}

function tellOpenPrice(server: Server, changed: ChangedStay, what: string): void {
  const text = `${what} Somebody who may see the charges has to open "Payments" on this page.`;
  tellStaff(server, 'stay', changed.stayId, { about: aboutCharges(changed), text });
}

/** Tells staff which charges the server could not invoice automatically, because a question about their stay is open. */
export function tellNotInvoiced(server: Server, items: StoredItem[]): void {
  for (const stayId of new Set(items.map(servedStay)))
    for (const changed of changedStays(server.store).by('stayId', stayId ?? 0))
      tellOpenPrice(server, changed, "Some charges were not invoiced, because the price of the stay isn't confirmed.");
}

type Question = Pick<InvoiceItem, 'outdatedBy' | 'staysAsItIs' | 'correction'>;

/**
 * For the list of a record's charges, by item id: the open question that the user can answer, or the message that no charge can
 * follow. Each stay is checked only once, because its question depends on all of its charges.
 */
export function questionsOn(call: Caller, items: StoredItem[]): Map<number, Question> {
  const stayIds = new Set(items.map((item) => servedStay(item) ?? 0));
  return new Map([...stayIds].flatMap((stayId) => questionsAbout(call, stayId)));
}

function questionsAbout(call: Caller, stayId: number): [itemId: number, question: Question][] {
  const { store } = call;
  const [changed] = changedStays(store).by('stayId', stayId);
  if (!changed || !seesAll(call, stayId)) return [];
  const outdatedBy = changed.transactionId;
  const outdated = outdatedItems(store, changed);
  if (outdated.length) return outdated.map(({ old }) => [old.id, { outdatedBy }]);
  // No charge can follow the change. The message appears only once, at the newest charge.
  const newest = itemsFor(store, stayId).at(-1)!;
  const staysAsItIs = notesOn(store, changed).join('\n');
  const correction = correctionFor(store, stays(store).get(stayId)!);
  return staysAsItIs ? [[newest.id, { outdatedBy, staysAsItIs, ...(correction && { correction }) }]] : [];
}

/** Closes the questions and journey entries about these stays that a correction by hand has answered. */
export function closeSettled(server: Server, stayIds: (number | null)[]): void {
  const { store } = server;
  for (const stay of stayIds.flatMap((stayId) => stays(store).get(stayId ?? 0) ?? [])) settlePast(server, stay);
  const open = stayIds.flatMap((stayId) => changedStays(store).by('stayId', stayId ?? 0));
  for (const changed of open)
    if (!outdatedItems(store, changed).length && !notesOn(store, changed).length) close(server, changed);
}

function close(server: Server, changed: ChangedStay): void {
  changedStays(server.store).remove(changed.id);
  pointSettled(server, 'stay', changed.stayId, aboutCharges(changed));
}

/**
 * Whether an invoice bills days that the stay has lost. Then the question stays open, although no charge can follow the change.
 * Until it is closed, "Payments" offers to correct the invoice, and users who enter a full payment are warned.
 */
const hasLostDaysOnInvoice = (store: Store, { stayId }: ChangedStay): boolean =>
  correctionFor(store, stays(store).get(stayId)!) !== undefined;

function tellAndAskLater(server: Server, call: Caller, changed: ChangedStay): void {
  tellColleagues(server, changed);
  tellNotes(server, call, changed);
}

function closeAndTell(server: Server, call: Caller, changed: ChangedStay): void {
  close(server, changed);
  if (call.user.id) tellNotes(server, call, changed);
  else if (notesOn(call.store, changed).length)
    tellOpenPrice(
      server,
      changed,
      'The stay was changed, and some of its days are not billed, or not at the price of the room, or are on an invoice that does ' +
        'not fit any more.',
    );
}

const tellNotes = (server: Server, call: Caller, changed: ChangedStay): void =>
  tellWarnings(server, call, 'invoices', changed.stayId, 'warning', notesOn(call.store, changed));

/** The question is answered on the page of the stay, or on the page of the stay that pays for it. */
const answer = { transactionId: field.id() };
/** The amount on the button "Credit $…", if the user has pressed that one. */
const credit = { creditAmount: field.number().optional() };
/** Whether the answer is "No" to "Update Charges?". The question about open prices has the same id. */
const kept = { chargeUpdates: field.flag() };

export function addChargeUpdates(server: Server): void {
  const { store } = server;
  /** Finds the open question that the user may answer. */
  const asked = (call: Call<typeof answer>) =>
    changedStays(store)
      .by('transactionId', call.sent.transactionId)
      .find(({ customerId, stayId }) => customerId === call.customer.id && seesAll(call, stayId));

  server.post('/invoices/checkForChargeUpdates/', 'invoices', { ...answer, ...credit }, (call) => {
    const { creditAmount } = call.sent;
    const changed = asked(call);
    const stay = changed && stays(store).get(changed.stayId)!;
    if (!stay || (creditAmount !== null && creditAmount !== correctionFor(store, stay)?.amount))
      throw new Refusal(
        409,
        'A colleague has already answered this, or the stay has changed again. Please check the charges under "Payments".',
      );
    if (creditAmount === null) followChange(server, call, changed);
    else {
      tellUpdated(server, call, changed.stayId, creditInvoices(server, call, stay));
      if (!outdatedItems(store, changed).length) close(server, changed);
    }
    tellWhatIsOpen(server, call, changed.stayId);
    return { updated: true };
  });

  server.post('/invoices/keepCharges', 'invoices', { ...answer, ...kept }, (call) => {
    const changed = asked(call);
    const outdated = changed ? outdatedItems(store, changed) : [];
    // A colleague has already updated the charges. What is open now is another question, about the invoices.
    if (!changed || (call.sent.chargeUpdates && !outdated.length)) return { kept: false };
    const outside = keptOutside(store, stays(store).get(changed.stayId)!, outdated);
    tellWarnings(server, call, 'invoices', changed.stayId, 'warning', outside);
    // If no charge could follow, the user has already read what is wrong.
    if (outdated.length) closeAndTell(server, call, changed);
    else close(server, changed);
    tellWhatIsOpen(server, call, changed.stayId);
    return { kept: true };
  });
}

function followChange(server: Server, call: Call, changed: ChangedStay): void {
  const { store } = call;
  tellUpdated(server, call, changed.stayId, update(server, call, changed));
  if (!hasLostDaysOnInvoice(store, changed)) return closeAndTell(server, call, changed);
  const followed = standingOf(stays(store).get(changed.stayId)!);
  const { nextId: nextItemId } = invoiceItems(store);
  tellAndAskLater(server, call, changedStays(store).update(changed.id, { followed, nextItemId, between: [] }));
}

/** Tells the user which charges have changed. */
export function tellUpdated(server: Server, call: Call, stayId: number, texts: string[]): void {
  const results = texts.map((text) => ({ notificationtypeId: 1, icon: 'receipt', text }));
  tellResults(server, call, 'invoices', stayId, results);
}

/** Updates the charges after a change of their stay, like the answer "Yes". Returns false if there was no open question. */
export function updateCharges(server: Server, call: Call, stayId: number): boolean {
  const [changed] = changedStays(call.store).by('stayId', stayId);
  if (changed) followChange(server, call, changed);
  return Boolean(changed);
}

/** Updates the charges, and returns a message about each. */
const update = (server: Server, call: Call, changed: ChangedStay): string[] =>
  outdatedItems(call.store, changed).map(({ old, parts }) => replaceByParts(server, call, old, parts));

/** Several payees divide a charge in proportion to what each of them owes. At $0, nobody would know how. */
export const losesShares = (store: Store, { id, price }: StoredItem, parts: StoredItem[]): boolean =>
  price !== 0 && shares(store).by('invoiceitemId', id).length > 1 && parts.some((part) => !part.price);

/**
 * Stores what has become of a charge, and returns a message about it. If nothing is left, the charge is removed, and `why` gives the
 * reason.
 */
export function replaceByParts(server: Server, call: Call, old: StoredItem, parts: StoredItem[], why?: string): string {
  const { store } = call;
  const hasNewPayee = parts.some(({ payeeId }) => payeeId !== old.payeeId);
  const sumOf = (itemId: number) => {
    const own = shares(store).by('invoiceitemId', itemId);
    const payee = hasNewPayee ? ` (payor: ${contactName(store, own[0]!.payeeId)})` : '';
    return shownMoney(sum(own.flatMap(({ price, tax }) => [price, tax]))) + payee;
  };
  const [name, was] = [`"${old.invoiceitemname}"`, sumOf(old.id)];
  if (losesShares(store, old, parts))
    return `${name} stays at ${was}, because its payees would lose their shares at $0. Delete it if it isn't owed.`;
  if (!parts.length) {
    const days = shownDays(old.startdate, shownEnd(old));
    deleteItem(server, call, old);
    // The day of departure is within the stay, but it has no night.
    const isWithin = isWithinStay(store, old);
    // A one-time schedule with a date of its own doesn't follow the stay. Without this, it would make the charge again.
    const schedule = schedules(store).get(old.invoiceitemscheduleId ?? 0);
    if (!isWithin && schedule && fixedDayOf(schedule)) noteCorrection(store, old);
    const reason = isWithin
      ? `the price is for each night now, and ${days} has none`
      : `${days} lies outside the stay now`;
    return `${name} is removed: ${why ?? reason}. It was ${was} with tax.`;
  }
  const own = shares(store).by('invoiceitemId', old.id);
  const sums = parts.map((part, index) => {
    const { charges, ...item } = namedAnew({ ...part, charges: [...own] }, old);
    // The first part replaces the stored charge. Further parts are new charges.
    const isNew = index > 0;
    const sent = refreshInvoiceItemCharges({ ...item, charges }).map((share, place) => ({
      chargename: share.chargename,
      comment: share.comment ?? null,
      price: share.price,
      payeeId: part.payeeId === old.payeeId ? share.payeeId : part.payeeId,
      chargeId: isNew ? null : own[place]!.id,
      taxrates: [],
    }));
    const { invoiceitemId } = saveItem(server, call, isNew ? { ...item, id: undefined } : item, sent);
    const saved = invoiceItems(store).get(invoiceitemId!)!;
    return `${sumOf(invoiceitemId!)} for ${[saved.startdate, shownEnd(saved)].map(shownDay).join(' to ')}`;
  });
  return `${name} is now ${sums.join(' and ')} with tax. It was ${was}.`;
}

/** Tells the user which nights will be charged twice when two stays are merged. */
export function tellChargedTwice(server: Server, call: Caller, merged: Stay, target: Stay): void {
  const chargedOn = ({ id }: Stay) => itemsFor(call.store, id).filter((item) => isByTime(item) && item.price > 0);
  const isLike = (item: StoredItem) => (other: StoredItem) =>
    item.ratetypeId === other.ratetypeId && overlap(spanOf(item), spanOf(other));
  const twice = chargedOn(merged).filter((item) => chargedOn(target).some(isLike(item)));
  const seen = twice.filter(maySee(call));
  const text = seen.length
    ? `The same days are charged twice now: ${seen.map(nameWithDays).join('; ')}. Delete or shorten the charges that are not owed.`
    : 'The same days are charged twice now. Somebody who may see the charges has to delete those that are not owed.';
  if (twice.length) tellWarnings(server, call, stayRights, target.id, 'payments', [text]);
}
