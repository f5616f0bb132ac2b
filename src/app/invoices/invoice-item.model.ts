import type { Paged } from './invoice.model';

export interface TaxPlace {
  city: string | null;
  state: string | null;
  zip: string | null;
  countryId?: number | null;
}

/** A tax that applies at certain places. Its amount is a percentage, or an amount per night or per day. */
export interface TaxRate {
  taxrateId: number;
  taxratetypeId: number;
  taxrateTypeName?: string;
  /** Stored as a factor: 0.06 means 6%. */
  taxratepercentage?: number | null;
  taxratenightly?: number | null;
  taxratedaily?: number | null;
  /** The number of days after which a long stay no longer pays this tax. */
  taxableThreshold?: number | null;
  locations?: TaxPlace[];
  roomTypes?: number[];
  roomTypeNames?: string[];
  expired?: boolean;
  /** On a charge: the taxed days of its period. If only a part is taxed, `end` is the first day without tax. */
  taxable?: { days: number; range?: { start: string; end: string } };
  nonTaxable?: { days: number };
  tax?: number;
  /** True if only a part of the price is taxed. */
  adjusted?: boolean;
}

/** The share of an item that one payee pays. Invoices consist of charges. */
export interface Charge {
  chargeId?: number;
  invoiceitemId?: number;
  invoiceitemname?: string;
  chargename: string;
  comment?: string | null;
  price: number;
  tax: number;
  payeeId: number | null;
  payeeName?: string;
  /** The period of its item, as `shownEnd` tells it. */
  startdate?: string | null;
  enddate?: string | null;
  /** The guest for whom the item is. Only charges on an invoice have it. */
  name?: string;
  /** Null while the charge is unbilled. */
  invoiceId?: number | null;
  invoicestatusId?: number;
  invoicestatusName?: string;
  invoicedDate?: string;
  invoiceSent?: string | null;
  paidon?: string | null;
  /** `locationrates`: all taxes for the place and the period. `taxrates`: those of them that apply to the item. */
  locationrates?: TaxRate[];
  taxrates?: TaxRate[];
  /** `true` puts the charge on the invoice `invoiceId`. An invoice's id removes the charge from that invoice. */
  setChargeToInvoice?: true | number;
  /** True while the charge has been added to the open invoice, but not saved. */
  lnkedInvoice?: boolean;
  selected?: boolean;
}

/** The values from which price and taxes are calculated. The time of day in the dates is ignored. */
export interface Priced {
  pricetypeId?: number | null;
  baseprice?: number | null;
  quantity?: number | null;
  price: number;
  startdate?: string | null;
  enddate?: string | null;
  /** If the item is a part of a longer period: the last day of the whole period. */
  invoiceenddate?: string | null;
  taxratetypeIds?: readonly number[] | null;
}

/** Something that is billed for a period, e.g. a month's rent. Its price is the sum of the prices of its charges. */
export interface InvoiceItem extends Priced, Paged {
  /** 0 for a new item. */
  invoiceitemId?: number;
  invoiceitemname: string;
  /** The name of the stay or contact. */
  name?: string;
  customerguestinstanceId?: number | null;
  guestMasterId?: number | null;
  guestmasterId?: number | null;
  assignedguestinstanceId?: number | null;
  payeeId?: number | null;
  ratetypeId?: number | null;
  /** The sum of the charges' prices. `tax` is the sum of their taxes. */
  total?: number;
  tax?: number;
  taxable?: boolean;
  taxrates?: { reftaxratetypeId: number; taxrateTypeName: string; tax: number }[];
  invoicestartdate?: string | null;
  financiallist?: number[] | null;
  invoiceitemtemplateId?: number | null;
  invoiceItemTemplateId?: number | null;
  invoiceitemscheduleId?: number | null;
  /** Set on each part of an item that was split where a tax ends. See `splitAtThresholds`. */
  taxableThreshold?: number | null;
  comment?: string | null;
  customerId?: number;
  createdDate?: string;
  source?: string;
  charges: Charge[];
  /** Set when the stay has changed and nobody has decided yet whether the item follows: the number of that change. */
  outdatedBy?: number;
  /** Set with `outdatedBy` if no charge can follow the change. Each line names something that is unbilled or wrongly billed. */
  staysAsItIs?: string;
  /** Set with `staysAsItIs` if invoices bill days that the stay has lost. */
  correction?: InvoiceCorrection;
  /** True if the stay was cancelled. */
  isCancelled?: boolean;
  /** True if the dialog saves a scheduled item, for the period from `startDate` to `endDate`. */
  template?: boolean;
  startDate?: string;
  endDate?: string;
  /** True if the dialog starts by filling the item from its template. */
  autoTemplate?: boolean;
  /** The dates that the dialog enters for the user, because the stay has changed. */
  correctDates?: InvoiceCorrection['shorten'];
}

/** How to correct invoices that bill days which a stay has lost. */
export interface InvoiceCorrection {
  /** The price of these days, with taxes. */
  amount: number;
  /** The charge to shorten, with its right dates. Without it, the server can credit the amount on the invoices. */
  shorten?: {
    invoiceitemId: number;
    startdate: string;
    enddate: string;
    invoiceenddate: string | null;
  };
}

/** Asks for the taxes of a charge. `pricetypeId` and `invoiceenddate` decide whether the last day is billed. */
export interface TaxedPeriod extends Pick<InvoiceItem, 'customerguestinstanceId' | 'pricetypeId' | 'invoiceenddate'> {
  startDate: string;
  endDate: string;
  payeeId: number;
}

export interface SavedItem {
  invoiceitemId?: number;
  /** Not empty if a charge has no payee. The item was not saved then. */
  payeeCheck?: string | unknown[] | null;
}

export interface PayeeOption {
  payeeId: number;
  firstName: string;
  lastName: string;
}

export interface SearchOption {
  label: string;
  value: number;
}

export const paymentStates = ['unpaid', 'partially', 'fully'] as const;

export interface ChargeFilter {
  onlyUnbilled?: boolean;
  payeeId?: number | null;
  status?: (typeof paymentStates)[number];
  startDate?: string;
  endDate?: string;
  guestId?: number | null;
  serviceItemId?: number | null;
  /** Left out for the first page. */
  page?: number;
}
