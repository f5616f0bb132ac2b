import { sum } from '../../shared/money/money.model.ts';
import type { InvoicePayment } from '../invoice.model.ts';

type Entry = Pick<InvoicePayment, 'invoicedatetypeId' | 'paymentamount' | 'paymentmethodId' | 'sourceId'>;

/**
 * The payments among an invoice's entries, with what has not been given back of each. A refund went the way of the
 * newest one that still held something; its amount may have been corrected since.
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

/** What the next refund gives back: older payments come once the newer ones are used up. */
export const nextToRefund = <T extends Entry>(oldestFirst: readonly T[]) =>
  unrefunded(oldestFirst).findLast(({ left }) => left > 0);
