import { todayOf } from '../../platform/days.ts';
import type { Call } from '../../platform/endpoint.ts';
import type { Server } from '../../platform/server.ts';
import { isBooked } from '../records/records.service.ts';
import { invoiceInBulk } from './bills/billing.ts';
import { changeInvoice } from './changes.ts';
import {
  charges,
  invoices,
  itemOf,
  itemsFor,
  stayFor,
  type StoredCharge,
  type StoredInvoice,
} from './invoices.service.ts';
import { deleteItem } from './items/save-item.ts';

// What automation rules do with charges and invoices, in one place.

export { addChargeFromTemplate } from './items/charge-from-template.ts';
export { chargeInvoice, sendInvoice } from './sending/send.ts';

const isUnbilled = ({ invoiceId }: StoredCharge) => !invoiceId;

/** Puts the open charges for a stay on invoices, one for each payee, and gives the ids of these. */
export function billStay(server: Server, call: Call, stayId: number): number[] {
  const own = itemsFor(call.store, stayId).flatMap(({ id }) => charges(call.store).by('invoiceitemId', id));
  return invoiceInBulk(server, call, own.filter(isUnbilled)).map(({ invoiceId }) => invoiceId);
}

/** The same for all charges of the house whose time has begun. What a lead or a cancelled stay owes is for staff to say. */
export function billAllDue(server: Server, call: Call): number[] {
  const { store, customer } = call;
  const today = todayOf(store, customer.id);
  const due = charges(store)
    .by('invoiceId', null)
    .filter((charge) => {
      const item = itemOf(store, charge);
      const stay = stayFor(store, item);
      return charge.customerId === customer.id && item.startdate <= today && (!stay || isBooked(stay));
    });
  return invoiceInBulk(server, call, due).map(({ invoiceId }) => invoiceId);
}

/** Deletes what a stay has been charged and no invoice holds yet. Gives how many items that were. */
export function removeUnbilled(server: Server, call: Call, stayId: number): number {
  const { store } = call;
  const open = itemsFor(store, stayId).filter(({ id }) => charges(store).by('invoiceitemId', id).every(isUnbilled));
  for (const item of open) deleteItem(server, call, item);
  return open.length;
}

export function changeTerms(
  server: Server,
  call: Call,
  { id }: StoredInvoice,
  terms: Partial<Pick<StoredInvoice, 'duedate' | 'autochargeCC'>>,
): void {
  changeInvoice(server, call, id, () => invoices(call.store).update(id, terms));
}
