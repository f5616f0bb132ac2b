import { sum } from '../../shared/money/money.model.ts';
import type { InvoicePayment } from '../invoice.model.ts';

type Entry = Pick<InvoicePayment, 'invoicedatetypeId' | 'paymentamount' | 'paymentmethodId' | 'sourceId'>;

/**
 * The payments of an invoice with the amount that hasn't been refunded yet. A refund reduces the newest payment with the same
 * method and source that has something left, or else the newest of all. Staff may have corrected a payment's amount after its
 * refund.
 */
export function unrefunded<T extends Entry>(oldestFirst: readonly T[]): { payment: T; left: number }[] {
  const held: { payment: T; left: number }[] = [];
  for (const entry of oldestFirst) {
    if (entry.paymentamount < 0) {
      const open = held.filter(({ left }) => left > 0);
      const source = open.findLast(({ payment }) => wayOf(payment) === wayOf(entry)) ?? open.at(-1);
      if (source) source.left = sum([source.left, entry.paymentamount]);
    } else if (entry.invoicedatetypeId === 3) held.push({ payment: entry, left: entry.paymentamount });
  }
  return held;
}

const wayOf = ({ paymentmethodId, sourceId }: Entry): string => `${paymentmethodId} ${sourceId}`;

/** The payment that the next refund gives back. Newer payments are refunded first. */
export const nextToRefund = <T extends Entry>(oldestFirst: readonly T[]) =>
  unrefunded(oldestFirst).findLast(({ left }) => left > 0);
