import { InvoiceStatus, takesPayments } from '../../../../../src/app/invoices/invoice.model.ts';
import { ownMessages } from '../../../guest-messages/stored-messages.service.ts';
import {
  addChargeFromTemplate,
  billAllDue,
  billStay,
  chargeInvoice,
  isSentToday,
  removeUnbilled,
  sendInvoice,
} from '../../../invoices/automation.service.ts';
import { updateCharges } from '../../../invoices/changed-stays/charge-updates.service.ts';
import {
  billedStay,
  invoices,
  statusNow,
  type StoredInvoice,
  sync,
  unpaidInvoices,
} from '../../../invoices/invoices.service.ts';
import { billByRoom, stopBillingByRoom } from '../../../invoices/room-billing/room-schedules.service.ts';
import { ownItemTemplates } from '../../../invoices/setup/setup.service.ts';
import { type ActionCall, affected, needed, NothingToDo, type Perform } from './action-call.ts';

/**
 * The unpaid invoices of the record, or of the whole property if the action has no record. A rule about an invoice is about this
 * invoice only, even if its action names the guest.
 */
export function dueInvoices({ call, record, kind }: ActionCall): StoredInvoice[] {
  const { store, customer } = call;
  const isDue = (invoice: StoredInvoice) => takesPayments(statusNow(store, invoice)) && invoice.total > 0;
  if (record.invoice || kind === 'invoice') return [invoices(store).get(needed(record, 'invoice').id)!].filter(isDue);
  if (kind) return unpaidInvoices(store, record.stay ?? needed(record, 'contact'));
  return invoices(store).by('customerId', customer.id).filter(isDue);
}

/** Processes each invoice, and returns those for which it worked. */
function forEach(due: StoredInvoice[], work: (invoice: StoredInvoice) => boolean) {
  if (!due.length) throw new NothingToDo('No invoice waits to be paid');
  const invoiceIds = due.filter(work).map(({ id }) => id);
  return invoiceIds.length ? { invoiceIds } : undefined;
}

/** Charges the stored cards. Without a record, only payees with "Auto Charge" are charged. */
export const chargeCards: Perform = (of) =>
  forEach(
    dueInvoices(of).filter(({ autochargeCC }) => of.kind || autochargeCC),
    (invoice) => chargeInvoice(of.server, of.call, invoice),
  );

/** Only rules about invoices send reminders, and only for those that are past due. */
const isToRemind = ({ call, record }: ActionCall, invoice: StoredInvoice): boolean =>
  record.invoice !== undefined && statusNow(call.store, invoice) === InvoiceStatus.pastDue;

/** Sends each invoice with the message of the action. All invoices that rules send are sent here. */
export function sendEach(of: ActionCall, due: StoredInvoice[]) {
  const { server, call, action, record } = of;
  const { store } = call;
  const message = ownMessages.get(call, action.customermessageId!);
  // The invoice of a family is found for each member who leaves.
  const isForOther = ({ id }: StoredInvoice) =>
    !record.invoice && record.stay !== undefined && billedStay(store, id)?.id !== record.stay.id;
  const sent = forEach(
    due.filter((invoice) => !invoice.manualSendOnly && !(isForOther(invoice) && isSentToday(store, invoice, message))),
    (invoice) => sendInvoice(server, call, invoice, message, isToRemind(of, invoice)),
  );
  const hasLetter = due.some(({ id, sentMessages }) => invoices(store).get(id)!.sentMessages !== sentMessages);
  return sent && { ...sent, messageId: hasLetter ? message.id : null };
}

/** Sends invoices that were never sent, and reminders. */
export const sendInvoices: Perform = (of) =>
  sendEach(
    of,
    dueInvoices(of).filter((invoice) => !invoice.sentMessages.length || isToRemind(of, invoice)),
  );

export const createInvoices: Perform = ({ server, call, record }) =>
  made(billStay(server, call, needed(record, 'stay').id));

export const createDueInvoices: Perform = ({ server, call }) => made(billAllDue(server, call));

/** Returns undefined instead of refusing. A refusal would roll back the notes about charges that could not be billed. */
const made = (invoiceIds: number[]) => (invoiceIds.length ? { invoiceIds } : undefined);

export const removeUnbilledItems: Perform = (of) => {
  if (!removeUnbilled(of.server, of.call, needed(of.record, 'stay').id))
    throw new NothingToDo('All charges are billed');
  return affected(of);
};

export const addCharge: Perform = (of) => {
  const { server, call, action, record } = of;
  const template = ownItemTemplates.get(call, action.invoiceitemtemplateId!);
  addChargeFromTemplate(server, call, template, record.stay ?? needed(record, 'contact'));
  return affected(of);
};

/** Updates the charges of a stay to its present prices and dates. */
export const repriceItems: Perform = (of) => {
  if (!updateCharges(of.server, of.call, needed(of.record, 'stay').id))
    throw new NothingToDo('The charges are up to date');
  return affected(of);
};

export const syncInvoice: Perform = (of) => {
  sync(of.call.store, needed(of.record, 'invoice'));
  return affected(of);
};

/** Adds or removes the schedules that belong to the room's rates. For most stays there is nothing to change. */
export const scheduleByRoom: Perform = (of) => {
  const { server, action, record } = of;
  const stay = needed(record, 'stay');
  const isChanged = action.addinvoiceitemscheduler ? billByRoom(server, stay) : stopBillingByRoom(server, stay);
  return isChanged ? affected(of) : undefined;
};
