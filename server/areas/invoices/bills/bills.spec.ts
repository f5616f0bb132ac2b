/*
 * Runs the invoice endpoints end to end against one test server and checks the rules that span
 * several requests. Most tests create an item through the fixtures, bill its charges, send further
 * requests and then compare the reply, the store or the outbox with what is expected. The store is
 * shared by all tests and keeps what earlier ones left, so they create their own items and compare
 * sizes relatively. Where a test changes a tax rate or a user that others rely on, the order of
 * its lines matters, because the old value is put back at the end.
 */
import { afterAll, describe, expect, test } from 'vitest';

import type { Charge, InvoiceItem } from '../../../../src/app/invoices/invoice-item.model.ts';
import type { BulkInvoice, Invoice, InvoiceRow } from '../../../../src/app/invoices/invoice.model.ts';
import type { RecordDetails, RecordUpdateReply } from '../../../../src/app/records/open-record.model.ts';
import { users } from '../../../platform/accounts.ts';
import { startTestServer } from '../../../test-client.ts';
import { storedMessages } from '../../guest-messages/stored-messages.service.ts';
import { contactOf, contacts, personName, stays } from '../../records/records.service.ts';
import { chargeFixtures } from '../charge-fixtures.ts';
import { hasBalanceDue, invoices, shares } from '../invoices.service.ts';
import { invoiceLines, invoicePage, invoiceSums } from '../sending/document.ts';
import { taxRates } from '../setup/setup.service.ts';

const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const manager = as('manager@demo.test');
const { admin, model, newContact, newStay, post, payeeId, other, stayDays, itemsOf, addItem, load, bill, send, split } =
  chargeFixtures({ server, as });
// Without any connection, the events of one test would wait for the connection of the next.
await admin.connect();

// A share holds a single invoiceId, and these tests try to get it billed twice: by parallel
// requests, by repetition, from an outdated page and at an outdated amount.
describe('a charge can only be on one invoice', () => {
  test('even if two people bill it at the same time', async () => {
    const request = { payeeId, charges: (await addItem()).charges };
    const { size } = invoices(store);
    // Both requests start before either is answered, the second as another user. Either may win,
    // so the statuses are sorted before they are compared, and the size proves that the loser left
    // no half-made invoice behind.
    const replies = await Promise.all([post('addInvoice/', request), post('addInvoice/', request, manager)]);
    expect(replies.map(({ status }) => status).sort()).toEqual([200, 409]);
    expect(invoices(store).size).toBe(size + 1);
  });

  test('even if a bulk request is repeated or contains it twice', async () => {
    const { charges: both } = await addItem({ charges: split });
    // The request lists each charge twice, so this covers duplicates within one request as well as
    // a second call.
    const bulk = async () => (await post<BulkInvoice[]>('addBulkInvoices', { charges: [...both, ...both] })).data;
    // The item costs 400 for 5 nights, split into 300 for the guest and 100 for the firm. With 4%
    // state tax and 1.50 a night for the city, the shares come to 300 + 12 + 5.63 = 317.63 and 100
    // + 4 + 1.88 = 105.88.
    expect((await bulk()).map(({ total }) => total)).toEqual([317.63, 105.88]);
    // Shares that are already on an invoice are left out without an error, so repeating a bulk
    // request gives an empty list.
    expect(await bulk()).toEqual([]);
  });

  test('even if somebody saves an outdated invoice page', async () => {
    const [kept, moved] = (await addItem({ charges: split })).charges as [Charge, Charge];
    const stale = await bill([kept, moved]);
    // Sending no invoiceId but the current invoice's id in setChargeToInvoice takes the charge off
    // that invoice. From here on, the page held in `stale` lists a charge that its invoice no
    // longer has.
    await post('saveCharge', { ...moved, invoiceId: null, setChargeToInvoice: stale.invoiceId });
    const second = await bill([moved]);
    // Saving succeeds but adds nothing: the page sends the moved charge with the old invoice's own
    // id, and updateInvoice only adds shares that were sent with a different one.
    expect((await post('updateInvoice', stale)).status).toBe(200);
    // The removal names the old invoice while the charge is on the second one, so it is refused
    // instead of taking the charge off the wrong invoice.
    expect((await post('saveCharge', { ...moved, invoiceId: null, setChargeToInvoice: stale.invoiceId })).status).toBe(
      409,
    );
    expect((await post('saveCharge', { ...moved, invoiceId: stale.invoiceId, setChargeToInvoice: true })).status).toBe(
      409,
    );
    // None of the three outdated requests may have moved the charge.
    expect(shares(store).get(moved.chargeId!)!.invoiceId).toBe(second.invoiceId);
  });

  test('and is only billed at the amount that the user saw', async () => {
    const [charge] = (await addItem()).charges;
    // The stored price is 400, so a request that claims 300 must fail instead of billing an amount
    // that the user didn't see.
    expect((await post('addInvoice/', { payeeId, charges: [{ ...charge, price: 300 }] })).error).toContain(
      'has just changed',
    );
  });
});

test("the payee of a charge on an invoice can't be changed, and the error explains how to bill somebody else", async () => {
  const item = await addItem();
  // The item and its charge both get the new payee, so the request is consistent in itself and can
  // only fail because of the invoice.
  const moved = { ...item, payeeId: other, charges: [{ ...item.charges[0], payeeId: other }] };
  const move = async () => (await post('updateInvoiceItem', moved)).error;
  const invoice = await bill(item.charges);
  const { invoiceId } = invoice;
  // The advice depends on the status. While the invoice is unbilled, removing the charge is
  // enough, but once it is sent, it has to be voided and reactivated first.
  expect(await move()).toMatch(/can't be changed. To bill somebody else, first remove the charge from it.$/);
  await send(invoice);
  expect(await move()).toMatch(/first void the invoice, reactivate it and remove the charge from it.$/);
  await post('voidInvoice', { invoiceId });
  await post('voidToUnbilled', { invoiceId });
  // Reactivating doesn't release the charge, so it is removed in a step of its own before the
  // payee can change.
  await post('saveCharge', { ...invoice.charges[0], invoiceId: null, setChargeToInvoice: invoiceId });
  expect(await move()).toBeUndefined();
  // The request still carries the charges as they were before the move, with the former payee. The
  // new invoice goes to `other` all the same, so the stored payee counts and not the one sent.
  const [made] = (await post<BulkInvoice[]>('addBulkInvoices', { charges: item.charges })).data;
  expect((await load(made!.invoiceId)).payeeId).toBe(other);
});

test('a charge gets the payee of its invoice, and the item names one of those who pay', async () => {
  const item = await addItem({ charges: split });
  // The split has two payees, but both charges go on one invoice, which gives the second charge
  // the payee of that invoice too.
  await bill(item.charges);
  const charges = item.charges.map((charge) => ({ ...charge, payeeId }));
  // The item is sent with a payee who has no charge in it. The request isn't refused; the item
  // gets the payee of its charges instead.
  expect((await post('updateInvoiceItem', { ...item, payeeId: other, charges })).error).toBeUndefined();
  expect((await itemsOf(item.customerguestinstanceId))[0]).toMatchObject({
    payeeId,
    charges: [{ payeeId }, { payeeId }],
  });
});

test("rent that a company pays for another stay is taxed by that guest's arrival, and the invoice names the guest", async () => {
  // The payer stays all year while the guest stays only a few days, so the two arrivals lead to
  // different results under a tax threshold.
  const payer = newStay('2031-01-01', '2031-12-31');
  const guest = newStay(...stayDays, { contactId: other });
  const { taxrateId } = (await addItem()).charges[0]!.taxrates![0]!;
  taxRates(store).update(taxrateId, { taxableThreshold: 30 });
  const served = { customerguestinstanceId: payer, assignedguestinstanceId: guest };
  const item = await addItem(served);
  // 4% of 400 plus 5 nights at 1.50 is 16 + 7.50 = 23.50. The full tax shows that the threshold of
  // 30 was compared with the guest's stay, not with the payer's, which began on January 1.
  expect(item.tax).toBe(23.5);
  taxRates(store).update(taxrateId, { taxableThreshold: null });
  // Without a room there is no address, and so no tax.
  const move = { datatype: 1, guestId: guest, customerTabletId: 1 };
  // The item belongs to the payer, yet a change to the guest's stay must still find it and report
  // one charge update.
  expect((await admin.call<RecordUpdateReply>('/guest/updateGuestDetails', move)).data.chargeUpdates).toHaveLength(1);

  const invoice = await bill(item.charges);
  const name = personName(contacts(store).get(other)!);
  expect(invoice.charges[0]!.name).toBe(name);
  // The line names the guest because the invoice goes to somebody else.
  expect(invoiceLines(store, invoices(store).get(invoice.invoiceId)!)[0]![0]).toBe(`Room for ${name}`);

  // A user who can access only the payer can still preview the taxes.
  const travel = as('travel@northwind.test');
  const { security } = travel.user;
  const preview = { customerguestinstanceId: guest, startDate: '2031-03-10', endDate: '2031-03-15' };
  const previewed = async () => (await post('getTaxratesForGuest', preview, travel)).status;
  // With this right the user sees only what belongs to the own company, so the preview is first
  // refused with 404. Moving just the payer into company 1 makes the same request succeed,
  // although the guest's contact is unchanged.
  users(store).update(travel.user.id, { security: { ...security, invoices: 1 } });
  expect(await previewed()).toBe(404);
  const { companyId } = contacts(store).get(payeeId)!;
  contacts(store).update(payeeId, { companyId: 1 });
  expect(await previewed()).toBe(200);
  contacts(store).update(payeeId, { companyId });
  // The user and the payee's company are restored because later tests use the same store.
  users(store).update(travel.user.id, { security });
});

test('an invoice names the guest if somebody else pays', async () => {
  const { charges: both } = await addItem({ charges: split });
  await post('addBulkInvoices', { charges: both });
  // The bulk request makes an invoice for each payee, so the two shares lead to two different
  // invoices, in the order of the split.
  const [own, firm] = both.map(({ chargeId }) => invoices(store).get(shares(store).get(chargeId!)!.invoiceId!)!);
  const guest = personName(contactOf(store, model));
  // Only the firm's line needs the guest's name. On the guest's own invoice it would repeat the
  // payee.
  expect([own, firm].map((invoice) => invoiceLines(store, invoice!)[0]![0])).toEqual([
    'Room (Guest)',
    `Room (Firm) for ${guest}`,
  ]);
});

test('an invoice has a line for each tax, and ends with the amount due', async () => {
  const item = await addItem({ charges: split.map((charge) => ({ ...charge, payeeId })) });
  const { invoiceId } = await bill(item.charges);
  // The city tax is 7.51 and not 5 × 1.50 = 7.50, because it is rounded for each share before
  // adding: 5.625 becomes 5.63 and 1.875 becomes 1.88. The invoice has to show the sum of its
  // charges, or its lines wouldn't add up to 423.51.
  expect(invoiceSums(store, invoices(store).get(invoiceId)!)).toEqual([
    ['Subtotal', '$400.00'],
    ['State tax (4%)', '$16.00'],
    ['City tax ($1.50 a night)', '$7.51'],
    ['Total', '$423.51'],
    ['Amount due', '$423.51'],
  ]);
});

test('an invoice that a company pays is no balance due of the guest, and names the company', async () => {
  const firm = newContact({ companyId: 1 });
  const item = await addItem();
  // A function, so that each check reads the stay from the store again.
  const stay = () => stays(store).get(item.customerguestinstanceId!)!;
  const { invoiceId } = (await post<Invoice>('addInvoice/', { payeeId: firm, charges: item.charges })).data;
  // The charge belongs to the guest's stay, but the company owes it. The same stay counts as
  // having a balance due further down, once a charge is billed to the guest.
  expect(hasBalanceDue(store, stay())).toBe(false);
  const page = invoicePage(store, invoices(store).get(invoiceId)!, false);
  expect(page).toContain('<td>Northwind Consulting<br>');
  expect(page).toContain('<br>40 Wall Street<br>New York NY 10003<br>United States</td>');
  await bill((await addItem({ customerguestinstanceId: stay().id })).charges);
  expect(hasBalanceDue(store, stay())).toBe(true);
});

test('a bulk invoice is charged or sent automatically only if all of its stays allow it', async () => {
  const items = [await addItem(), await addItem()];
  // The index serves as the flag: the first stay has 0 for both settings and the second has 1 for
  // both, so the stays disagree on each.
  for (const [flag, { customerguestinstanceId }] of items.entries())
    stays(store).update(customerguestinstanceId!, { autochargeCC: flag as 0 | 1, manualSendOnly: flag as 0 | 1 });
  const request = { charges: items.flatMap((item) => item.charges) };
  const [made] = (await post<BulkInvoice[]>('addBulkInvoices', request)).data;
  const again = { cgiId: items[1]!.customerguestinstanceId, modifiedField: 'autoCharge', autochargeCC: true };
  expect((await admin.call('/guest/updateGuestSetting', again)).status).toBe(200);
  // Charging automatically needs the consent of every stay, so one 0 gives 0. Sending only by hand
  // is already required if one stay asks for it, so one 1 gives 1. Switching the second stay on
  // again doesn't change this, since the first one still has it off.
  expect(invoices(store).get(made!.invoiceId)).toMatchObject({ autochargeCC: 0, manualSendOnly: 1 });
});

test('an invoice can only be sent, voided, reactivated and paid in the right order', async () => {
  const invoice = await bill((await addItem()).charges);
  const { invoiceId } = invoice;
  const { chargeId } = invoice.charges[0]!;
  // Sends an operation and returns the resulting status name, read from the invoice afresh. A
  // reply can refuse in two ways, by its status or by an errMessage with status 200, and both
  // count as refused.
  const after = async (operation: string, more = {}) => {
    const { status, data } = await post<{ errMessage?: string }>(operation, { invoiceId, ...more });
    return status === 200 && !data.errMessage ? (await load(invoiceId)).invoicestatusName : 'refused';
  };
  // An invoice that hasn't been sent can't be voided.
  expect(await after('voidInvoice')).toBe('refused');
  await send(invoice);
  const { email } = contacts(store).get(payeeId)!;
  expect(await load(invoiceId)).toMatchObject({ invoicestatusId: 2, sentMessages: [{ emailRecipients: email }] });
  expect(server.outbox.newestFirst()[0]).toMatchObject({
    to: email,
    attachments: [{ fileName: `Invoice ${invoiceId}.pdf` }],
  });

  const cash = { paymentmethodId: 3 };
  // The steps share one invoice and depend on their order. It starts as sent, so deleting it,
  // removing its charge and changing its due date are refused. Once void, it can't be paid or
  // previewed, and after it is reactivated, payments lead to Partially Paid and Paid.
  const steps: [operation: string, more: object, outcome: string][] = [
    ['deleteInvoice', {}, 'refused'],
    ['saveCharge', { chargeId, invoiceId: null, setChargeToInvoice: invoiceId }, 'refused'],
    ['updateInvoice', { duedate: '2031-01-01' }, 'refused'],
    ['voidInvoice', {}, 'Void'],
    ['payCharges', { ...cash, amount: 1 }, 'refused'],
    [
      'previewInvoice',
      { customerMessageId: storedMessages(store).by('refCustomerMessageTypeId', 3)[0]!.id },
      'refused',
    ],
    ['voidToUnbilled', {}, 'Unbilled'],
    ['payCharges', { ...cash, amount: '0' }, 'refused'],
    ['payCharges', { ...cash, amount: '423.49' }, 'Partially Paid'],
    ['payCharges', { ...cash, amount: null, payFull: true }, 'Paid'],
    ['payCharges', { ...cash, amount: null, payFull: true }, 'refused'],
  ];
  // The operation is passed as the message, so a failure tells which step broke.
  for (const [operation, more, outcome] of steps) expect(await after(operation, more), operation).toBe(outcome);
  // The total is 423.50. The first payment leaves one cent, which is still only Partially Paid,
  // and payFull without an amount pays exactly that rest.
  expect((await load(invoiceId)).payments!.map(({ paymentamount }) => paymentamount)).toEqual([423.49, 0.01]);
});

test('a credit can be added to a paid invoice, but no further charge', async () => {
  const { invoiceId } = await bill((await addItem()).charges);
  await post('payCharges', { invoiceId, payFull: true, paymentmethodId: 3 });
  const price = -40;
  // The base price is for one night: 5 × -8 = -40.
  const credit = { baseprice: -8, price, charges: [{ chargename: 'Credit', price, payeeId }] };
  const put = async ({ charges: [charge] }: InvoiceItem) =>
    (await post('saveCharge', { ...charge, invoiceId, setChargeToInvoice: true })).status;
  // The calls run one after the other on the same paid invoice. The ordinary charge would make
  // more money due and is refused, while the credit is accepted.
  expect([await put(await addItem()), await put(await addItem(credit))]).toEqual([409, 200]);
});

test('deleting an invoice releases its charges, or removes them from their items', async () => {
  const item = await addItem({ charges: split });
  // The first deletion only releases the charges. The next line depends on it, since it bills the
  // first charge again.
  await post('deleteInvoice', { invoiceId: (await bill(item.charges)).invoiceId });
  await post('deleteInvoice', { invoiceId: (await bill([item.charges[0]!])).invoiceId, deleteCharges: true });
  // Deleting the guest's 300 with its invoice leaves 400 - 300 = 100 on the item, which is 20 a
  // night for 5 nights. The firm's charge stays and is on no invoice.
  expect(await itemsOf(item.customerguestinstanceId)).toMatchObject([
    { price: 100, baseprice: 20, total: 100, charges: [{ chargename: 'Firm', invoiceId: null }] },
  ]);
});

test('the invoice list can be filtered, and has pages', async () => {
  const find = async (filter: object) => (await post<InvoiceRow[]>('getCustomerInvoices', filter)).data;
  const all = await find({});
  // A page has 50 invoices, so pages 1 and 2 together must equal the first 100 rows of the unpaged
  // list, in the same order.
  expect([...(await find({ page: 1 })), ...(await find({ page: 2 }))].map((row) => row.invoiceId)).toEqual(
    all.slice(0, 100).map((row) => row.invoiceId),
  );
  // The last row is the oldest invoice. Its own values serve as filters, so those cases have at
  // least one match.
  const { total, invoiceId, createdDate } = all.at(-1)!;
  const day = createdDate.slice(0, 10);
  // Each filter is paired with a test on the unfiltered rows that must select the same ones. The
  // values are written as a user might type them, with a space, a dollar sign or a thousands
  // separator, and the "x" shows that the second amount is read only for Between.
  const cases: [object, (row: InvoiceRow) => unknown][] = [
    [{ invoicestatusId: 5 }, (row) => row.invoicestatusName === 'Past Due'],
    [{ invoiceId: ` ${invoiceId}` }, (row) => row.invoiceId === invoiceId],
    [{ searchByAmt: 'EqualTo', invoiceAmount1: `$${total}` }, (row) => row.total === total],
    [{ searchByAmt: 'GreaterThan', invoiceAmount1: '1,000', invoiceAmount2: 'x' }, (row) => row.total > 1000],
    [
      { searchByAmt: 'Between', invoiceAmount1: '500', invoiceAmount2: '900' },
      (row) => row.total >= 500 && row.total <= 900,
    ],
    [{ startDate: day, endDate: day }, (row) => row.createdDate.startsWith(day)],
    [{ dateType: 'paid', startDate: '2000-01-01' }, (row) => row.paymentamount > 0 || row.invoicestatusId === 9],
  ];
  for (const [filter, fits] of cases) {
    const expected = all.filter(fits).map((row) => row.invoiceId);
    // Without this check, a filter that finds nothing would pass whenever no row fits either.
    expect(expected, JSON.stringify(filter)).not.toEqual([]);
    expect((await find(filter)).map((row) => row.invoiceId)).toEqual(expected);
  }
});

test("users can't access invoices of another customer or company, nor send any without the right", async () => {
  const invoice = await bill((await addItem()).charges);
  // The reply is 404 and not 403, so it doesn't reveal that the invoice exists.
  expect((await post('getInvoice', invoice, as('admin@other.test'))).status).toBe(404);
  const customerMessageId = storedMessages(store).by('refCustomerMessageTypeId', 3)[0]!.id;
  const request = { customerMessageId, invoiceId: invoice.invoiceId };
  // This user belongs to the same customer but lacks the right to send, hence 403.
  expect((await as('new@demo.test').call('/guestMessages/pushMessageToGuest', request)).status).toBe(403);

  const travel = as('travel@northwind.test');
  users(store).update(travel.user.id, { security: { ...travel.user.security, invoices: 1 } });
  // The payee now belongs to company 2, while the user's access is limited to company 1. Opening
  // the invoice and billing its charges must both fail.
  contacts(store).update(payeeId, { companyId: 2 });
  expect((await post('getInvoice', invoice, travel)).status).toBe(404);
  expect((await post('addBulkInvoices', invoice, travel)).status).toBe(404);
  const payees = (await post<InvoiceRow[]>('getCustomerInvoices', {}, travel)).data.map((row) => row.payeeId!);
  // The list leaves out the invoices of others instead of refusing, so the payees are checked for
  // any outside company 1.
  expect(payees.filter((id) => contacts(store).get(id)!.companyId !== 1)).toEqual([]);
});

test("bulk billing leaves out stays whose price isn't confirmed after a change, and names the guests", async () => {
  const [changed, settled] = [await addItem(), await addItem()];
  const shorter = { datatype: 1, guestId: changed.customerguestinstanceId, departureDate: '2031-03-12' };
  // The earlier departure makes the price of the first stay outdated, and it stays unconfirmed
  // until somebody keeps or corrects the charges.
  await as('new@demo.test').call('/guest/updateGuestDetails', shorter);
  // The connection is opened before the bulk request so that `next` can receive the notification
  // that the request causes.
  const { next } = await admin.connect();
  const request = { charges: [changed, settled].flatMap((item) => item.charges) };
  const bulk = async () => (await post<BulkInvoice[]>('addBulkInvoices', request)).data;
  expect(await bulk()).toMatchObject([{ chargeIds: [settled.charges[0]!.chargeId] }]);
  expect((await next<RecordDetails>('sendGuestDetails')).notifications).toMatchObject([
    { text: expect.stringContaining(`because the price isn't confirmed: ${personName(contactOf(store, model))}.`) },
  ]);
  // The item refers to the change that made it outdated, and keepCharges needs that id to confirm
  // the price.
  const [{ outdatedBy: transactionId }] = (await itemsOf(changed.customerguestinstanceId)) as [InvoiceItem];
  await post('keepCharges', { customerguestinstanceId: changed.customerguestinstanceId, transactionId });
  // The same request now bills the other charge only: its price is confirmed, and the settled one
  // is already on an invoice.
  expect(await bulk()).toMatchObject([{ chargeIds: [changed.charges[0]!.chargeId] }]);
});

test('bulk billing leaves out payees with a credit, and is refused only if nobody else is left', async () => {
  const owed = await addItem();
  // The payee `other` has nothing but this -400, so an invoice for them would be negative.
  const credit = await addItem({
    baseprice: -80,
    price: -400,
    charges: [{ chargename: 'Back', price: -400, payeeId: other }],
  });
  const { next } = await admin.connect();
  const bulk = (charges: Charge[]) => post<BulkInvoice[]>('addBulkInvoices', { charges });
  // One payee with a credit doesn't stop the others. The bulk request succeeds, and a notification
  // names who was left out.
  expect((await bulk([...credit.charges, ...owed.charges])).data).toMatchObject([
    { chargeIds: [owed.charges[0]!.chargeId] },
  ]);
  const named = expect.stringContaining(personName(contacts(store).get(other)!));
  expect((await next<RecordDetails>('sendGuestDetails')).notifications).toMatchObject([{ text: named }]);
  // With nobody left to bill, the same name comes in an error with status 400 instead of a
  // notification.
  expect(await bulk(credit.charges)).toMatchObject({ status: 400, error: named });
});
