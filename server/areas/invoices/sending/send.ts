import type { MessageAttachment } from '../../../../src/app/guest-messages/message.model.ts';
import { CustomerMessageType } from '../../../../src/app/guest-messages/stored-message.model.ts';
import {
  InvoiceStatus,
  PaymentMethod,
  takesPayments,
  type SentInvoiceMessage,
} from '../../../../src/app/invoices/invoice.model.ts';
import { demand, type Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import { asSentence, Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { attachPage, messageAttachments } from '../../files/attachments.service.ts';
import { addOccasions, invoiceOccasion, type Occasion } from '../../guest-messages/occasions.service.ts';
import { aboutRecord, type About } from '../../guest-messages/render.service.ts';
import { previewOf, sendStored } from '../../guest-messages/send.service.ts';
import { ownMessages, type StoredMessage } from '../../guest-messages/stored-messages.service.ts';
import { contacts, isStay, personName } from '../../records/records.service.ts';
import { fullName } from '../../staff/staff.service.ts';
import { checkedTotal, checkVoidable } from '../bills/billing.ts';
import { lostDaysOn } from '../changed-stays/lost-days.ts';
import { changeInvoice, refusedAs, settleAttempts, tellAttempt } from '../changes.ts';
import {
  billedStay,
  gatewayPage,
  invoices,
  ownInvoices,
  statusNow,
  unpaidInvoices,
  type StoredInvoice,
} from '../invoices.service.ts';
import { pay } from '../payments/pay.ts';
import { invoicePage } from './document.ts';

const request = {
  invoice: field.record(ownInvoices).sentAs('invoiceId'),
  message: field.record(ownMessages).optional().sentAs('customerMessageId'),
  voidInvoice: field.flag(),
};

/** Requests for sending invoices. The invoice becomes a message to its payee, which the general message request sends. */
export function addSending(server: Server): void {
  server.post('/invoices/previewInvoice', 'invoices', request, (call) => preview(server, call));
  invoiceOccasion(server).of = (call, invoiceId, message, { attachmentList, timesSent }) => {
    demand(call.user, 'invoices');
    const invoice = ownInvoices.get(call, invoiceId);
    checkPages(call.store, invoice, attachmentList);
    const last = invoice.sentMessages.at(-1);
    if (last && timesSent !== null && timesSent < invoice.sentMessages.length)
      throw new Refusal(409, `${last.userName} has just sent this invoice`);
    return occasionOf(server, call, invoice, message);
  };

  addOccasions(server, CustomerMessageType.invoice, (call, record, message, seen) => {
    demand(call.user, 'invoices');
    const { store } = call;
    const due = unpaidInvoices(store, record).filter(ownInvoices.reachedBy(call));
    if (!due.length) throw new Refusal(400, `This ${isStay(record) ? 'stay' : 'contact'} has no unpaid invoice`);

    if (!seen)
      return due.map((invoice) => ({
        ...occasionOf(server, call, invoice, message),
        // For automation rules, `sendInvoice` attaches the page after it has charged the card.
        ...(call.user.id > 0 && { attachments: [attachedInvoice(call, invoice)] }),
      }));

    // Each message contains its own invoice. If the user has removed an invoice from the preview, it isn't sent.
    const pageOf = ({ messageAttachmentId }: MessageAttachment) =>
      messageAttachments(store).get(messageAttachmentId ?? 0)?.invoiceId;
    const shown = new Set(seen.flatMap((attachment) => pageOf(attachment) ?? []));
    if (!shown.size) throw new Refusal(400, 'Somebody has removed the invoice from this message. Attach it again.');
    return [...shown].map((id) => {
      const invoice = due.find((invoice) => invoice.id === id);
      if (!invoice) throw new Refusal(409, hasChanged);
      checkPages(store, invoice, seen);
      const { edits, ...rest } = occasionOf(server, call, invoice, message);
      const attachments = seen.filter((attachment) => [undefined, id].includes(pageOf(attachment)));
      return { ...rest, edits: { ...edits, attachments } };
    });
  });
}

const occasionOf = (server: Server, call: Call, invoice: StoredInvoice, message: StoredMessage): Occasion => ({
  name: `invoice ${invoice.id}`,
  about: aboutInvoice(call, invoice),
  edits: { onSent: (details: object) => noteSent(server, call, invoice.id, message, details) },
});

/**
 * Sends an invoice automatically. With "Auto Charge", the card is charged first, so that the letter asks only for the remaining
 * amount. This happens even if the payee can't get the letter. If nobody gets it, adds the reason to the journey and returns
 * false. If the card has paid everything, the letter is a receipt. A reminder isn't sent then, which is no failure.
 */
export function sendInvoice(
  server: Server,
  call: Call,
  before: StoredInvoice,
  message: StoredMessage,
  isReminder = false,
): boolean {
  const { store } = server;
  if (before.autochargeCC || Number(message.autoChargeInvoice)) chargeInvoice(server, call, before);
  const invoice = invoices(store).get(before.id)!;
  const isOpen = takesPayments(statusNow(store, invoice));
  if (isReminder && !isOpen) return true;
  const { about, edits } = occasionOf(server, call, invoice, message);
  const attachments = [attachedInvoice(call, invoice)];
  const { success, fail } = sendStored(server, message, about, {
    overrideSendLimit: true,
    edits: { ...edits, isByItself: true },
    attachments,
  });
  if (!success.length && isOpen) {
    const reasons = fail.map(({ message: why }) => why.replace('Not sent: ', '')).join(', ');
    const advice = `${payeeInWords(about)} Please correct this, and then send the invoice from its page.`;
    tellAttempt(server, about, 'send', `Invoice ${invoice.id} was not sent: ${reasons}. ${advice}`);
  }
  return success.length > 0;
}

/** A journey entry names the payee, because it can be on the stay of another guest whose charges are on the invoice. */
const payeeInWords = ({ payee }: About): string => `The payee is ${personName(payee!)}.`;

/**
 * Charges the open amount of an invoice to the stored card. If the card is refused, adds the reason to the journey and returns
 * false.
 */
export function chargeInvoice(server: Server, call: Call, { id }: StoredInvoice): boolean {
  const { store } = server;
  const invoice = invoices(store).get(id)!;
  const about = aboutInvoice(call, invoice);
  if (!takesPayments(statusNow(store, invoice))) return false;
  const isTooLong = Boolean(lostDaysOn(store, invoice.id));
  const failure = isTooLong
    ? 'It bills days that the stay no longer has'
    : pay(server, call, { invoice, paymentmethodId: PaymentMethod.card, payFull: 1, payViaStripe: 1 });
  const wayOut = isTooLong
    ? 'Somebody who may see the charges has to correct it under "Payments" on the guest\'s page, and then charge the card.'
    : 'Open the invoice to charge another card, or ask for the payment.';
  if (failure)
    tellAttempt(
      server,
      about,
      'charge',
      `Invoice ${invoice.id} was not paid by card. ${asSentence(failure)} ${payeeInWords(about)} ${wayOut}`,
    );
  return !failure;
}

const attachedInvoice = ({ store, user }: Call, invoice: StoredInvoice, isVoid = false): MessageAttachment =>
  attachPage(store, {
    customerId: invoice.customerId,
    userId: user.id,
    fileName: `Invoice ${invoice.id}`,
    html: invoicePage(store, invoice, isVoid),
    invoiceId: invoice.id,
  });

const hasChanged =
  'The invoice has changed since you opened this message. Cancel the message and send the invoice again.';

/** Refuses if the invoice has changed since its message was opened. Otherwise the payee would get old amounts. */
function checkPages(store: Store, invoice: StoredInvoice, attachments: MessageAttachment[]): void {
  const pages = [false, true].map((isVoid) => invoicePage(store, invoice, isVoid));
  for (const { messageAttachmentId } of attachments) {
    const attached = messageAttachments(store).get(messageAttachmentId ?? 0);
    if (attached?.invoiceId === invoice.id && !pages.includes(attached.html!)) throw new Refusal(409, hasChanged);
  }
}

/** The recipient data of an invoice message: the stay that the invoice bills, or else the payee. */
function aboutInvoice(call: Call, invoice: StoredInvoice): About {
  const { store } = call;
  if (invoice.isVoid) throw refusedAs(InvoiceStatus.void, "It can't be sent.");
  checkedTotal(invoice);
  const payee = contacts(store).get(invoice.payeeId)!;
  return { ...aboutRecord(store, call, billedStay(store, invoice.id) ?? payee), payee, invoice };
}

const voidNote = 'Invoice [invoice.number] for [invoice.total] has been voided. Nothing is due on it.';
const voidTexts = {
  emailSubject: 'Invoice [invoice.number] from [customer.name] is void',
  emailText: `<p>Dear [payee.name],</p><p>${voidNote}</p><p>[customer.name]</p>`,
  messageText: voidNote,
  conciergeText: voidNote,
  attachments: [],
};

function preview(server: Server, call: Call<typeof request>) {
  const { store, sent } = call;
  const { invoice, voidInvoice } = sent;
  if (voidInvoice) checkVoidable(store, invoice);
  // The message about a void invoice has a fixed text. The stored message is needed only for recipients and sender.
  const message = sent.message ?? (voidInvoice ? ownMessages.list(call).find(isForInvoices) : undefined);
  if (!message || !isForInvoices(message))
    throw new Refusal(
      400,
      voidInvoice ? 'No invoice message exists. Add one under Manage, Messages.' : 'Choose an invoice message',
    );

  const about = aboutInvoice(call, invoice);
  const shown = previewOf(server, voidInvoice ? { ...message, ...voidTexts } : message, about);
  const pdf = attachedInvoice(call, invoice, Boolean(voidInvoice));
  return {
    ...shown,
    attachmentList: [...(shown.attachmentList ?? []), pdf],
    guestMasterId: invoice.payeeId,
    // Ignores the sending limit per stay, because it would stop the second invoice of a stay.
    overrideSendLimit: true,
  };
}

const isForInvoices = ({ refCustomerMessageTypeId, messageStatus }: StoredMessage): boolean =>
  Number(refCustomerMessageTypeId) === CustomerMessageType.invoice && Number(messageStatus) === 1;

function noteSent(
  server: Server,
  call: Call,
  id: number,
  message: StoredMessage,
  details: Partial<SentInvoiceMessage>,
): void {
  const { store, user } = call;
  const invoice = invoices(store).get(id)!;
  const { emailRecipients, emailCCRecipients, emailBCCRecipients, emailSubject, emailText, messageText } = details;
  const now = new Date().toISOString();
  const entry: SentInvoiceMessage = {
    Description: message.Description,
    userName: fullName(store, user.id) || call.customer.name,
    messageSentOn: now,
    emailRecipients,
    emailCCRecipients,
    emailBCCRecipients,
    emailSubject,
    emailText,
    messageText,
  };
  settleAttempts(server, id, ['send']);
  const isBilled = !invoice.sentOn && Boolean(Number(message.forceinvoicestatus));
  const goesByGateway = invoice.stripeinvoiceId && Number(contacts(store).get(invoice.payeeId)!.stripeCustomer);
  changeInvoice(server, call, id, () =>
    invoices(store).update(id, {
      sentMessages: [...invoice.sentMessages, entry],
      ...(isBilled && { sentOn: now, stripeUrl: goesByGateway ? gatewayPage(id) : null }),
    }),
  );
}
