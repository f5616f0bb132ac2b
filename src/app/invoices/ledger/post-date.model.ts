import type { DateFilterOption } from '../../shared/dates/date-filter.model';

/** The kinds of record, as the filter names them and as a row does. */
export const postedKinds = { charge: 'Charge', invoicePayment: 'Invoice Payment', creditMemo: 'Credit Memo' } as const;
export type PostedKind = keyof typeof postedKinds;

/**
 * Known by `type` and `recordId` together. A credit memo has a row for each invoice that it has paid, and one for what is
 * left of it.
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
