import type { Call } from '../../../platform/endpoint.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import { ownMessages } from '../../guest-messages/stored-messages.service.ts';
import { contacts, stays } from '../../records/records.service.ts';
import { invoiceInBulk } from '../bills/billing.ts';
import { invoices, itemOf, stayIdOf, type StoredShare } from '../invoices.service.ts';
import { sendInvoice } from './send.ts';

/**
 * Puts the shares of one payee on an invoice and sends it with the invoice message of their stays, or else with `messageId`.
 * It isn't sent if one of the stays has "Don't Send Automatically".
 */
export function billAndSend(server: Server, call: Call, taken: StoredShare[], messageId: number | null): void {
  const { store } = call;
  const [created] = billed(server, call, taken);
  const invoice = invoices(store).get(created?.invoiceId ?? 0);
  if (!invoice || invoice.manualSendOnly) return;
  const records = [
    ...taken.map((share) => stays(store).get(stayIdOf(itemOf(store, share)) ?? 0)),
    contacts(store).get(invoice.payeeId),
  ];
  const own = records.map((record) => record?.invoiceMessageId).find(Boolean);
  const message = ownMessages.find(call, own ?? messageId);
  if (message) sendInvoice(server, call, invoice, message);
}

/** Bills the shares. If the payee owes nothing, no invoice is created. */
function billed(...[server, call, taken]: Parameters<typeof invoiceInBulk>): ReturnType<typeof invoiceInBulk> {
  try {
    return invoiceInBulk(server, call, taken);
  } catch (failure) {
    if (failure instanceof Refusal) return [];
    throw failure;
  }
}
