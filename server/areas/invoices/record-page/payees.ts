/*
 * Reads and changes who pays for a stay or contact and on what terms, and moves open charges to
 * another payee. Payment terms are kept in a separate record for both kinds, while the default
 * payee of a stay is kept in the stay. Reading and saving hide this difference behind one reply.
 * Both kinds of change end by announcing the records concerned, so that others see them.
 */
import type { DefaultPayee } from '../../../../src/app/invoices/schedule.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { paymentTerms } from '../../companies/companies.service.ts';
import { changesOf, writeHistory } from '../../history/history.service.ts';
import { announceChange } from '../../records/announce.service.ts';
import {
  anyContacts,
  contactName,
  linkableContacts,
  stays,
  type Contact,
  type Stay,
} from '../../records/records.service.ts';
import { recordsOf } from '../changes.ts';
import { payeeAmong } from '../charges/save-item.ts';
import { invoiceItems, itemOf, ownShares, personOf, shares } from '../invoices.service.ts';
import { checkNamed } from '../pricing/payees.ts';
import { recordTerms, termsOf } from '../pricing/terms.service.ts';
import { idsOf, ofRecord } from '../setup/billed-record.ts';

/**
 * The titles also serve the history, which compares old and new values by these fields.
 */
const terms = {
  // Access to the payee is checked only if it changes.
  defaultpayeeId: field
    .id()
    .optional()
    .titled('Default Payee', (id, store) => contactName(store, id)),
  paymenttermId: field.choice(paymentTerms, 'paymenttermId', 'paymenttermname').optional().titled('Payment Term'),
};
const changedTerms = { stay: ofRecord.stay, contact: ofRecord.contact.sentAs('guestMasterId'), ...terms };

const movedShares = {
  shares: field.list({ share: field.record(ownShares).sentAs('chargeId') }).sentAs('charges'),
  // In this request, `userId` means a contact. Without one, each guest pays for their own items.
  payeeId: field.idOf(anyContacts).optional().sentAs('userId').titled('Payee'),
};

export function addPayees(server: Server): void {
  server.post('/invoices/getPaymentTerms', 'invoices', () => paymentTerms);
  server.post('/invoices/getGuestDefaultPayee', 'invoices', ofRecord, ({ store, sent }) => defaultPayee(store, sent));
  server.post('/invoices/saveGuestDefaultPayee', 'invoices', changedTerms, (call) => saveTerms(server, call));
  server.post('/invoices/updateChargePayees', 'invoices', movedShares, (call) => moveShares(server, call));
}

/**
 * For a stay the payee comes from the stay, even if that is null and terms are stored. For a
 * contact it comes from the stored terms. Both values are null if nothing was saved yet.
 */
function defaultPayee(store: Store, record: { stay: Stay | null; contact: Contact | null }): DefaultPayee {
  const stored = termsOf(store, idsOf(record));
  return { defaultpayeeId: (record.stay ?? stored)?.payeeId ?? null, paymenttermId: stored?.paymenttermId ?? null };
}

function saveTerms(server: Server, call: Call<typeof changedTerms>): DefaultPayee {
  const { store, sent } = call;
  const { stay, defaultpayeeId, paymenttermId } = sent;
  // The old values have to be read before the updates below, because both the access check and the
  // history compare with them.
  const [ids, before, after] = [idsOf(sent), defaultPayee(store, sent), { defaultpayeeId, paymenttermId }];
  linkableContacts.checkChoice(call, defaultpayeeId, before.defaultpayeeId);

  // A stay's payee is written as null here, so that the stay remains its only source.
  const [stored, values] = [termsOf(store, ids), { paymenttermId, payeeId: stay ? null : defaultpayeeId }];
  // Updating an existing record keeps one per stay or contact, which matters because termsOf reads
  // just the first.
  if (stored) recordTerms(store).update(stored.id, values);
  else recordTerms(store).insert({ customerId: call.customer.id, ...ids, ...values });
  // A stay is updated and its new version used from here on. A contact has no change of its own,
  // so the history gets the same contact as old and new record.
  const record = stay ? stays(store).update(stay.id, { payeeId: defaultpayeeId }) : sent.contact!;
  writeHistory(call, stay ? 'stay' : 'contact', stay ?? record, record, changesOf(store, terms, before, after));
  announceChange(server, [record], { by: call.user });
  return after;
}

function moveShares(server: Server, call: Call<typeof movedShares>) {
  const { store, sent } = call;
  for (const { share } of sent.shares) {
    // The payee of a billed share is fixed by its invoice, so the request is refused with a
    // conflict.
    if (share.invoiceId) throw new Refusal(409, `"${share.chargename}" is on invoice ${share.invoiceId} already`);
    const item = itemOf(store, share);
    checkNamed(call, item, [sent], [share]);
    // The chosen payee comes first, then the person of the item, and if there is none the share
    // keeps its payee. One request without a payee can thus give different payees to different
    // items.
    const payeeId = sent.payeeId ?? personOf(store, item) ?? share.payeeId;
    shares(store).update(share.id, { payeeId });
    // The item's own payee follows from all its shares, so it is worked out after the share was
    // updated and read anew from the store.
    invoiceItems(store).update(item.id, { payeeId: payeeAmong(shares(store).by('invoiceitemId', item.id), item) });
  }
  // Collected after all moves, so that the records are derived from the items with their new
  // payees.
  const concerned = sent.shares.flatMap(({ share }) => recordsOf(store, itemOf(store, share)));
  // Several shares may lead to the same record, and the Set drops the repetitions.
  announceChange(server, [...new Set(concerned)], { by: call.user });
  return { updatedCount: sent.shares.length };
}
