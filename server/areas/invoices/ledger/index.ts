import {
  postedKinds,
  type PostDateRecord,
  type PostedKind,
} from '../../../../src/app/invoices/ledger/post-date.model.ts';
import { dateCondition, meets } from '../../../platform/date-condition.ts';
import { atNoon, calendarOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import { Owned } from '../../../platform/owned.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import { charges, invoices, itemOf, ownCharges, ownInvoices, payments, type Posted } from '../invoices.service.ts';
import { dayField } from '../items/item-form.ts';
import { creditMemos, memoUses, ownMemos, standingOf } from '../memos/memos.service.ts';

const ownPayments = new Owned('payment', payments, {
  reach(asker) {
    const reaches = ownInvoices.reachedBy(asker);
    return ({ invoiceId }) => reaches(invoices(asker.store).get(invoiceId)!);
  },
});

/** A credit memo stands on every invoice that it has paid. */
type Entry = Posted & { id: number; createdDate: string; amount: number; invoiceIds: number[] };

const entriesOf: Record<PostedKind, (call: Call) => Entry[]> = {
  charge: (call) =>
    ownCharges.list(call).map((charge) => ({
      ...{ id: charge.id, postDate: charge.postDate, amount: charge.price },
      createdDate: itemOf(call.store, charge).createdDate,
      invoiceIds: charge.invoiceId ? [charge.invoiceId] : [],
    })),
  invoicePayment: (call) =>
    ownPayments.list(call).map(({ id, postDate, paymentdate, paymentamount, invoiceId }) => ({
      ...{ id, postDate, createdDate: paymentdate, amount: paymentamount, invoiceIds: [invoiceId] },
    })),
  creditMemo: (call) =>
    ownMemos.list(call).map((memo) => ({
      ...{ id: memo.id, postDate: memo.postDate, createdDate: memo.createdDate },
      amount: standingOf(call.store, memo).totalamount,
      invoiceIds: memoUses(call.store)
        .by('creditmemoId', memo.id)
        .map(({ invoiceId }) => invoiceId),
    })),
};
const kinds = Object.keys(entriesOf) as PostedKind[];

const filter = {
  type: field.oneOf(kinds).optional(),
  postDate: dateCondition,
  noPostDate: field.flag(),
  invoiceId: field.id().optional().titled('Invoice #'),
  hideUnbilledCharges: field.flag(),
};
const update = {
  records: field.list({ type: field.oneOf(Object.values(postedKinds)), recordId: field.id() }, 100_000),
  postDate: dayField().titled('Post Date'),
};

export function addLedger(server: Server): void {
  server.post('/financial/getRecordsForPostDate', 'invoices', filter, listRecords);

  server.post('/financial/updatePostDateRecords', 'invoices', update, (call) => {
    const { store, sent } = call;
    const change = { postDate: sent.postDate };
    if (!sent.records.length) throw new Refusal(400, 'Select the records that are to get this post date');
    for (const { type, recordId } of sent.records) {
      if (type === postedKinds.charge) charges(store).update(ownCharges.get(call, recordId).id, change);
      else if (type === postedKinds.invoicePayment) payments(store).update(ownPayments.get(call, recordId).id, change);
      else creditMemos(store).update(ownMemos.get(call, recordId).id, change);
    }
    return { updated: sent.records.length };
  });
}

/** The newest first. */
function listRecords(call: Call<typeof filter>): PostDateRecord[] {
  const { type, postDate, noPostDate, invoiceId, hideUnbilledCharges } = call.sent;
  const dayOf = calendarOf(call);
  const ofKind = (kind: PostedKind) =>
    entriesOf[kind](call)
      .filter((entry) => (noPostDate ? !entry.postDate : meets(entry.postDate, postDate)))
      .filter(({ invoiceIds }) =>
        invoiceId ? invoiceIds.includes(invoiceId) : invoiceIds.length || kind !== 'charge' || !hideUnbilledCharges,
      )
      .map(({ id, createdDate, amount, ...entry }) => ({
        ...{ type: postedKinds[kind], recordId: id, createdDate, amount },
        postDate: atNoon(entry.postDate ?? null),
        invoiceId: invoiceId ?? entry.invoiceIds[0] ?? null,
      }));
  return (type ? [type] : kinds)
    .flatMap(ofKind)
    .sort((one, other) => other.createdDate.localeCompare(one.createdDate))
    .map((record) => ({ ...record, createdDate: atNoon(dayOf(record.createdDate))! }));
}
