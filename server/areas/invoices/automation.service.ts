import { dayIn, todayOf, zoneOf } from '../../platform/days.ts';
import type { Call } from '../../platform/endpoint.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import type { StoredMessage } from '../guest-messages/stored-messages.service.ts';
import { isBooked } from '../records/records.service.ts';
import { invoiceInBulk } from './bills/billing.ts';
import { correctCharges } from './changed-stays/after-correction.ts';
import { changeInvoice } from './changes.ts';
import { deleteItem } from './charges/save-item.ts';
import {
  invoices,
  itemOf,
  itemsFor,
  shares,
  stayFor,
  type StoredInvoice,
  type StoredShare,
} from './invoices.service.ts';

// The functions that automation rules use for charges and invoices.

export { addChargeFromTemplate } from './charges/charge-from-template.ts';
export { chargeInvoice, sendInvoice } from './sending/send.ts';

const isUnbilled = ({ invoiceId }: StoredShare) => !invoiceId;

/** Puts the open charges for a stay on invoices, one per payee. Returns the ids of the invoices. */
export function billStay(server: Server, call: Call, stayId: number): number[] {
  const own = itemsFor(call.store, stayId).flatMap(({ id }) => shares(call.store).by('invoiceitemId', id));
  return invoiceInBulk(server, call, own.filter(isUnbilled)).map(({ invoiceId }) => invoiceId);
}

/** Bills all open charges of the property whose period has begun. Staff decide what leads and cancelled stays owe. */
export function billAllDue(server: Server, call: Call): number[] {
  const { store, customer } = call;
  const today = todayOf(store, customer.id);
  const due = shares(store)
    .by('invoiceId', null)
    .filter((share) => {
      const item = itemOf(store, share);
      const stay = stayFor(store, item);
      return share.customerId === customer.id && item.startdate <= today && (!stay || isBooked(stay));
    });
  return invoiceInBulk(server, call, due).map(({ invoiceId }) => invoiceId);
}

/** Deletes a stay's charges that aren't on an invoice. Returns the number of deleted items. */
export function removeUnbilled(server: Server, call: Call, stayId: number): number {
  const { store } = call;
  const open = itemsFor(store, stayId).filter(({ id }) => shares(store).by('invoiceitemId', id).every(isUnbilled));
  correctCharges(server, call, open, () => {
    for (const item of open) deleteItem(server, call, item);
  });
  return open.length;
}

/** Whether an invoice was sent with this message today, with all the charges that it has now. */
export function isSentToday(store: Store, invoice: StoredInvoice, { Description }: StoredMessage): boolean {
  const { id, customerId, sentMessages } = invoice;
  const last = sentMessages.findLast((sent) => sent.Description === Description)?.messageSentOn;
  if (!last || dayIn(zoneOf(store, customerId), last) < todayOf(store, customerId)) return false;
  return shares(store)
    .by('invoiceId', id)
    .every(({ addedOn }) => !addedOn || addedOn < last);
}

export function changeTerms(
  server: Server,
  call: Call,
  { id }: StoredInvoice,
  terms: Partial<Pick<StoredInvoice, 'duedate' | 'autochargeCC'>>,
): void {
  changeInvoice(server, call, id, () => invoices(call.store).update(id, terms));
}
