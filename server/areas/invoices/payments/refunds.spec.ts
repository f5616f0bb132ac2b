/*
 * Runs bills, payments and refunds through the server's actions and checks what is left of price,
 * tax and paid amount on the invoice. The tests share one server and its store, so what one
 * changes there stays for the next. Each bills items and pays in full before it refunds; two of
 * them also shorten or cancel a stay in the store first, because the expected split depends on it.
 */
import { afterAll, expect, test } from 'vitest';

import type { Charge, InvoiceItem } from '../../../../src/app/invoices/invoice-item.model.ts';
import { invoiceTotals } from '../../../../src/app/invoices/pricing/totals.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { sum } from '../../../../src/app/shared/money/money.model.ts';
import { startTestServer } from '../../../test-client.ts';
import { stays } from '../../records/records.service.ts';
import { chargeFixtures } from '../charge-fixtures.ts';
import { taxRates } from '../setup/setup.service.ts';

const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const { newStay, post, payeeId, itemsOf, addItem, load, bill } = chargeFixtures({ server, as });

test('a final refund reduces price and taxes, until nothing is left to refund', async () => {
  const { invoiceId } = await bill((await addItem()).charges);
  await post('payCharges', { invoiceId, payFull: true, paymentmethodId: 3 });
  // Gives back the response, so that a refused refund can be checked by its error.
  const refund = (refAmount: number) =>
    post('refundPayment', { invoiceId, refAmount, refundReason: 'No hot water', createChargeOnRefund: false });
  // Loads the invoice anew on each call. The taxes come charge by charge, so a refund shows as
  // negative entries after the original 16 and 7.50.
  const standing = async () => {
    const { invoicestatusName, charges, payments, ...rest } = await load(invoiceId);
    const { sub, tax, paid, remaining } = invoiceTotals({ charges, payments, ...rest });
    const taxes = charges.flatMap(({ taxrates }) => taxrates!.map((rate) => rate.tax));
    return [invoicestatusName, sub, tax, paid, remaining, taxes];
  };

  // A fifth of 423.50, which consists of 400 for the room, 16 state tax and 7.50 city tax.
  await refund(84.7);
  // The refund splits into 80 of price, 3.20 state tax and 1.50 city tax: 400 - 80 = 320 and 23.50
  // - 4.70 = 18.80.
  expect(await standing()).toEqual(['Paid', 320, 18.8, 338.8, 0, [16, 7.5, -3.2, -1.5]]);
  expect((await post('chargePreAuthCc/', { invoiceId })).error).toContain("doesn't take a payment");
  // One cent more than what is still paid. The refusal must change nothing, as the next refund
  // takes exactly 338.80.
  expect((await refund(338.81)).error).toContain('Only $338.80');
  await refund(338.8);
  expect(await standing()).toEqual(['Refunded', 0, 0, 0, 0, [16, 7.5, -3.2, -1.5, -12.8, -6]]);
});

test('a refund for an early departure reduces the months after it with their taxes, but not the other months', async () => {
  const customerguestinstanceId = newStay('2031-03-10', '2031-06-08');
  const { taxrateId } = (await addItem()).charges[0]!.taxrates![0]!;
  // Must be set before the months are added, so that only the first is charged state tax: 4% of
  // 300 is 12.
  taxRates(store).update(taxrateId!, { taxableThreshold: 30 });
  const months = ['2031-03-10', '2031-04-09', '2031-05-09', '2031-06-08'];
  const billed: Charge[] = [];
  for (const [index, startdate] of months.slice(0, 3).entries()) {
    const nights = { startdate, enddate: months[index + 1], quantity: 30, baseprice: 10, price: 300 };
    const charges = [{ chargename: 'Room', price: 300, payeeId }];
    billed.push(...(await addItem({ customerguestinstanceId, ...nights, charges })).charges);
  }
  taxRates(store).update(taxrateId!, { taxableThreshold: null });
  const { invoiceId } = await bill(billed);
  await post('payCharges', { invoiceId, payFull: true, paymentmethodId: 3 });
  const refund = async (refAmount: number) => {
    await post('refundPayment', { invoiceId, refAmount, refundReason: 'Leaves early', createChargeOnRefund: false });
    const { charges } = await load(invoiceId);
    const taxes = charges.flatMap(({ taxrates }) => taxrates!);
    const state = sum(taxes.map((rate) => (rate.taxrateId === taxrateId ? rate.tax : 0)));
    return [invoiceTotals({ charges }).sub, state, invoiceTotals({ charges }).tax];
  };
  // The state tax of 4% ends after 30 nights. The city tax is 1.50 per night.
  stays(store).update(customerguestinstanceId, { departure: '2031-04-24' });
  // The third month is 300 + 45 city tax = 345, and 15 of the second month's 30 nights are 172.50.
  // This leaves 300 + 150.
  expect(await refund(345 + 172.5)).toEqual([450, 12, 79.5]);
  stays(store).update(customerguestinstanceId, { departure: '2031-04-09' });
  // The second month has 150 + 22.50 left. Of the 100, 86.96 is price and 13.04 city tax.
  expect(await refund(100)).toEqual([363.04, 12, 66.46]);
  // Uses up the second month. The first stays whole at 300 + 12 + 45 = 357, of which the last
  // refund is a tenth.
  expect(await refund(72.5)).toEqual([300, 12, 57]);
  // Another refund, for missing hot water, reduces everything that is left.
  expect(await refund(35.7)).toEqual([270, 10.8, 51.3]);
});

test('if one payer has paid for two stays, a refund reduces the cancelled one', async () => {
  const [gone, kept] = [await addItem(), await addItem()];
  const { invoiceId } = await bill([...gone.charges, ...kept.charges]);
  await post('payCharges', { invoiceId, payFull: true, paymentmethodId: 3 });
  stays(store).update(gone.customerguestinstanceId!, { statusFlag: StayStatus.cancelled });
  await post('refundPayment', { invoiceId, refAmount: 423.5, refundReason: 'Ill', createChargeOnRefund: false });
  const prices = async (item: InvoiceItem) => (await itemsOf(item.customerguestinstanceId)).map(({ price }) => price);
  // The original item keeps its price; the refund is an item of its own on the cancelled stay.
  expect([await prices(gone), await prices(kept)]).toEqual([[400, -400], [400]]);
});
