import { may } from '../../../../src/app/core/session/rights.model.ts';
import { takesPayments } from '../../../../src/app/invoices/invoice.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import { isStay, type Contact, type Stay } from '../../records/records.service.ts';
import { changeInvoice } from '../changes.ts';
import { billedStay, invoices, ownInvoices, shares, sharesOn, statusNow } from '../invoices.service.ts';

/**
 * Copies a changed setting of a record to its open invoices, if these are about no other record. Returns their number. What a main
 * guest pays for the group has the settings of the main stay, not those of a member.
 */
export function handOnSetting(
  server: Server,
  call: Call,
  record: Stay | Contact,
  key: 'manualSendOnly' | 'autochargeCC',
): number {
  const { store } = call;
  if (!may(call.user, 'invoices')) return 0;
  const ids = isStay(record) ? { stayId: record.id, contactId: null } : { stayId: null, contactId: record.id };
  const own = sharesOn(store, ids);
  const paid = isStay(record) ? invoices(store).by('payeeId', record.contactId) : [];
  const isOnlyAbout = (invoiceId: number) =>
    isStay(record)
      ? billedStay(store, invoiceId)?.id === record.id
      : shares(store)
          .by('invoiceId', invoiceId)
          .every((share) => own.includes(share));
  const concerned = [...new Set([...own.map(({ invoiceId }) => invoiceId), ...paid.map(({ id }) => id)])]
    .flatMap((id) => ownInvoices.find(call, id) ?? [])
    .filter((invoice) => invoice[key] !== record[key] && takesPayments(statusNow(store, invoice)))
    .filter(({ id }) => isOnlyAbout(id));
  for (const { id } of concerned)
    changeInvoice(server, call, id, () => invoices(store).update(id, { [key]: record[key] }));
  return concerned.length;
}
