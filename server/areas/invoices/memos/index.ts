/*
 * Answers the requests about credit memos: choices for the form, search, details, creation and
 * changes. A stored memo holds its payee, dates and priced lines, but no status. Each reply
 * therefore passes through listed, which adds the totals and status from standingOf, and
 * withDetails puts the lines and uses on top. Creation and change both send their lines through
 * priced, which sets the amounts and checks the total. The uses are only read here, and they
 * decide whether a memo may still be changed.
 */
import { isOn } from '../../../../src/app/core/stored-values.model.ts';
import { FinancialListType } from '../../../../src/app/invoices/billing-setup.model.ts';
import {
  CreditMemoStatus,
  CreditMemoUsageType,
  dateConditions,
  type CreditMemo,
  type CreditMemoFilter,
  type CreditMemoLineItem,
  type CreditMemoStatusEntry,
  type DateCondition,
} from '../../../../src/app/invoices/credit-memos/credit-memo.model.ts';
import { product, sum } from '../../../../src/app/shared/money/money.model.ts';
import { dayIn } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field, type FieldsOf, type Sent } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { companies } from '../../companies/companies.service.ts';
import { contacts, linkableContacts, personName } from '../../records/records.service.ts';
import { figureField, ownInvoices } from '../invoices.service.ts';
import { ownListItems } from '../setup/setup.service.ts';
import { creditLeft, creditMemos, memoUses, ownMemos, standingOf, type StoredMemo } from './memos.service.ts';

/**
 * This is a reply of its own and also the source of the status names in listed, so each status
 * that standingOf can return needs an entry here.
 */
const statuses: CreditMemoStatusEntry[] = [
  { creditmemostatusId: CreditMemoStatus.open, statusname: 'Open' },
  { creditmemostatusId: CreditMemoStatus.partlyUsed, statusname: 'Partially Applied' },
  { creditmemostatusId: CreditMemoStatus.usedUp, statusname: 'Fully Applied' },
];

/** The fields of a credit memo in requests. Sent amounts and dates are ignored, because the server sets them. */
const form = {
  payeeId: field.idOf(linkableContacts).titled('Payee'),
  lineitems: field.list(
    {
      pandSId: field.idOf(ownListItems).optional(),
      description: field.text(1000).titled('Description'),
      quantity: figureField(99_999).titled('Quantity'),
      classId: field.idOf(ownListItems).optional(),
      baseamount: figureField().titled('Rate'),
    },
    200,
  ),
};

const filter = {
  cmpayeeId: field.id().optional(),
  cmcompanyId: field.id().optional(),
  cmstatusId: field.id().optional(),
  createdatetype: field.oneOf(dateConditions).optional(),
  cmcreateddate1: field.day().optional(),
  cmcreateddate2: field.day().optional(),
  fullycrediteddatetype: field.oneOf(dateConditions).optional(),
  cmfullycrediteddate1: field.day().optional(),
  cmfullycrediteddate2: field.day().optional(),
  timeZone: field.timeZone().optional(),
} satisfies FieldsOf<CreditMemoFilter, `${'cmcreateddate' | 'cmfullycrediteddate'}full${1 | 2}`>;

/**
 * Requests send creditmemoId, and the handlers receive the stored memo in its place.
 */
const memo = field.record(ownMemos).sentAs('creditmemoId');

export function addCreditMemos(server: Server): void {
  const { store } = server;
  server.post('/invoices/getCreditMemoStatus', 'invoices', () => statuses);
  server.post('/invoices/getCreditMemoListServices', 'invoices', filter, listMemos);
  server.post('/invoices/getCreditMemoDetails', 'invoices', { memo }, ({ sent }) => [withDetails(store, sent.memo)]);
  server.post('/invoices/getCreditMemoClases', 'invoices', (call) => choices(call, FinancialListType.classes));
  server.post('/invoices/getCreditMemoProductServices', 'invoices', (call) =>
    choices(call, FinancialListType.productsAndServices),
  );

  // In this reply, the total is the amount that is left.
  const invoice = field.record(ownInvoices).sentAs('invoiceId');
  // The invoice only serves to find the payee. A memo of 50 with 30 used is offered with 20, and a
  // memo that is used up is left out.
  server.post('/invoices/getCreditmemoforpayee', 'invoices', { invoice }, (call) =>
    ownMemos
      .by(call, 'payeeId', call.sent.invoice.payeeId)
      .map((memo) => ({
        creditmemoId: memo.id,
        description: descriptionOf(memo),
        totalamount: creditLeft(store, memo),
      }))
      .filter(({ totalamount }) => totalamount > 0),
  );

  server.post('/invoices/createCreditMemo', 'invoices', form, ({ sent, customer }) => {
    const { id } = creditMemos(store).insert({
      customerId: customer.id,
      payeeId: sent.payeeId,
      createdDate: new Date().toISOString(),
      cmqbId: null,
      lineitems: priced(sent.lineitems),
    });
    // The number is derived from the id, which exists only after the insert, so it needs a second
    // write. Memo 12 gets 9012.
    if (isOn(customer.config['QB_ACCESS'])) creditMemos(store).update(id, { cmqbId: 9000 + id });
    return { result: { creditmemoId: id } };
  });

  // What counts is the net use. A memo whose credit was returned completely has a used amount of 0
  // and can be changed again. The creation date and cmqbId stay as they are.
  server.post('/invoices/updateCreditMemo', 'invoices', { memo, ...form }, ({ sent }) => {
    if (standingOf(store, sent.memo).usedamount)
      throw new Refusal(409, "This credit memo has been used. It can't be changed.");
    creditMemos(store).update(sent.memo.id, { payeeId: sent.payeeId, lineitems: priced(sent.lineitems) });
    return { result: { creditmemoId: sent.memo.id } };
  });
}

/**
 * Numbers the lines from 1 by their position, so an update numbers them anew. A quantity of 2 at a
 * rate of 35 gives an amount of 70. The limits apply to the total and not to a single line, and an
 * empty list passes with a total of 0.
 */
function priced(lines: Sent<typeof form>['lineitems']): CreditMemoLineItem[] {
  const made = lines.map((line, index) => ({
    ...line,
    creditmemolinitemId: index + 1,
    amount: product([line.quantity, line.baseamount]),
  }));
  const total = sum(made.map(({ amount }) => amount));
  if (total < 0) throw new Refusal(400, "The total of a credit memo can't be below $0.00");
  if (total > 999_999_999) throw new Refusal(400, 'The total of this credit memo is too large');
  return made;
}

/**
 * Inactive items are left out of the choices, although a memo may still refer to one that was
 * active when it was saved.
 */
const choices = (call: Call, type: number) => ({
  listItems: ownListItems
    .by(call, 'financiallisttypeId', type)
    .filter(({ active }) => active)
    .map(({ id, ...item }) => ({ ...item, financiallistId: id })),
});

const descriptionOf = ({ lineitems }: StoredMemo): string => lineitems.map(({ description }) => description).join(', ');

function listed(store: Store, stored: StoredMemo): CreditMemo {
  const { id, payeeId, createdDate, cmqbId } = stored;
  // The payee must exist. The foreign key in the memo service refuses to delete a contact that has
  // credit memos.
  const payee = contacts(store).get(payeeId)!;
  // The standing is calculated once per memo, and the status name is looked up by its result, so
  // the id and the name in a reply match.
  const standing = standingOf(store, stored);
  return {
    creditmemoId: id,
    payeeId,
    createdDate,
    cmdate: createdDate,
    cmqbId,
    ...standing,
    ...statuses.find(({ creditmemostatusId }) => creditmemostatusId === standing.creditmemostatusId)!,
    payeename: personName(payee),
    companyname: companies(store).get(payee.companyId ?? 0)?.companyname ?? null,
    description: descriptionOf(stored),
  };
}

/**
 * The sign of a use is translated into a usage type, and the amount is shown without it. A use of
 * -30 appears as 30 with the name "Returned by a refund".
 */
const withDetails = (store: Store, stored: StoredMemo): CreditMemo => ({
  ...listed(store, stored),
  lineitems: stored.lineitems,
  cminvoiceInfo: memoUses(store)
    .by('creditmemoId', stored.id)
    .map(({ invoiceId, date, amount }) => ({
      cmlnkusagetypeId: amount > 0 ? CreditMemoUsageType.applied : CreditMemoUsageType.returned,
      cmlnkusegetypename: amount > 0 ? 'Applied to invoice' : 'Returned by a refund',
      invoiceId,
      creditddate: date,
      totalamount: Math.abs(amount),
    })),
});

function listMemos(call: Call<typeof filter>): CreditMemo[] {
  const { store, sent, customer } = call;

  const fits = (moment: string | null, condition: DateCondition | null, first: string | null, last: string | null) => {
    // A condition without its first day filters nothing. A memo without the moment in question,
    // such as one that isn't used up yet, fails any condition that is complete.
    if (!condition || !first) return true;
    if (!moment) return false;
    // The moment is turned into a day in the time zone of the request, or else in that of the
    // customer, because the same moment can fall on different days.
    const day = dayIn(sent.timeZone ?? customer.timeZone, moment);
    // Days compare correctly as text. Sorting allows the two ends in either order: March 10 and
    // March 1 mean March 1 to 10, both included. Without a second day, the range is the first day
    // alone.
    const [from, to] = [first, last ?? first].sort() as [string, string];
    return { before: day < first, on: day === first, after: day > first, between: from <= day && day <= to }[condition];
  };
  // The payee and company are checked on the stored memos first, because the status and the date
  // of full use exist only after listed has calculated them.
  return (sent.cmpayeeId ? ownMemos.by(call, 'payeeId', sent.cmpayeeId) : ownMemos.list(call))
    .filter(({ payeeId }) => !sent.cmcompanyId || contacts(store).get(payeeId)!.companyId === sent.cmcompanyId)
    .map((memo) => listed(store, memo))
    .filter(
      ({ creditmemostatusId, createdDate, fullycrediteddate }) =>
        (!sent.cmstatusId || creditmemostatusId === sent.cmstatusId) &&
        fits(createdDate, sent.createdatetype, sent.cmcreateddate1, sent.cmcreateddate2) &&
        fits(fullycrediteddate, sent.fullycrediteddatetype, sent.cmfullycrediteddate1, sent.cmfullycrediteddate2),
    );
}
