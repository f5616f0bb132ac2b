import type { Paged } from './invoice.model';

export interface TaxPlace {
  city: string | null;
  state: string | null;
  zip: string | null;
  countryId?: number | null;
}

/** A tax of a place. It has one of the three rates. */
export interface TaxRate {
  taxrateId: number;
  taxratetypeId: number;
  taxrateTypeName?: string;
  /** A factor: 0.06 is six percent. */
  taxratepercentage?: number | null;
  taxratenightly?: number | null;
  taxratedaily?: number | null;
  /** After so many days a stay is free of it. */
  taxableThreshold?: number | null;
  locations?: TaxPlace[];
  roomTypes?: number[];
  roomTypeNames?: string[];
  expired?: boolean;
  /** On a charge: the part of its period that is taxed. Where a part is not, that begins on the day `end`. */
  taxable?: { days: number; range?: { start: string; end: string } };
  nonTaxable?: { days: number };
  tax?: number;
  /** Only a part of the price is taxed. */
  adjusted?: boolean;
}

/** One payee's share of an item: what goes on an invoice. */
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
  /** The days of its item. */
  startdate?: string | null;
  enddate?: string | null;
  /** On an invoice: whom its item is for. */
  name?: string;
  /** Null while it is unbilled. */
  invoiceId?: number | null;
  invoicestatusId?: number;
  invoicestatusName?: string;
  invoicedDate?: string;
  invoiceSent?: string | null;
  paidon?: string | null;
  /** The taxes of its place and period, and those of them that its item is subject to. */
  locationrates?: TaxRate[];
  taxrates?: TaxRate[];
  /** True puts it on the invoice `invoiceId`; an id takes it off that invoice. */
  setChargeToInvoice?: true | number;
  /** On the invoice that is being edited, not saved yet. */
  lnkedInvoice?: boolean;
  selected?: boolean;
}

/** What the price and the taxes of an item follow from. Of its dates only the day counts. */
export interface Priced {
  pricetypeId?: number | null;
  baseprice?: number | null;
  quantity?: number | null;
  price: number;
  startdate?: string | null;
  enddate?: string | null;
  /** Where the item is a part of a longer period: the last day of that. */
  invoiceenddate?: string | null;
  taxratetypeIds?: readonly number[] | null;
}

/** One priced thing for a period. The prices of its charges add up to its own. */
export interface InvoiceItem extends Priced, Paged {
  /** 0 until it is saved. */
  invoiceitemId?: number;
  invoiceitemname: string;
  /** The record's. */
  name?: string;
  customerguestinstanceId?: number | null;
  guestMasterId?: number | null;
  guestmasterId?: number | null;
  assignedguestinstanceId?: number | null;
  payeeId?: number | null;
  ratetypeId?: number | null;
  /** The sums of its charges' prices and taxes. */
  total?: number;
  tax?: number;
  taxable?: boolean;
  taxrates?: { reftaxratetypeId: number; taxrateTypeName: string; tax: number }[];
  invoicestartdate?: string | null;
  financiallist?: number[] | null;
  invoiceitemtemplateId?: number | null;
  invoiceItemTemplateId?: number | null;
  invoiceitemscheduleId?: number | null;
  /** On each part of an item that was cut where a tax ends. */
  taxableThreshold?: number | null;
  comment?: string | null;
  customerId?: number;
  createdDate?: string;
  source?: string;
  charges: Charge[];
  /** The change of its stay that it doesn't follow yet, until somebody has answered whether it shall. */
  outdatedBy?: number;
  /** With `outdatedBy`, if no charge can follow that change: what isn't billed, or is billed wrongly, a line for each. */
  staysAsItIs?: string;
  /** The stay that it is for was cancelled. */
  isCancelled?: boolean;
  /** The dialog saves it as a scheduled item, from `startDate` to `endDate`. */
  template?: boolean;
  startDate?: string;
  endDate?: string;
  /** The dialog starts by filling it from its template. */
  autoTemplate?: boolean;
}

export interface SavedItem {
  invoiceitemId?: number;
  /** Not empty when a charge has no payee; nothing was saved then. */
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
  /** Left out for the first. */
  page?: number;
}
