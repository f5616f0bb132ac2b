/*
 * Checks payments, refunds, credit memos, the ledger and billing by schedule, mostly through
 * requests to a running server. The helpers build on each other: newGuest makes a contact with a
 * stay, chargeOf100 adds a fee, and invoiceOf100 bills it and returns pay and refund for that
 * invoice. The server and its store are shared by the whole run, so tests that count entries work
 * with new guests. Some tests also read or change the store directly. The period tests near the
 * end call nextPeriod without a request and take only a sample schedule from the store.
 */
import { afterAll, describe, expect, test } from 'vitest';

import type { CreditMemo } from '../../../../src/app/invoices/credit-memos/credit-memo.model.ts';
import type { InvoiceItem } from '../../../../src/app/invoices/invoice-item.model.ts';
import type { Invoice } from '../../../../src/app/invoices/invoice.model.ts';
import type { PostDateRecord } from '../../../../src/app/invoices/ledger/post-date.model.ts';
import type { ScheduledTemplate } from '../../../../src/app/invoices/schedule.model.ts';
import { sum } from '../../../../src/app/shared/money/money.model.ts';
import { dayPlus, todayOf } from '../../../platform/days.ts';
import { startTestServer } from '../../../test-client.ts';
import { fixtures } from '../../../test-fixtures.ts';
import { companies } from '../../companies/companies.service.ts';
import { contacts, stays, type Contact } from '../../records/records.service.ts';
import { invoiceItems, invoices, payments, remainingNow, shares, statusNow } from '../invoices.service.ts';
import { nextPeriod, spanOf, type Period, type Run, type SkippedDays } from '../schedules/periods.service.ts';
import { schedules } from '../schedules/schedules.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';

/**
 * The server must be up before the rest of the module runs, because the sample schedule further
 * down is read from its store while the tests are still being collected.
 */
const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const [admin, manager] = [as('admin@demo.test'), as('manager@demo.test')];
const post = <T = { errMessage?: string; result?: string }>(operation: string, body: object, who = admin) =>
  who.call<T>(`/invoices/${operation}`, body);

const { model, newContact, newStay } = fixtures({ server, as });
/**
 * The check for expiry reads the year as 20YY, so this card is valid until the end of 2099.
 */
const card = { cctype: 'Visa', ccdigits: '1111', ccexp: '12/99' };
/**
 * Both values are needed for a charge through the gateway. Method 2 without the flag would only be
 * recorded.
 */
const byCard = { paymentmethodId: 2, payViaStripe: true };

/** A stay of a new contact, who has neither a card nor a bank account. */
function newGuest(person: Partial<Contact> = {}): { stayId: number; payeeId: number } {
  // The given person comes last, so a test can add a card or a bank account to the empty defaults.
  const payeeId = newContact({ cctype: null, stripeBankAccount: 0, ...person });
  return { stayId: newStay('2031-03-10', '2031-03-25', { contactId: payeeId }), payeeId };
}

const itemsOf = async (customerguestinstanceId: number) =>
  (await post<InvoiceItem[]>('getGuestInvoiceItems', { customerguestinstanceId })).data;
const load = async (invoiceId: number) => (await post<Invoice>('getInvoice', { invoiceId })).data;
/**
 * The amounts are in the order of booking, with refunds as negative numbers.
 */
const amounts = async (invoiceId: number) => (await load(invoiceId)).payments!.map((payment) => payment.paymentamount);

async function chargeOf100(person?: Partial<Contact>) {
  const { stayId, payeeId } = newGuest(person);
  await post('addInvoiceItem', {
    invoiceitemname: 'Fee',
    ratetypeId: 1,
    pricetypeId: 4,
    baseprice: 100,
    quantity: 1,
    price: 100,
    customerguestinstanceId: stayId,
    payeeId,
    startdate: '2031-03-10',
    enddate: '2031-03-10',
    charges: [{ chargename: 'Fee', price: 100, payeeId }],
  });
  // The charges are loaded again, because billing them needs the ids that the server gave them.
  return { stayId, payeeId, charges: (await itemsOf(stayId))[0]!.charges };
}

async function invoiceOf100(person?: Partial<Contact>) {
  const made = await chargeOf100(person);
  const { invoiceId } = (await post<Invoice>('addInvoice/', made)).data;
  // Pays 100 in cash unless told otherwise, and returns the refusal. Undefined therefore means
  // that the payment was booked.
  const pay = async (more: object, who = admin) =>
    (await post('payCharges', { invoiceId, amount: 100, paymentmethodId: 3, ...more }, who)).data.errMessage;
  // Returns the whole response, because refused refunds are recognised by their status or error
  // and not by an errMessage.
  const refund = (refAmount: number, more = {}) =>
    post('refundPayment', { invoiceId, refAmount, refundReason: 'Why not', ...more });
  return { ...made, invoiceId, pay, refund };
}

async function memo(payeeId: number, rate: number): Promise<number> {
  // The sent total of 999 must have no effect. The server calculates the total from the line: for
  // a rate of 70 that is 2 times 35.
  const sent = {
    payeeId,
    totalamount: 999,
    lineitems: [{ description: 'Noise', quantity: 2, baseamount: `${rate / 2}` }],
  };
  return (await post<{ result: CreditMemo }>('createCreditMemo', sent)).data.result.creditmemoId;
}
const details = async (creditmemoId: number) =>
  (await post<CreditMemo[]>('getCreditMemoDetails', { creditmemoId })).data[0]!;

test('the newest open invoices of the sample data can be paid by card', async () => {
  // Takes unpaid invoices that aren't void and whose payee has a card, since a payment by card
  // would otherwise be refused.
  const open = invoices(store)
    .by('customerId', 1)
    .filter(({ paid, isVoid, payeeId }) => !paid && !isVoid && contacts(store).get(payeeId)!.cctype);
  for (const { id: invoiceId, total: amount } of open.slice(-3))
    expect((await post('payCharges', { invoiceId, amount, ...byCard })).data.errMessage).toBeUndefined();
});

test('the ledger entries of each invoice add up to its open amount after payments, refunds and credits', async () => {
  // The memo holds 70, but only 45 of it is used below. The unused 25 must not count towards the
  // invoice.
  const byCredit = async (payeeId: number) => ({ paymentmethodId: 5, cmIds: [await memo(payeeId, 70)] });
  const [partly, refunded, twice, credited] = [
    await invoiceOf100(),
    await invoiceOf100(),
    await invoiceOf100(),
    await invoiceOf100(),
  ];
  await partly.pay({ amount: 30 });
  await refunded.pay({});
  await refunded.refund(40);
  await twice.pay({});
  await twice.refund(40, { createChargeOnRefund: true });
  expect(await credited.pay({ amount: 45, ...(await byCredit(credited.payeeId)) })).toBeUndefined();

  const { data } = await admin.call<PostDateRecord[]>('/financial/getRecordsForPostDate', {});
  const byInvoice = Map.groupBy(data, ({ invoiceId }) => invoiceId);
  const open = (invoiceId: number) => sum(byInvoice.get(invoiceId)!.map(({ amount }) => amount));
  // The first invoice has 100 - 30 = 70 open, and the last has 100 - 45 = 55. For the two refunded
  // ones, the refund adds 40 to the ledger, and the charges must drop by the same 40 to end at 0,
  // with or without a new charge.
  expect([partly, refunded, twice, credited].map(({ invoiceId }) => open(invoiceId))).toEqual([70, 0, 0, 55]);
  const all = invoices(store).by('customerId', 1);
  // Makes sure that the loop below meets invoices in many different states. Without this, it could
  // pass on data that proves little.
  expect(new Set(all.map((invoice) => statusNow(store, invoice))).size).toBeGreaterThan(5);
  // Goes through the sample invoices as well as those that earlier tests made for this customer,
  // and names the invoice if one fails.
  for (const invoice of all) expect(open(invoice.id), `invoice ${invoice.id}`).toBe(remainingNow(store, invoice));
});

describe('a payment', () => {
  const byBank = { paymentmethodId: 1, chargeBankAcFlag: true };
  // Each row gives a name, the details of the payee, the request, and a part of the expected
  // refusal. Undefined stands for a payment that must succeed.
  test.each([
    ['in cash may be more than is owed', {}, { amount: 120 }, undefined],
    ['by card', card, byCard, undefined],
    ['from a bank account', { stripeBankAccount: 1 }, byBank, undefined],
    [
      'by card may not be more than is owed',
      card,
      { ...byCard, amount: 100.01 },
      'Only $100.00 of this invoice is still unpaid',
    ],
    ['by a card without funds', { ...card, ccdigits: '0051' }, byCard, 'failed: Your card has insufficient funds.'],
    ['by an old card', { ...card, ccexp: '01/20' }, byCard, 'failed: Your card has expired.'],
    ['without a card', {}, byCard, 'No card of the payee'],
    ['without an account', card, byBank, 'No bank account of the payee'],
    ['by credit without a memo', {}, { paymentmethodId: 5 }, 'No credit memo'],
  ])('%s', async (_name, person, request, refusal) => {
    const { invoiceId, pay } = await invoiceOf100(person);
    // For a row without a refusal, the expression is undefined, so the reply must not contain an
    // error either.
    expect(await pay(request)).toEqual(refusal && expect.stringContaining(refusal));
    // A refused payment must leave no trace, and an accepted one is booked exactly once.
    expect(await amounts(invoiceId)).toHaveLength(refusal ? 0 : 1);
  });

  test('is booked once if two people enter it at the same time', async () => {
    const { invoiceId, pay } = await invoiceOf100(card);
    // Both people saw 0 as paid. Whoever comes second finds 30 paid, so that request is outdated.
    const part = { amount: 30, paymentamount: 0 };
    await Promise.all([pay(part), pay(part, manager)]);
    // These two requests don't say what was seen. The first takes the remaining 70, and the second
    // is refused because nothing is left to pay.
    await Promise.all([admin, manager].map((who) => post('chargePreAuthCc/', { invoiceId }, who)));
    expect(await amounts(invoiceId)).toEqual([30, 70]);
  });

  test('can be corrected only if staff entered it, and not below its refunded amount', async () => {
    const { invoiceId, pay, refund } = await invoiceOf100(card);
    // The invoice gets 40 by card and 60 in cash, and then 10 is refunded from the cash, which is
    // the last payment.
    await pay({ ...byCard, amount: 40 });
    await pay({ amount: 60 });
    await refund(10);
    const [charged, cash, refunded] = (await load(invoiceId)).payments!.map((payment) => payment.invoicepaymentId);
    const reset = async (invoicepaymentId: unknown, resetAmountAction: string, resetAmount: number) =>
      (await post('resetPaymentAmount', { invoiceId, invoicepaymentId, resetAmountAction, resetAmount })).status;
    // The card payment and the refund itself can't be corrected. The cash payment can't be deleted
    // or lowered to 9, because 10 of it was refunded. An amount of 100.01 is refused as invalid,
    // and payment 1 isn't found on this invoice.
    const refusals = [
      await reset(charged, 'update', 30),
      await reset(refunded, 'delete', 0),
      await reset(cash, 'delete', 60),
      await reset(cash, 'update', 9),
      await reset(cash, 'update', 100.01),
      await reset(1, 'delete', 0),
    ];
    expect(refusals).toEqual([409, 409, 409, 409, 400, 404]);
    // This brings the paid amount from 90 to 40 + 50 - 10 = 80. The next request still names 90 as
    // seen and is therefore outdated.
    await reset(cash, 'update', 50);
    const late = { invoiceId, invoicepaymentId: cash, resetAmountAction: 'update', resetAmount: 45, paymentamount: 90 };
    expect((await post('resetPaymentAmount', late)).status).toBe(409);
    // Voids the invoice directly in the store. From then on, even a correction that was possible
    // before is refused.
    invoices(store).update(invoiceId, { isVoid: true });
    expect(await reset(cash, 'update', 40)).toBe(409);
    expect(await amounts(invoiceId)).toEqual([40, 50, -10]);
  });
});

test('an invoice whose payment was corrected to 0 can be deleted, and the ledger still works', async () => {
  const { invoiceId, pay } = await invoiceOf100();
  await pay({});
  const [payment] = (await load(invoiceId)).payments!;
  const { invoicepaymentId } = payment!;
  // The payment is set to 0 and not deleted, so it is still there when the invoice is deleted.
  await post('resetPaymentAmount', { invoiceId, invoicepaymentId, resetAmountAction: 'update', resetAmount: 0 });
  expect((await post('deleteInvoice', { invoiceId })).status).toBe(200);
  // The ledger looks up the invoice of each payment it reads, so a payment left without its
  // invoice could make the whole list fail.
  expect((await admin.call('/financial/getRecordsForPostDate', {})).status).toBe(200);
});

describe('a refund', () => {
  test("needs a paid invoice, and can't exceed what is left of the last payment, even if it is requested twice", async () => {
    const { invoiceId, pay, refund } = await invoiceOf100();
    // With 90 of 100 paid, the invoice is still open, and a refund is refused. The next 60 in cash
    // brings the paid amount to 150, which is allowed for cash.
    await pay({ amount: 90 });
    expect((await refund(10)).status).toBe(409);
    await pay({ amount: 60 });
    // The limit is the last payment of 60, not the 150 in total.
    expect((await refund(60.01)).status).toBe(409);
    // After the first refund of 40, only 20 of the last payment is left, so the second one can't
    // be booked.
    await Promise.all([refund(40), refund(40)]);
    expect(await amounts(invoiceId)).toEqual([90, 60, -40]);
    // The user saw 150 as paid, but it is 110 by now. The message also names the 20 that can still
    // be refunded.
    expect((await refund(10, { paymentamount: 150 })).error).toContain('have just changed. $20.00 is left to refund');
  });

  test('continues with the payment before, after the last one was refunded completely', async () => {
    const { invoiceId, pay, refund } = await invoiceOf100(card);
    await pay({ ...byCard, amount: 40 });
    await pay({ amount: 60 });
    // The 60 in cash goes back completely, which makes the card payment of 40 the next one. So
    // 40.01 is too much and 30 is accepted.
    expect([(await refund(60)).status, (await refund(40.01)).status, (await refund(30)).status]).toEqual([
      200, 409, 200,
    ]);
    // A refund takes over the method of the payment that it returns: first cash, then the card.
    expect((await load(invoiceId)).payments!.map(({ paymentmethodname }) => paymentmethodname)).toEqual([
      ...['Credit Card', 'Cash', 'Cash', 'Credit Card'],
    ]);
  });

  test('is booked once if it is sent twice, even if the invoice stays paid', async () => {
    const { invoiceId, pay, refund } = await invoiceOf100();
    await pay({});
    // The amount seen is what stops the second request. Of the payment, 70 would be left after the
    // first refund, so another 30 would fit.
    const seen = { createChargeOnRefund: true, paymentamount: 100 };
    expect([(await refund(30, seen)).status, (await refund(30, seen)).status]).toEqual([200, 409]);
    expect(await amounts(invoiceId)).toEqual([100, -30]);
  });

  test('with a new charge leaves exactly one charge to pay', async () => {
    const { invoiceId, stayId, pay, refund } = await invoiceOf100();
    await pay({});
    await refund(30, { createChargeOnRefund: true });
    expect((await load(invoiceId)).invoicestatusName).toBe('Paid');
    // The new charge isn't on an invoice yet, while the old one keeps its invoice. Filtering by
    // that leaves just the new one.
    const unbilled = (await itemsOf(stayId)).flatMap(({ charges }) => charges).filter((charge) => !charge.invoiceId);
    expect(unbilled).toMatchObject([{ price: 30 }]);
  });
});

test("a refunded deposit that is paid again is still a deposit, and its refund doesn't reduce the rent", async () => {
  const { stayId: customerguestinstanceId, payeeId } = newGuest();
  // Bills everything that is still unbilled for the stay and pays it in cash. It returns a refund
  // function tied to the new invoice, so the first and second invoice can be refunded separately.
  const bill = async () => {
    const unbilled = (await itemsOf(customerguestinstanceId)).flatMap(({ charges }) => charges);
    const sent = { payeeId, charges: unbilled.filter(({ invoiceId }) => !invoiceId) };
    const { invoiceId } = (await post<Invoice>('addInvoice/', sent)).data;
    await post('payCharges', { invoiceId, payFull: true, paymentmethodId: 3 });
    return (refAmount: number, createChargeOnRefund: boolean) =>
      post('refundPayment', { invoiceId, refAmount, refundReason: 'Wrong card', createChargeOnRefund });
  };
  // Returns two sums, the rent (type 1) and the deposit (type 4), counting only items whose charge
  // is on an invoice. Refunds have negative items, so they reduce the sum of their own type.
  const billed = async () =>
    [1, 4].map((type) =>
      sum(
        invoiceItems(store)
          .by('stayId', customerguestinstanceId)
          .flatMap(({ id, ratetypeId, price }) =>
            ratetypeId === type && shares(store).by('invoiceitemId', id)[0]!.invoiceId ? price : [],
          ),
      ),
    );
  const item = { pricetypeId: 4, quantity: 1, startdate: '2031-03-10', enddate: '2031-03-10', customerguestinstanceId };
  // Both items are added before the first bill, so one invoice holds 1000 of rent and 500 of
  // deposit.
  for (const [ratetypeId, price] of [
    [1, 1000],
    [4, 500],
  ] as const)
    await post('addInvoiceItem', {
      ...item,
      invoiceitemname: 'Booked',
      ratetypeId,
      baseprice: price,
      price,
      payeeId,
      charges: [{ chargename: 'Booked', price, payeeId }],
    });

  const refund = await bill();
  await refund(200, true);
  // The refund of 200 comes out of the rent alone. The next one returns the remaining 1300 and
  // brings both sums to 0.
  expect(await billed()).toEqual([800, 500]);
  await refund(1300, true);
  expect(await billed()).toEqual([0, 0]);
  const refundAgain = await bill();
  // The refunds left new charges of 1500 in all. Billed again, they must split into the same 1000
  // and 500, which shows that the type survived the refund.
  expect(await billed()).toEqual([1000, 500]);
  await refundAgain(500, false);
  // Without a new charge, the refund of 500 lowers the deposit only.
  expect(await billed()).toEqual([1000, 0]);
});

test('"pay full" pays the amount that the user saw, even if a colleague has added a charge meanwhile', async () => {
  const { invoiceId, pay } = await invoiceOf100(card);
  const seen = { paymentamount: 0, total: 100 };
  // The second charge comes from another guest and is moved to this invoice, which raises its
  // total from 100 to 200 after the user has seen it.
  const [charge] = (await chargeOf100()).charges;
  await post('saveCharge', { chargeId: charge!.chargeId, invoiceId, setChargeToInvoice: true });
  const refused = 'the charges of this invoice have just changed. $200.00 remains';
  expect(await pay({ amount: null, payFull: true, ...seen })).toContain(refused);
  expect((await post('chargePreAuthCc/', { invoiceId, ...seen })).error).toContain(refused);
  // Here the user gives an amount of 100, so the outdated total doesn't matter. The paid amount
  // seen is still correct.
  expect(await pay({ ...seen })).toBeUndefined();
  // With the current figures, 100 paid of 200, the remaining 100 is charged to the card.
  await post('chargePreAuthCc/', { invoiceId, paymentamount: 100, total: 200 });
  expect(await amounts(invoiceId)).toEqual([100, 100]);
});

test('a refund for two guests of one payer is divided into a part for each of them', async () => {
  // The guest of the second stay pays nothing here. All three charges go to the first contact.
  const [{ stayId: payer, payeeId }, { stayId: guest }] = [newGuest(), newGuest()];
  const priced = { ratetypeId: 1, pricetypeId: 4, baseprice: 100, quantity: 1, price: 100, payeeId };
  const days = { startdate: '2031-03-10', enddate: '2031-03-10' };
  const fee = { ...priced, ...days, invoiceitemname: 'Fee', customerguestinstanceId: payer };
  // A charge for the payer may name the payer's stay or no stay.
  for (const assignedguestinstanceId of [null, payer, guest])
    await post('addInvoiceItem', {
      ...fee,
      assignedguestinstanceId,
      charges: [{ chargename: 'Fee', price: 100, payeeId }],
    });
  const sent = { payeeId, charges: (await itemsOf(payer)).flatMap((item) => item.charges) };
  const { invoiceId } = (await post<Invoice>('addInvoice/', sent)).data;
  await post('payCharges', { invoiceId, payFull: true, paymentmethodId: 3 });
  await post('refundPayment', { invoiceId, refAmount: 30, refundReason: 'Noise', createChargeOnRefund: false });
  // The first three items are the original fees, so only the items made by the refund remain.
  const refunded = (await itemsOf(payer)).slice(3);
  // The refund of 30 takes 10 from each of the three charges. The one without a stay and the one
  // for the payer's own stay belong to the same person and form one part of -20.
  expect(refunded.map((item) => [item.assignedguestinstanceId, item.price])).toEqual([
    [null, -20],
    [guest, -10],
  ]);
});

test('a refund on an invoice for several stays reduces each of them, and a new charge for it belongs to the payee', async () => {
  // Two guests with a stay each have their charges billed to a third contact, who has no charge of
  // their own.
  const [first, second] = [await chargeOf100(), await chargeOf100()];
  const { payeeId } = newGuest();
  const { invoiceId } = (
    await post<Invoice>('addInvoice/', { payeeId, charges: [...first.charges, ...second.charges] })
  ).data;
  await post('payCharges', { invoiceId, payFull: true, paymentmethodId: 3 });
  const refund = (refAmount: number, createChargeOnRefund: boolean) =>
    post('refundPayment', { invoiceId, refAmount, refundReason: 'Noise', createChargeOnRefund });
  const pricesOf = async ({ stayId }: typeof first) => (await itemsOf(stayId)).map(({ price }) => price);

  await refund(50, false);
  // The refund of 50 is divided equally, so each stay gets an item of -25.
  expect([await pricesOf(first), await pricesOf(second)]).toEqual([
    [100, -25],
    [100, -25],
  ]);
  await refund(30, true);
  // The second refund must add nothing to the stays: they still have two items each. The new
  // charge of 30 and its counterpart of -30 are found on the payee.
  expect([await pricesOf(first), await pricesOf(second)].flat()).toHaveLength(4);
  const { data: own } = await post<InvoiceItem[]>('getGuestInvoiceItems', { guestmasterId: payeeId });
  expect(own.map(({ price }) => price)).toEqual([30, -30]);
});

describe('credit memos', () => {
  test("are used one after the other, can't be changed after use, and get refunds back", async () => {
    const { invoiceId, payeeId, pay, refund } = await invoiceOf100();
    const cmIds = [await memo(payeeId, 70), await memo(payeeId, 50)];
    // The same memo is sent twice, but its 70 counts once and doesn't cover 100.
    expect(await pay({ paymentmethodId: 5, cmIds: [cmIds[0], cmIds[0]] })).toContain('Only $70.00 is left');
    // This memo would be large enough, but it belongs to the sample contact.
    expect(await pay({ paymentmethodId: 5, cmIds: [await memo(model.contactId, 200)] })).toContain('another payee');
    expect(await pay({ paymentmethodId: 5, cmIds })).toBeUndefined();
    // The payment of 100 uses up the first memo with 70 and takes 30 from the second. Status 2
    // means used up, and status 3 partly used.
    expect(await Promise.all(cmIds.map(details))).toMatchObject([
      { totalamount: 70, usedamount: 70, creditmemostatusId: 2, fullycrediteddate: expect.any(String) },
      { usedamount: 30, creditmemostatusId: 3, cminvoiceInfo: [{ invoiceId, totalamount: 30 }] },
    ]);
    // The first memo is missing from the list because nothing is left of it. The second has 50 -
    // 30 = 20.
    expect((await post('getCreditmemoforpayee', { invoiceId })).data).toMatchObject([{ totalamount: 20 }]);
    expect((await post('updateCreditMemo', { creditmemoId: cmIds[1], payeeId, lineitems: [] })).status).toBe(409);

    await refund(40);
    // The refund of 40 starts with the memo used last: 30 goes back to the second memo, and the
    // other 10 to the first.
    expect(await Promise.all(cmIds.map(details))).toMatchObject([{ usedamount: 60 }, { usedamount: 0 }]);
  });

  test('are found by payee, status and day, but only by users who can access the payee', async () => {
    const { payeeId: cmpayeeId } = newGuest();
    await memo(cmpayeeId, 10);
    // The empty cmstatusId must count as no status filter. The length is undefined if the request
    // is refused.
    const count = async (more: object, who = admin) =>
      (await post<CreditMemo[]>('getCreditMemoListServices', { cmpayeeId, cmstatusId: '', ...more }, who)).data?.length;
    const between = { createdatetype: 'between', cmcreateddate1: '2001-01-01', cmcreateddate2: '2099-01-01' };
    expect(await count(between)).toBe(1);
    // A condition without a day filters nothing, so the memo is still found.
    expect(await count({ createdatetype: 'before' })).toBe(1);
    expect(await count({ ...between, createdatetype: 'before' })).toBe(0);
    expect(await count({ cmstatusId: 2 })).toBe(0);
    // The memo was never used up. It has no such date and can't match, however wide the condition
    // is.
    expect(await count({ fullycrediteddatetype: 'after', cmfullycrediteddate1: '2001-01-01' })).toBe(0);
    // An empty list and a refused request are both fine here, so the check accepts 0 as well as
    // undefined.
    for (const name of ['admin@other.test', 'travel@northwind.test']) expect(await count({}, as(name))).toBeFalsy();
  });
});

describe('a stay or contact', () => {
  test('assigns its unbilled charges to its payee, and passes its payment term and settings to its invoice', async () => {
    const { stayId, charges } = await chargeOf100();
    const payeeId = model.contactId;
    await post('saveGuestDefaultPayee', { customerguestinstanceId: stayId, defaultpayeeId: payeeId, paymenttermId: 4 });
    await post('updateChargePayees', { charges, userId: payeeId });
    expect(await itemsOf(stayId)).toMatchObject([{ payeeId, charges: [{ payeeId }] }]);

    const { invoiceId } = (await post<Invoice>('addInvoice/', { payeeId, charges })).data;
    // Payment term 4 gives 60 days. The limit of 58 leaves room for the time of day and the time
    // zone.
    expect((Date.parse((await load(invoiceId)).duedate!) - Date.now()) / 86_400_000).toBeGreaterThan(58);
    // Once the charges are on an invoice, their payee can't be changed any more.
    expect((await post('updateChargePayees', { charges, userId: null })).status).toBe(409);
    const setting = { cgiId: stayId, modifiedField: 'autoCharge', autochargeCC: true };
    expect((await admin.call('/guest/updateGuestSetting', setting)).data).toEqual({ result: { updatedCount: 1 } });
  });

  test('passes a changed setting to its invoice until that is paid', async () => {
    const { invoiceId, stayId: cgiId, pay } = await invoiceOf100();
    // Changes the setting on the stay and reads the flag from the invoice, which shows whether the
    // change was passed on.
    const switched = async (autochargeCC: boolean) => {
      await admin.call('/guest/updateGuestSetting', { cgiId, modifiedField: 'autoCharge', autochargeCC });
      return invoices(store).get(invoiceId)!.autochargeCC;
    };
    expect(await switched(true)).toBe(1);
    await pay({});
    // The invoice is paid now, so it keeps its 1 although the stay was switched off.
    expect(await switched(false)).toBe(1);
  });

  test('uses its own payment term, or else that of its payee, its company or its schedule', async () => {
    // Copies the sample company with another payment term. The undefined id lets the store assign
    // a new one.
    const companyId = companies(store).insert({ ...companies(store).get(1)!, id: undefined, paymenttermId: 4 }).id;
    const { stayId, payeeId, charges: sent } = await chargeOf100({ companyId });
    const [invoiceitemscheduleId] = [schedules(store).by('paymenttermId', 2)[0]!.id];
    // Links the item to a schedule with term 2, the weakest source, which must show only when the
    // others are gone.
    invoiceItems(store).update(sent[0]!.invoiceitemId!, { invoiceitemscheduleId });
    const daysToPay = async () => {
      const { invoiceId } = (await post<Invoice>('addInvoice/', { payeeId, charges: sent })).data;
      const { duedate } = await load(invoiceId);
      // Deleting the invoice frees the charges, so the next call can bill them again.
      await post('deleteInvoice', { invoiceId });
      // In the afternoon, noon of today is a little in the past. Adding 0 turns the result -0 into 0.
      return Math.round((Date.parse(duedate!) - Date.now()) / 864_000_00 / 15) * 15 + 0;
    };
    const days = [await daysToPay()];
    await post('saveGuestDefaultPayee', { guestMasterId: payeeId, paymenttermId: 3 });
    days.push(await daysToPay());
    await post('saveGuestDefaultPayee', { customerguestinstanceId: stayId, paymenttermId: 1 });
    days.push(await daysToPay());
    contacts(store).update(payeeId, { companyId: null });
    await post('saveGuestDefaultPayee', { guestMasterId: payeeId, paymenttermId: null });
    await post('saveGuestDefaultPayee', { customerguestinstanceId: stayId, paymenttermId: null });
    days.push(await daysToPay());
    // The company's term gives 60 days. The payee's own term then overrides it with 30, and the
    // stay's with 0. After all three are removed, the schedule's 15 days remain.
    expect(days).toEqual([60, 30, 0, 15]);
  });

  test('uses the longest payment term of its charges', async () => {
    const { payeeId, charges: made } = await chargeOf100();
    const { id: _item, ...item } = invoiceItems(store).get(made[0]!.invoiceitemId!)!;
    const { id: _share, ...share } = shares(store).get(made[0]!.chargeId!)!;
    // The longest term is in the middle, so taking the first or the last charge would give the
    // wrong due date.
    const sent = [1, 2, 1].map((paymenttermId) => {
      const schedule = schedules(store).insert({ ...schedules(store).get(1)!, id: undefined, paymenttermId });
      const { id: invoiceitemId } = invoiceItems(store).insert({ ...item, invoiceitemscheduleId: schedule.id });
      return { chargeId: shares(store).insert({ ...share, invoiceitemId }).id };
    });
    const { invoiceId } = (await post<Invoice>('addInvoice/', { payeeId, charges: sent })).data;
    // Terms of 0, 15 and 0 days must give 15.
    expect(invoices(store).get(invoiceId)!.duedate).toBe(dayPlus(todayOf(store, 1), { days: 15 }));
  });

  test('is billed by a schedule exactly once per night, even after it was extended', async () => {
    const { stayId: id } = newGuest();
    const link = {
      customerguestinstanceId: id,
      invoiceitemtemplateId: itemTemplates(store).by('invoiceitemtemplatename', 'Nightly Room Charge')[0]!.id,
      invoiceitemscheduleId: schedules(store).by('invoiceitemschedulename', 'Weekly from arrival')[0]!.id,
    };
    // A link needs a schedule, and the same link can't be made twice.
    expect((await post('linkTemplateSchedule', { ...link, invoiceitemscheduleId: null })).status).toBe(400);
    const { data: made } = await post('linkTemplateSchedule', link);
    expect((await post('linkTemplateSchedule', link)).status).toBe(409);
    const next = async () =>
      (await admin.call<ScheduledTemplate[]>(`/invoices/getScheduledTemplates?customerguestinstanceId=${id}`)).data[0]!
        .validation!['next']!;
    const create = async (seen = {}) => (await post('invoiceItemFromScheduledTemplate', { ...made, ...seen })).status;

    const first = await next();
    // The first week has 7 nights, which at 149 each makes 1043.
    expect(first).toMatchObject({ valid: true, finished: 0, quantity: 7, estimatedPrice: 1043 });
    const seen = { nextinvoicedate: first.nextinvoicedate };
    // Both requests name the same next invoice date. The first one moves it on, so the second no
    // longer matches. Sorting makes the result independent of which one wins.
    expect((await Promise.all([create(seen), create(seen)])).sort()).toEqual([200, 409]);
    // The stay has 15 nights, and 7 are billed. Two more items cover 7 and 1, and then nothing is
    // left.
    expect([await create(), await create(), await create()]).toEqual([200, 200, 409]);
    expect((await next()).finished).toBe(1);
    // The departure moves from March 25 to 27, which adds two nights. They must become an item of
    // their own and leave the billed ones alone.
    stays(store).update(id, { departure: '2031-03-27' });
    await create();
    const items = await itemsOf(id);
    expect(items.map(({ quantity }) => quantity)).toEqual([7, 7, 1, 2]);
    expect(items[0]!.invoiceitemname).toBe('Room 03/10/2031 to 03/17/2031');
    // Sending a billed item again as a manual one must not bill its nights twice.
    expect((await post('addInvoiceItem', items[0]!)).error).toContain('already');
  });
});

const weekly = schedules(store).by('invoiceitemschedulename', 'Weekly from arrival')[0]!;
/**
 * Fills in a member that a run needs, with a lookup that finds nothing.
 */
const unlabelled = { valueOf: () => undefined };

/** All periods that a schedule will bill. */
function periodsOf(given: Omit<Run, 'nightsUntil'>, pricetypeId: number): Period[] {
  const run = { ...given, nightsUntil: given.whole.enddate };
  const found: Period[] = [];
  const skipped = [...run.skipped];
  // Reads the skipped days anew on each call. The loop below adds each period it finds, because
  // otherwise nextPeriod would return the same one forever.
  const next = () => nextPeriod({ ...run, skipped }, () => pricetypeId);
  for (let open = next(); open; open = next()) {
    const { period, ...days } = open;
    found.push(days);
    // The full period is kept beside the billed days, because the two differ when a period was cut
    // short.
    skipped.push({ ...spanOf({ ...days, pricetypeId, invoiceenddate: run.whole.enddate }, period), period });
  }
  return found;
}

test.each([
  [4, true, ['01-31', '02-28', '03-20']],
  [4, false, ['02-14', '03-14', '03-20']],
  [6, false, ['02-11', '03-11', '03-20']],
  [5, false, ['03-20']],
])('with frequency %i (prorated: %s), periods end on %j', (invoiceitemschedulefrequencyId, prorate, ends) => {
  // These values apply only to frequency 6, where they make periods of four weeks: from January 15
  // the first one ends on February 11.
  const custom = { custominvoiceitemschedulefrequency: 4, refinvoiceitemschedulefrequencytypeId: 2 };
  const schedule = { ...weekly, invoiceitemschedulefrequencyId, prorate, ...custom };
  const whole = { startdate: '2031-01-15', enddate: '2031-03-20' };
  const periods = periodsOf({ schedule, whole, linkedOn: '2031-01-15', skipped: [], ...unlabelled }, 2);
  // Prorated months end with the calendar month, and the others on the day before the next 15th.
  // The last period is cut off at the end of the stay on March 20.
  expect(periods.map(({ enddate }) => enddate.slice(5))).toEqual(ends);
});

describe('a monthly schedule from January 1 to June 10 continues', () => {
  const whole = { startdate: '2031-01-01', enddate: '2031-06-10' };
  // With createinpast off, periods that were already over when the schedule was linked aren't
  // billed. The row that is linked on March 5 depends on this.
  const schedule = { ...weekly, createinpast: false, invoiceitemschedulefrequencyId: 4 };
  const [nightly, daily, full] = [1, 2, 4];
  // Periods are written as "MM-DD MM-DD", first and last day, all in 2031.
  const untilMay = ['01-01 01-31', '02-01 02-28', '03-01 03-31', '04-01 04-30', '05-01 05-31'];

  // Each row gives the price type, the days already billed, the periods still expected and, if it
  // matters, the day of linking. With May 20 to June 10 taken, a daily price still bills May 1 to
  // 19, but a monthly fee bills nothing more for May.
  test.each([
    ['from its start', daily, [], [...untilMay, '06-01 06-10']],
    ['after the last month was taken in advance', daily, ['06-01 06-10'], untilMay],
    ['and the last night is paid once', nightly, ['06-01 06-10'], untilMay],
    ['up to what begins within a month', daily, ['05-20 06-10'], [...untilMay.slice(0, 4), '05-01 05-19']],
    ['with the night before that', nightly, ['05-31 06-10'], [...untilMay.slice(0, 4), '05-01 05-30']],
    ['but takes a fee once for a month', full, ['05-20 06-10'], untilMay.slice(0, 4)],
    ['after next month by hand', daily, ['01-01 01-31', '02-01 02-28'], [...untilMay.slice(2), '06-01 06-10']],
    [
      'around two that lie ahead',
      daily,
      ['04-01 04-30', '02-01 02-28'],
      [0, 2, 4].map((month) => untilMay[month]).concat('06-01 06-10'),
    ],
    ['with a gap in the past', daily, ['01-01 01-31', '03-01 06-10'], ['02-01 02-28']],
    ['with the days before the first one', daily, ['01-05 01-31', '02-01 05-31'], ['01-01 01-04', '06-01 06-10']],
    ['where the stay was longer once', daily, ['06-05 07-31'], [...untilMay, '06-01 06-04']],
    [
      'and leaves what was over when it was linked',
      daily,
      ['05-01 05-31'],
      [...untilMay.slice(2, 4), '06-01 06-10'],
      '2031-03-05',
    ],
  ])('%s (%i, skipped: %j)', (_how, pricetypeId, before, expected, linkedOn = '2031-01-01') => {
    const period = (days: string) => ({ startdate: `2031-${days.slice(0, 5)}`, enddate: `2031-${days.slice(6)}` });
    const skipped = before
      .map(period)
      .map((span): SkippedDays => spanOf({ ...span, pricetypeId, invoiceenddate: whole.enddate }));
    const found = periodsOf({ schedule, linkedOn, whole, skipped, ...unlabelled }, pricetypeId);
    // The comparison is exact, so a period that is billed twice or too late fails as well as a
    // missing one.
    expect(found).toEqual(expected.map((days) => period(days!)));
  });
});

test('after a new price has cut a month, the rest of the month is billed, and rent is still due on the same day', () => {
  const whole = { startdate: '2031-01-15', enddate: '2031-04-20' };
  const cut = { startdate: '2031-01-15', enddate: '2031-01-31', pricetypeId: 2, invoiceenddate: whole.enddate };
  // Only January 15 to 31 was billed, but the period it came from runs until February 14. This is
  // how the schedule knows where the next full month begins.
  const skipped = [{ ...spanOf(cut), period: { startdate: '2031-01-15', enddate: '2031-02-14' } }];
  const schedule = { ...weekly, invoiceitemschedulefrequencyId: 4 };
  const periods = periodsOf({ schedule, whole, linkedOn: whole.startdate, skipped, ...unlabelled }, 2);
  // The rest of the cut month starts on February 1. After that, the periods begin on the 15th
  // again and not on the 1st.
  expect(periods.map(({ startdate }) => startdate.slice(5))).toEqual(['02-01', '02-15', '03-15', '04-15']);
});

test("a payment in the evening has the property's date, on its invoice and in the ledger", async () => {
  const { invoiceId, pay } = await invoiceOf100();
  await pay({});
  const [payment] = payments(store).by('invoiceId', invoiceId);
  // The moment is set directly in the store. In UTC it is already March 12, while at the property
  // it is still the evening of March 11.
  payments(store).update(payment!.id, { paymentdate: '2031-03-12T02:30:00.000Z' });
  expect((await load(invoiceId)).payments![0]!.paymentdate).toMatch(/^2031-03-11/);
  const ofInvoice = { type: 'invoicePayment', invoiceId };
  const { data } = await admin.call<PostDateRecord[]>('/financial/getRecordsForPostDate', ofInvoice);
  expect(data.map(({ createdDate }) => createdDate!.slice(0, 10))).toEqual(['2031-03-11']);
});
