import { may } from '../../../../src/app/core/session/rights.model.ts';
import { takesPayments } from '../../../../src/app/invoices/invoice.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { isStay, type Contact, type Stay } from '../../records/records.service.ts';
import { changeInvoice } from '../changes.ts';
import {
  billedStay,
  invoices,
  ownInvoices,
  payingStay,
  shares,
  sharesOn,
  statusNow,
  type StoredInvoice,
  type StoredShare,
} from '../invoices.service.ts';
import { isHeldByPayee } from './billing.ts';

type Setting = 'manualSendOnly' | 'autochargeCC';

/** Copies a changed setting of a record to its open invoices. Returns their number. */
export function handOnSetting(server: Server, call: Call, record: Stay | Contact, key: Setting): number {
  const { store } = call;
  if (!may(call.user, 'invoices')) return 0;
  const ids = isStay(record) ? { stayId: record.id, contactId: null } : { stayId: null, contactId: record.id };
  const own = sharesOn(store, ids);
  // If a main guest pays only for members, no charge of the invoice is on the page of the main stay.
  const paid = isStay(record) ? invoices(store).by('payeeId', record.contactId) : [];
  const concerned = [...new Set([...own.map(({ invoiceId }) => invoiceId), ...paid.map(({ id }) => id)])]
    .flatMap((id) => ownInvoices.find(call, id) ?? [])
    .filter((invoice) => invoice[key] !== record[key] && takesPayments(statusNow(store, invoice)))
    .filter((invoice) => takesOver(store, invoice, record, { key, own }));
  for (const { id } of concerned)
    changeInvoice(server, call, id, () => invoices(store).update(id, { [key]: record[key] }));
  return concerned.length;
}

/**
 * Whether an open invoice takes over the changed setting of a record. `own` are the shares on the page of the record.
 *
 * If a main guest pays for a group, the settings of the main stay count. That of a member is taken over only if the main stay has the
 * same one. This corrects an invoice that was made by hand with the former setting of the member.
 */
function takesOver(
  store: Store,
  { id, payeeId }: StoredInvoice,
  record: Stay | Contact,
  { key, own }: { key: Setting; own: StoredShare[] },
): boolean {
  const billed = shares(store).by('invoiceId', id);
  const isOwn = (share: StoredShare) => own.includes(share);
  if (!isStay(record)) return billed.every(isOwn);
  // If the payee has several rooms, an invoice for them is sent only after all are released.
  if (key === 'manualSendOnly' && !record[key] && isHeldByPayee(store, payeeId, billed)) return false;
  const about = billedStay(store, id);
  if (!about) return billed.every(isOwn);
  // An invoice for the second room of the main guest is about this room, but was made with the settings of the main stay.
  if ([about, ...billed.map((share) => payingStay(store, share))].some((stay) => stay?.id === record.id)) return true;
  const isSecondRoom = about.contactId === record.contactId;
  return about[key] === record[key] && (isSecondRoom ? billed.some(isOwn) : billed.every(isOwn));
}
