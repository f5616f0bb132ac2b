import type { UsedCreditMemo } from './credit-memos/credit-memo.model';
import type { Charge } from './invoice-item.model';

export const InvoiceStatus = {
  unbilled: 1,
  sent: 2,
  paid: 3,
  pastDue: 5,
  partiallyPaid: 6,
  void: 7,
  refunded: 9,
} as const;
export type InvoiceStatus = (typeof InvoiceStatus)[keyof typeof InvoiceStatus];

const among =
  (...statuses: InvoiceStatus[]) =>
  (status: number | null | undefined): boolean =>
    statuses.includes(status as InvoiceStatus);

export const takesPayments = among(
  InvoiceStatus.unbilled,
  InvoiceStatus.sent,
  InvoiceStatus.pastDue,
  InvoiceStatus.partiallyPaid,
);
/** An invoice with payments can't be voided, because its payments would no longer belong to any invoice. */
export const mayBeVoided = (status: number | null | undefined, paid: number): boolean =>
  paid <= 0 && among(InvoiceStatus.sent, InvoiceStatus.pastDue)(status);
/** Whether the invoice is final, so the amounts of its charges no longer change. */
export const isClosed = among(InvoiceStatus.paid, InvoiceStatus.void, InvoiceStatus.refunded);
/** Whether the invoice is void or refunded, so nobody owes anything for it. */
export const isWrittenOff = among(InvoiceStatus.void, InvoiceStatus.refunded);

export const PaymentMethod = { bankAccount: 1, card: 2, cash: 3, check: 4, creditMemo: 5 } as const;

export interface InvoiceStatusEntry {
  invoicestatusId: number;
  invoicestatusName: string;
}

export interface PaymentMethodEntry {
  paymentmethodId: number;
  paymentmethodname: string;
}

/** Data about an invoice from the accounting system (`qb`, `sId2`) and the payment gateways (`sId3`, `wn`). */
export interface AccountingSyncInfo {
  qb_invoiceId?: number;
  qb_docNumber?: string | null;
  stripeinvoiceId?: string | null;
  /** Set after the invoice was sent through the card gateway. */
  stripeUrl?: string | null;
  syncInfo?: { sId2?: SyncedCopy; sId3?: SyncedCopy };
  wn_uniqueREF?: string | null;
  wn_orderId?: string | null;
  wn_status?: string | null;
}

export interface SyncedCopy {
  totalAmt: number;
  syncedOn?: string;
  stripeInvoiceMessage?: string | null;
}

export interface InvoicePayment {
  invoicepaymentId: number;
  /** The kind of entry. 3 is a payment. */
  invoicedatetypeId: number;
  invoicedatetypename: string;
  paymentdate: string;
  /** Negative for a refund. */
  paymentamount: number;
  paymentmethodId: number;
  paymentmethodname: string;
  paymentnotes?: string | null;
  sourceId?: number | null;
  sourceName?: string | null;
  cctype?: string | null;
  stripeMessage?: string | null;
  stripePaymentInfo?: string | null;
}

export interface SentInvoiceMessage {
  Description: string;
  userName: string | null;
  messageSentOn: string;
  emailRecipients?: string | null;
  emailCCRecipients?: string | null;
  emailBCCRecipients?: string | null;
  emailSubject?: string | null;
  emailText?: string | null;
  messageText?: string | null;
}

/** The fields of an invoice that both the list and the invoice page show. */
export interface InvoiceHead {
  /** 0 for a new invoice. */
  invoiceId: number;
  /** The payee's name. */
  name?: string;
  payeeId: number | null;
  createdDate: string;
  duedate?: string | null;
  invoicestatusId?: number;
  invoicestatusName?: string;
  /** 1 if the payee has a card at the gateway. `stripeACH` is 1 if the payee has a bank account there. */
  autopayment?: number;
  stripeACH?: number;
  /** Set while a stay's change waits for an answer: what the invoice bills for days that the stay has lost. */
  lostDays?: string;
}

export interface Invoice extends InvoiceHead, AccountingSyncInfo {
  charges: Charge[];
  payments?: InvoicePayment[];
  cmdetails?: UsedCreditMemo[];
  sentMessages?: SentInvoiceMessage[];
  autochargeCC?: number | boolean;
  manualSendOnly?: number | boolean;
  /** Settings of the record for which a new invoice is created. */
  guestAutochargeCC?: boolean | null;
  guestManualSendOnly?: boolean | null;
  guestInvoiceMessageId?: number;
  cctype?: string | null;
  ccdigits?: string | null;
  ccexp?: string | null;
  /** Also update the invoice at the card gateway. */
  updateStripe?: boolean;
}

/** The position of a page in a list that the server sends page by page. Each row contains it. */
export interface Paged {
  page?: number;
  perPage?: number;
  totalCount?: number;
}

export interface LinkedStay {
  customerGuestInstanceId: number;
  firstname: string;
  lastname: string;
  LocationNumber: string | null;
  buildingName: string | null;
  buildingLocation: string | null;
}

export interface InvoiceRow extends InvoiceHead, Paged {
  price: number;
  tax: number;
  total: number;
  paymentamount: number;
  /** The payee's company. */
  companyname?: string;
  stripeCustomerId?: string | null;
  /** Set if the user can't choose the payment method. */
  payVia?: unknown;
  linked: LinkedStay[];
}

export interface BulkInvoice {
  invoiceId: number;
  name: string;
  total: number;
  createdDate: string;
  /** The charges that were put on the invoice. */
  chargeIds?: number[];
}

export const amountComparisons = ['Between', 'GreaterThan', 'LessThan', 'EqualTo'] as const;

export interface InvoiceFilter {
  payeeId?: number | null;
  invoicestatusId?: number;
  invoiceId?: string;
  dateType?: 'created' | 'paid';
  startDate?: string;
  endDate?: string;
  searchByAmt?: (typeof amountComparisons)[number];
  invoiceAmount1?: string;
  invoiceAmount2?: string;
  companyId?: number[];
  companies?: { companyId?: number; companyname: string }[];
  companyIds?: number[];
  guestId?: null;
  serviceItemId?: null;
}

export type OfInvoice = Pick<Invoice, 'invoiceId'>;
