/*
 * Lists charges, payments and credit memos as one ledger of signed entries, and gives chosen
 * entries a post date. A listing picks one kind or all kinds, builds their entries from the stored
 * records, filters and sorts them, and reduces moments to days at the very end. The update gets
 * back the type and record id that a listing sent out. Both directions go through ownShares,
 * ownPayments and ownMemos, so the same access rules decide what a user can list and what they can
 * date.
 */
import {
  postedKinds,
  type PostDateFilter,
  type PostDateRecord,
  type PostedKind,
} from '../../../../src/app/invoices/ledger/post-date.model.ts';
import { minus, sum } from '../../../../src/app/shared/money/money.model.ts';
import { dateCondition, meets } from '../../../platform/date-condition.ts';
import { atNoon, calendarOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field, type FieldsOf } from '../../../platform/fields.ts';
import { Owned } from '../../../platform/owned.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import {
  invoices,
  isMoney,
  itemOf,
  ownInvoices,
  ownShares,
  payments,
  type Posted,
  shares,
} from '../invoices.service.ts';
import { creditLeft, creditMemos, memoUses, ownMemos } from '../memos/memos.service.ts';
import { dayField } from '../setup/item-form.ts';

/**
 * Access to a payment follows its invoice. The lookup counts on the invoice of each payment still
 * being stored.
 */
const ownPayments = new Owned('payment', payments, {
  reach(asker) {
    const reaches = ownInvoices.reachedBy(asker);
    return ({ invoiceId }) => reaches(invoices(asker.store).get(invoiceId)!);
  },
});

/**
 * The invoiceId is null for a charge that isn't billed yet and for the unused part of a credit
 * memo.
 */
type Entry = Posted & { id: number; createdDate: string; amount: number; invoiceId: number | null };

/**
 * The ledger entries. Charges are positive, payments and credits negative, so an invoice's entries add up to its open amount.
 */
const entriesOf: Record<PostedKind, (call: Call) => Entry[]> = {
  charge: (call) =>
    ownShares.list(call).map((share) => {
      const { id, postDate, invoiceId, price, tax } = share;
      // The charges of a void invoice stay in the list, but with 0, so that they add nothing to
      // its open amount.
      const isVoid = invoices(call.store).get(invoiceId ?? 0)?.isVoid;
      const { createdDate } = itemOf(call.store, share);
      return { id, postDate, createdDate, amount: isVoid ? 0 : sum([price, tax]), invoiceId };
    }),
  // Payments by credit memo are left out, because the memo itself is listed.
  invoicePayment: (call) =>
    ownPayments
      .list(call)
      .filter(isMoney)
      .map(({ id, postDate, paymentdate, paymentamount, invoiceId }) => ({
        id,
        postDate,
        createdDate: paymentdate,
        amount: minus(0, paymentamount),
        invoiceId,
      })),
  creditMemo: (call) =>
    ownMemos.list(call).flatMap((memo) => {
      const { id, postDate, createdDate } = memo;
      // A memo gives one entry per invoice it paid, plus one without an invoice for what is left.
      // A memo of 50 with 30 used gives -30 on that invoice and -20 on none. Credit that a refund
      // gave back completely nets to 0, and the entry is dropped.
      const uses = Map.groupBy(memoUses(call.store).by('creditmemoId', id), ({ invoiceId }) => invoiceId);
      const used = [...uses].map(([invoiceId, all]) => ({ invoiceId, amount: sum(all.map(({ amount }) => amount)) }));
      return [...used, { invoiceId: null, amount: creditLeft(call.store, memo) }]
        .filter(({ amount }) => amount)
        .map(({ invoiceId, amount }) => ({ id, postDate, createdDate, amount: minus(0, amount), invoiceId }));
    }),
};
const kinds = Object.keys(entriesOf) as PostedKind[];

const filter = {
  type: field.oneOf(kinds).optional(),
  postDate: dateCondition,
  noPostDate: field.flag(),
  invoiceId: field.id().optional().titled('Invoice #'),
  hideUnbilledCharges: field.flag(),
} satisfies FieldsOf<PostDateFilter>;
/**
 * Duplicates of the same type and id collapse into one, so the returned count has each record
 * once.
 */
const update = {
  records: field
    .list({ type: field.oneOf(Object.values(postedKinds)), recordId: field.id() }, 100_000)
    .map((sent) => [...new Map(sent.map((record) => [`${record.type} ${record.recordId}`, record])).values()]),
  postDate: dayField().titled('Post Date'),
};

export function addLedger(server: Server): void {
  server.post('/financial/getRecordsForPostDate', 'invoices', filter, listRecords);

  server.post('/financial/updatePostDateRecords', 'invoices', update, (call) => {
    const { store, sent } = call;
    const change = { postDate: sent.postDate };
    if (!sent.records.length) throw new Refusal(400, 'Select the entries that get this post date');
    // A colleague may have deleted some of the records. The others are still updated.
    const updated = sent.records.filter(({ type, recordId: id }) => {
      // The filter also does the writing. An update runs only if the record is found for this
      // user, and a record that fails either step isn't counted.
      if (type === postedKinds.charge) return ownShares.find(call, id) && shares(store).update(id, change);
      if (type === postedKinds.invoicePayment) return ownPayments.find(call, id) && payments(store).update(id, change);
      return ownMemos.find(call, id) && creditMemos(store).update(id, change);
    });
    if (!updated.length) throw new Refusal(404, 'Somebody has deleted these entries.');
    return { updated: updated.length };
  });
}

/** The matching ledger entries, newest first. */
function listRecords(call: Call<typeof filter>): PostDateRecord[] {
  const { type, postDate, noPostDate, invoiceId, hideUnbilledCharges } = call.sent;
  const dayOf = calendarOf(call);
  // The flag noPostDate overrides the postDate condition. An invoiceId makes hideUnbilledCharges
  // irrelevant, and that flag drops only charges: unused credit stays listed.
  const ofKind = (kind: PostedKind) =>
    entriesOf[kind](call)
      .filter((entry) => (noPostDate ? !entry.postDate : meets(entry.postDate, postDate)))
      .filter((entry) =>
        invoiceId ? entry.invoiceId === invoiceId : entry.invoiceId || kind !== 'charge' || !hideUnbilledCharges,
      )
      .map(({ id, postDate, ...entry }) => ({
        type: postedKinds[kind],
        recordId: id,
        postDate: atNoon(postDate ?? null),
        ...entry,
      }));
  // Sorting must come before the conversion to days, because entries of the same day could no
  // longer be told apart afterwards.
  return (type ? [type] : kinds)
    .flatMap(ofKind)
    .sort((a, b) => b.createdDate.localeCompare(a.createdDate))
    .map((record) => ({ ...record, createdDate: atNoon(dayOf(record.createdDate))! }));
}
