export const PaymentGateway = { stripe: 1, worldNet: 2 } as const;

/** Where a payment was entered. Only payments from the console can be corrected. */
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
  /** The paid amount that the user saw. The local server refuses a payment if it knows of more payments than the user. */
  paymentamount?: number;
  /** The total that the user saw. Sent only if the whole open amount is to be paid. */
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
