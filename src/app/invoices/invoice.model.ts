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
/** A payment would be on no invoice any more. */
export const mayBeVoided = (status: number | null | undefined, paid: number): boolean =>
  paid <= 0 && among(InvoiceStatus.sent, InvoiceStatus.pastDue)(status);
/** The amounts of its charges stay as they are. */
export const isClosed = among(InvoiceStatus.paid, InvoiceStatus.void, InvoiceStatus.refunded);
/** Nobody owes anything of it any more, whatever its total. */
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

/** What the accounting system (`qb`, `sId2`) and the payment gateways (`sId3`, `wn`) know of an invoice. */
export interface AccountingSyncInfo {
  qb_invoiceId?: number;
  qb_docNumber?: string | null;
  stripeinvoiceId?: string | null;
  /** Set once it was sent through the card gateway. */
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
  /** 3 is a payment. */
  invoicedatetypeId: number;
  invoicedatetypename: string;
  paymentdate: string;
  /** Below 0 for a refund. */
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

/** What an invoice has in the list as well as on its page. */
export interface InvoiceHead {
  /** 0 until it is saved. */
  invoiceId: number;
  /** The payee's. */
  name?: string;
  payeeId: number | null;
  createdDate: string;
  duedate?: string | null;
  invoicestatusId?: number;
  invoicestatusName?: string;
  /** 1 where the payee has a card at the gateway; `stripeACH` the same for a bank account. */
  autopayment?: number;
  stripeACH?: number;
}

export interface Invoice extends InvoiceHead, AccountingSyncInfo {
  charges: Charge[];
  payments?: InvoicePayment[];
  cmdetails?: UsedCreditMemo[];
  sentMessages?: SentInvoiceMessage[];
  autochargeCC?: number | boolean;
  manualSendOnly?: number | boolean;
  /** The settings of the record from which a new invoice comes. */
  guestAutochargeCC?: boolean | null;
  guestManualSendOnly?: boolean | null;
  guestInvoiceMessageId?: number;
  cctype?: string | null;
  ccdigits?: string | null;
  ccexp?: string | null;
  /** The update also changes the copy at the card gateway. */
  updateStripe?: boolean;
}

/** Every row of a list that the server pages says where it stands. */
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
  /** Of the payee. */
  companyname?: string;
  stripeCustomerId?: string | null;
  /** The method of payment can't be chosen. */
  payVia?: unknown;
  linked: LinkedStay[];
}

export interface BulkInvoice {
  invoiceId: number;
  name: string;
  total: number;
  createdDate: string;
  /** The charges that went on it. */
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
