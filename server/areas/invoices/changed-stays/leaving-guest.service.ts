import { shownEnd } from '../../../../src/app/invoices/pricing/naming.model.ts';
import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { minus, shownMoney, sum } from '../../../../src/app/shared/money/money.model.ts';
import { earliest, latest, shownDay, todayOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { systemCall } from '../../../platform/house.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { rateTypeName } from '../../core/rate-types.service.ts';
import { tellStaff } from '../../journey/open-points.service.ts';
import { tellWarnings } from '../../records/announce.service.ts';
import { asStayed, mergedStays, type Stay, stays } from '../../records/records.service.ts';
import { readsAboutCharges } from '../changes.ts';
import { changedStays, outdatedItems } from '../charges/after-change.ts';
import { addItem } from '../charges/save-item.ts';
import {
  invoices,
  isOwed,
  itemsFor,
  ownInvoices,
  ownShares,
  remainingNow,
  sharesOn,
  type StoredShare,
} from '../invoices.service.ts';
import { isBilledToEnd, schedulesOf } from '../room-billing/room-schedules.service.ts';
import { groupOf } from '../room-billing/shared-rooms.service.ts';
import { pricedTypes, sharesBilledRoom } from '../room-billing/unbilled-rooms.service.ts';
import { unlessRefused } from '../schedules/periods.service.ts';
import type { ScheduleLink } from '../schedules/schedules.service.ts';
import { nextCharge } from '../stay-schedules/linking.service.ts';
import { billedFrom, billedUntil } from './billing-notes.ts';
import { uncheckedEnd } from './cancelled-stay.service.ts';
import { openLostDays, paidTooMuch } from './lost-days.ts';

type Caller = Omit<Call, 'sent'>;

/**
 * Makes the charges of a leaving guest that are due now. The job of the schedules would make them within a minute, but the guest
 * pays now. What is refused here is left to the job: it tells staff why.
 */
export function chargeLeavingGuest(server: Server, stay: Stay): void {
  const { store } = server;
  const call = systemCall(store, stay.customerId);
  const today = todayOf(store, stay.customerId);
  /** Returns whether it has made a charge. */
  const chargeNext = (link: ScheduleLink) =>
    unlessRefused(() => {
      const next = nextCharge(call, link);
      if (!next || next.createOn > today) return false;
      store.savepoint(() => addItem(server, call, next.item));
      return true;
    });
  for (const link of schedulesOf(store, stay)) while (chargeNext(link));
}

/**
 * Tells the user what a guest who is checked out hasn't paid: open invoices, charges without an invoice, and prices that nobody
 * was charged for. Also names what was paid too much. While the question "Update Charges?" is open, the sums may still change,
 * so the user reads them after the answer. If the user may not see charges, staff read in the journey what was never charged.
 */
export function tellWhatIsOpen(server: Server, call: Caller, stayId: number): void {
  const { store } = call;
  const stay = stays(store).get(stayId)!;
  if (stay.statusFlag !== StayStatus.checkedOut) return;
  const missing = uncharged(store, stay);
  if (readsAboutCharges(call)) {
    const [changed] = changedStays(store).by('stayId', stayId);
    if (changed && outdatedItems(store, changed).length) return;
    const texts = [...unpaid(call, stay), ...withoutInvoice(call, stay), ...missing];
    tellWarnings(server, call, 'invoices', stayId, 'payments', texts);
  } else if (missing.length) {
    const text = `${missing.join(' ')} Somebody who may see the charges has to open "Payments" on this page.`;
    tellStaff(server, 'stay', stayId, { about: uncheckedEnd, text });
  }
}

/** The shares that a guest may have to pay: those for this stay, or for a main guest those for the whole group. */
function sharesFor(store: Store, stay: Stay): StoredShare[] {
  const group = stay.masterId ? [stay] : groupOf(store, stay);
  return [...new Set(group.flatMap(({ id }) => sharesOn(store, { stayId: id, contactId: null })))];
}

/** The guest, and those whose stays were merged into this one: the same person, or one who shares the stay. */
const guestsOf = (store: Store, { id, contactId }: Stay): (number | null)[] => [
  contactId,
  ...mergedStays(store)
    .by('stayId', id)
    .map((merged) => merged.contactId),
];

function unpaid(call: Caller, stay: Stay): string[] {
  const { store } = call;
  const guests = guestsOf(store, stay);
  const found = new Set(sharesFor(store, stay).flatMap(({ invoiceId }) => invoices(store).get(invoiceId ?? 0) ?? []));
  return [...found]
    .filter(({ payeeId }) => guests.includes(payeeId))
    .filter(ownInvoices.reachedBy(call))
    .flatMap((invoice) => {
      const remaining = remainingNow(store, invoice);
      if (remaining < 0 && invoice.paid > 0) return paidTooMuch(-remaining, invoice.id);
      const lost = sum(openLostDays(store, invoice.id).map(({ amount }) => amount));
      const open = minus(remaining, lost);
      const due = shownDay(invoice.duedate);
      return open > 0 ? `${shownMoney(open)} on invoice ${invoice.id} is not paid yet (due ${due}).` : [];
    });
}

function withoutInvoice(call: Caller, stay: Stay): string[] {
  const { store } = call;
  const guests = guestsOf(store, stay);
  const own = sharesFor(store, stay)
    .filter(({ invoiceId, payeeId }) => !invoiceId && guests.includes(payeeId))
    .filter(ownShares.reachedBy(call));
  const total = sum(own.flatMap(({ price, tax }) => [price, tax]));
  if (total <= 0) return [];
  return [
    `${shownMoney(total)} has no invoice yet. To collect it now, tick the charges under "Payments" and press ` +
      '"Add Charges to Invoice".',
  ];
}

/** The prices that nobody was charged for, or only for a part of the stay. */
function uncharged(store: Store, stay: Stay): string[] {
  const priced = pricedTypes(store, stay);
  const charged = itemsFor(store, stay.id).filter((item) => item.price > 0 && isOwed(store, item));
  // If each guest is charged a city tax, the room itself may still be charged to nobody.
  const missing = priced.filter((type) => !charged.some(({ ratetypeId }) => ratetypeId === type));
  if (sharesBilledRoom(store, stay, missing.length ? missing : priced)) return [];
  return priced.flatMap((type) => {
    const own = charged.filter(({ ratetypeId }) => ratetypeId === type);
    if (!own.length) return `${rateTypeName(type)} has not been charged.`;
    // A price for the whole stay may have any date.
    if (!own.every(isByTime)) return [];
    const [first, stayed] = [earliest('9999', ...own.map(({ startdate }) => startdate)), asStayed(stay)];
    return [
      // The schedule of a room doesn't charge the nights in a former room.
      stay.formerRooms?.length && first > stay.arrival ? billedFrom(type, first, stay) : [],
      isBilledToEnd(store, stayed, type) ? [] : billedUntil(type, latest('', ...own.map(shownEnd)), stayed),
    ].flat();
  });
}
