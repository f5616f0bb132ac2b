import type { PayeeOption } from '../invoice-item.model.ts';

export const PaymentFrequency = { weekly: 1, biWeekly: 2, monthly: 3, atDeparture: 4 } as const;

export interface PaymentFrequencyType {
  paymentfrequencytypeId: number;
  paymentfrequencytypename: string;
}

/** When one payee is sent invoices. */
export interface InvoiceSchedule {
  invoicescheduleId?: number;
  /** The guest is the payee; then `userId` means nothing. */
  guestschedule?: boolean | number;
  /** The payee, not who is signed in. */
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

/** A payee with open charges that no schedule invoices. */
export interface PayeeWithoutSchedule extends PayeeOption {
  companyname: string | null;
  openAmount: number;
}

const weekdays = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'].map((text, value) => ({
  value,
  text,
}));
const daysOfMonth = Array.from({ length: 30 }, (_day, index) => ({ value: index + 1, text: `${index + 1}` }));

/** What `dayofinterval` can be; other frequencies ask for no day. */
export function daysOf(frequency: number | null | undefined): { value: number; text: string }[] | undefined {
  if (frequency === PaymentFrequency.monthly) return daysOfMonth;
  return frequency === PaymentFrequency.weekly || frequency === PaymentFrequency.biWeekly ? weekdays : undefined;
}
