/*
 * Checks that invoices, the ledger and four reports agree on the money that was invoiced, is owed
 * and was paid. The test acts as one manager through a test server, and sets earlier dates for two
 * invoices directly in the store. `figures` asks all sources anew, expects them to match and
 * returns the totals. The test then takes one step at a time and compares the new totals with the
 * previous ones plus the change that this step should make. The steps build on each other, so
 * their order matters.
 */
import { afterAll, expect, test } from 'vitest';

import type { InvoiceItem } from '../../../src/app/invoices/invoice-item.model.ts';
import { type Invoice, type InvoiceRow, InvoiceStatus } from '../../../src/app/invoices/invoice.model.ts';
import { type PostDateRecord, postedKinds } from '../../../src/app/invoices/ledger/post-date.model.ts';
import type { UserReport } from '../../../src/app/reports/report.model.ts';
import { minus, sum } from '../../../src/app/shared/money/money.model.ts';
import { dayPlus, todayOf } from '../../platform/days.ts';
import { startTestServer } from '../../test-client.ts';
import { fixtures } from '../../test-fixtures.ts';
import { invoices } from '../invoices/invoices.service.ts';

const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const manager = as('manager@demo.test');
/**
 * A failed call stops the test here, with its path as the message, so callers can use the data
 * without a check of their own.
 */
const post = async <T>(path: string, body: object) => {
  const { data, error } = await manager.call<T>(path, body);
  expect(error, path).toBeUndefined();
  return data;
};

const rate = { rent: 1, fee: 3, deposit: 4 };
const months = 60;
/**
 * Saves the report for the manager once and returns a function that runs this placement again, so
 * one placement gives the figures before and after each step. `{ months: 60 }` is sent as one
 * parameter with the placeholder `months` and the value 60.
 */
const place = async (reportId: number, chosen: Record<string, number> = {}) => {
  const parameters = Object.entries(chosen).map(([placeholder, selectedvalue]) => ({ placeholder, selectedvalue }));
  const { lnkreportuserId } = await post<UserReport>('/reports/saveUserReport', {
    reportId,
    reportgroupId: null,
    parameters,
  });
  return () => post<UserReport>('/reports/getReportForUser', { lnkreportuserId });
};
const seriesOf = ({ datasets }: UserReport) => JSON.parse(datasets!) as { label: string; data: number[] }[];
const totalOf = (report: UserReport) => sum(seriesOf(report).flatMap(({ data }) => data));
/**
 * The periods must reach back to the oldest invoice and payment in the store, because the totals
 * are compared with all of them.
 */
const reports = {
  revenue: await place(4, { months }),
  payments: await place(5, { days: 366 }),
  open: await place(6),
  receivables: await place(7),
};

/** The same totals from the invoices, the ledger and the reports, and the revenue of past months. */
async function figures() {
  const rows = await post<InvoiceRow[]>('/invoices/getCustomerInvoices', {});
  const standing = rows.filter(({ invoicestatusId }) => invoicestatusId !== InvoiceStatus.void);
  // Entries that belong to no invoice are left out, since these sums are compared with what the
  // invoices say.
  const ledger = (await post<PostDateRecord[]>('/financial/getRecordsForPostDate', {})).filter(
    (entry) => entry.invoiceId,
  );
  const booked = (type: string) => sum(ledger.filter((entry) => entry.type === type).map(({ amount }) => amount));
  const revenue = await reports.revenue();
  const invoiced = sum(standing.map(({ total }) => total));
  const owed = sum(ledger.map(({ amount }) => amount));
  // Payments are negative in the ledger, as they lower the debt. The subtraction turns -700 into
  // 700, the sign that the payments report uses.
  const paid = minus(0, booked(postedKinds.invoicePayment));
  expect({
    ledger: [booked(postedKinds.charge), owed],
    revenue: totalOf(revenue),
    payments: totalOf(await reports.payments()),
    open: sum((await reports.open()).tabulardata!.map((row) => Number(row['Balance']))),
    receivables: totalOf(await reports.receivables()),
  }).toEqual({
    ledger: [invoiced, sum(standing.map(({ total, paymentamount }) => minus(total, paymentamount)))],
    revenue: invoiced,
    payments: paid,
    open: owed,
    receivables: owed,
  });
  // Drops the last month, which is still open, then the zeros, then series with nothing left but
  // their label. A series "Rent" with 0, 1000, 0, 50 becomes "Rent", 1000.
  const closed = seriesOf(revenue)
    .map(({ label, data }) => [label, ...data.slice(0, -1).filter(Boolean)])
    .filter(({ length }) => length > 1);
  return { invoiced, owed, paid, closed };
}

test('invoices, ledger and reports have the same totals after payments, refunds and voided invoices', async () => {
  const today = todayOf(store, manager.user.customerId);
  const { model, newStay } = fixtures({ server, as });
  const payeeId = model.contactId;
  const customerguestinstanceId = newStay(today, dayPlus(today, { days: 30 }));
  const charge = async (ratetypeId: number, price: number) => {
    const name = { invoiceitemname: 'Booked', ratetypeId, customerguestinstanceId, payeeId };
    const amount = { pricetypeId: 4, baseprice: price, quantity: 1, price, startdate: today, enddate: today };
    await post('/invoices/addInvoiceItem', { ...name, ...amount, charges: [{ chargename: 'Booked', price, payeeId }] });
    // The shares of the item just added, which is expected at the end of the list. `bill` puts
    // them on an invoice.
    return (await post<InvoiceItem[]>('/invoices/getGuestInvoiceItems', { customerguestinstanceId })).at(-1)!.charges;
  };
  const bill = async (...items: Invoice['charges'][]) =>
    (await post<Invoice>('/invoices/addInvoice/', { payeeId, charges: items.flat() })).invoiceId;
  const pay = (invoiceId: number, amount: number, more = {}) =>
    post('/invoices/payCharges', { invoiceId, amount, paymentmethodId: 3, ...more });
  const refund = (invoiceId: number, refAmount: number, createChargeOnRefund = false) =>
    post('/invoices/refundPayment', { invoiceId, refAmount, refundReason: 'Back', createChargeOnRefund });
  const statusOf = async (invoiceId: number) =>
    (await post<Invoice>('/invoices/getInvoice', { invoiceId })).invoicestatusId;

  const [old, other] = [
    await bill(await charge(rate.rent, 1000), await charge(rate.deposit, 500)),
    await bill(await charge(rate.rent, 300)),
  ];
  // 70 days is longer than any two months, so both invoices fall in a month that `closed`
  // contains. The due date in the past makes an unpaid rest overdue.
  for (const id of [old, other])
    invoices(store).update(id, {
      createdDate: `${dayPlus(today, { days: -70 })}T15:00:00.000Z`,
      duedate: '2020-01-01',
    });
  const lineitems = [{ description: 'Noise', quantity: 1, baseamount: 60 }];
  const { creditmemoId } = (
    await post<{ result: { creditmemoId: number } }>('/invoices/createCreditMemo', { payeeId, lineitems })
  ).result;

  // The numbers are changes, not totals. The invoices start at 1500 and 300. A refund of money
  // that was owed adds a negative charge, so it lowers both the invoiced and the paid amount and
  // leaves the debt as it was.
  const steps: [what: string, step: () => Promise<unknown>, invoiced: number, owed: number, paid: number][] = [
    ['half of it is paid', () => pay(old, 700), 0, -700, 700],
    ['the rest is paid', () => pay(old, 800), 0, -800, 800],
    ['the deposit goes back', () => refund(old, 500), -500, 0, -500],
    ['and a part of the rent', () => refund(old, 30), -30, 0, -30],
    ['credit pays a part', () => pay(other, 60, { paymentmethodId: 5, cmIds: [creditmemoId] }), 0, -60, 0],
    [
      'a fee is added to an old invoice',
      async () => {
        // The new fee isn't on an invoice yet; saving it with an `invoiceId` adds it to one from a
        // past month. That month's revenue must stay the same, which the comparison of `closed`
        // checks.
        const [late] = await charge(rate.fee, 45);
        await post('/invoices/saveCharge', { ...late, invoiceId: other });
      },
      45,
      45,
      0,
    ],
    ['too much is paid', () => pay(other, 300), 0, -300, 300],
    ['a part of that goes back', () => refund(other, 10), 0, 10, -10],
    ['more goes back, to be billed anew', () => refund(other, 105, true), -100, 5, -105],
  ];
  // By the last step, the second invoice is 300 + 45 = 345, with 60 paid by credit and 290 by
  // money, so it is overpaid by 5. Of the 105 that go back, 5 use up this surplus and 100 lower
  // the invoice.
  let before = await figures();
  for (const [what, step, invoiced, owed, paid] of steps) {
    await step();
    const after = await figures();
    expect(after, what).toEqual({
      invoiced: sum([before.invoiced, invoiced]),
      owed: sum([before.owed, owed]),
      paid: sum([before.paid, paid]),
      closed: before.closed,
    });
    before = after;
    // The status and the refused voiding are checked just after the first step, while 800 of the
    // 1500 are still open.
    if (!what.startsWith('half')) continue;
    expect(await statusOf(old)).toBe(InvoiceStatus.pastDue);
    // Voiding is refused: the payment would belong to no invoice any more.
    expect((await manager.call('/invoices/voidInvoice', { invoiceId: old })).status).toBe(409);
  }
  // Refunds don't change the original charges: the two of the first invoice come back as charges
  // of -500 and -30.
  const left = (await post<Invoice>('/invoices/getInvoice', { invoiceId: old })).charges.map(({ price }) => price);
  expect(left).toEqual([1000, 500, -500, -30]);
});
