import type { Call } from '../../../platform/endpoint.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import { ownMessages } from '../../guest-messages/stored-messages.service.ts';
import { contacts } from '../../records/records.service.ts';
import { invoiceInBulk, type SettingsOf } from '../bills/billing.ts';
import { invoices, type StoredShare } from '../invoices.service.ts';
import { sendInvoice } from './send.ts';

/**
 * Puts the shares of one payee on an invoice and sends it with the invoice message of the stays that `settingsOf` finds, or else
 * with `messageId`. It isn't sent if one of these stays has "Don't Send Automatically".
 */
export function billAndSend(
  server: Server,
  call: Call,
  taken: StoredShare[],
  settingsOf: SettingsOf,
  messageId: number | null,
): void {
  const { store } = call;
  const [created] = billed(server, call, taken, settingsOf);
  const invoice = invoices(store).get(created?.invoiceId ?? 0);
  if (!invoice || invoice.manualSendOnly) return;
  const records = [...taken.map((share) => settingsOf(store, share)), contacts(store).get(invoice.payeeId)];
  const own = records.map((record) => record?.invoiceMessageId).find(Boolean);
  const message = ownMessages.find(call, own ?? messageId);
  if (message) sendInvoice(server, call, invoice, message);
}

/** Bills the shares. If the payee owes nothing, no invoice is created. */
function billed(...bulk: Parameters<typeof invoiceInBulk>): ReturnType<typeof invoiceInBulk> {
  try {
    return invoiceInBulk(...bulk);
  } catch (failure) {
    if (failure instanceof Refusal) return [];
    throw failure;
  }
}
