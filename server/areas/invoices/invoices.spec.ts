/*
 * Exercises invoicing from end to end: items, their taxes, invoices, payments, refunds, and what
 * happens to billed charges when a stay changes. One test server is started for the file, and the
 * tests send requests to it as different users, then compare replies, pushed events and records
 * read directly from the store. The store is shared, so a changed tax rate, message or user right
 * carries over into later tests unless the test sets it back. Many expected sums derive from one
 * standard item: five nights at 80 are 400, with taxes of 16 and 7.50, so 423.50 in total.
 */
import { afterAll, describe, expect, test } from 'vitest';

import type { MessagePreview, SendOutcomes } from '../../../src/app/guest-messages/message.model.ts';
import {
  paymentStates,
  type Charge,
  type InvoiceItem,
  type SavedItem,
  type SearchOption,
} from '../../../src/app/invoices/invoice-item.model.ts';
import { PriceType } from '../../../src/app/invoices/billing-setup.model.ts';
import type { BulkInvoice, Invoice, InvoiceRow } from '../../../src/app/invoices/invoice.model.ts';
import { ScheduleFrequency } from '../../../src/app/invoices/schedule.model.ts';
import type { RecordDetails, RecordUpdateReply } from '../../../src/app/records/open-record.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { users } from '../../platform/accounts.ts';
import { dayPlus, shownDay, todayOf } from '../../platform/days.ts';
import { systemCall } from '../../platform/house.ts';
import { invoiceTotals } from '../../../src/app/invoices/pricing/totals.model.ts';
import { sum } from '../../../src/app/shared/money/money.model.ts';
import { startTestServer } from '../../test-client.ts';
import { fixtures } from '../../test-fixtures.ts';
import { cardLinks } from '../card-gateway/links.service.ts';
import { journeyOf } from '../journey/journey.service.ts';
import { storedMessages } from '../guest-messages/stored-messages.service.ts';
import { rates } from '../rates/rates.service.ts';
import { contactOf, contacts, personName, stays } from '../records/records.service.ts';
import { rooms } from '../rooms/rooms.service.ts';
import { hasBalanceDue, invoiceItems, invoices, shares } from './invoices.service.ts';
import { chargeInvoice } from './automation.service.ts';
import { updateCharges } from './changed-stays/charge-updates.service.ts';
import { invoiceLines, invoicePage, invoiceSums } from './sending/document.ts';
import { scheduleLinks } from './schedules/schedules.service.ts';
import { financialListItems, itemTemplates, taxRates } from './setup/setup.service.ts';

/**
 * The server starts once, while the file loads, because the helpers and constants below already
 * need its store and its users. Tests therefore see the records of those that ran before them.
 * That is why many compare sizes before and after, or look up one id, instead of expecting
 * absolute counts.
 */
const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const [admin, manager] = [as('admin@demo.test'), as('manager@demo.test')];
// Without any connection, the events of one test would wait for the connection of the next.
await admin.connect();
/**
 * Calls an operation below /invoices/ as the administrator unless another user is given. The reply
 * carries status, data and error, and a refusal comes back as such a reply instead of an
 * exception, so tests can compare it directly.
 */
const post = <T>(operation: string, body: object, who = admin) => who.call<T>(`/invoices/${operation}`, body);

const { model, newContact, newStay, newTemplate, newSchedule } = fixtures({ server, as });
const payeeId = model.contactId;
/**
 * Belongs to the same customer as the usual payee but is a different contact, so charges can be
 * shared between two payers without being refused as "no such contact". Several tests also use it
 * as a guest or as the firm that pays.
 */
const other = contacts(store).find(({ id, customerId }) => customerId === 1 && id !== payeeId)!.id;
/**
 * Covers the same five nights as stayDays below, written as the timestamps that an item has. Both
 * must be changed together, with the quantity of 5 in fiveNights, because the server refuses a
 * quantity that doesn't fit the dates.
 */
const period = { startdate: '2031-03-10T12:00:00.000Z', enddate: '2031-03-15T12:00:00.000Z' };
const stayDays = ['2031-03-10', '2031-03-15'] as const;

/** An item for five nights at 80, with a state tax of 4% and a city tax of 1.50 per night. */
const fiveNights = (more: object = {}) => ({
  invoiceitemname: 'Room',
  ratetypeId: 1,
  pricetypeId: 1,
  baseprice: 80,
  quantity: 5,
  price: 400,
  ...period,
  customerguestinstanceId: newStay(...stayDays),
  payeeId,
  taxable: true,
  taxratetypeIds: [1, 2],
  charges: [{ chargename: 'Room', price: 400, tax: 1, payeeId }],
  ...more,
});

/**
 * Reads the items through the API and not from the store, so the taxes, outdatedBy, staysAsItIs
 * and correction that tests look at are those a user would get. It asks as the administrator, even
 * in tests about users with fewer rights.
 */
async function itemsOf(customerguestinstanceId: unknown) {
  return (await post<InvoiceItem[]>('getGuestInvoiceItems', { customerguestinstanceId })).data;
}

/**
 * Adds the item and returns it as the server lists it, with its ids and computed taxes. It takes
 * the last item of the stay, so it relies on new items being listed at the end. A refusal fails
 * the test here, which is why tests of refused items call addInvoiceItem themselves.
 */
async function addItem(more?: object): Promise<InvoiceItem> {
  const item = fiveNights(more);
  expect((await post('addInvoiceItem', item)).error).toBeUndefined();
  return (await itemsOf(item.customerguestinstanceId)).at(-1)!;
}

const load = async (invoiceId: number) => (await post<Invoice>('getInvoice', { invoiceId })).data;
/**
 * Bills the given charges to payeeId, whoever their own payee is, and reads the invoice again so
 * that the result has the same form as in later calls of load. Tests that need another payer call
 * addInvoice/ or addBulkInvoices directly.
 */
const bill = async (taken: Charge[]) =>
  load((await post<Invoice>('addInvoice/', { payeeId, charges: taken })).data.invoiceId);

/**
 * Sends an invoice the way the dialog does: it asks for a preview first and passes its content
 * back with the recipients. The fields in more come last, so a test can replace what the preview
 * returned, for example the number of messages sent so far. The reply is returned unchecked, as
 * some callers expect a refusal.
 */
async function send({ invoiceId }: Invoice, more: object = {}) {
  const customerMessageId = storedMessages(store).by('refCustomerMessageTypeId', 3)[0]!.id;
  const { data } = await post<MessagePreview>('previewInvoice', { invoiceId, customerMessageId });
  const request = { ...data, invoiceId, overrideRecipients: data.setRecipients, ...more };
  return admin.call('/guestMessages/pushMessageToGuest', request);
}

/**
 * Divides the price of 400 into three quarters and one quarter. The city tax of 7.50 then gives
 * 5.625 and 1.875, which round to 5.63 and 1.88. Their sum is 7.51, so split items have one cent
 * more tax than undivided ones: 23.51 instead of 23.50.
 */
const split = [
  { chargename: 'Guest', price: 300, payeeId },
  { chargename: 'Firm', price: 100, payeeId: other },
];

describe('an invoice item', () => {
  test('is taxed by the server, which ignores sent taxes', async () => {
    const item = await addItem({ charges: split });
    // The state tax of 4% is 12 on the charge of 300 and 4 on that of 100. With the shares of the
    // city tax, 5.63 and 1.88, this makes 17.63 and 5.88. The item's tax is the sum of these
    // rounded amounts, not a separately rounded tax on 400.
    expect(item.charges.map(({ tax }) => tax)).toEqual([17.63, 5.88]);
    expect(item).toMatchObject({ ...period, total: 400, tax: 23.51, taxrates: [{ tax: 16 }, { tax: 7.51 }] });
  });

  // Each row changes the valid item of fiveNights and names a part of the error it must cause. A
  // row can break more than one rule: with six nights, 6 times 80 isn't 400 either, yet the user
  // has to read about the dates. In the row with 500 and -100 the sum is right, so only the rule
  // about the single shares can refuse it.
  test.each([
    ['charges that miss the price', { charges: [{ chargename: 'a', price: 399.99, payeeId }] }, 'sum of charges'],
    ['a price that is not the product', { baseprice: 70 }, 'base price times'],
    ['a night too many', { quantity: 6 }, 'does not fit the dates'],
    ['parts of a cent', { price: 400.001 }, 'whole cents'],
    [
      'a share above the price',
      { charges: [500, -100].map((price) => ({ chargename: 'a', price, payeeId })) },
      'part of',
    ],
    ["another customer's payee", { payeeId: contacts(store).by('customerId', 2)[0]!.id }, 'no such contact'],
    [
      "another item's charge",
      { charges: [{ chargeId: 1, chargename: 'a', price: 400, payeeId }] },
      'have just changed',
    ],
  ])('is refused with %s', async (_name, more, error) => {
    // The number of items is taken just before the request, because earlier tests have left items
    // in the store. The comparison afterwards shows that a refused item isn't stored in part
    // either.
    const { size } = invoiceItems(store);
    expect((await post('addInvoiceItem', fiveNights(more))).error).toContain(error);
    expect(invoiceItems(store).size).toBe(size);
  });

  test('replaces placeholders from its template in its own name and in those of its charges', async () => {
    const name = 'Minibar of [guest.firstName]';
    const item = await addItem({ invoiceitemname: name, charges: [{ chargename: name, price: 400, payeeId }] });
    // Stays made by newStay belong to the contact of the model record unless a contactId is given,
    // so this is the first name that the placeholder has to be replaced with.
    const filled = `Minibar of ${contactOf(store, model).firstName}`;
    expect([item.invoiceitemname, item.charges![0]!.chargename]).toEqual([filled, filled]);
  });

  // A missing payee is no error: the request succeeds, and payeeCheck in the reply tells the
  // client to ask for one. The payee of the item itself doesn't help, since it is the charge that
  // lacks one. Checking the stored items matters here, because the reply alone looks like a
  // success.
  test('is not saved without a payee, and the reply says so', async () => {
    const item = fiveNights({ charges: [{ chargename: 'Room', price: 400 }] });
    expect((await post<SavedItem>('addInvoiceItem', item)).data.payeeCheck).toBeTruthy();
    expect(await itemsOf(item.customerguestinstanceId)).toEqual([]);
  });

  // With a limit of two days, the state tax applies to two of the five nights: 4% of 160 is 6.40.
  // The city tax has no limit in this test and remains at 5 times 1.50.
  test('pays no tax after the day limit of a long stay', async () => {
    // An item is added only to learn the id of the state tax rate, which comes first in the taxes
    // of a charge. Other tests use the same way to find it.
    const { taxrateId } = (await addItem()).charges[0]!.taxrates![0]!;
    taxRates(store).update(taxrateId!, { taxableThreshold: 2 });
    const { taxrates } = await addItem();
    // The limit is removed before the assertion, so a failure here can't distort the taxes in the
    // tests that follow.
    taxRates(store).update(taxrateId!, { taxableThreshold: null });
    expect(taxrates).toMatchObject([{ tax: 6.4 }, { tax: 7.5 }]);
  });

  // An expired rate would no longer apply to a new calculation. Saving only a comment must not
  // start one for a billed charge, otherwise the 16 of state tax would vanish from an invoice that
  // the payee may already have.
  test('keeps its taxes after it was billed, even if the tax rate has expired', async () => {
    const item = await addItem();
    await bill(item.charges);
    const { taxrateId } = item.charges[0]!.taxrates![0]!;
    taxRates(store).update(taxrateId!, { expired: true });
    await post('updateInvoiceItem', { ...item, comment: 'Sea view' });
    taxRates(store).update(taxrateId!, { expired: false });
    expect(await itemsOf(item.customerguestinstanceId)).toMatchObject([{ comment: 'Sea view', tax: 23.5 }]);
  });

  // The state tax is doubled to 8% after the item was saved, so the result of each save shows
  // whether the old or the new rate was used.
  test('keeps its tax rates until its price, its days or its tax types change', async () => {
    const item = await addItem();
    const { taxrateId } = item.charges[0]!.taxrates![0]!;
    const rate = taxRates(store).get(taxrateId!)!;
    taxRates(store).update(rate.id, { taxratepercentage: 2 * rate.taxratepercentage! });
    // Saves the item with a change and returns the tax that is stored afterwards. It starts from
    // the item as first read, so a field that was changed by one save returns to its first value
    // in the next one unless it is given again.
    const saved = async (more: object) => {
      await post('updateInvoiceItem', { ...item, ...more });
      return (await itemsOf(item.customerguestinstanceId))[0]!.tax;
    };
    const [stored] = item.charges;
    // The first charge keeps its id and the second is new. Dividing the charge leaves price, days
    // and tax types of the item alone, so the old 4% must still apply. Only the rounding of the
    // city tax adds a cent.
    const shared = [{ ...stored, price: 300 }, split[1]];
    const taxes = [await saved({ comment: 'Sea view' }), await saved({ charges: shared })];
    const all = (await itemsOf(item.customerguestinstanceId))[0]!.charges;
    // The charges are read again because the save before has created the second one. Here the
    // first takes the full price back and the other is dropped. Removing the city tax changes the
    // tax types, and so the new rate counts: 8% of 400 is 32.
    taxes.push(await saved({ charges: [{ ...all[0], price: 400 }], taxratetypeIds: [1] }));
    taxRates(store).update(rate.id, rate);
    expect(taxes).toEqual([23.5, 23.51, 32]);
  });

  // The item ends on 03/13, two days before the stay did. An extension to 03/20 therefore doesn't
  // concern it, and the user must not be asked to update it merely because the tax rate has
  // doubled in the meantime.
  test("keeps its tax rates if the stay is extended after the item's days", async () => {
    const charges = [{ chargename: 'Room', price: 240, payeeId }];
    const item = await addItem({ enddate: '2031-03-13', quantity: 3, price: 240, charges });
    const rate = taxRates(store).get(item.charges[0]!.taxrates![0]!.taxrateId!)!;
    taxRates(store).update(rate.id, { taxratepercentage: 2 * rate.taxratepercentage! });
    const save = { datatype: 1, guestId: item.customerguestinstanceId, departureDate: '2031-03-20' };
    const { data } = await admin.call<RecordUpdateReply>('/guest/updateGuestDetails', save);
    taxRates(store).update(rate.id, rate);
    expect(data.chargeUpdates).toBeUndefined();
  });

  // With a daily price the last day counts too, so 03/10 to 03/15 has a quantity of 6, but the
  // guest sleeps there for only five nights while the stay ends on 03/15. The city tax is the only
  // tax here, so the sums show the number of taxed nights: 7.50 is five, 6 is four.
  test('with a daily price is taxed for the night of its last day as soon as the stay continues after that', async () => {
    const part = (startdate: string, enddate: string, quantity: number, more = {}) => {
      const [price, pricetypeId] = [80 * quantity, 2];
      const charges = [{ chargename: 'Room', price, payeeId }];
      return addItem({ pricetypeId, startdate, enddate, quantity, price, charges, taxratetypeIds: [2], ...more });
    };
    const { customerguestinstanceId } = await part('2031-03-10', '2031-03-15', 6);
    await part('2031-03-16', '2031-03-20', 5, { customerguestinstanceId });
    const taxes = async () => (await itemsOf(customerguestinstanceId)).map(({ tax }) => tax);
    expect(await taxes()).toEqual([7.5, 6]);
    const save = { datatype: 1, guestId: customerguestinstanceId, departureDate: '2031-03-20' };
    const { transactionId } = (await admin.call<RecordUpdateReply>('/guest/updateGuestDetails', save)).data;
    await post('checkForChargeUpdates/', { customerguestinstanceId, transactionId });
    // Now that the stay goes on after 03/15, the night of that day belongs to the first item: six
    // nights make 9. The second item still ends on the day of departure, so its tax stays at four
    // nights.
    expect(await taxes()).toEqual([9, 6]);
  });

  test('changes the total of its invoice until that is paid', async () => {
    const item = await addItem();
    const { invoiceId } = await bill(item.charges);
    // Changes the price per night together with the price of the item and of its charge. The three
    // have to agree, or the server would refuse the save for that reason instead of the one that
    // is tested.
    const at = (baseprice: number) => ({
      ...item,
      baseprice,
      price: 5 * baseprice,
      charges: [{ ...item.charges[0], price: 5 * baseprice }],
    });
    await post('updateInvoiceItem', at(100));
    // Five nights at 100 are 500, with 20 state tax and the unchanged city tax of 7.50. The total
    // has to be the same in both entries of syncInfo.
    expect((await load(invoiceId)).syncInfo).toMatchObject({ sId2: { totalAmt: 527.5 }, sId3: { totalAmt: 527.5 } });

    await post('payCharges', { invoiceId, amount: 300, paymentmethodId: 3 });
    // The invoice has 300 of 527.50, so it isn't settled, and its charge must not get a payment
    // date yet. This also keeps the item open for the price changes that follow.
    expect(await itemsOf(item.customerguestinstanceId)).toMatchObject([{ charges: [{ paidon: null }] }]);
    // Two typing errors: the new total is less than the paid amount, or exactly the same.
    for (const slip of [10, 60]) {
      // Without taxes, 10 a night gives a total of 50, which is below the 300 already paid, and 60
      // gives exactly 300. Both make the invoice paid. The user must still be able to correct the
      // slip, so the next save with the right price has to succeed although the status was Paid
      // for a moment.
      await post('updateInvoiceItem', { ...at(slip), taxable: false });
      expect((await load(invoiceId)).invoicestatusName, `${slip} a night`).toBe('Paid');
      expect((await post('updateInvoiceItem', at(100))).status).toBe(200);
    }

    await post('payCharges', { invoiceId, payFull: true, paymentmethodId: 3 });
    // After the real full payment, price, payee and deletion are refused, while a comment can
    // still be saved. The difference to the slips above is that here a payment, not a lower price,
    // has settled the invoice.
    expect((await post('updateInvoiceItem', at(90))).error).toContain("can't be changed");
    const moved = { ...at(100), charges: [{ ...at(100).charges[0], payeeId: other }] };
    expect((await post('updateInvoiceItem', moved)).error).toContain("Its payee can't be changed");
    expect((await post('deleteInvoiceItem', item)).error).toContain("can't be deleted");
    expect((await post('updateInvoiceItem', { ...at(100), comment: 'Sea view' })).status).toBe(200);
  });
});

describe('a charge can only be on one invoice', () => {
  test('even if two people bill it at the same time', async () => {
    const request = { payeeId, charges: (await addItem()).charges };
    const { size } = invoices(store);
    // Both requests start before either is answered, and either of them may win. That is why the
    // statuses are sorted before they are compared, and why the test also counts the invoices.
    const replies = await Promise.all([post('addInvoice/', request), post('addInvoice/', request, manager)]);
    expect(replies.map(({ status }) => status).sort()).toEqual([200, 409]);
    expect(invoices(store).size).toBe(size + 1);
  });

  // The request names each charge twice, yet one invoice per payee is made with each charge on it
  // once: 300 and 100 with taxes of 17.63 and 5.88. Repeating the request, as after a second
  // click, finds nothing left to bill and returns an empty list without an error.
  test('even if a bulk request is repeated or contains it twice', async () => {
    const { charges: both } = await addItem({ charges: split });
    const bulk = async () => (await post<BulkInvoice[]>('addBulkInvoices', { charges: [...both, ...both] })).data;
    expect((await bulk()).map(({ total }) => total)).toEqual([317.63, 105.88]);
    expect(await bulk()).toEqual([]);
  });

  test('even if somebody saves an outdated invoice page', async () => {
    const [kept, moved] = (await addItem({ charges: split })).charges as [Charge, Charge];
    const stale = await bill([kept, moved]);
    // With invoiceId null, setChargeToInvoice holds the number of the invoice that the charge is
    // taken off. To put a charge on an invoice, invoiceId holds the number and setChargeToInvoice
    // is true. Other tests use both forms.
    await post('saveCharge', { ...moved, invoiceId: null, setChargeToInvoice: stale.invoiceId });
    const second = await bill([moved]);
    // The outdated page still lists the moved charge. Saving it succeeds, but must not take that
    // charge back from the second invoice. The two requests after it, removing the charge from the
    // first invoice and adding it there, are conflicts, because the charge is on another invoice
    // by now.
    expect((await post('updateInvoice', stale)).status).toBe(200);
    expect((await post('saveCharge', { ...moved, invoiceId: null, setChargeToInvoice: stale.invoiceId })).status).toBe(
      409,
    );
    expect((await post('saveCharge', { ...moved, invoiceId: stale.invoiceId, setChargeToInvoice: true })).status).toBe(
      409,
    );
    expect(shares(store).get(moved.chargeId!)!.invoiceId).toBe(second.invoiceId);
  });

  // The request states 300 for a charge that is stored with 400. Billing either amount silently
  // would surprise the user, so the mismatch is refused as if somebody had changed the charge in
  // the meantime.
  test('and is only billed at the amount that the user saw', async () => {
    const [charge] = (await addItem()).charges;
    expect((await post('addInvoice/', { payeeId, charges: [{ ...charge, price: 300 }] })).error).toContain(
      'has just changed',
    );
  });
});

test("the payee of a charge on an invoice can't be changed, and the error explains how to bill somebody else", async () => {
  const item = await addItem();
  const moved = { ...item, payeeId: other, charges: [{ ...item.charges[0], payeeId: other }] };
  // Repeats the same save at each stage, so only the state of the invoice decides the answer. An
  // unsent invoice can simply give up the charge. After it was sent, it has to be voided and
  // reactivated first, and the error must name this longer way.
  const move = async () => (await post('updateInvoiceItem', moved)).error;
  const invoice = await bill(item.charges);
  const { invoiceId } = invoice;
  expect(await move()).toMatch(/can't be changed. To bill somebody else, first remove the charge from it.$/);
  await send(invoice);
  expect(await move()).toMatch(/first void the invoice, reactivate it and remove the charge from it.$/);
  await post('voidInvoice', { invoiceId });
  await post('voidToUnbilled', { invoiceId });
  await post('saveCharge', { ...invoice.charges[0], invoiceId: null, setChargeToInvoice: invoiceId });
  expect(await move()).toBeUndefined();
  // The charges passed here were read before the move and still name the old payee. The new
  // invoice goes to the other contact nevertheless, so the payee is taken from the stored charge
  // and not from the request.
  const [made] = (await post<BulkInvoice[]>('addBulkInvoices', { charges: item.charges })).data;
  expect((await load(made!.invoiceId)).payeeId).toBe(other);
});

test('a charge gets the payee of its invoice, and the item names one of those who pay', async () => {
  const item = await addItem({ charges: split });
  // One of the two charges belongs to the other contact, but the whole item is billed to payeeId,
  // so that charge takes over the payee of the invoice. From then on the other contact pays
  // nothing for this item.
  await bill(item.charges);
  const charges = item.charges.map((charge) => ({ ...charge, payeeId }));
  // The save names the other contact as payee of the item, although both charges are paid by
  // payeeId. This is no error: the server puts one of the actual payers in its place.
  expect((await post('updateInvoiceItem', { ...item, payeeId: other, charges })).error).toBeUndefined();
  expect((await itemsOf(item.customerguestinstanceId))[0]).toMatchObject({
    payeeId,
    charges: [{ payeeId }, { payeeId }],
  });
});

test("rent that a company pays for another stay is taxed by that guest's arrival, and the invoice names the guest", async () => {
  // The payer's stay began 68 nights before the guest's. If the limit of 30 nights counted from
  // the payer's arrival, no state tax would be due in March. The expected 23.50 shows that the
  // nights of the assigned guest count.
  const payer = newStay('2031-01-01', '2031-12-31');
  const guest = newStay(...stayDays, { contactId: other });
  const { taxrateId } = (await addItem()).charges[0]!.taxrates![0]!;
  taxRates(store).update(taxrateId, { taxableThreshold: 30 });
  const served = { customerguestinstanceId: payer, assignedguestinstanceId: guest };
  const item = await addItem(served);
  expect(item.tax).toBe(23.5);
  taxRates(store).update(taxrateId, { taxableThreshold: null });
  // Without a room there is no address, and so no tax.
  const move = { datatype: 1, guestId: guest, customerTabletId: 1 };
  // The move takes the taxes away from an item that is kept on the payer's stay, so a change of
  // the guest's record has to ask about it as well.
  expect((await admin.call<RecordUpdateReply>('/guest/updateGuestDetails', move)).data.chargeUpdates).toHaveLength(1);

  const invoice = await bill(item.charges);
  const name = personName(contacts(store).get(other)!);
  expect(invoice.charges[0]!.name).toBe(name);
  // The item and its charge have the same name, so the line has it once, followed by the guest. If
  // the names differ, the charge's name stands in parentheses after that of the item, as the tests
  // below show.
  expect(invoiceLines(store, invoices(store).get(invoice.invoiceId)!)[0]![0]).toBe(`Room for ${name}`);

  // A user who can access only the payer can still preview the taxes.
  const travel = as('travel@northwind.test');
  const { security } = travel.user;
  const preview = { customerguestinstanceId: guest, startDate: '2031-03-10', endDate: '2031-03-15' };
  // The same request is sent before and after the payee joins the company of this user. The stay
  // in the request belongs to another contact, so access can only come from the payer of its rent.
  // Without that access the answer is 404, which doesn't reveal that the stay exists.
  const previewed = async () => (await post('getTaxratesForGuest', preview, travel)).status;
  users(store).update(travel.user.id, { security: { ...security, invoices: 1 } });
  expect(await previewed()).toBe(404);
  const { companyId } = contacts(store).get(payeeId)!;
  contacts(store).update(payeeId, { companyId: 1 });
  expect(await previewed()).toBe(200);
  contacts(store).update(payeeId, { companyId });
  users(store).update(travel.user.id, { security });
});

test('an invoice names the guest if somebody else pays', async () => {
  const { charges: both } = await addItem({ charges: split });
  await post('addBulkInvoices', { charges: both });
  // The invoices are looked up by their charges, so the result doesn't depend on the order in
  // which bulk billing creates them.
  const [own, firm] = both.map(({ chargeId }) => invoices(store).get(shares(store).get(chargeId!)!.invoiceId!)!);
  const guest = personName(contactOf(store, model));
  // The guest pays the first invoice, so naming the guest there would add nothing. The firm has to
  // learn for whom it pays.
  expect([own, firm].map((invoice) => invoiceLines(store, invoice!)[0]![0])).toEqual([
    'Room (Guest)',
    `Room (Firm) for ${guest}`,
  ]);
});

test('an invoice has a line for each tax, and ends with the amount due', async () => {
  // Both parts go to the same payee and so onto one invoice. The taxes of the two charges are then
  // added up for each tax, which keeps the extra cent of the divided city tax: 7.51.
  const item = await addItem({ charges: split.map((charge) => ({ ...charge, payeeId })) });
  const { invoiceId } = await bill(item.charges);
  expect(invoiceSums(store, invoices(store).get(invoiceId)!)).toEqual([
    ['Subtotal', '$400.00'],
    ['State tax (4%)', '$16.00'],
    ['City tax ($1.50 a night)', '$7.51'],
    ['Total', '$423.51'],
    ['Amount due', '$423.51'],
  ]);
});

test('a charge without a record is listed for the assigned stay and for its payee, and its invoice names the guest', async () => {
  const guest = newStay(...stayDays, { contactId: other });
  // Without customerguestinstanceId, the item belongs to no record and only names the stay it is
  // for. It must be found from that stay and from the contact who pays, but not from the contact
  // who is merely the guest there.
  const assigned = { customerguestinstanceId: null, assignedguestinstanceId: guest };
  await post('addInvoiceItem', fiveNights({ ...assigned, invoiceitemname: 'Late check-out' }));
  const listed = async (record: object) =>
    (await post<InvoiceItem[]>('getGuestInvoiceItems', record)).data.map((item) => item.invoiceitemname);
  expect(await listed({ customerguestinstanceId: guest })).toEqual(['Late check-out']);
  expect(await listed({ guestmasterId: payeeId })).toContain('Late check-out');
  expect(await listed({ guestmasterId: other })).not.toContain('Late check-out');

  const { invoiceId } = await bill((await itemsOf(guest))[0]!.charges);
  expect(invoiceLines(store, invoices(store).get(invoiceId)!)[0]![0]).toBe(
    `Late check-out (Room) for ${personName(contacts(store).get(other)!)}`,
  );
});

test('an invoice that a company pays is no balance due of the guest, and names the company', async () => {
  const firm = newContact({ companyId: 1 });
  const item = await addItem();
  // A function, so that each check reads the stay again after the invoice before it was made.
  const stay = () => stays(store).get(item.customerguestinstanceId!)!;
  const { invoiceId } = (await post<Invoice>('addInvoice/', { payeeId: firm, charges: item.charges })).data;
  // What counts is who pays: the invoice is for charges of this stay, but its payee is another
  // contact with a company. The second invoice, further below, goes to the guest and makes the
  // balance due.
  expect(hasBalanceDue(store, stay())).toBe(false);
  const page = invoicePage(store, invoices(store).get(invoiceId)!, false);
  expect(page).toContain('<td>Northwind Consulting<br>');
  expect(page).toContain('<br>40 Wall Street<br>New York NY 10003<br>United States</td>');
  // A second item for the same stay, billed to the guest this time.
  await bill((await addItem({ customerguestinstanceId: stay().id })).charges);
  expect(hasBalanceDue(store, stay())).toBe(true);
});

// In the first row the payment has neither an amount nor payFull, and the invoice has to remain
// unpaid. The sent invoice is then searched for in each payment state.
test.each([
  ['unpaid', {}, 'unpaid'],
  ['partly paid', { amount: 100 }, 'partially'],
  ['paid', { payFull: true }, 'fully'],
])('a charge on an %s invoice is found by this state, until nobody owes it', async (_what, payment, expected) => {
  const item = await addItem();
  const invoice = await bill(item.charges);
  const { invoiceId } = invoice;
  // Searches once for each payment state and collects the states in which the item was found. A
  // miss gives an empty list, which flat removes. Comparing the whole result also shows that the
  // item doesn't appear in a second state.
  const states = async () => {
    const found = await Promise.all(
      paymentStates.map(async (status) => {
        const request = { status, payeeId, startDate: '2031-03-10' };
        const { data } = await post<InvoiceItem[]>('getCustomerInvoiceItems', request);
        return data.some(({ invoiceitemId }) => invoiceitemId === item.invoiceitemId) ? status : [];
      }),
    );
    return found.flat();
  };
  await send(invoice);
  await post('payCharges', { invoiceId, paymentmethodId: 3, ...payment });
  expect(await states()).toEqual([expected]);
  // The two endings below suit the other cases: a paid invoice is refunded in full, an unpaid one
  // is voided. Voiding works because the invoice was sent above.
  if (expected === 'partially') return;
  const [ending, more] =
    expected === 'fully' ? ['refundPayment', { refAmount: 423.5, refundReason: 'Flood' }] : ['voidInvoice', {}];
  expect((await post(ending, { invoiceId, ...more })).status).toBe(200);
  // After a full refund or a void, nobody owes the charge, so it belongs to none of the states and
  // also must not come back as unpaid.
  expect(await states()).toEqual([]);
});

// The columns are the text, the number of suggested services, and how often the new item is found
// by the first suggestion. The item is linked to Lodging, so "rent" and "lodging" have to lead to
// it, while "parking" suggests two services that don't contain it.
test.each([
  ['rent', 1, 1],
  ['lodging', 1, 1],
  ['parking', 2, 0],
])('a search for "%s" finds items by their service', async (text, suggested, found) => {
  const lodging = financialListItems(store).by('listitemname', 'Lodging')[0]!.id;
  const item = await addItem({ financiallist: [lodging] });
  const { data: services } = await post<SearchOption[]>('searchServiceItems', { text });
  expect(services).toHaveLength(suggested);
  const request = { serviceItemId: services[0]!.value, startDate: '2031-03-10' };
  const { data } = await post<InvoiceItem[]>('getCustomerInvoiceItems', request);
  expect(data.filter(({ invoiceitemId }) => invoiceitemId === item.invoiceitemId)).toHaveLength(found);
});

test('a bulk invoice is charged or sent automatically only if all of its stays allow it', async () => {
  const items = [await addItem(), await addItem()];
  // The index doubles as the flag: the first stay gets 0 for both settings and the second gets 1.
  // The two flags work in opposite ways: one stay that doesn't allow automatic charging is enough
  // to prevent it, and one that demands sending by hand is enough to require it.
  for (const [flag, { customerguestinstanceId }] of items.entries())
    stays(store).update(customerguestinstanceId!, { autochargeCC: flag as 0 | 1, manualSendOnly: flag as 0 | 1 });
  const request = { charges: items.flatMap((item) => item.charges) };
  const [made] = (await post<BulkInvoice[]>('addBulkInvoices', request)).data;
  // Turning automatic charging on once more for the second stay passes the setting on to its
  // invoices. The shared invoice must still stay at 0, because the first stay doesn't allow it.
  const again = { cgiId: items[1]!.customerguestinstanceId, modifiedField: 'autoCharge', autochargeCC: true };
  expect((await admin.call('/guest/updateGuestSetting', again)).status).toBe(200);
  expect(invoices(store).get(made!.invoiceId)).toMatchObject({ autochargeCC: 0, manualSendOnly: 1 });
});

test('an invoice can only be sent, voided, reactivated and paid in the right order', async () => {
  const invoice = await bill((await addItem()).charges);
  const { invoiceId } = invoice;
  const { chargeId } = invoice.charges[0]!;
  // Runs one operation and returns the status name of the invoice afterwards, or "refused". Some
  // refusals come with status 200 and an errMessage in the data, so both have to be checked.
  const after = async (operation: string, more = {}) => {
    const { status, data } = await post<{ errMessage?: string }>(operation, { invoiceId, ...more });
    return status === 200 && !data.errMessage ? (await load(invoiceId)).invoicestatusName : 'refused';
  };
  // An invoice that was never sent can't be voided. The same request succeeds in the steps below,
  // after the invoice went out.
  expect(await after('voidInvoice')).toBe('refused');
  await send(invoice);
  const { email } = contacts(store).get(payeeId)!;
  expect(await load(invoiceId)).toMatchObject({ invoicestatusId: 2, sentMessages: [{ emailRecipients: email }] });
  expect(server.outbox.newestFirst()[0]).toMatchObject({
    to: email,
    attachments: [{ fileName: `Invoice ${invoiceId}.pdf` }],
  });

  const cash = { paymentmethodId: 3 };
  // The steps depend on each other and have to run in this order, one after another. Once sent,
  // the invoice can't be deleted or changed. Once void, it can't be paid or previewed until
  // voidToUnbilled reactivates it. Amounts are texts here, as they come from an input field, and
  // "0" is no payment.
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
  for (const [operation, more, outcome] of steps) expect(await after(operation, more), operation).toBe(outcome);
  // Refused steps must not leave a payment behind. The full payment takes only what was still
  // open: 423.50 less 423.49 is one cent.
  expect((await load(invoiceId)).payments!.map(({ paymentamount }) => paymentamount)).toEqual([423.49, 0.01]);
});

// The request states how many messages the sender saw for this invoice. Both saw none, so the one
// that comes second no longer matches and gets 409. Whoever saw the first message states 1 and can
// send again on purpose.
test('if two people send an invoice at the same time, the second request is refused, but it can be sent again on purpose', async () => {
  const invoice = await bill((await addItem()).charges);
  const both = await Promise.all([send(invoice, { sentMessages: 0 }), send(invoice, { sentMessages: 0 })]);
  expect(both.map(({ status }) => status).sort()).toEqual([200, 409]);
  expect((await send(invoice, { sentMessages: 1 })).status).toBe(200);
});

test('a message to many guests sends each open invoice once, even if it is for several of their stays', async () => {
  const items = [await addItem(), await addItem()];
  // Three stays are ticked: two share one invoice and the third has none. So three recipients lead
  // to one success and one failure, and the invoice has a single entry in sentMessages although it
  // was reached through two stays.
  const ticked = [...items.map(({ customerguestinstanceId }) => customerguestinstanceId), newStay(...stayDays)];
  const { invoiceId } = await bill(items.flatMap(({ charges }) => charges));
  const { data } = await admin.call<{ result: SendOutcomes }>('/guestMessages/pushMessageToSelectedGuests', {
    CustomerMessageId: storedMessages(store).by('refCustomerMessageTypeId', 3)[0]!.id,
    setRecipients: ticked.map((customerguestinstanceId) => ({ customerguestinstanceId })),
  });
  expect(data.result.success).toHaveLength(1);
  expect(data.result.fail).toMatchObject([{ message: 'This stay has no unpaid invoice' }]);
  expect(server.outbox.newestFirst()[0]!.attachments).toMatchObject([{ fileName: `Invoice ${invoiceId}.pdf` }]);
  expect(await load(invoiceId)).toMatchObject({ invoicestatusName: 'Sent', sentMessages: [{}] });
});

test('from the page of a stay or a payee, each open invoice is sent in a message of its own', async () => {
  // A payee of its own, because a message for a contact covers that contact's open invoices, and
  // the usual payee has gathered many from other tests. It also allows checking the case without
  // any invoice first.
  const payee = newContact({ email: 'payer@example.test' });
  const message = storedMessages(store).by('refCustomerMessageTypeId', 3)[0]!;
  // The subject has a placeholder with the same value for each invoice, the text one with a
  // different value. The two previews below depend on this difference.
  const texts = { emailSubject: 'From [customer.name]', emailText: '<p>Invoice [invoice.number]</p>' };
  storedMessages(store).update(message.id, texts);
  const charge = { chargename: 'Room', price: 400, payeeId: payee };
  // Adds an item on a new stay and bills it to the new payee. The result can be used directly as
  // the target of a preview, as it carries the stay under the name that the message requests
  // expect.
  const billed = async () => {
    const item = await addItem({ payeeId: payee, charges: [charge] });
    const { data } = await post<Invoice>('addInvoice/', { payeeId: payee, charges: item.charges });
    return { id: data.invoiceId, customerGuestInstanceId: item.customerguestinstanceId };
  };
  const ask = async <T>(operation: string, target: object, more: object = {}) => {
    const request = { ...target, customerMessageId: message.id, ...more };
    const { data, error } = await admin.call<{ result: T }>(`/guestMessages/${operation}`, request);
    return { error, result: data?.result };
  };
  // Turns the reply of a preview into the fields of a send request, as if the user had pressed
  // Send without editing. Without an open invoice there is no result, and only the error is
  // returned.
  const preview = async (target: object) => {
    const { result, error } = await ask<MessagePreview>('previewMessage', target);
    if (!result) return { error };
    const { setRecipients: overrideRecipients, attachmentList, emailSubject, emailText } = result;
    return { overrideRecipients, attachmentList, emailSubjectEdited: emailSubject, emailTextEdited: emailText };
  };
  // Takes the letters that were sent after the one with the given id and puts the oldest first.
  // The outbox also holds letters of other tests, so an absolute count would not work.
  const lettersSince = (last: number) =>
    server.outbox
      .newestFirst()
      .filter(({ id }) => id > last)
      .map(({ to, text, attachments }) => [to, text, attachments!.map(({ fileName }) => fileName)])
      .reverse();
  const letter = (id: number) => ['payer@example.test', `Invoice ${id}`, [`Invoice ${id}.pdf`]];

  const contact = { guestMasterId: payee };
  expect(await preview(contact)).toEqual({ error: 'This contact has no unpaid invoice' });
  const [first, second, third] = [await billed(), await billed(), await billed()];
  // A stay with one open invoice gets its number filled in already in the preview. For the contact
  // with three, the text keeps the placeholder, as it gets another number in each letter, while
  // the subject is the same for all and is filled in.
  const single = await preview(first);
  expect(single).toMatchObject({ emailTextEdited: `<p>Invoice ${first.id}</p>`, attachmentList: [{}] });
  const all = await preview(contact);
  expect(all).toMatchObject({ emailTextEdited: texts.emailText, attachmentList: [{}, {}, {}] });
  expect(all.emailSubjectEdited).not.toContain('[');

  const last = server.outbox.newestFirst()[0]!.id;
  await ask('pushMessageToGuest', first, single);
  expect(lettersSince(last)).toEqual([letter(first.id)]);
  // Leaves out the first invoice, as if the user had removed that attachment. Since it was already
  // sent from the stay, the outbox then holds one letter per invoice, in the order in which they
  // were billed.
  const chosen = { ...all, attachmentList: all.attachmentList!.slice(1) };
  await ask('pushMessageToGuest', contact, chosen);
  expect(lettersSince(last)).toEqual([first, second, third].map(({ id }) => letter(id)));
  expect((await load(third.id)).invoicestatusName).toBe('Sent');

  await post('payCharges', { invoiceId: third.id, paymentmethodId: 3, amount: null, payFull: true });
  // The preview still lists the third invoice, which is paid by now, so sending it again is
  // refused as a whole. Removing every attachment is refused too, with a reason of its own. The
  // count below proves that neither attempt sent a letter for the other invoices.
  expect((await ask('pushMessageToGuest', contact, chosen)).error).toContain('has changed');
  expect((await ask('pushMessageToGuest', contact, { ...all, attachmentList: null })).error).toContain(
    'removed the invoice',
  );
  expect(lettersSince(last)).toHaveLength(3);
  // Puts the original texts back, since the tests after this one send the same stored message.
  storedMessages(store).update(message.id, message);
});

test('an invoice that changes while its message is open is not sent', async () => {
  const { charges } = await addItem({ charges: split });
  const invoice = await bill(charges);
  const customerMessageId = storedMessages(store).by('refCustomerMessageTypeId', 3)[0]!.id;
  const { data } = await post<MessagePreview>('previewInvoice', { invoiceId: invoice.invoiceId, customerMessageId });
  const { invoiceId } = invoice;
  await post('saveCharge', { ...invoice.charges[0], invoiceId: null, setChargeToInvoice: invoiceId });
  // This is the content as it was before a charge was taken off, so its total is outdated. The
  // refusal must also leave the status at Unbilled. Calling send at the end takes a new preview of
  // the smaller invoice and works.
  const opened = { ...data, invoiceId, overrideRecipients: data.setRecipients };
  expect(await admin.call('/guestMessages/pushMessageToGuest', opened)).toMatchObject({ status: 409 });
  expect((await load(invoiceId)).invoicestatusName).toBe('Unbilled');
  expect(await send(invoice)).toMatchObject({ status: 200 });
});

test('the letter of an invoice asks for a payment only if something is due', async () => {
  const customerMessageId = storedMessages(store).by('refCustomerMessageTypeId', 3)[0]!.id;
  const asked: boolean[] = [];
  // The payment is 20 below the total, equal to it, or 20 above it: 403.50, 423.50 and 443.50.
  // Only the first leaves something due, so an overpaid invoice must not ask for money either.
  for (const more of [-20, 0, 20]) {
    const { invoiceId } = await bill((await addItem()).charges);
    const amount = invoices(store).get(invoiceId)!.total + more;
    await post('payCharges', { invoiceId, paymentmethodId: 3, amount });
    const { data } = await post<MessagePreview>('previewInvoice', { invoiceId, customerMessageId });
    asked.push(data.emailText!.includes('is due by'));
  }
  expect(asked).toEqual([true, false, false]);
});

test('the link for storing a card in an invoice message is for the payee, not for the guest', async () => {
  // The guest is the other contact while the charges go to payeeId, so the two can be told apart
  // in the link.
  const customerguestinstanceId = newStay(...stayDays, { contactId: other });
  const { invoiceId } = await bill((await addItem({ customerguestinstanceId })).charges);
  const message = storedMessages(store).by('refCustomerMessageTypeId', 3)[0]!;
  storedMessages(store).update(message.id, { emailText: '[url][link."type":"Card Authorization"]' });
  // The preview is requested only because filling in the placeholder creates the card link. The
  // last stored link is therefore the one to check, and it must name the payee alone.
  await post('previewInvoice', { invoiceId, customerMessageId: message.id });
  storedMessages(store).update(message.id, message);
  expect([...cardLinks(store).all()].at(-1)!.contactIds).toEqual([payeeId]);
});

test('a credit can be added to a paid invoice, but no further charge', async () => {
  const { invoiceId } = await bill((await addItem()).charges);
  await post('payCharges', { invoiceId, payFull: true, paymentmethodId: 3 });
  const price = -40;
  // Five nights at -8 make -40, so the credit is a valid item with a negative price. The customary
  // item is tried first and gets 409 on the paid invoice, the credit gets 200.
  const credit = { baseprice: -8, price, charges: [{ chargename: 'Credit', price, payeeId }] };
  const put = async ({ charges: [charge] }: InvoiceItem) =>
    (await post('saveCharge', { ...charge, invoiceId, setChargeToInvoice: true })).status;
  expect([await put(await addItem()), await put(await addItem(credit))]).toEqual([409, 200]);
});

test('deleting an invoice releases its charges, or removes them from their items', async () => {
  const item = await addItem({ charges: split });
  // Without deleteCharges the charges become free again, otherwise the next line couldn't bill the
  // first one once more. With it, that charge disappears and the item shrinks to the rest: 100 for
  // five nights is 20 a night. The other charge keeps its place without an invoice.
  await post('deleteInvoice', { invoiceId: (await bill(item.charges)).invoiceId });
  await post('deleteInvoice', { invoiceId: (await bill([item.charges[0]!])).invoiceId, deleteCharges: true });
  expect(await itemsOf(item.customerguestinstanceId)).toMatchObject([
    { price: 100, baseprice: 20, total: 100, charges: [{ chargename: 'Firm', invoiceId: null }] },
  ]);
});

test('the invoice list can be filtered, and has pages', async () => {
  const find = async (filter: object) => (await post<InvoiceRow[]>('getCustomerInvoices', filter)).data;
  const all = await find({});
  // Pages 1 and 2 joined must equal the first 100 rows of the list without pages, in the same
  // order, with no row missing or repeated at the border between them.
  expect([...(await find({ page: 1 })), ...(await find({ page: 2 }))].map((row) => row.invoiceId)).toEqual(
    all.slice(0, 100).map((row) => row.invoiceId),
  );
  const { total, invoiceId, createdDate } = all.at(-1)!;
  const day = createdDate.slice(0, 10);
  // Each case pairs a filter with the same condition in plain code, which is applied to the
  // unfiltered list. Inputs are written as users type them, with a space, a dollar sign or a
  // thousands separator. The second amount is ignored for GreaterThan even if it isn't a number,
  // and Between includes both limits.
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
    // Guards the test itself: if no row fitted a case, a filter that returns nothing would pass
    // unnoticed. The filter is added to the message, because the cases have no names.
    expect(expected, JSON.stringify(filter)).not.toEqual([]);
    expect((await find(filter)).map((row) => row.invoiceId)).toEqual(expected);
  }
});

test('a final refund reduces price and taxes, until nothing is left to refund', async () => {
  const { invoiceId } = await bill((await addItem()).charges);
  await post('payCharges', { invoiceId, payFull: true, paymentmethodId: 3 });
  // With createChargeOnRefund set to false, the refunded amount isn't owed again. The price falls
  // with the payment, so the invoice stays Paid with nothing remaining.
  const refund = (refAmount: number) =>
    post('refundPayment', { invoiceId, refAmount, refundReason: 'No hot water', createChargeOnRefund: false });
  // Returns the status, the sums of the invoice and a flat list of its single taxes. The
  // reductions appear there as taxes of their own with a minus, while the original 16 and 7.50
  // stay as they were.
  const standing = async () => {
    const { invoicestatusName, charges, payments, ...rest } = await load(invoiceId);
    const { sub, tax, paid, remaining } = invoiceTotals({ charges, payments, ...rest });
    const taxes = charges.flatMap(({ taxrates }) => taxrates!.map((rate) => rate.tax));
    return [invoicestatusName, sub, tax, paid, remaining, taxes];
  };

  // A fifth of 423.50, which consists of 400 for the room, 16 state tax and 7.50 city tax.
  await refund(84.7);
  // A fifth of each part is taken off: 80 of the price, 3.20 of the state tax and 1.50 of the city
  // tax. That leaves 320 and 18.80, which is exactly the 338.80 still paid.
  expect(await standing()).toEqual(['Paid', 320, 18.8, 338.8, 0, [16, 7.5, -3.2, -1.5]]);
  expect((await post('chargePreAuthCc/', { invoiceId })).error).toContain("doesn't take a payment");
  // One cent more than what is left must be refused with the possible amount. The exact rest then
  // brings the invoice to zero, and the taxes cancel out: 16 less 3.20 less 12.80.
  expect((await refund(338.81)).error).toContain('Only $338.80');
  await refund(338.8);
  expect(await standing()).toEqual(['Refunded', 0, 0, 0, 0, [16, 7.5, -3.2, -1.5, -12.8, -6]]);
});

test('a refund for an early departure reduces the months after it with their taxes, but not the other months', async () => {
  // The 90 nights are divided into three items of 30 nights at 10. With the limit of 30 nights,
  // only the first month has state tax, 12. Each month has 45 city tax, so the months come to 357,
  // 345 and 345.
  const customerguestinstanceId = newStay('2031-03-10', '2031-06-08');
  const { taxrateId } = (await addItem()).charges[0]!.taxrates![0]!;
  taxRates(store).update(taxrateId!, { taxableThreshold: 30 });
  const months = ['2031-03-10', '2031-04-09', '2031-05-09', '2031-06-08'];
  const billed: Charge[] = [];
  for (const [index, startdate] of months.slice(0, 3).entries()) {
    const nights = { startdate, enddate: months[index + 1], quantity: 30, baseprice: 10, price: 300 };
    const charges = [{ chargename: 'Room', price: 300, payeeId }];
    billed.push(...(await addItem({ customerguestinstanceId, ...nights, charges })).charges);
  }
  // The limit is removed as soon as the items are saved. They keep the taxes computed with it, and
  // the refunds below have to work from these stored taxes.
  taxRates(store).update(taxrateId!, { taxableThreshold: null });
  const { invoiceId } = await bill(billed);
  await post('payCharges', { invoiceId, payFull: true, paymentmethodId: 3 });
  // Refunds an amount and returns three sums of the invoice: the price, the state tax alone and
  // all taxes. The state tax is picked by its rate id, to show that refunds for the later months
  // leave it alone.
  const refund = async (refAmount: number) => {
    await post('refundPayment', { invoiceId, refAmount, refundReason: 'Leaves early', createChargeOnRefund: false });
    const { charges } = await load(invoiceId);
    const taxes = charges.flatMap(({ taxrates }) => taxrates!);
    const state = sum(taxes.map((rate) => (rate.taxrateId === taxrateId ? rate.tax : 0)));
    return [invoiceTotals({ charges }).sub, state, invoiceTotals({ charges }).tax];
  };
  // The state tax of 4% ends after 30 nights. The city tax is 1.50 per night.
  stays(store).update(customerguestinstanceId, { departure: '2031-04-24' });
  // The stay now ends in the middle of the second month. The refund covers the third month, 345,
  // and half of the second, 172.50. What remains is 300 and 150 of the price, and taxes of 57 and
  // 22.50.
  expect(await refund(345 + 172.5)).toEqual([450, 12, 79.5]);
  stays(store).update(customerguestinstanceId, { departure: '2031-04-09' });
  // The rest of the second month, 150 and 22.50 tax, is now lost as well, but only 100 of its
  // 172.50 is given back. This is divided in proportion: 86.96 from the price and 13.04 from the
  // tax. The next refund of 72.50 takes the remainder, and the first month is still complete.
  expect(await refund(100)).toEqual([363.04, 12, 66.46]);
  expect(await refund(72.5)).toEqual([300, 12, 57]);
  // Another refund, for missing hot water, reduces everything that is left.
  expect(await refund(35.7)).toEqual([270, 10.8, 51.3]);
});

// The refund equals what one stay has cost. Without regard to the cancellation it would be spread
// over both stays. It must show as an entry of -400 for the cancelled stay and leave the price of
// the other at 400.
test('if one payer has paid for two stays, a refund reduces the cancelled one', async () => {
  const [gone, kept] = [await addItem(), await addItem()];
  const { invoiceId } = await bill([...gone.charges, ...kept.charges]);
  await post('payCharges', { invoiceId, payFull: true, paymentmethodId: 3 });
  stays(store).update(gone.customerguestinstanceId!, { statusFlag: StayStatus.cancelled });
  await post('refundPayment', { invoiceId, refAmount: 423.5, refundReason: 'Ill', createChargeOnRefund: false });
  const prices = async (item: InvoiceItem) => (await itemsOf(item.customerguestinstanceId)).map(({ price }) => price);
  expect([await prices(gone), await prices(kept)]).toEqual([[400, -400], [400]]);
});

test("users can't access invoices of another customer or company, nor send any without the right", async () => {
  const invoice = await bill((await addItem()).charges);
  // An invoice of another customer is answered like one that doesn't exist, with 404. The user who
  // lacks the right gets 403 for sending.
  expect((await post('getInvoice', invoice, as('admin@other.test'))).status).toBe(404);
  const customerMessageId = storedMessages(store).by('refCustomerMessageTypeId', 3)[0]!.id;
  const request = { customerMessageId, invoiceId: invoice.invoiceId };
  expect((await as('new@demo.test').call('/guestMessages/pushMessageToGuest', request)).status).toBe(403);

  const travel = as('travel@northwind.test');
  users(store).update(travel.user.id, { security: { ...travel.user.security, invoices: 1 } });
  // Moves the payee out of the company that this user may see. The user has the right to invoices,
  // so the refusals below are due to the company alone, for reading as well as for bulk billing.
  contacts(store).update(payeeId, { companyId: 2 });
  expect((await post('getInvoice', invoice, travel)).status).toBe(404);
  expect((await post('addBulkInvoices', invoice, travel)).status).toBe(404);
  // The list must be narrowed in the same way. Instead of expecting certain rows, the test checks
  // that no payee in it belongs to a company other than 1.
  const payees = (await post<InvoiceRow[]>('getCustomerInvoices', {}, travel)).data.map((row) => row.payeeId!);
  expect(payees.filter((id) => contacts(store).get(id)!.companyId !== 1)).toEqual([]);
});

test('after a stay was extended, the user can update its open charges, and reads the results', async () => {
  const { customerguestinstanceId } = await addItem();
  // The stay gets a second item that is billed, paid and partly refunded, so besides the open room
  // charge there are a settled one and the entry of the refund. Only the first may be updated when
  // the stay becomes longer.
  const { invoiceId } = await bill((await addItem({ customerguestinstanceId, invoiceitemname: 'Parking' })).charges);
  await post('payCharges', { invoiceId, payFull: true, paymentmethodId: 3 });
  await post('refundPayment', { invoiceId, refAmount: 84.7, refundReason: 'No light', createChargeOnRefund: false });
  const { next } = await admin.connect();
  const results = async () => (await next<RecordDetails>('sendGuestDetails')).notifications!.map(({ text }) => text);

  const save = { datatype: 1, guestId: customerguestinstanceId, departureDate: '2031-03-17' };
  const { data } = await admin.call<RecordUpdateReply>('/guest/updateGuestDetails', save);
  expect(data.chargeUpdates).toHaveLength(1);

  const request = { customerguestinstanceId, transactionId: data.transactionId };
  await post('checkForChargeUpdates/', request);
  // Seven nights at 80 are 560, with 22.40 state tax and 10.50 city tax: 592.90.
  expect(await results()).toEqual(['"Room" is now $592.90 for 03/10/2031 to 03/17/2031 with tax. It was $423.50.']);
  // The room has grown from 5 to 7 nights, while the paid parking and the refund keep their
  // quantities. The question is used up by the answer, so sending the same transaction again is a
  // conflict.
  expect((await itemsOf(customerguestinstanceId)).map(({ quantity }) => quantity)).toEqual([7, 5, 1]);
  expect((await post('checkForChargeUpdates/', request)).status).toBe(409);
});

test('rent that a guest pays for another stay stays the same if only the paying guest leaves early', async () => {
  const { customerguestinstanceId } = await addItem();
  // This item is kept on the payer's stay but assigned to a colleague's. Its nights depend on the
  // colleague's dates, so only the payer's own rent shrinks to two nights, and the user is asked
  // about one change, not two.
  await addItem({
    customerguestinstanceId,
    invoiceitemname: 'For a colleague',
    assignedguestinstanceId: newStay(...stayDays),
  });
  const save = { datatype: 1, guestId: customerguestinstanceId, departureDate: '2031-03-12' };
  const { transactionId, chargeUpdates } = (await admin.call<RecordUpdateReply>('/guest/updateGuestDetails', save))
    .data;
  expect(chargeUpdates).toHaveLength(1);
  await post('checkForChargeUpdates/', { customerguestinstanceId, transactionId });
  expect((await itemsOf(customerguestinstanceId)).map(({ quantity }) => quantity)).toEqual([2, 5]);
});

test('changes of either stay ask about the rent that one guest pays for another, each by its own dates', async () => {
  const { customerguestinstanceId: own } = await addItem();
  const colleague = newStay('2031-03-10', '2031-03-20', { contactId: newContact({ companyId: 1 }) });
  const rent = { enddate: '2031-03-20T12:00:00.000Z', quantity: 10, price: 800 };
  const charges = [{ chargename: 'Room', price: 800, payeeId }];
  await addItem({ customerguestinstanceId: own, assignedguestinstanceId: colleague, ...rent, charges });
  // Moves the departure of one stay and returns the reply with the question. The answer below
  // always names the payer's stay, because the charges are kept there, even if the colleague's
  // dates have changed.
  const save = async (guestId: unknown, departure: number, who = admin) => {
    const request = { datatype: 1, guestId, departureDate: `2031-03-${departure}` };
    return (await who.call<RecordUpdateReply>('/guest/updateGuestDetails', request)).data;
  };
  const answer = ({ transactionId }: Partial<RecordUpdateReply>, who = admin) =>
    post('checkForChargeUpdates/', { customerguestinstanceId: own, transactionId }, who);
  const nights = async () => (await itemsOf(own)).map(({ quantity }) => quantity);

  // The payer's own rent follows the payer's dates, from 5 to 7 nights. The colleague's ten nights
  // stay until the colleague's departure moves to 03/22, which makes them twelve.
  await answer(await save(own, 17));
  expect(await nights()).toEqual([7, 10]);
  await answer(await save(colleague, 22));
  expect(await nights()).toEqual([7, 12]);

  // If the payer belongs to another company, this user isn't asked. The question waits for the next user who can see the
  // charges.
  const travel = as('travel@northwind.test');
  users(store).update(travel.user.id, { security: { ...travel.user.security, invoices: 1, updateRecord: 1 } });
  contacts(store).update(payeeId, { companyId: 2 });
  expect((await save(colleague, 23, travel)).chargeUpdates).toBeUndefined();
  // The user who made the change wasn't told the transaction, so it is read from the item as the
  // administrator. Even with it, that user can't update the charge, and the same answer by the
  // administrator still works afterwards.
  const transactionId = (await itemsOf(own))[1]!.outdatedBy!;
  await answer({ transactionId }, travel);
  expect(await nights()).toEqual([7, 12]);
  await answer({ transactionId });
  expect(await nights()).toEqual([7, 13]);
});

test('the price of nights that a user without the right to invoices adds stays open until somebody with it confirms it', async () => {
  const desk = as('new@demo.test');
  const { customerguestinstanceId } = await addItem();
  const save = async (user: typeof desk, change: object) =>
    (
      await user.call<RecordUpdateReply>('/guest/updateGuestDetails', {
        datatype: 1,
        guestId: customerguestinstanceId,
        ...change,
      })
    ).data;
  // Reduces each item to its nights and whether a question about it is open. An open question
  // means that the price was not confirmed after a change of the stay.
  const listed = async () =>
    (await itemsOf(customerguestinstanceId)).map(({ quantity, outdatedBy }) => [quantity, Boolean(outdatedBy)]);

  const { heard } = await desk.connect();
  expect((await save(desk, { departureDate: '2031-03-17' })).chargeUpdates).toBeUndefined();
  expect(await listed()).toEqual([[5, true]]);
  // This user can't confirm a price, so no dialog opens.
  expect(heard.map(({ event }) => event)).not.toContain('sendGuestDetails');

  // The manager changes the dates again, but doesn't answer the question yet.
  const { transactionId, chargeUpdates } = await save(manager, { departureDate: '2031-03-18' });
  expect(chargeUpdates).toHaveLength(1);
  // A save without a change must return the same open question instead of a new one, so the
  // manager can come back to it. It covers both changes, the one made at the desk and the
  // manager's own.
  expect(await save(manager, {})).toMatchObject({ transactionId, chargeUpdates });
  // Knowing the transaction isn't enough, the right to invoices is needed too. After the refusal
  // the question is still open for the administrator, whose answer gives eight nights, 03/10 to
  // 03/18.
  expect((await post('checkForChargeUpdates/', { customerguestinstanceId, transactionId }, desk)).status).toBe(403);
  await post('checkForChargeUpdates/', { customerguestinstanceId, transactionId });
  expect(await listed()).toEqual([[8, false]]);

  await save(desk, { departureDate: '2031-03-20' });
  const { outdatedBy } = (await itemsOf(customerguestinstanceId))[0]!;
  // Keeping the charges is also an answer: the item stays at 8 nights although the stay is longer
  // now, it no longer counts as outdated, and the next save doesn't ask again.
  await post('keepCharges', { customerguestinstanceId, transactionId: outdatedBy });
  expect(await listed()).toEqual([[8, false]]);
  expect((await save(manager, {})).chargeUpdates).toBeUndefined();
});

test("bulk billing leaves out stays whose price isn't confirmed after a change, and names the guests", async () => {
  const [changed, settled] = [await addItem(), await addItem()];
  const shorter = { datatype: 1, guestId: changed.customerguestinstanceId, departureDate: '2031-03-12' };
  // The user at the desk can't confirm prices, so this change leaves the question open on the
  // item. The other stay has no open question and is billed as usual.
  await as('new@demo.test').call('/guest/updateGuestDetails', shorter);
  const { next } = await admin.connect();
  const request = { charges: [changed, settled].flatMap((item) => item.charges) };
  const bulk = async () => (await post<BulkInvoice[]>('addBulkInvoices', request)).data;
  // The reply lists only the invoice that was made. The stay that was left out is reported in a
  // separate message to the user, with the name of its guest.
  expect(await bulk()).toMatchObject([{ chargeIds: [settled.charges[0]!.chargeId] }]);
  expect((await next<RecordDetails>('sendGuestDetails')).notifications).toMatchObject([
    { text: expect.stringContaining(`because the price isn't confirmed: ${personName(contactOf(store, model))}.`) },
  ]);
  const [{ outdatedBy: transactionId }] = (await itemsOf(changed.customerguestinstanceId)) as [InvoiceItem];
  await post('keepCharges', { customerguestinstanceId: changed.customerguestinstanceId, transactionId });
  // The request is the same as before, but the result is now the other charge alone: its price was
  // confirmed by keeping it, and the first charge is already on an invoice.
  expect(await bulk()).toMatchObject([{ chargeIds: [changed.charges[0]!.chargeId] }]);
});

test('bulk billing leaves out payees with a credit, and is refused only if nobody else is left', async () => {
  const owed = await addItem();
  // The credit goes to the other contact, who then has a sum below zero and can't get an invoice.
  // It must not stop the invoice of the payee who owes something.
  const credit = await addItem({
    baseprice: -80,
    price: -400,
    charges: [{ chargename: 'Back', price: -400, payeeId: other }],
  });
  const { next } = await admin.connect();
  const bulk = (charges: Charge[]) => post<BulkInvoice[]>('addBulkInvoices', { charges });
  expect((await bulk([...credit.charges, ...owed.charges])).data).toMatchObject([
    { chargeIds: [owed.charges[0]!.chargeId] },
  ]);
  const named = expect.stringContaining(personName(contacts(store).get(other)!));
  expect((await next<RecordDetails>('sendGuestDetails')).notifications).toMatchObject([{ text: named }]);
  // If only the credit is requested, there is nothing to bill, and the refusal itself names the
  // payee. In the mixed request above, the name came in a message beside the successful result.
  expect(await bulk(credit.charges)).toMatchObject({ status: 400, error: named });
});

test('after a lead has booked an option with another room, the user is asked to update its charges, because of the taxes there', async () => {
  const { customerguestinstanceId: id } = await addItem();
  // The stay is set to a lead without a real room directly in the store, so no question arises
  // from this step.
  stays(store).update(id!, { statusFlag: StayStatus.lead, roomId: 1 });
  const [item] = await itemsOf(id);
  // Taxes are kept until price, days or tax types change, so a new price is needed to have them
  // computed for the present room. They become 0 there, which the next check confirms.
  await post('updateInvoiceItem', {
    ...item,
    baseprice: 90,
    price: 450,
    charges: [{ ...item!.charges[0], price: 450 }],
  });
  expect(await itemsOf(id)).toMatchObject([{ tax: 0 }]);
  // Looks for a room of the same customer other than the one that stands for no room and the one
  // of the model. Booking it gives the stay an address, so taxes would apply that the item doesn't
  // have yet.
  const room = rooms(store).find(
    ({ id: roomId, customerId }) => customerId === 1 && roomId > 1 && roomId !== model.roomId,
  )!;
  const option = { customerGuestInstanceId: id, customerTabletId: room.id, dealStatusId: 3 };
  expect((await admin.call('/deals/saveDeal/', option)).error).toBeUndefined();
  // Saving the deal has no dialog for this question, so it is enough that the item is marked as
  // outdated.
  expect((await itemsOf(id))[0]!.outdatedBy).toBeTruthy();
});

test.each([
  ['void it', {}],
  ['void it, and bill the others anew', { isShared: true }],
  ['delete it', { sentOn: null }],
  ['remove the charges of this stay from it', { sentOn: null, isShared: true }],
])(
  'who cancels a stay with an unpaid invoice reads: %s',
  async (
    way,
    { sentOn = new Date().toISOString(), isShared = false }: { sentOn?: string | null; isShared?: boolean },
  ) => {
    // The four rows combine whether the invoice was sent and whether it also has charges of
    // another stay. A sent invoice has to be voided, an unsent one can be deleted. If others share
    // it, their charges must survive. The default of sentOn only replaces undefined, so the null
    // in a row really means unsent.
    const item = await addItem();
    const { invoiceId } = await bill([...item.charges, ...(isShared ? (await addItem()).charges : [])]);
    // Written directly to the store, which avoids sending a letter in each case.
    invoices(store).update(invoiceId, { sentOn });
    const { next } = await admin.connect();
    const address = `/guest/updateGuestStatusFlag?customerGuestInstanceId=${item.customerguestinstanceId}`;
    await admin.call(`${address}&statusFlagId=${StayStatus.cancelled}`, {});
    const texts = (await next<RecordDetails>('sendGuestDetails')).notifications!.map(({ text }) => text);
    expect(texts).toEqual([`Invoice ${invoiceId} is not paid. If the guest doesn't owe it, ${way}.`]);
  },
);

test('who cancels a stay that was paid reads where to refund it, and others leave it to a colleague', async () => {
  const { charges: own, customerguestinstanceId: id } = await addItem();
  const { invoiceId } = await bill(own);
  await post('payCharges', { invoiceId, payFull: true, paymentmethodId: 3 });
  const { next } = await admin.connect();
  // The stay is set back to reserved in the store first, so the second cancellation is a real
  // change and not a repetition of the first.
  const cancel = async (who: typeof admin) => {
    stays(store).update(id!, { statusFlag: StayStatus.reserved });
    await who.call(
      `/guest/updateGuestStatusFlag?customerGuestInstanceId=${id}&statusFlagId=${StayStatus.cancelled}`,
      {},
    );
  };
  await cancel(admin);
  const text = `Invoice ${invoiceId} is paid. If money has to be given back, refund it on the invoice.`;
  expect((await next<RecordDetails>('sendGuestDetails')).notifications).toMatchObject([{ text }]);
  // This user has no right to see invoices, so neither number nor amount may be told. An entry in
  // the journey of the stay leaves the matter to a colleague.
  await cancel(as('new@demo.test'));
  const message = expect.stringContaining('The stay is cancelled, but it still has charges.');
  expect(journeyOf(store, ['stay', id!])).toContainEqual(expect.objectContaining({ message }));
});

test.each([
  ['reactivate it', false],
  ['charge it anew', true],
])('who books a cancelled stay again reads what to do about its void invoice: %s', async (way, isShared) => {
  const { charges: own, customerguestinstanceId: id } = await addItem();
  const { invoiceId } = await bill([...own, ...(isShared ? (await addItem()).charges : [])]);
  // Cancels the stay and voids the invoice in the store, without the messages that these steps
  // would cause through the API. If the invoice also had charges of another stay, reactivating it
  // would bill that stay too, so the advice is to charge anew.
  stays(store).update(id!, { statusFlag: StayStatus.cancelled });
  invoices(store).update(invoiceId, { isVoid: true });
  const { next } = await admin.connect();
  const book = (who: typeof admin) =>
    who.call(`/guest/updateGuestStatusFlag?customerGuestInstanceId=${id}&statusFlagId=${StayStatus.reserved}`, {});
  await book(admin);
  const text = `Invoice ${invoiceId} is void. If the guest owes it after all, ${way}.`;
  expect((await next<RecordDetails>('sendGuestDetails')).notifications).toMatchObject([{ text }]);

  // Who can't see invoices leaves it to a colleague, and reads nothing else about the invoice.
  stays(store).update(id!, { statusFlag: StayStatus.cancelled });
  await book(as('new@demo.test'));
  const message = expect.stringContaining('somebody who may see the charges has to reactivate it or charge it anew');
  // Status 0 marks the entries that still wait for somebody.
  const told = journeyOf(store, ['stay', id!]).filter(({ status }) => status === 0);
  expect(told).toContainEqual(expect.objectContaining({ message }));
  // The first letter is left out so that the check finds the number after both "Invoice" and
  // "invoice".
  expect(JSON.stringify(told)).not.toContain(`nvoice ${invoiceId}`);
});

describe('who checks out a guest', () => {
  // These functions build the exact texts that a user reads after a check-out. The amounts are
  // passed as formatted text, so each row below shows the sum it expects, with taxes.
  const unbilled = (amount: string) =>
    `${amount} has no invoice yet. To collect it now, tick the charges under "Payments" and press "Add Charges to Invoice".`;
  const unpaid = (amount: string, { invoiceId, duedate }: Invoice) =>
    `${amount} on invoice ${invoiceId} is not paid yet (due ${shownDay(duedate!.slice(0, 10))}).`;
  const uncharged = 'Rent has not been charged.';

  // Checks out a guest and returns what the user was told. The messages must have arrived before
  // sendUpdatedGuestIds, which serves as the sign that the reply is complete. That way a check-out
  // that says nothing can be tested without a waiting time. Notifications with the bed icon
  // concern other matters and are left out.
  async function checkOut(id: unknown, who = admin) {
    const { heard, next } = await who.connect();
    const textsOf = ({ notifications }: RecordDetails) =>
      notifications!.filter(({ icon }) => icon !== 'bed').map(({ text }) => text);
    const address = `/guest/updateGuestStatusFlag?customerGuestInstanceId=${id}&statusFlagId=${StayStatus.checkedOut}`;
    const { data } = await who.call<RecordUpdateReply>(address, {});
    await next('sendUpdatedGuestIds');
    // Empties the list of heard events while reading it, so what was told at the check-out is kept
    // apart from what comes later. The function later waits for the next result, for tests that
    // answer a question first.
    const results = heard.splice(0).filter(({ event }) => event === 'sendGuestDetails');
    const told = results.flatMap(({ payload }) => textsOf(payload as RecordDetails));
    return { told, asked: data.transactionId, later: async () => textsOf(await next('sendGuestDetails')) };
  }
  const stayWith = async (more?: object) => (await addItem(more)).customerguestinstanceId!;
  // A guest in the same stay group, with the same dates as the main guest. The room is then
  // shared, which matters for whether missing rent is reported.
  const subTenant = (masterId: number) => newStay(...stayDays, { masterId });
  /** A stay with an invoice for its five nights. */
  async function billed(more?: object) {
    const { charges, customerguestinstanceId } = await addItem(more);
    return { id: customerguestinstanceId!, invoice: await bill(charges) };
  }
  /** A guest who came three days ago, and is charged $100 for each night. Another schedule can't charge, as it lacks its price. */
  async function onSchedule(daysLeft: number) {
    // The days are counted from the customer's today, because a schedule charges up to the present
    // day. Fixed dates in 2031 would give no charges at all.
    const [arrival, departure] = [-3, daysLeft].map((days) => dayPlus(todayOf(store, 1), { days })) as [string, string];
    const customerguestinstanceId = newStay(arrival, departure);
    const unpriced = { ratetypeId: 2, priceFrom: 'label', pricelabelId: 1 } as const;
    for (const invoiceitemtemplateId of [
      newTemplate('Parking', 0, PriceType.nightly, unpriced),
      newTemplate('Night', 100, PriceType.nightly),
    ]) {
      const invoiceitemscheduleId = newSchedule(ScheduleFrequency.daily);
      await post('linkTemplateSchedule', { customerguestinstanceId, invoiceitemtemplateId, invoiceitemscheduleId });
    }
    return customerguestinstanceId;
  }
  const pay = ({ invoiceId }: Invoice, more: object) => post('payCharges', { invoiceId, paymentmethodId: 3, ...more });
  // Half a dollar for five nights, without taxes, and with a rate type other than that of the
  // rent. It gives a stay a charge while its rent remains uncharged.
  const cityTax = {
    invoiceitemname: 'City Tax',
    ratetypeId: 3,
    baseprice: 0.5,
    price: 2.5,
    taxable: false,
    charges: [{ chargename: 'City Tax', price: 2.5, payeeId }],
  };
  const byFirm = { charges: [{ chargename: 'Room', price: 400, payeeId: other }] };

  // Each row prepares its stay inside the test and returns the id with the expected texts, since
  // invoice numbers and amounts are only known then. The order of the texts counts too: open
  // invoices come first, then what has no invoice, then missing rent.
  test.each<[string, () => Promise<[stayId: number, told: string[]]>]>([
    ['reads what has no invoice, with taxes', async () => [await stayWith(), [unbilled('$423.50')]]],
    ["doesn't read what a firm pays", async () => [await stayWith({ charges: split }), [unbilled('$317.63')]]],
    [
      'reads what is open on an invoice, also if it was not sent',
      async () => {
        const { id, invoice } = await billed();
        return [id, [unpaid('$423.50', invoice)]];
      },
    ],
    [
      'reads the rest of an invoice that was partly paid in cash and by credit memo, and beside it what has no invoice',
      async () => {
        const { id, invoice } = await billed();
        // Of 423.50, 13.50 is paid in cash and 10 by the credit memo below, so 400 remains. The
        // city tax is added after that and isn't on the invoice, so it is reported separately with
        // 2.50.
        await pay(invoice, { amount: 13.5 });
        const credit = {
          payeeId,
          totalamount: 10,
          lineitems: [{ description: 'Noise', quantity: 1, baseamount: '10' }],
        };
        const { data } = await post<{ result: { creditmemoId: number } }>('createCreditMemo', credit);
        await pay(invoice, { amount: 10, paymentmethodId: 5, cmIds: [data.result.creditmemoId] });
        await addItem({ ...cityTax, customerguestinstanceId: id });
        return [id, [unpaid('$400.00', invoice), unbilled('$2.50')]];
      },
    ],
    [
      'reads nothing if all is paid',
      async () => {
        const { id, invoice } = await billed();
        await pay(invoice, { payFull: true });
        return [id, []];
      },
    ],
    [
      'reads what was paid too much',
      async () => {
        const { id, invoice } = await billed();
        // The payment is 6.50 above the total of 423.50. The surplus has to be named, although
        // nothing is owed.
        await pay(invoice, { amount: 430 });
        return [id, [`$6.50 has been paid too much on invoice ${invoice.invoiceId}. Refund it there.`]];
      },
    ],
    [
      'reads nothing if a firm has to pay the invoice',
      async () => {
        const { customerguestinstanceId, charges } = await addItem(byFirm);
        // Neither the charge nor the invoice is for the guest, who therefore has nothing to pay at
        // the desk. The rent counts as charged, so that message doesn't appear either.
        await post('addInvoice/', { payeeId: other, charges });
        return [customerguestinstanceId!, []];
      },
    ],
    [
      'reads that nobody owes the rent any more if its invoice is void',
      async () => {
        const { id, invoice } = await billed();
        // An invoice must be sent before it can be voided.
        await send(invoice);
        expect((await post('voidInvoice', { invoiceId: invoice.invoiceId })).error).toBeUndefined();
        return [id, [uncharged]];
      },
    ],
    ['reads if nothing has been charged', async () => [newStay(...stayDays), [uncharged]]],
    [
      'reads that the rent has not been charged, although there is another charge',
      async () => [await stayWith(cityTax), [unbilled('$2.50'), uncharged]],
    ],
    [
      'reads until when the rent was charged, if no schedule charges the rest',
      async () => {
        // Arrival five days ago, departure today, and rent for the first three nights only. These
        // are 240 with 9.60 and 4.50 tax, 254.10. The last two nights have no charge, and the
        // second text reports the gap.
        const [arrival, enddate, departure] = [-5, -2, 0].map((days) => dayPlus(todayOf(store, 1), { days }));
        const threeNights = { startdate: arrival, enddate, quantity: 3, price: 240 };
        const id = await stayWith({ ...threeNights, charges: [{ chargename: 'Room', price: 240, payeeId }] });
        stays(store).update(id, { arrival, departure });
        const rest = `"Rent" is billed until ${shownDay(enddate!)}, the stay lasts until ${shownDay(departure!)}.`;
        return [id, [unbilled('$254.10'), rest]];
      },
    ],
    [
      'reads also the nights that a schedule charges only now',
      async () => [await onSchedule(0), [unbilled('$300.00')]],
    ],
    ['reads nothing about later nights', async () => [await onSchedule(3), [unbilled('$400.00')]]],
    [
      'reads from when on the rent was charged, if nobody charged it in the former room',
      async () => {
        const id = await stayWith();
        // The stay gets two earlier nights in another room, which no item covers. They have to be
        // reported from the arrival on, although the present room is charged in full.
        stays(store).update(id, { arrival: '2031-03-08', formerRooms: [{ roomId: 2, until: '2031-03-10' }] });
        return [id, [unbilled('$423.50'), '"Rent" is billed from 03/10/2031 on, the stay begins on 03/08/2031.']];
      },
    ],
    [
      'reads what a main guest pays for the group, and not what the others pay',
      async () => {
        const { id, invoice } = await billed();
        // The first sub tenant's charge is paid by the main guest and so belongs to the sum
        // without an invoice. The second one is paid by the other contact and must not appear.
        await addItem({ customerguestinstanceId: subTenant(id) });
        await addItem({ customerguestinstanceId: subTenant(id), ...byFirm });
        return [id, [unpaid('$423.50', invoice), unbilled('$423.50')]];
      },
    ],
    [
      'reads also what the guest of a merged stay has to pay',
      async () => {
        const { id, invoice } = await billed();
        const merged = newStay(...stayDays, { contactId: other });
        // The payer here is the same contact as in the rows about a firm, but this time that
        // contact is the guest of the merged stay. So the charge counts as something the guests
        // have to pay.
        await addItem({ customerguestinstanceId: merged, ...byFirm });
        await manager.call('/management/mergeGuestRecords/', { masterGuestId: id, guestList: [merged] });
        return [id, [unpaid('$423.50', invoice), unbilled('$423.50')]];
      },
    ],
    ['reads nothing about a sub tenant in a billed room', async () => [subTenant(await stayWith()), []]],
    [
      'reads it about a sub tenant in a room that nobody is billed for',
      async () => [subTenant(await stayWith(cityTax)), [uncharged]],
    ],
    [
      'reads it if each guest of the room was only charged a city tax that has a price of its own',
      async () => {
        const id = await stayWith(cityTax);
        const tenant = subTenant(id);
        await addItem({ ...cityTax, customerguestinstanceId: tenant });
        // Copies a rate of the room to each of the two stays with the rate type of the city tax.
        // Having an agreed price and a charge for it must not be mistaken for charged rent, so the
        // message about the rent still appears beside the two city taxes of 2.50.
        const rent = rates(store).by('roomId', stays(store).get(id)!.roomId)[0]!;
        for (const stayId of [id, tenant])
          rates(store).insert({ ...rent, id: undefined, roomId: null, stayId, ratetypeId: cityTax.ratetypeId });
        return [id, [unbilled('$5.00'), uncharged]];
      },
    ],
    [
      'reads it about a sub tenant who stays on after the billed guest',
      async () => {
        const masterId = await stayWith();
        // Shortens the main stay only, so the rent no longer covers the nights in which the sub
        // tenant is alone in the room.
        stays(store).update(masterId, { departure: '2031-03-12' });
        return [subTenant(masterId), [uncharged]];
      },
    ],
  ])('%s', async (_what, prepare) => {
    const [id, told] = await prepare();
    expect((await checkOut(id)).told).toEqual(told);
  });

  test('reads nothing without the right to see charges, but staff read in the journey what was never charged', async () => {
    const left = async (id: number) => {
      expect((await checkOut(id, as('new@demo.test'))).told).toEqual([]);
      return journeyOf(store, ['stay', id]).map(({ message }) => message);
    };
    // The quotation marks are written as HTML entities, as messages in the journey are stored in
    // escaped form.
    const text = `${uncharged} Somebody who may see the charges has to open &#34;Payments&#34; on this page.`;
    // Charges that merely lack an invoice leave no entry, as colleagues find them in the payments
    // anyway. An entry is made only if the rent was never charged, with or without another charge
    // beside it.
    expect(await left(await stayWith())).toEqual([]);
    expect(await left(await stayWith(cityTax))).toEqual([text]);
    expect(await left(newStay(...stayDays))).toEqual([text]);
  });

  test.each([
    ['checkForChargeUpdates/', [expect.stringContaining('is now $254.10'), unbilled('$254.10')]],
    ['keepCharges', [unbilled('$423.50')]],
  ])('is asked "Update Charges?" first, and reads the sum after the answer (%s)', async (answer, texts) => {
    const guestId = await stayWith();
    // A colleague who may not see the charges has ended the stay earlier.
    const save = { datatype: 1, guestId, departureDate: '2031-03-13' };
    await as('new@demo.test').call('/guest/updateGuestDetails', save);
    // The price is in doubt until the question is answered, so no sum is told at the check-out. It
    // follows after the answer: 254.10 for three nights if the charge is updated, 423.50 for five
    // if it is kept.
    const { told, asked, later } = await checkOut(guestId);
    expect(told).toEqual([]);
    await post(answer, { customerguestinstanceId: guestId, transactionId: asked });
    for (const text of texts) expect(await later()).toEqual([text]);
  });

  test('reads an invoice without the days that the stay has lost, until somebody decides that they are owed', async () => {
    const { id, invoice } = await billed();
    const save = { datatype: 1, guestId: id, departureDate: '2031-03-13' };
    const { transactionId } = (await admin.call<RecordUpdateReply>('/guest/updateGuestDetails', save)).data;
    const { told, later } = await checkOut(id);
    // Two of the five billed nights are lost, 169.40 with taxes, so the guest is only asked for
    // 254.10. As soon as somebody keeps the charges, the days count as owed, and the full 423.50
    // is due again.
    expect(told).toEqual([unpaid('$254.10', invoice)]);
    await post('keepCharges', { customerguestinstanceId: id, transactionId });
    expect(await later()).toEqual([unpaid('$423.50', invoice)]);
  });
});

test('"Payments" names a price that no schedule charges, until charges reach the departure', async () => {
  const named = async (customerguestinstanceId: unknown) =>
    (await post<string[]>('getPricesWithoutSchedule', { customerguestinstanceId })).data;
  const customerguestinstanceId = newStay(...stayDays);
  expect(await named(customerguestinstanceId)).toEqual(['Rent']);
  const nights = (startdate: string, enddate: string, quantity: number) => {
    const price = 80 * quantity;
    const charges = [{ chargename: 'Room', price, payeeId }];
    return addItem({ customerguestinstanceId, startdate, enddate, quantity, price, charges });
  };
  // Three of five nights leave a gap before the departure, so the rent is still named. Only the
  // second item, which reaches 03/15, removes it from the list.
  await nights('2031-03-10', '2031-03-13', 3);
  expect(await named(customerguestinstanceId)).toEqual(['Rent']);
  await nights('2031-03-13', '2031-03-15', 2);
  expect(await named(customerguestinstanceId)).toEqual([]);
});

describe('after a change of a stay, a charge on an invoice stays the same, and the user', () => {
  const desk = as('new@demo.test');

  // Prepares a stay whose five nights are on an unpaid invoice. The connection is opened after
  // that, and told reads the next result that the administrator gets. It waits for one, so a test
  // may call it only after an action that causes a message.
  async function billedStay() {
    const item = await addItem();
    await bill(item.charges);
    const guestId = item.customerguestinstanceId!;
    const { next } = await admin.connect();
    const save = async (departure: number, who = admin) => {
      const request = { datatype: 1, guestId, departureDate: `2031-03-${departure}` };
      return (await who.call<RecordUpdateReply>('/guest/updateGuestDetails', request)).data;
    };
    const told = async () => (await next<RecordDetails>('sendGuestDetails')).notifications!.map(({ text }) => text);
    return { customerguestinstanceId: guestId, save, told };
  }

  test('reads after each change which days are not billed, or billed wrongly', async () => {
    const { customerguestinstanceId, save, told } = await billedStay();
    const rest = (until: number) => `"Rent" is billed until 03/15/2031, the stay lasts until 03/${until}/2031.`;
    const { invoiceId } = (await itemsOf(customerguestinstanceId))[0]!.charges[0]!;
    // The changes run on the same stay in this order. A longer stay reports days that are not
    // billed, a shorter one days that are billed too much: one night is 80 with 3.20 and 1.50 tax,
    // 84.70. On 03/15 the stay fits the invoice again, and nothing is said.
    for (const [departure, text] of [
      [17, rest(17)],
      [20, rest(20)],
      [
        14,
        `"Rent" is on invoice ${invoiceId} until 03/15/2031, the stay ends on 03/14/2031: $84.70 of it is for later days.`,
      ],
      [15, undefined],
      [16, rest(16)],
    ] as const) {
      // The charge is on an invoice and isn't updated from here, so there is no question to
      // answer, only a text to read.
      expect((await save(departure)).chargeUpdates).toBeUndefined();
      if (text) expect(await told()).toEqual([text]);
      // A save without a change sends no message. Otherwise it would arrive before the next one.
      await save(departure);
    }
  });

  test('reads it later, if a colleague without the right to see charges has made the change', async () => {
    const { customerguestinstanceId, save, told } = await billedStay();
    // Collects the messages of the entries that are still open, which have status 0.
    const openEntries = () =>
      journeyOf(store, ['stay', customerguestinstanceId]).flatMap(({ status, message }) => (status ? [] : message));
    for (const departure of [17, 18]) {
      await save(departure, desk);
      // The second change must replace the entry of the first instead of adding one, otherwise
      // outdated days would remain in the journey.
      expect(openEntries()).toEqual([expect.stringContaining(`03/10/2031 to 03/${departure}/2031`)]);
    }
    const [item] = await itemsOf(customerguestinstanceId);
    expect(item!.staysAsItIs).toBe('"Rent" is billed until 03/15/2031, the stay lasts until 03/18/2031.');
    // Keeping the charge settles the matter for both places: the mark on the item and the open
    // entry go away.
    await post('keepCharges', { customerguestinstanceId, transactionId: item!.outdatedBy });
    expect((await itemsOf(customerguestinstanceId))[0]!.outdatedBy).toBeUndefined();
    expect(openEntries()).toEqual([]);

    // The next user with the right can also read it after a save of their own.
    await save(19, desk);
    expect(openEntries()).toHaveLength(1);
    // The date is the same as the one the desk has saved, so this save changes nothing. It still
    // shows the message to the first user who may read it, and that closes the entry.
    await save(19);
    expect(await told()).toEqual([expect.stringContaining('the stay lasts until 03/19/2031')]);
    expect(openEntries()).toEqual([]);

    // If a rule updates the charges, no user reads the results, so the journey entry stays open.
    await save(20, desk);
    updateCharges(server, systemCall(store, 1), customerguestinstanceId);
    expect(openEntries()).toEqual([expect.stringContaining('some of its days are not billed')]);
  });

  test.each([
    { isPaid: false, who: desk },
    { isPaid: true, who: desk },
    { isPaid: true, who: admin },
  ])(
    'can correct an invoice with days that the stay has lost, also after a change of their own (paid: $isPaid)',
    async ({ isPaid, who }) => {
      const { customerguestinstanceId, save } = await billedStay();
      const { invoiceId } = (await itemsOf(customerguestinstanceId))[0]!.charges[0]!;
      if (isPaid) await post('payCharges', { invoiceId, payFull: true, paymentmethodId: 3 });
      await save(13, who);
      const lostDays = `"Rent" is on invoice ${invoiceId} until 03/15/2031, the stay ends on 03/13/2031: $169.40 of it is for later days.`;
      // The warning has to be the same in the invoice list and on the invoice itself, and it has
      // to vanish from both after the correction.
      const shown = async () => {
        const { data: rows } = await post<InvoiceRow[]>('getCustomerInvoices', { invoiceId });
        return [rows[0]!.lostDays, (await load(invoiceId!)).lostDays];
      };
      expect(await shown()).toEqual([lostDays, lostDays]);

      const [item] = await itemsOf(customerguestinstanceId);
      expect(item).toMatchObject({ staysAsItIs: lostDays, correction: { amount: 169.4 } });
      const { shorten } = item!.correction!;
      // An unpaid invoice can be corrected by shortening the item. A paid item can't be changed
      // any more, so there is only the amount to credit.
      expect(Boolean(shorten)).toBe(!isPaid);
      if (shorten) {
        const charges = [{ ...item!.charges[0], price: 240 }];
        // Shorten supplies the dates, while quantity, price and charge are adapted here so that
        // they agree: three nights at 80 are 240.
        await post('updateInvoiceItem', { ...item, ...shorten, quantity: 3, price: 240, charges });
      } else {
        const request = { customerguestinstanceId, transactionId: item!.outdatedBy };
        // The amount states what the user saw. Half of it no longer matches the 169.40 that the
        // server computes and is refused, without using up the question.
        expect((await post('checkForChargeUpdates/', { ...request, creditAmount: 84.7 })).status).toBe(409);
        await post('checkForChargeUpdates/', { ...request, creditAmount: 169.4 });
      }

      // Both ways lead to the same total: 240 with 9.60 and 4.50 tax. Nothing may be left open
      // afterwards, neither on the items nor in the journey.
      expect(invoices(store).get(invoiceId!)).toMatchObject({ total: 254.1 });
      expect(await shown()).toEqual([undefined, undefined]);
      expect((await itemsOf(customerguestinstanceId)).filter(({ outdatedBy }) => outdatedBy)).toEqual([]);
      expect(journeyOf(store, ['stay', customerguestinstanceId]).filter(({ status }) => !status)).toEqual([]);

      // If the stay gets the days again, they are not billed any more.
      await save(15, desk);
      const rest = '"Rent" is billed until 03/13/2031, the stay lasts until 03/15/2031.';
      // The paid case has the credit as a further item, so the text is searched for among all
      // items of the stay instead of at a fixed place.
      expect((await itemsOf(customerguestinstanceId)).map(({ staysAsItIs }) => staysAsItIs)).toContain(rest);
    },
  );

  test('reads that an earlier refund is already taken off the credit for lost days, and what to refund now', async () => {
    const { customerguestinstanceId, save, told } = await billedStay();
    const invoiceId = (await itemsOf(customerguestinstanceId))[0]!.charges[0]!.invoiceId!;
    await post('payCharges', { invoiceId, payFull: true, paymentmethodId: 3 });
    // The refund for the noise comes before the stay is shortened. The two lost nights cost
    // 169.40, but 36.55 was already given back, so only 132.85 may be credited.
    await post('refundPayment', { invoiceId, refAmount: 36.55, refundReason: 'Noise', createChargeOnRefund: false });
    await save(13);
    const [text] = await told();
    expect(text).toMatch(
      / \$132\.85 of it is for later days\. \$36\.55 that was refunded or credited before is already taken off\.$/,
    );

    // After a check-out, the user reads twice what was paid too much. "Results" leaves out the second one if it is the same text.
    stays(store).update(customerguestinstanceId, { statusFlag: StayStatus.checkedOut });
    const transactionId = (await itemsOf(customerguestinstanceId)).find(({ outdatedBy }) => outdatedBy)!.outdatedBy;
    await post('checkForChargeUpdates/', { customerguestinstanceId, transactionId, creditAmount: 132.85 });
    // The guest has paid 423.50 less 36.55, which is 386.95, and owes 254.10 for three nights. The
    // difference is the same 132.85, so the credit on the invoice now has to be paid out there.
    const tooMuch = `$132.85 has been paid too much on invoice ${invoiceId}. Refund it there.`;
    expect(await told()).toEqual([`$132.85 is credited on invoice ${invoiceId}.`, tooMuch]);
    expect(await told()).toEqual([tooMuch]);
  });

  test('can still correct the invoice after an answer about other charges that a colleague has given already', async () => {
    const { customerguestinstanceId, save } = await billedStay();
    const invoiceId = (await itemsOf(customerguestinstanceId))[0]!.charges[0]!.invoiceId!;
    // A charge without an invoice, so the change leads to a question as well as to a correction of
    // the invoice. Both share one transaction.
    await addItem({ customerguestinstanceId, invoiceitemname: 'Garage', ratetypeId: 2 });
    const { transactionId } = await save(13);
    const { total } = invoices(store).get(invoiceId)!;
    const answer = { customerguestinstanceId, transactionId };
    // The same answer arrives from two windows. The second must not credit anything on the
    // invoice, as neither of them gave a creditAmount.
    for (let window = 1; window <= 2; window++) await post('checkForChargeUpdates/', answer);
    // With chargeUpdates, the request to keep refers to the charges that the user was asked about.
    // These are updated already, so nothing is kept, and the reply says so. The correction of the
    // invoice must not be lost through this late answer, so it is still offered afterwards with
    // 169.40.
    expect((await post('keepCharges', { ...answer, chargeUpdates: true })).data).toEqual({ kept: false });
    expect(invoices(store).get(invoiceId)!.total).toBe(total);
    expect((await itemsOf(customerguestinstanceId)).at(-1)).toMatchObject({
      quantity: 3,
      correction: { amount: 169.4 },
    });
  });

  test('reads about lost days again when the invoice was void and is reactivated', async () => {
    const { customerguestinstanceId, save, told } = await billedStay();
    const invoiceId = (await itemsOf(customerguestinstanceId))[0]!.charges[0]!.invoiceId!;
    await save(13, desk);
    await send(await load(invoiceId));
    // While the invoice is void, nobody owes the lost days. As soon as it can be paid again, they
    // matter again, and the user who reactivates it has to be told.
    for (const operation of ['voidInvoice', 'voidToUnbilled']) await post(operation, { invoiceId });
    expect(await told()).toEqual([expect.stringContaining('$169.40 of it is for later days')]);
  });

  test('is not asked any more after the invoice was deleted with its charges', async () => {
    const { customerguestinstanceId, save } = await billedStay();
    const invoiceId = (await itemsOf(customerguestinstanceId))[0]!.charges[0]!.invoiceId!;
    await save(13, desk);
    // With its charges gone, there is nothing left to correct, so the entry that the desk's change
    // has opened must be closed with them.
    await post('deleteInvoice', { invoiceId, deleteCharges: true });
    expect(journeyOf(store, ['stay', customerguestinstanceId]).filter(({ status }) => !status)).toEqual([]);
  });

  test('finds the card uncharged while an invoice bills days that the stay has lost', async () => {
    const { customerguestinstanceId, save } = await billedStay();
    const invoiceId = (await itemsOf(customerguestinstanceId))[0]!.charges[0]!.invoiceId!;
    const charged = () => chargeInvoice(server, systemCall(store, 1), invoices(store).get(invoiceId)!);
    // Stores a card for the payee, so a refusal below is due to the lost days and not to a missing
    // card.
    contacts(store).update(payeeId, { cctype: 'Visa', ccdigits: '4242', ccexp: '12/39' });
    await save(13, desk);
    expect(charged()).toBe(false);
    expect(journeyOf(store, ['stay', customerguestinstanceId]).map(({ message }) => message)).toContainEqual(
      expect.stringContaining('It bills days that the stay no longer has.'),
    );
    // The stay fits the invoice again, and the same call now charges the card. The earlier refusal
    // was therefore only a delay and didn't block the invoice for good.
    await save(15, desk);
    expect(charged()).toBe(true);
  });

  test('reads which nights before the charge are not billed', async () => {
    const { customerguestinstanceId, told } = await billedStay();
    const request = { datatype: 1, guestId: customerguestinstanceId, arrivalDate: '2031-03-08' };
    await admin.call('/guest/updateGuestDetails', request);
    expect(await told()).toEqual(['"Rent" is billed from 03/10/2031 on, the stay begins on 03/08/2031.']);
  });

  test('reads nothing about charges that were meant to end before the stay, e.g. three days of parking', async () => {
    const { customerguestinstanceId, save, told } = await billedStay();
    // The parking ended on 03/13 while the stay lasted until 03/15, so it never reached the
    // departure. After the extension only the rent, which did, is reported as not billed for the
    // further days.
    const parking = { ratetypeId: 2, enddate: '2031-03-13', quantity: 3, price: 240, invoiceitemname: 'Parking' };
    const charges = [{ chargename: 'Parking', price: 240, payeeId }];
    await addItem({ customerguestinstanceId, ...parking, charges });
    await save(17);
    expect(await told()).toEqual(['"Rent" is billed until 03/15/2031, the stay lasts until 03/17/2031.']);
  });

  test('reads from which day on the new room has another price', async () => {
    const { customerguestinstanceId, save, told } = await billedStay();
    // Makes two copies of the model's room, which differ in their nightly price for March 2031.
    // The rate is copied from an existing one and stripped of company and discount, so it applies
    // to this stay.
    const [former, present] = [80, 95].map((price) => {
      const { id } = rooms(store).insert({
        ...rooms(store).get(model.roomId!)!,
        id: undefined,
        LocationNumber: `At ${price}`,
      });
      const { id: _id, ...rate } = rates(store).find(({ roomId }) => roomId !== null)!;
      const days = { startdate: '2031-03-01', enddate: '2031-04-01', companyId: null, discounttemplateId: null };
      rates(store).insert({ ...rate, ...days, roomId: id, ratetypeId: 1, pricetypeId: 1, price });
      return id;
    });
    // The first room is set directly in the store, so that only the move to the second, more
    // expensive one causes a message.
    stays(store).update(customerguestinstanceId, { roomId: former });
    const request = { datatype: 1, guestId: customerguestinstanceId, customerTabletId: present };
    await admin.call('/guest/updateGuestDetails', request);
    const { invoiceId } = (await itemsOf(customerguestinstanceId))[0]!.charges[0]!;
    expect(await told()).toEqual([
      `"Rent" is on invoice ${invoiceId} at $80.00: from 03/10/2031 on, the room costs $95.00.`,
    ]);
    // The message appears only once.
    await save(16);
    expect(await told()).toEqual([expect.stringContaining('the stay lasts until 03/16/2031')]);
  });

  test('can update the charge that somebody has added for the further nights', async () => {
    const { customerguestinstanceId, save, told } = await billedStay();
    await save(17);
    // Takes the message about the first extension out of the way, so the last check reads the
    // result of the update.
    await told();
    const more = { startdate: period.enddate, enddate: '2031-03-17T12:00:00.000Z', quantity: 2, price: 160 };
    await addItem({ customerguestinstanceId, ...more, charges: [{ chargename: 'Room', price: 160, payeeId }] });
    const { transactionId, chargeUpdates } = await save(20);
    // The billed item stays as it is. The new one covers 03/15 to 03/17 without an invoice and
    // reaches the departure, so it can grow from two nights, 169.40, to five, 423.50.
    expect(chargeUpdates).toHaveLength(1);
    await post('checkForChargeUpdates/', { customerguestinstanceId, transactionId });
    expect(await told()).toEqual(['"Room" is now $423.50 for 03/15/2031 to 03/20/2031 with tax. It was $169.40.']);
  });
});

test('a shorter stay removes the lost nights from each part of a divided charge, and from its name', async () => {
  // Adds an item that has its last day in its name, to show that the name follows a change of the
  // dates.
  const part = (startdate: string, enddate: string, quantity: number, more: object) => {
    const [invoiceitemname, price] = [`Room to ${shownDay(enddate)}`, 80 * quantity];
    const charges = [{ chargename: invoiceitemname, price, payeeId }];
    return addItem({ invoiceitemname, startdate, enddate, quantity, price, charges, ...more });
  };
  // This part has four nights for 03/10 to 03/13, because the charge as a whole goes on until
  // 03/15, its invoiceenddate. The night of 03/13 therefore belongs to this part, and the second
  // one has only the night of 03/14.
  const { customerguestinstanceId } = await part('2031-03-10', '2031-03-13', 4, { invoiceenddate: '2031-03-15' });
  await part('2031-03-14', '2031-03-15', 1, { customerguestinstanceId });
  const { next } = await admin.connect();

  const save = { datatype: 1, guestId: customerguestinstanceId, departureDate: '2031-03-12' };
  const { transactionId } = (await admin.call<RecordUpdateReply>('/guest/updateGuestDetails', save)).data;
  await post('checkForChargeUpdates/', { customerguestinstanceId, transactionId });
  // With the departure on 03/12, the first part is reduced to two nights: 160 with 6.40 and 3 tax.
  // The second part lies completely after the stay and gets a message of its own, still with its
  // old dates.
  expect((await next<RecordDetails>('sendGuestDetails')).notifications).toMatchObject([
    { text: expect.stringMatching(/is now/) },
    { text: expect.stringMatching(/03\/15\/2031.*outside the stay now/) },
  ]);
  expect((await itemsOf(customerguestinstanceId))[0]).toMatchObject({
    invoiceitemname: 'Room to 03/12/2031',
    quantity: 2,
    price: 160,
    tax: 9.4,
    charges: [{ chargename: 'Room to 03/12/2031' }],
  });
});

test('the user reads which days are not billed if a stay continues after the end of its schedule or its rates', async () => {
  const id = newStay('2031-03-10', '2031-04-01');
  // The schedule ends on the first departure date, so it makes no charges for the week that is
  // added, and the user has to learn this.
  const lease = { invoiceitemschedulename: 'Lease', enddateconfigId: 1, endDate: '2031-04-01' };
  const template = itemTemplates(store).by('invoiceitemtemplatename', 'Nightly Room Charge')[0]!;
  const link = {
    invoiceitemtemplateId: template.id,
    invoiceitemscheduleId: newSchedule(ScheduleFrequency.weekly, lease),
  };
  await post('linkTemplateSchedule', { customerguestinstanceId: id, ...link });
  const save = (departureDate: string, who = admin) =>
    who.call('/guest/updateGuestDetails', { datatype: 1, guestId: id, departureDate });
  const { next } = await admin.connect();
  const extend = async (departureDate: string) => {
    await save(departureDate);
    return (await next<RecordDetails>('sendGuestDetails')).notifications!.map(({ text }) => text);
  };
  expect(await extend('2031-04-08')).toEqual(['"Rent" is billed until 04/01/2031, the stay lasts until 04/08/2031.']);
  // Sets the departure back in the store, so the same extension can be made again by a user who
  // can't see charges. In that case the hint goes to the journey.
  stays(store).update(id, { departure: '2031-04-01' });
  await save('2031-04-08', as('new@demo.test'));
  expect(journeyOf(store, ['stay', id]).map(({ message }) => message)).toContainEqual(
    expect.stringContaining('and its price isn'),
  );

  // In this case, the schedule continues but the agreed rate ends.
  for (const { id: linkId } of scheduleLinks(store).by('stayId', id)) scheduleLinks(store).remove(linkId);
  stays(store).update(id, { roomId: 1 });
  // The agreed price ends on 04/07, while the new weekly schedule has no end and takes its price
  // from the rates. After the extension to 04/15, the gap therefore begins where the rate ends.
  const agreed = { ratetypeId: 1, pricetypeId: 1, price: 90, startdate: '2031-03-10', enddate: '2031-04-07' };
  await post('saveRates', { customerguestinstanceId: id, rates: [agreed] });
  await post('linkTemplateSchedule', {
    customerguestinstanceId: id,
    invoiceitemtemplateId: itemTemplates(store).by('priceFrom', 'rate')[0]!.id,
    invoiceitemscheduleId: newSchedule(ScheduleFrequency.weekly),
  });
  expect(await extend('2031-04-15')).toEqual(['"Rent" is billed until 04/07/2031, the stay lasts until 04/15/2031.']);
});

test('a part of a divided charge loses the night of its last day when the stay is shortened to end there', async () => {
  const charges = [{ chargename: 'Room', price: 320, payeeId }];
  const part = { enddate: '2031-03-13', invoiceenddate: '2031-03-15', quantity: 4, price: 320, charges };
  const { customerguestinstanceId } = await addItem(part);
  // The part goes to 03/13 and includes the night of that day. A departure on 03/14 still leaves
  // it complete, so there may be no question, hence the check of transactionId. Only a departure
  // on 03/13 removes that night: three nights at 80 are 240.
  for (const departureDate of ['2031-03-14', '2031-03-13']) {
    const save = { datatype: 1, guestId: customerguestinstanceId, departureDate };
    const { transactionId } = (await admin.call<RecordUpdateReply>('/guest/updateGuestDetails', save)).data;
    if (transactionId) await post('checkForChargeUpdates/', { customerguestinstanceId, transactionId });
  }
  expect((await itemsOf(customerguestinstanceId))[0]).toMatchObject({ quantity: 3, price: 240 });
});

test('a charge that was kept unchanged when the stay was extended is shortened if the stay later ends before it', async () => {
  const { customerguestinstanceId } = await addItem();
  // Moves the departure, answers the question in the given way and returns the nights of the item.
  // The first call keeps five nights although the stay lasts until 03/20. This decision must not
  // protect the charge later, when the stay ends on 03/13, before the item does.
  const answer = async (departure: number, how: string) => {
    const request = { datatype: 1, guestId: customerguestinstanceId, departureDate: `2031-03-${departure}` };
    const { transactionId } = (await admin.call<RecordUpdateReply>('/guest/updateGuestDetails', request)).data;
    await post(how, { customerguestinstanceId, transactionId });
    return (await itemsOf(customerguestinstanceId))[0]!.quantity;
  };
  expect([await answer(20, 'keepCharges'), await answer(13, 'checkForChargeUpdates/')]).toEqual([5, 3]);
});
