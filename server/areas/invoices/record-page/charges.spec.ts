/*
 * Tests charges through the server's requests: how they are checked, taxed, corrected, billed,
 * paid, listed and searched. One server and its store serve all tests, so a test that changes a
 * tax rate puts it back, and searches look only for the item of their own test. The usual item is
 * five nights at 80, which is 400, with 4% tax (16) and 1.50 a night (7.50), together 23.50. Most
 * expected amounts below derive from these numbers.
 */
import { afterAll, describe, expect, test } from 'vitest';

import {
  paymentStates,
  type InvoiceItem,
  type SavedItem,
  type SearchOption,
} from '../../../../src/app/invoices/invoice-item.model.ts';
import type { RecordUpdateReply } from '../../../../src/app/records/open-record.model.ts';
import { startTestServer } from '../../../test-client.ts';
import { contactOf, contacts, personName } from '../../records/records.service.ts';
import { chargeFixtures } from '../charge-fixtures.ts';
import { invoiceItems, invoices } from '../invoices.service.ts';
import { invoiceLines } from '../sending/document.ts';
import { financialListItems, taxRates } from '../setup/setup.service.ts';

const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const {
  admin,
  model,
  newStay,
  post,
  payeeId,
  other,
  stayDays,
  fiveNights,
  itemsOf,
  addItem,
  load,
  bill,
  send,
  split,
  period,
} = chargeFixtures({ server, as });

describe('an invoice item', () => {
  test('is taxed by the server, which ignores sent taxes', async () => {
    const item = await addItem({ charges: split });
    // The shares are 300 and 100. Each rounds its part of the 7.50 by itself, to 5.63 and 1.88,
    // which makes 7.51 and a total of 23.51 instead of 23.50. The 16 divides evenly into 12 and 4.
    expect(item.charges.map(({ tax }) => tax)).toEqual([17.63, 5.88]);
    expect(item).toMatchObject({ ...period, total: 400, tax: 23.51, taxrates: [{ tax: 16 }, { tax: 7.51 }] });
  });

  // Each case changes one thing in a valid item of five nights for 400. A base price of 70 would
  // make 350. The shares of 500 and -100 do add up to 400, so only the check of the single share
  // can refuse them.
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
    // The number of items is compared before and after, because a refusal must not leave a saved
    // item behind.
    const { size } = invoiceItems(store);
    expect((await post('addInvoiceItem', fiveNights(more))).error).toContain(error);
    expect(invoiceItems(store).size).toBe(size);
  });

  test('replaces placeholders from its template in its own name and in those of its charges', async () => {
    const name = 'Minibar of [guest.firstName]';
    const item = await addItem({ invoiceitemname: name, charges: [{ chargename: name, price: 400, payeeId }] });
    const filled = `Minibar of ${contactOf(store, model).firstName}`;
    expect([item.invoiceitemname, item.charges![0]!.chargename]).toEqual([filled, filled]);
  });

  test('is not saved without a payee, and the reply says so', async () => {
    const item = fiveNights({ charges: [{ chargename: 'Room', price: 400 }] });
    // A missing payee is not an error: the reply carries data with a payeeCheck, and the stay
    // still has no items.
    expect((await post<SavedItem>('addInvoiceItem', item)).data.payeeCheck).toBeTruthy();
    expect(await itemsOf(item.customerguestinstanceId)).toEqual([]);
  });

  test('pays no tax after the day limit of a long stay', async () => {
    const { taxrateId } = (await addItem()).charges[0]!.taxrates![0]!;
    taxRates(store).update(taxrateId!, { taxableThreshold: 2 });
    // The limit is read when an item is saved, so a second item is needed to see it. The
    // percentage then covers two nights only, 4% of 160 = 6.40, while the other rate still taxes
    // all five.
    const { taxrates } = await addItem();
    // Reset before the expectation, so that a failure here doesn't change the taxes in later
    // tests.
    taxRates(store).update(taxrateId!, { taxableThreshold: null });
    expect(taxrates).toMatchObject([{ tax: 6.4 }, { tax: 7.5 }]);
  });

  test('keeps its taxes after it was billed, even if the tax rate has expired', async () => {
    const item = await addItem();
    await bill(item.charges);
    const { taxrateId } = item.charges[0]!.taxrates![0]!;
    // A new calculation would skip the expired rate and lose its 16. The unchanged 23.50 shows
    // that the saved taxes were kept.
    taxRates(store).update(taxrateId!, { expired: true });
    await post('updateInvoiceItem', { ...item, comment: 'Sea view' });
    taxRates(store).update(taxrateId!, { expired: false });
    expect(await itemsOf(item.customerguestinstanceId)).toMatchObject([{ comment: 'Sea view', tax: 23.5 }]);
  });

  test('keeps its tax rates until its price, its days or its tax types change', async () => {
    const item = await addItem();
    const { taxrateId } = item.charges[0]!.taxrates![0]!;
    const rate = taxRates(store).get(taxrateId!)!;
    // The doubled percentage reveals when rates are read anew: 8% of 400 would be 32 instead of
    // 16.
    taxRates(store).update(rate.id, { taxratepercentage: 2 * rate.taxratepercentage! });
    const saved = async (more: object) => {
      await post('updateInvoiceItem', { ...item, ...more });
      return (await itemsOf(item.customerguestinstanceId))[0]!.tax;
    };
    const [stored] = item.charges;
    // The first charge keeps its id and is updated, the second has none and is added. The item's
    // price remains 400.
    const shared = [{ ...stored, price: 300 }, split[1]];
    const taxes = [await saved({ comment: 'Sea view' }), await saved({ charges: shared })];
    const all = (await itemsOf(item.customerguestinstanceId))[0]!.charges;
    // Back to a single charge, now with only tax type 1. This change of types makes the server
    // read the current rates.
    taxes.push(await saved({ charges: [{ ...all[0], price: 400 }], taxratetypeIds: [1] }));
    taxRates(store).update(rate.id, rate);
    // A comment changes nothing. Splitting the charge adds only the cent from rounding, still at
    // the old 4%. The new tax types bring in the doubled rate: 8% of 400 = 32, without the nightly
    // tax.
    expect(taxes).toEqual([23.5, 23.51, 32]);
  });

  test("keeps its tax rates if the stay is extended after the item's days", async () => {
    const charges = [{ chargename: 'Room', price: 240, payeeId }];
    // Three nights that end on the 13th, so the later departure doesn't touch the days of this
    // item.
    const item = await addItem({ enddate: '2031-03-13', quantity: 3, price: 240, charges });
    const rate = taxRates(store).get(item.charges[0]!.taxrates![0]!.taxrateId!)!;
    taxRates(store).update(rate.id, { taxratepercentage: 2 * rate.taxratepercentage! });
    const save = { datatype: 1, guestId: item.customerguestinstanceId, departureDate: '2031-03-20' };
    const { data } = await admin.call<RecordUpdateReply>('/guest/updateGuestDetails', save);
    taxRates(store).update(rate.id, rate);
    // No updates are proposed although the doubled rate would give a different tax, so the
    // extension alone must not cause a new calculation.
    expect(data.chargeUpdates).toBeUndefined();
  });

  test('with a daily price is taxed for the night of its last day as soon as the stay continues after that', async () => {
    const part = (startdate: string, enddate: string, quantity: number, more = {}) => {
      // Price type 2 counts days including the last one: the 10th to the 15th are six days at 80.
      const [price, pricetypeId] = [80 * quantity, 2];
      const charges = [{ chargename: 'Room', price, payeeId }];
      return addItem({ pricetypeId, startdate, enddate, quantity, price, charges, taxratetypeIds: [2], ...more });
    };
    const { customerguestinstanceId } = await part('2031-03-10', '2031-03-15', 6);
    await part('2031-03-16', '2031-03-20', 5, { customerguestinstanceId });
    const taxes = async () => (await itemsOf(customerguestinstanceId)).map(({ tax }) => tax);
    // Tax is due for nights, not days: six days have five nights (7.50), and the five days from
    // the 16th have four (6).
    expect(await taxes()).toEqual([7.5, 6]);
    const save = { datatype: 1, guestId: customerguestinstanceId, departureDate: '2031-03-20' };
    const { transactionId } = (await admin.call<RecordUpdateReply>('/guest/updateGuestDetails', save)).data;
    // The transactionId from the stay's update links this request to the change of departure.
    await post('checkForChargeUpdates/', { customerguestinstanceId, transactionId });
    // The night from the 15th to the 16th now belongs to the first item: six nights at 1.50 are 9.
    // The second item ends on the new departure day and gains nothing.
    expect(await taxes()).toEqual([9, 6]);
  });

  test('changes the total of its invoice until that is paid', async () => {
    const item = await addItem();
    const { invoiceId } = await bill(item.charges);
    const at = (baseprice: number) => ({
      ...item,
      baseprice,
      price: 5 * baseprice,
      charges: [{ ...item.charges[0], price: 5 * baseprice }],
    });
    await post('updateInvoiceItem', at(100));
    // Five nights at 100 are 500, plus 4% (20) and 7.50 for the nights.
    expect((await load(invoiceId)).syncInfo).toMatchObject({ sId2: { totalAmt: 527.5 }, sId3: { totalAmt: 527.5 } });

    // 300 of 527.50 is a partial payment, so the charge has no payment date yet and can still be
    // changed.
    await post('payCharges', { invoiceId, amount: 300, paymentmethodId: 3 });
    expect(await itemsOf(item.customerguestinstanceId)).toMatchObject([{ charges: [{ paidon: null }] }]);
    // Two typing errors: the new total is less than the paid amount, or exactly the same.
    for (const slip of [10, 60]) {
      await post('updateInvoiceItem', { ...at(slip), taxable: false });
      expect((await load(invoiceId)).invoicestatusName, `${slip} a night`).toBe('Paid');
      expect((await post('updateInvoiceItem', at(100))).status).toBe(200);
    }

    // Paying the rest in full locks the price, the payee and the item itself. Only a change such
    // as the comment still passes.
    await post('payCharges', { invoiceId, payFull: true, paymentmethodId: 3 });
    expect((await post('updateInvoiceItem', at(90))).error).toContain("can't be changed");
    const moved = { ...at(100), charges: [{ ...at(100).charges[0], payeeId: other }] };
    expect((await post('updateInvoiceItem', moved)).error).toContain("Its payee can't be changed");
    expect((await post('deleteInvoiceItem', item)).error).toContain("can't be deleted");
    expect((await post('updateInvoiceItem', { ...at(100), comment: 'Sea view' })).status).toBe(200);
  });
});

test('a charge without a record is listed for the assigned stay and for its payee, and its invoice names the guest', async () => {
  // The stay belongs to one contact while another one pays, which lets the lists below tell the
  // guest from the payee.
  const guest = newStay(...stayDays, { contactId: other });
  const assigned = { customerguestinstanceId: null, assignedguestinstanceId: guest };
  await post('addInvoiceItem', fiveNights({ ...assigned, invoiceitemname: 'Late check-out' }));
  const listed = async (record: object) =>
    (await post<InvoiceItem[]>('getGuestInvoiceItems', record)).data.map((item) => item.invoiceitemname);
  expect(await listed({ customerguestinstanceId: guest })).toEqual(['Late check-out']);
  expect(await listed({ guestmasterId: payeeId })).toContain('Late check-out');
  // The guest's own contact doesn't list the charge: using the service is not the same as owing
  // it.
  expect(await listed({ guestmasterId: other })).not.toContain('Late check-out');

  const { invoiceId } = await bill((await itemsOf(guest))[0]!.charges);
  // The invoice goes to the payee, so its line has to name the guest who used the service.
  expect(invoiceLines(store, invoices(store).get(invoiceId)!)[0]![0]).toBe(
    `Late check-out (Room) for ${personName(contacts(store).get(other)!)}`,
  );
});

test.each([
  ['unpaid', {}, 'unpaid'],
  ['partly paid', { amount: 100 }, 'partially'],
  ['paid', { payFull: true }, 'fully'],
])('a charge on an %s invoice is found by this state, until nobody owes it', async (_what, payment, expected) => {
  const item = await addItem();
  const invoice = await bill(item.charges);
  const { invoiceId } = invoice;
  // Asks for every state and returns those that list the item. An item found under two states, or
  // under none, would therefore fail the comparison.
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
  // The endings below fit only a full refund or an invoice without payments.
  if (expected === 'partially') return;
  // 423.50 is the whole payment, 400 plus 23.50 tax. After a refund or a voided invoice nobody
  // owes the charge, so no state finds it.
  const [ending, more] =
    expected === 'fully' ? ['refundPayment', { refAmount: 423.5, refundReason: 'Flood' }] : ['voidInvoice', {}];
  expect((await post(ending, { invoiceId, ...more })).status).toBe(200);
  expect(await states()).toEqual([]);
});

// The numbers are the services suggested for the text, and how often the new item is found with
// the first of them.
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
  // Other tests leave items in the same store, so only this test's item is counted.
  expect(data.filter(({ invoiceitemId }) => invoiceitemId === item.invoiceitemId)).toHaveLength(found);
});
