/*
 * Registers the endpoints that list, create, change, void, reactivate and delete invoices, and
 * carries out the changes to existing ones. The field definitions turn the ids of a request into
 * stored records that the user may access, so the handlers work with records and check only the
 * state. An invoice doesn't hold its charges: each share points to its invoice by invoiceId, and
 * billing or releasing a charge means setting or clearing that id. Handlers check the status
 * before they write, and most writes run inside changeInvoice or correctCharges.
 */
import { InvoiceStatus } from '../../../../src/app/invoices/invoice.model.ts';
import { calculateInvoiceItem } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { minus } from '../../../../src/app/shared/money/money.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field, type Sent } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { announceChange } from '../../records/announce.service.ts';
import { linkableContacts } from '../../records/records.service.ts';
import { correctCharges } from '../changed-stays/after-correction.ts';
import { closeSettled } from '../changed-stays/charge-updates.service.ts';
import { staysOn, tellReactivated } from '../changed-stays/lost-days.ts';
import { changeInvoice, recordsOn, refusedAs, settleAttempts } from '../changes.ts';
import {
  invoiceItems,
  invoices,
  itemOf,
  ownInvoices,
  ownShares,
  payments,
  shares,
  statusNow,
  sync,
  type StoredInvoice,
  type StoredShare,
} from '../invoices.service.ts';
import { dayField } from '../setup/item-form.ts';
import { checkedTotal, checkVoidable, createInvoice, invoiceInBulk, putOnInvoice } from './billing.ts';
import { invoiceListRequest, listInvoices } from './invoice-list.ts';
import { sentInvoice } from './replies.ts';

/**
 * Sent as an id but read as the stored invoice, so an invoice that the user can't access is
 * refused before a handler runs.
 */
const invoice = field.record(ownInvoices).sentAs('invoiceId');
const duedate = dayField().optional().titled('Due Date');

/** Shares with the amounts that the user saw. */
const seenShares = field
  .list({
    chargeId: field.id(),
    invoiceId: field.id().optional(),
    price: field.number().optional(),
    tax: field.number().optional(),
  })
  .sentAs('charges');

const newInvoice = {
  payeeId: field.idOf(linkableContacts).titled('Payee'),
  duedate,
  autochargeCC: field.flag(),
  guestAutochargeCC: field.flag(),
  guestManualSendOnly: field.flag(),
  shares: seenShares,
};

/**
 * `ifSent` keeps a missing flag apart from one that is off, so a request without it leaves the
 * stored setting alone.
 */
const changedInvoice = { invoice, duedate, manualSendOnly: field.flag().ifSent(), shares: seenShares };

const movedShare = {
  share: field.record(ownShares).sentAs('chargeId'),
  target: invoice.optional(),
  // `true` adds the share to an invoice. An invoice's id removes the share from that invoice.
  setChargeToInvoice: field.unread(),
};

export function addInvoices(server: Server): void {
  const { store } = server;
  server.post('/invoices/getCustomerInvoices', 'invoices', invoiceListRequest, listInvoices);
  server.post('/invoices/getInvoice', 'invoices', { invoice }, ({ sent }) => sentInvoice(store, sent.invoice));

  // Either of the two autocharge flags is enough to switch automatic charging on. The amounts are
  // compared before createInvoice runs, so an outdated page creates nothing.
  server.post('/invoices/addInvoice/', 'invoices', newInvoice, (call) => {
    const { payeeId, duedate, autochargeCC, guestAutochargeCC, guestManualSendOnly } = call.sent;
    const terms = {
      payeeId,
      duedate,
      autochargeCC: autochargeCC || guestAutochargeCC,
      manualSendOnly: guestManualSendOnly,
    };
    return { invoiceId: createInvoice(server, call, terms, asSeen(call, call.sent.shares)).id };
  });

  server.post('/invoices/addBulkInvoices', 'invoices', { shares: seenShares }, (call) =>
    invoiceInBulk(server, call, asSeen(call, call.sent.shares)),
  );

  server.post('/invoices/updateInvoice', 'invoices', changedInvoice, (call) => updateInvoice(server, call));
  server.post('/invoices/saveCharge', 'invoices', movedShare, (call) => moveShare(server, call));

  // Voiding a void invoice again skips the check and succeeds, so a repeated request does no harm.
  // The stays are settled after the change because they have to be judged without this invoice.
  server.post('/invoices/voidInvoice', 'invoices', { invoice }, (call) => {
    const { id, isVoid } = call.sent.invoice;
    if (!isVoid) checkVoidable(store, call.sent.invoice);
    changeInvoice(server, call, id, () => invoices(store).update(id, { isVoid: true }));
    closeSettled(server, staysOn(store, id));
    return { invoiceId: id };
  });

  server.post('/invoices/voidToUnbilled', 'invoices', { invoice }, (call) => {
    const { id, isVoid } = call.sent.invoice;
    if (!isVoid) throw new Refusal(409, 'This invoice is not void');
    // Clearing sentOn and the payment link makes the invoice unbilled again, as if it had not been
    // sent. Its shares stay on it.
    changeInvoice(server, call, id, () => invoices(store).update(id, { isVoid: false, sentOn: null, stripeUrl: null }));
    tellReactivated(server, call, id);
    return { invoiceId: id };
  });

  server.post('/invoices/deleteInvoice', 'invoices', { invoice, deleteCharges: field.flag() }, (call) => {
    const { invoice, deleteCharges } = call.sent;
    checkUnbilled(store, invoice, "It can't be deleted.");
    // The records are collected while the shares still point to the invoice. Once they are
    // released or deleted, nothing would connect the invoice to them. The stay ids below are read
    // early for the same reason.
    announceChange(server, [...new Set(recordsOn(store, invoice.id))], { by: call.user });
    settleAttempts(server, invoice.id);
    const billed = shares(store).by('invoiceId', invoice.id);
    const stayIds = staysOn(store, invoice.id);
    if (deleteCharges) {
      // Several shares can belong to one item, and the set passes such an item on only once.
      const items = [...new Set(billed.map((share) => itemOf(store, share)))];
      correctCharges(server, call, items, () => {
        // Each share is looked up again by its id at the time of its deletion, inside the
        // correction.
        for (const { id } of billed) deleteShare(store, ownShares.get(call, id));
      });
    } else for (const { id } of billed) shares(store).update(id, { invoiceId: null });
    // Payments that were corrected to 0 still exist, so they are deleted too.
    for (const { id } of payments(store).by('invoiceId', invoice.id)) payments(store).remove(id);
    invoices(store).remove(invoice.id);
    closeSettled(server, stayIds);
    return { invoiceId: invoice.id };
  });
}

/** Finds the shares, and refuses if an amount differs from the one that the user saw. */
function asSeen(call: Call, seen: Sent<typeof seenShares>): StoredShare[] {
  // The amounts are compared only for shares that are on no invoice, and only if they were sent.
  // With a stored price of 400, a sent 300 is refused and a missing price passes. Billed shares go
  // through unchecked here, and the callers decide what to do with them.
  return seen.map(({ chargeId, price, tax }) => {
    const share = ownShares.get(call, chargeId);
    if (!share.invoiceId && ((price ?? share.price) !== share.price || (tax ?? share.tax) !== share.tax))
      throw new Refusal(
        409,
        `The amount of "${share.chargename}" has just changed. Search again and choose this charge again.`,
      );
    return share;
  });
}

/** Saves an invoice. It can only add shares, so shares that a colleague has added or removed meanwhile stay as they are. */
function updateInvoice(server: Server, call: Call<typeof changedInvoice>) {
  const { store, sent } = call;
  const { invoice } = sent;
  const status = statusNow(store, invoice);
  if (status === InvoiceStatus.void) throw refusedAs(status, "It can't be changed.");
  // Anything that wasn't sent keeps its stored value.
  const changes = {
    duedate: sent.duedate ?? invoice.duedate,
    manualSendOnly: sent.manualSendOnly ?? invoice.manualSendOnly,
  };
  // If the invoice has either of these references, its due date can only change while it is
  // unbilled. Sending the same date again is accepted.
  if (changes.duedate !== invoice.duedate && (invoice.stripeinvoiceId || invoice.wn_uniqueREF))
    checkUnbilled(store, invoice, "Its due date can't be changed.");
  // The invoiceId as sent tells what the page showed. A share sent with this invoice's id was
  // already on it then, so it isn't added again if a colleague has removed it since.
  const added = asSeen(
    call,
    sent.shares.filter(({ invoiceId }) => invoiceId !== invoice.id),
  );
  const after = changeInvoice(server, call, invoice.id, () => {
    putOnInvoice(store, invoice, added, new Date().toISOString());
    invoices(store).update(invoice.id, changes);
  });
  return { invoiceId: sync(store, checkedTotal(after)).id };
}

/**
 * With a target, the share is added to it. Without one, a share on an invoice is removed from it,
 * and a share on no invoice stays as it is, so the request succeeds without a change.
 */
function moveShare(server: Server, call: Call<typeof movedShare>) {
  const { store } = call;
  const { share, target, setChargeToInvoice } = call.sent;
  if (target) {
    changeInvoice(server, call, target.id, () => putOnInvoice(store, target, [share], new Date().toISOString()));
  } else if (share.invoiceId) {
    // The request has to name the invoice that the share is on now. If the share has moved
    // meanwhile, an outdated page would otherwise take it off an invoice that the user didn't see.
    if (setChargeToInvoice !== share.invoiceId)
      throw new Refusal(409, `This charge is on invoice ${share.invoiceId} now`);
    checkUnbilled(store, ownInvoices.get(call, share.invoiceId), "Its charges can't be removed.");
    changeInvoice(server, call, share.invoiceId, () => shares(store).update(share.id, { invoiceId: null }));
  }
  return { chargeId: share.id };
}

/**
 * The status is worked out at the time of the call, and the refusal combines it with the reason
 * that the caller gives.
 */
function checkUnbilled(store: Store, invoice: StoredInvoice, why: string): void {
  const status = statusNow(store, invoice);
  if (status !== InvoiceStatus.unbilled) throw refusedAs(status, why);
}

/** Deletes a share. Its item is deleted too, or reduced to the shares of the other payees. */
function deleteShare(store: Store, share: StoredShare): void {
  const item = itemOf(store, share);
  // The share is removed first, so the next line finds only the others. If none is left, the item
  // goes too.
  shares(store).remove(share.id);
  if (!shares(store).by('invoiceitemId', item.id).length) return void invoiceItems(store).remove(item.id);
  // The item's price drops by the share's, and the base price is worked out from the result: 400 -
  // 300 = 100, which is 20 a night for 5 nights.
  const { price, baseprice } = calculateInvoiceItem({ ...item, price: minus(item.price, share.price) }, 'base');
  invoiceItems(store).update(item.id, { price, baseprice });
}
