/*
 * Keeps credit memos and the signed record of their uses, and derives from both how much credit is
 * left. A memo stores nothing about its use, so standingOf works it out from the uses on each
 * call. Paying and refunding share one path: useCredit and returnCredit determine what each memo
 * can give or take back, and spread writes the uses. They must know the payment's id, so the
 * payment is booked before them.
 */
import {
  CreditMemoStatus,
  type CreditMemoLineItem,
  type UsedCreditMemo,
} from '../../../../src/app/invoices/credit-memos/credit-memo.model.ts';
import { minus, sum } from '../../../../src/app/shared/money/money.model.ts';
import { atNoon, dayIn, zoneOf } from '../../../platform/days.ts';
import { foreignKey, inField } from '../../../platform/dependents.ts';
import { Owned, type OwnedRecord } from '../../../platform/owned.ts';
import type { Store } from '../../../platform/store.ts';
import { ofOwnCompany, type Posted, type StoredPayment } from '../invoices.service.ts';

export interface StoredMemo extends OwnedRecord, Posted {
  payeeId: number;
  createdDate: string;
  cmqbId: number | null;
  lineitems: CreditMemoLineItem[];
}

/** A use of a credit memo for a payment. Negative if a refund gave the credit back. */
interface MemoUse extends OwnedRecord {
  creditmemoId: number;
  invoiceId: number;
  /**
   * The payment or the refund that wrote this use.
   */
  invoicepaymentId: number;
  amount: number;
  date: string;
}

export const creditMemos = (store: Store) => store.collection<StoredMemo>('creditMemos');
// Other code looks up the payee of a memo without a check and depends on this rule.
foreignKey('contact', creditMemos, inField('payeeId'), { refuse: 'This contact has credit memos' });
export const ownMemos = new Owned('credit memo', creditMemos, {
  reach: (asker) => ofOwnCompany(asker, ({ payeeId }) => payeeId),
});

export const memoUses = (store: Store) => store.collection<MemoUse>('creditMemoUses');

/** The status of a credit memo. It is calculated, so that it always matches the memo's lines and uses. */
export function standingOf(store: Store, memo: StoredMemo) {
  const uses = memoUses(store).by('creditmemoId', memo.id);
  const totalamount = sum(memo.lineitems.map(({ amount }) => amount));
  const usedamount = sum(uses.map(({ amount }) => amount));
  // A memo with a total of 0 and no uses counts as open, because something must have been used.
  // With 70 of 70 used it is used up, and with 30 of 50 partly used.
  const isUsedUp = usedamount > 0 && usedamount >= totalamount;
  const status = usedamount > 0 ? CreditMemoStatus.partlyUsed : CreditMemoStatus.open;
  return {
    totalamount,
    usedamount,
    creditmemostatusId: isUsedUp ? CreditMemoStatus.usedUp : status,
    fullycrediteddate: isUsedUp ? uses.at(-1)!.date : null,
  };
}

export function creditLeft(store: Store, memo: StoredMemo): number {
  const { totalamount, usedamount } = standingOf(store, memo);
  return minus(totalamount, usedamount);
}

/** Pays with credit memos, one after the other, until the amount is reached. */
export function useCredit(store: Store, payment: StoredPayment, memos: StoredMemo[]): void {
  // The credit is read for all memos before a use is written. The list must not name a memo twice,
  // or its credit would count twice.
  const held = memos.map((memo) => ({ creditmemoId: memo.id, amount: creditLeft(store, memo) }));
  spread(store, payment, held);
}

/** Returns a refund to the credit memos that paid, beginning with the last one. */
export function returnCredit(store: Store, refund: StoredPayment, paymentId: number): void {
  // Earlier refunds wrote negative uses with higher ids, so they are included here and reduce what
  // can still be returned.
  const since = memoUses(store)
    .by('invoiceId', refund.invoiceId)
    .filter(({ invoicepaymentId }) => invoicepaymentId >= paymentId);
  const held = [...Map.groupBy(since, ({ creditmemoId }) => creditmemoId)].map(([creditmemoId, uses]) => ({
    creditmemoId,
    amount: sum(uses.map(({ amount }) => amount)),
  }));
  // The groups are in the order of first use, so reversing them starts with the last memo. After
  // uses of 70 and 30, a refund of 40 returns 30 to the second memo and 10 to the first.
  spread(store, refund, held.reverse());
}

function spread(store: Store, payment: StoredPayment, held: Pick<MemoUse, 'creditmemoId' | 'amount'>[]): void {
  const { id: invoicepaymentId, customerId, invoiceId, paymentamount, paymentdate: date } = payment;
  // The loop works with positive amounts, and each use gets the sign of the payment back. A
  // payment of 100 with memos holding 70 and 50 writes 70 and 30.
  let rest = Math.abs(paymentamount);
  for (const { creditmemoId, amount: most } of held) {
    const part = Math.min(rest, most);
    // Skips empty memos, and also the remaining ones once the amount is reached, so no use of 0 is
    // stored.
    if (part <= 0) continue;
    const amount = part * Math.sign(paymentamount);
    memoUses(store).insert({ customerId, creditmemoId, invoiceId, invoicepaymentId, amount, date });
    rest = minus(rest, part);
  }
}

/**
 * Gives one row per use, so a memo appears again if a later payment or refund used it on this
 * invoice. The amounts and status describe the whole memo, not its share in this invoice.
 */
export const memosOn = (store: Store, invoiceId: number): UsedCreditMemo[] =>
  memoUses(store)
    .by('invoiceId', invoiceId)
    .map(({ creditmemoId, invoicepaymentId }) => {
      const memo = creditMemos(store).get(creditmemoId)!;
      const cmdate = atNoon(dayIn(zoneOf(store, memo.customerId), memo.createdDate));
      return { creditmemoId, invoicepaymentId, cmdate, ...standingOf(store, memo) };
    });
