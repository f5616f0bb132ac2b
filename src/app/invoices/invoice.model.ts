/** What a price is for. */
export interface RateType {
  ratetypeId: number;
  ratetypename: string;
}

/** The lists that forms about invoices choose from. */
export interface InvoiceMetadata {
  rateTypes: RateType[];
}
