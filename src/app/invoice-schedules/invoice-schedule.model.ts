import type { PayeeOption } from '../invoices/invoice-item.model.ts';

export const PaymentFrequency = { weekly: 1, biWeekly: 2, monthly: 3, atDeparture: 4 } as const;

export interface PaymentFrequencyType {
  paymentfrequencytypeId: number;
  paymentfrequencytypename: string;
}

/** When invoices are sent to a payee. */
export interface InvoiceSchedule {
  invoicescheduleId?: number;
  /** If set, the payees are the guests, for themselves and their group, and `userId` is ignored. */
  guestschedule?: boolean | number;
  /** The payee, not the signed-in user. */
  userId?: number | null;
  userName?: string | null;
  paymentfrequencytypeId?: number | null;
  paymentfrequencytypename?: string | null;
  dayofinterval?: number | null;
  startdate: string;
  enddate: string;
  /** "HH:mm" */
  sendinvoicetime: string;
  sendinvoicemessageId?: number | null;
}

/** A payee with open charges, but without an invoice schedule. */
export interface PayeeWithoutSchedule extends PayeeOption {
  companyname: string | null;
  openAmount: number;
}

const weekdays = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'].map((text, value) => ({
  value,
  text,
}));
const daysOfMonth = Array.from({ length: 30 }, (_day, index) => ({ value: index + 1, text: `${index + 1}` }));

/** The days that the user can choose for `dayofinterval`. Undefined if the frequency needs no day. */
export function daysOf(frequency: number | null | undefined): { value: number; text: string }[] | undefined {
  if (frequency === PaymentFrequency.monthly) return daysOfMonth;
  return frequency === PaymentFrequency.weekly || frequency === PaymentFrequency.biWeekly ? weekdays : undefined;
}
