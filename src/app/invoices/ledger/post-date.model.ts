import type { DateFilterOption } from '../../shared/dates/date-filter.model';

/** The kinds of records that have a post date. The keys are used in the filter, the texts in the rows. */
export const postedKinds = { charge: 'Charge', invoicePayment: 'Invoice Payment', creditMemo: 'Credit Memo' } as const;
export type PostedKind = keyof typeof postedKinds;

/**
 * A row of the post date list. `type` and `recordId` together identify the record. A credit memo has one row for each invoice
 * that it has paid, and one row for the rest.
 */
export interface PostDateRecord {
  type: string;
  recordId: number;
  createdDate: string | null;
  postDate: string | null;
  amount: number;
  invoiceId: number | null;
}

export interface PostDateFilter {
  type: PostedKind | null;
  postDate: DateFilterOption | null;
  noPostDate: boolean;
  invoiceId: number | null;
  hideUnbilledCharges: boolean;
}
