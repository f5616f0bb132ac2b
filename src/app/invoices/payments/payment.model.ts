export const PaymentGateway = { stripe: 1, worldNet: 2 } as const;

/** Where a payment was made. Only what staff have entered can be corrected. */
export const PaymentSource = { console: 1, accounting: 2, stripe: 3, worldNet: 4 } as const;

export const resetActions = ['update', 'delete'] as const;

export interface PaymentRequest {
  invoiceId: number;
  amount: unknown;
  payFull?: true;
  payViaStripe?: boolean;
  payViaWn?: boolean;
  paymentmethodId?: number | null;
  paymentnotes?: string | null;
  chargeBankAcFlag?: boolean;
  stripeInvoiceId?: string | null;
  cmIds?: number[];
  /** What the user saw as paid so far. The local server takes no payment on top of one that the user doesn't know. */
  paymentamount?: number;
  /** What the user saw as the total, where all that remains is to be paid. */
  total?: number;
}

export interface PaymentReset extends Pick<PaymentRequest, 'paymentamount'> {
  invoiceId: number;
  invoicepaymentId: number;
  resetAmount: number;
  resetAmountAction: (typeof resetActions)[number];
}

export interface RefundRequest extends Pick<PaymentRequest, 'paymentamount'> {
  invoiceId: number;
  refAmount: number;
  refundReason: string;
  payeeId: number | null;
  stripeinvoiceId?: string | null;
  wnUniqueREF?: string | null;
  qbInvoiceId?: number;
  gatewayId: unknown;
  createChargeOnRefund: boolean;
  refundfromPG: boolean;
}
