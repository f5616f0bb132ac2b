/*
 * Drives a test server through its endpoints as several users, and checks what becomes of a stay's
 * charges and invoices when the stay is changed, cancelled, booked again or ended. Most tests take
 * the same path: they add a charge, perhaps bill it, save a change of the stay, answer the
 * question that the reply names by its `transactionId`, and compare the texts that arrive as
 * `sendGuestDetails` events or stand in the journey. The tests share one server and its store, so
 * they make their own stays and read only the entries of those. A connection has to be open before
 * the action whose events a test wants to read. Unless a test says otherwise, a charge is five
 * nights from 03/10 to 03/15/2031 at $80, which is $400, or $423.50 with tax.
 */
import { afterAll, describe, expect, test } from 'vitest';

import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import type { Invoice, InvoiceRow } from '../../../../src/app/invoices/invoice.model.ts';
import { calculateInvoiceItem } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { ScheduleFrequency } from '../../../../src/app/invoices/schedule.model.ts';
import type { RecordDetails, RecordUpdateReply } from '../../../../src/app/records/open-record.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { users } from '../../../platform/accounts.ts';
import { dayPlus, shownDay, todayOf } from '../../../platform/days.ts';
import { systemCall } from '../../../platform/house.ts';
import { startTestServer } from '../../../test-client.ts';
import { journeyOf } from '../../journey/journey.service.ts';
import { rates } from '../../rates/rates.service.ts';
import { contactName, contacts, stays } from '../../records/records.service.ts';
import { rooms } from '../../rooms/rooms.service.ts';
import { chargeInvoice } from '../automation.service.ts';
import { chargeFixtures } from '../charge-fixtures.ts';
import { invoiceItems, invoices } from '../invoices.service.ts';
import { scheduleLinks } from '../schedules/schedules.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';
import { updateCharges } from './charge-updates.service.ts';

/**
 * The server starts once for the whole file. Rows that a test changes in the store, such as the
 * rights of a user or the company of a contact, therefore stay changed for the tests after it.
 */
const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const manager = as('manager@demo.test');
const {
  admin,
  model,
  newContact,
  newStay,
  newTemplate,
  newSchedule,
  post,
  payeeId,
  other,
  stayDays,
  itemsOf,
  addItem,
  load,
  bill,
  send,
  split,
  period,
} = chargeFixtures({ server, as });
// Without any connection, the events of one test would wait for the connection of the next.
await admin.connect();

/** A room with its rent for March and April 2031. */
function newRoom(price: number, pricetypeId: number = PriceType.nightly): number {
  // The room is copied and gets an id of its own, so a rate for it can't change what stays in the
  // shared model room cost. Tests that move a stay between prices need two such rooms, e.g.
  // `newRoom(80)` and `newRoom(95)`.
  const room = rooms(store).get(model.roomId!)!;
  const { id } = rooms(store).insert({ ...room, id: undefined, LocationNumber: `At ${price}` });
  // Some existing rate of a room serves as the pattern, so the new row has all fields. The fields
  // that decide where, when and for whom the rate counts are then overwritten, which makes it
  // irrelevant which rate is found first.
  const rate = rates(store).find(({ roomId }) => roomId !== null)!;
  const days = { startdate: '2031-03-01', enddate: '2031-05-01', companyId: null, discounttemplateId: null };
  rates(store).insert({ ...rate, ...days, id: undefined, roomId: id, ratetypeId: 1, pricetypeId, price });
  return id;
}

// Only the open charge can follow the stay. It grows from 5 to 7 nights, and 7 × $80 = $560 is
// $592.90 with tax. The parking is on a paid invoice and keeps its 5 nights, so the reply offers
// one update and not two.
test('after a stay was extended, the user can update its open charges, and reads the results', async () => {
  const { customerguestinstanceId } = await addItem();
  const { invoiceId } = await bill((await addItem({ customerguestinstanceId, invoiceitemname: 'Parking' })).charges);
  await post('payCharges', { invoiceId, payFull: true, paymentmethodId: 3 });
  await post('refundPayment', { invoiceId, refAmount: 84.7, refundReason: 'No light', createChargeOnRefund: false });
  // The connection opens after the payment and the refund but before the save, so that the results
  // of the update are the details that `next` waits for.
  const { next } = await admin.connect();
  const results = async () => (await next<RecordDetails>('sendGuestDetails')).notifications!.map(({ text }) => text);

  const save = { datatype: 1, guestId: customerguestinstanceId, departureDate: '2031-03-17' };
  const { data } = await admin.call<RecordUpdateReply>('/guest/updateGuestDetails', save);
  expect(data.chargeUpdates).toHaveLength(1);

  const request = { customerguestinstanceId, transactionId: data.transactionId };
  await post('checkForChargeUpdates/', request);
  expect(await results()).toEqual(['"Room" is now $592.90 for 03/10/2031 to 03/17/2031 with tax. It was $423.50.']);
  expect((await itemsOf(customerguestinstanceId)).map(({ quantity }) => quantity)).toEqual([7, 5, 1]);
  // An answer uses up its transaction. The same answer a second time, e.g. from a second window,
  // gets a conflict and doesn't change the charges again.
  expect((await post('checkForChargeUpdates/', request)).status).toBe(409);
});

// Both charges belong to the paying guest, but the second one is assigned to a colleague's stay.
// Nights are counted by the stay that a charge is for, not by the stay that pays. The guest's own
// rent drops from 5 to 2 nights, from 03/10 to 03/12, and the colleague's rent keeps its 5.
test('rent that a guest pays for another stay stays the same if only the paying guest leaves early', async () => {
  const { customerguestinstanceId } = await addItem();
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
  // The guest pays for two stays: their own for 5 nights, and the colleague's for 10 nights from
  // 03/10 to 03/20, 10 × $80 = $800. In the checks below, the first number of nights is the
  // guest's own and the second the colleague's.
  const { customerguestinstanceId: own } = await addItem();
  const colleague = newStay('2031-03-10', '2031-03-20', { contactId: newContact({ companyId: 1 }) });
  const rent = { enddate: '2031-03-20T12:00:00.000Z', quantity: 10, price: 800 };
  const charges = [{ chargename: 'Room', price: 800, payeeId }];
  await addItem({ customerguestinstanceId: own, assignedguestinstanceId: colleague, ...rent, charges });
  const save = async (guestId: unknown, departure: number, who = admin) => {
    const request = { datatype: 1, guestId, departureDate: `2031-03-${departure}` };
    return (await who.call<RecordUpdateReply>('/guest/updateGuestDetails', request)).data;
  };
  // The answer names the paying stay, even when the dates of the colleague's stay have changed,
  // because the charges are listed there.
  const answer = ({ transactionId }: Partial<RecordUpdateReply>, who = admin) =>
    post('checkForChargeUpdates/', { customerguestinstanceId: own, transactionId }, who);
  const nights = async () => (await itemsOf(own)).map(({ quantity }) => quantity);

  // Each save moves only the number that belongs to the changed stay. Departure on 03/17 makes the
  // own rent 7 nights and leaves the other at 10. Departure of the colleague on 03/22 makes that
  // one 12 and leaves the 7.
  await answer(await save(own, 17));
  expect(await nights()).toEqual([7, 10]);
  await answer(await save(colleague, 22));
  expect(await nights()).toEqual([7, 12]);

  // If the payer belongs to another company, this user isn't asked. The question waits for the next user who can see the
  // charges.
  const travel = as('travel@northwind.test');
  // This user gets the right to invoices and to changes of records. What still keeps them from the
  // charges after the next line is only that the payer belongs to another company.
  users(store).update(travel.user.id, { security: { ...travel.user.security, invoices: 1, updateRecord: 1 } });
  contacts(store).update(payeeId, { companyId: 2 });
  expect((await save(colleague, 23, travel)).chargeUpdates).toBeUndefined();
  // The save has returned no transaction to this user, so the test takes the number from the
  // charge itself. A charge keeps the open question in `outdatedBy` until somebody who may see it
  // has answered.
  const transactionId = (await itemsOf(own))[1]!.outdatedBy!;
  // An answer from a user who can't see the charge leaves it at 12 nights and leaves the question
  // open. The same transaction still works for the next user, who brings it to 13 nights, from
  // 03/10 to 03/23.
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
  // Shows for each charge how many nights it has and whether a question about it is open. `[5,
  // true]` means that the stay has changed but the charge has not followed yet.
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
  // A save without a change returns the same question with the same transaction. It neither loses
  // the open question nor starts a second one.
  expect(await save(manager, {})).toMatchObject({ transactionId, chargeUpdates });
  expect((await post('checkForChargeUpdates/', { customerguestinstanceId, transactionId }, desk)).status).toBe(403);
  await post('checkForChargeUpdates/', { customerguestinstanceId, transactionId });
  // The charge goes straight from 5 to 8 nights, from 03/10 to 03/18. The departure on 03/17 that
  // was saved in between was never confirmed, so the answer counts by the dates of the stay now
  // and not by each change in turn.
  expect(await listed()).toEqual([[8, false]]);

  await save(desk, { departureDate: '2031-03-20' });
  const { outdatedBy } = (await itemsOf(customerguestinstanceId))[0]!;
  // Answering with "No" also closes the question. The charge keeps 8 nights although the stay now
  // has 10, and the next save without a change doesn't ask again.
  await post('keepCharges', { customerguestinstanceId, transactionId: outdatedBy });
  expect(await listed()).toEqual([[8, false]]);
  expect((await save(manager, {})).chargeUpdates).toBeUndefined();
});

test('after a lead has booked an option with another room, the user is asked to update its charges, because of the taxes there', async () => {
  const { customerguestinstanceId: id } = await addItem();
  // The stay becomes a lead in room 1 directly in the store. That way the change itself raises no
  // question, and the only one that can be found at the end comes from booking the option.
  stays(store).update(id!, { statusFlag: StayStatus.lead, roomId: 1 });
  const [item] = await itemsOf(id);
  // The charge is saved again at 5 × $90 = $450, so that its tax is worked out anew for room 1.
  // The check after it makes sure that this tax is 0, because otherwise the move to another room
  // would prove nothing about taxes.
  await post('updateInvoiceItem', {
    ...item,
    baseprice: 90,
    price: 450,
    charges: [{ ...item!.charges[0], price: 450 }],
  });
  expect(await itemsOf(id)).toMatchObject([{ tax: 0 }]);
  // The option needs a room that is neither the lead's room 1 nor the model room, but belongs to
  // the same customer.
  const room = rooms(store).find(
    ({ id: roomId, customerId }) => customerId === 1 && roomId > 1 && roomId !== model.roomId,
  )!;
  const option = { customerGuestInstanceId: id, customerTabletId: room.id, dealStatusId: 3 };
  expect((await admin.call('/deals/saveDeal/', option)).error).toBeUndefined();
  expect((await itemsOf(id))[0]!.outdatedBy).toBeTruthy();
});

// The two switches lead to the four endings of the text. Whether the invoice was sent decides
// between voiding and deleting, since only a sent invoice without payments can be voided. Whether
// it also bills another stay picks the second ending of that pair, so that the other guest's
// charges aren't lost with it.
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
    const item = await addItem();
    // A second `addItem()` makes a stay of its own. Its charges on the same invoice are what makes
    // the invoice a shared one.
    const { invoiceId } = await bill([...item.charges, ...(isShared ? (await addItem()).charges : [])]);
    invoices(store).update(invoiceId, { sentOn });
    const { next } = await admin.connect();
    const address = `/guest/updateGuestStatusFlag?customerGuestInstanceId=${item.customerguestinstanceId}`;
    await admin.call(`${address}&statusFlagId=${StayStatus.cancelled}`, {});
    const texts = (await next<RecordDetails>('sendGuestDetails')).notifications!.map(({ text }) => text);
    // The whole list is compared. As all charges of the cancelled stay are on the invoice, the
    // text about charges without an invoice must not appear beside this one.
    expect(texts).toEqual([`Invoice ${invoiceId} is not paid. If the guest doesn't owe it, ${way}.`]);
  },
);

test('who cancels a stay that was paid reads where to refund it, and others leave it to a colleague', async () => {
  const { charges: own, customerguestinstanceId: id } = await addItem();
  const { invoiceId } = await bill(own);
  await post('payCharges', { invoiceId, payFull: true, paymentmethodId: 3 });
  const { next } = await admin.connect();
  const cancel = async (who: typeof admin) => {
    // The stay is set back to reserved in the store before each cancellation. Otherwise the second
    // user would cancel a stay that is cancelled already, and nothing would change that could be
    // reported.
    stays(store).update(id!, { statusFlag: StayStatus.reserved });
    await who.call(
      `/guest/updateGuestStatusFlag?customerGuestInstanceId=${id}&statusFlagId=${StayStatus.cancelled}`,
      {},
    );
  };
  await cancel(admin);
  const text = `Invoice ${invoiceId} is paid. If money has to be given back, refund it on the invoice.`;
  expect((await next<RecordDetails>('sendGuestDetails')).notifications).toMatchObject([{ text }]);
  // This user may not see charges, so the one invoice found is more than the none they can see.
  // That difference is what puts the entry into the journey for a colleague.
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
  // The cancelled stay and its void invoice are set up in the store and not through the endpoints,
  // so no messages about the cancellation come before the one about booking it again.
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
  // Entries with status 0 are the open ones. Only those still ask a colleague to do something.
  const told = journeyOf(store, ['stay', id!]).filter(({ status }) => status === 0);
  expect(told).toContainEqual(expect.objectContaining({ message }));
  // The first letter is left out so that the check finds the number after "Invoice" as well as
  // after "invoice". The entry may ask for a colleague, but mustn't tell which invoice it is
  // about.
  expect(JSON.stringify(told)).not.toContain(`nvoice ${invoiceId}`);
});

describe('who checks out a guest', () => {
  const unbilled = (amount: string) =>
    `${amount} has no invoice yet. To collect it now, tick the charges under "Payments" and press "Add Charges to Invoice".`;
  const unpaid = (amount: string, { invoiceId, duedate }: Invoice) =>
    `${amount} on invoice ${invoiceId} is not paid yet (due ${shownDay(duedate!.slice(0, 10))}).`;
  const uncharged = 'Rent has not been charged.';

  // Checks out a guest and returns three things: the texts that came at once, the transaction if
  // the user is asked about charges first, and a function that waits for the next texts.
  // Notifications with the bed icon are left out, because these tests are only about money.
  async function checkOut(id: unknown, who = admin) {
    const { heard, next } = await who.connect();
    const textsOf = ({ notifications }: RecordDetails) =>
      notifications!.filter(({ icon }) => icon !== 'bed').map(({ text }) => text);
    const address = `/guest/updateGuestStatusFlag?customerGuestInstanceId=${id}&statusFlagId=${StayStatus.checkedOut}`;
    const { data } = await who.call<RecordUpdateReply>(address, {});
    // This event is the sign that the check-out has been announced. Without waiting for it, an
    // empty list could also mean that the texts had not arrived yet, and the tests that expect no
    // text would prove nothing.
    await next('sendUpdatedGuestIds');
    // Taking the events out of `heard` while reading them keeps the list from being counted again.
    const results = heard.splice(0).filter(({ event }) => event === 'sendGuestDetails');
    const told = results.flatMap(({ payload }) => textsOf(payload as RecordDetails));
    return { told, asked: data.transactionId, later: async () => textsOf(await next('sendGuestDetails')) };
  }
  const stayWith = async (more?: object) => (await addItem(more)).customerguestinstanceId!;
  const subTenant = (masterId: number) => newStay(...stayDays, { masterId });
  /** A stay with an invoice for its five nights. */
  async function billed(more?: object) {
    const { charges, customerguestinstanceId } = await addItem(more);
    return { id: customerguestinstanceId!, invoice: await bill(charges) };
  }
  /** A guest who came three days ago, and is charged $100 for each night. Another schedule can't charge, as it lacks its price. */
  async function onSchedule(daysLeft: number) {
    // The dates count from today and not from 2031, because a schedule charges nights as their
    // days come. With `daysLeft` 0 the stay has three nights, which are $300. With 3 it has six
    // nights, of which four are charged up to and including today, which are $400.
    const [arrival, departure] = [-3, daysLeft].map((days) => dayPlus(todayOf(store, 1), { days })) as [string, string];
    const customerguestinstanceId = newStay(arrival, departure);
    const unpriced = { ratetypeId: 2, priceFrom: 'label', pricelabelId: 1 } as const;
    // The schedule that can't charge is linked first. The expected sums then also show that it
    // doesn't keep the next one from charging its nights.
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
  // The price is 5 × $0.50 = $2.50 without tax. Its rate type differs from that of the rent, so a
  // stay with only this charge still counts as one whose rent nobody has charged.
  const cityTax = {
    invoiceitemname: 'City Tax',
    ratetypeId: 3,
    baseprice: 0.5,
    price: 2.5,
    taxable: false,
    charges: [{ chargename: 'City Tax', price: 2.5, payeeId }],
  };
  const byFirm = { charges: [{ chargename: 'Room', price: 400, payeeId: other }] };

  // Each row prepares its stay inside the test and returns it with the expected texts. The texts
  // can't stand in the table itself, because the numbers and due dates of invoices exist only
  // after the invoices have been made.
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
        // Of $423.50, $13.50 is paid in cash and $10 by credit memo, so $400.00 is left. The city
        // tax is added after the invoice was made, so it has none and gets its own text.
        const { id, invoice } = await billed();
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
        // The payment is larger than the invoice on purpose: $430.00 − $423.50 = $6.50 too much.
        await pay(invoice, { amount: 430 });
        return [id, [`$6.50 has been paid too much on invoice ${invoice.invoiceId}. Refund it there.`]];
      },
    ],
    [
      'reads nothing if a firm has to pay the invoice',
      async () => {
        const { customerguestinstanceId, charges } = await addItem(byFirm);
        await post('addInvoice/', { payeeId: other, charges });
        return [customerguestinstanceId!, []];
      },
    ],
    [
      'reads that nobody owes the rent any more if its invoice is void',
      async () => {
        const { id, invoice } = await billed();
        // The invoice has to be sent first, because an unsent one can't be voided. The check of
        // the error on the next line shows a refused void at once, and not only by a wrong text
        // after the check-out.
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
        // The stay has five nights until today, and the charge covers the first three of them: 3 ×
        // $80 = $240, or $254.10 with tax. The last two nights have neither a charge nor a
        // schedule, so a second text names them.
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
        // The stay now begins two days before the charge, and those two nights were spent in
        // another room. They are still named, so a change of room doesn't hide nights that nobody
        // has charged.
        stays(store).update(id, { arrival: '2031-03-08', formerRooms: [{ roomId: 2, until: '2031-03-10' }] });
        return [id, [unbilled('$423.50'), '"Rent" is billed from 03/10/2031 on, the stay begins on 03/08/2031.']];
      },
    ],
    [
      'reads what a main guest pays for the group, and not what the others pay',
      async () => {
        const { id, invoice } = await billed();
        // Both sub tenants have a charge of the same amount, but only the first is paid by the
        // main guest. The second one has the firm as its payee and mustn't appear in the sum.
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
        // Here the payee who was a firm elsewhere is the guest of the merged stay. After the merge
        // this charge counts for the main stay, although it has another payee than the invoice
        // does: $400 is $423.50 with tax.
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
        // Two guests share the room, and each has a city tax of $2.50, together $5.00. Each stay
        // also gets a rate for just that tax. A charge that follows an agreed price must still not
        // pass for the rent.
        const id = await stayWith(cityTax);
        const tenant = subTenant(id);
        await addItem({ ...cityTax, customerguestinstanceId: tenant });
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
        // The billed guest now leaves on 03/12, but the sub tenant stays until 03/15. Sharing the
        // room spares the sub tenant the text only as long as the billed guest is there.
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
    // The quotation marks are expected as `&#34;`, because the journey holds its messages as
    // escaped text.
    const text = `${uncharged} Somebody who may see the charges has to open &#34;Payments&#34; on this page.`;
    // Rent that is charged but has no invoice yet leaves no entry. Only the other two stays, with
    // just a city tax or with nothing at all, make staff read that rent is due.
    expect(await left(await stayWith())).toEqual([]);
    expect(await left(await stayWith(cityTax))).toEqual([text]);
    expect(await left(newStay(...stayDays))).toEqual([text]);
  });

  test.each([
    ['checkForChargeUpdates/', [expect.stringContaining('is now $254.10'), unbilled('$254.10')]],
    ['keepCharges', [expect.stringContaining('are for more days: Room, 03/10/2031'), unbilled('$423.50')]],
  ])('is asked "Update Charges?" first, and reads the sum after the answer (%s)', async (answer, texts) => {
    const guestId = await stayWith();
    // A colleague who may not see the charges has ended the stay earlier.
    const save = { datatype: 1, guestId, departureDate: '2031-03-13' };
    // The colleague's change leaves a question open: the stay has three nights now, but its charge
    // still has five. The check-out can't name a sum before somebody decides between $254.10 and
    // $423.50, so `told` is empty at first.
    await as('new@demo.test').call('/guest/updateGuestDetails', save);
    const { told, asked, later } = await checkOut(guestId);
    expect(told).toEqual([]);
    await post(answer, { customerguestinstanceId: guestId, transactionId: asked });
    // The result of the answer and the sum to collect come as two messages in this order. Each
    // call of `later` waits for one of them.
    for (const text of texts) expect(await later()).toEqual([text]);
  });

  test('reads an invoice without the days that the stay has lost, until somebody decides that they are owed', async () => {
    const { id, invoice } = await billed();
    const save = { datatype: 1, guestId: id, departureDate: '2031-03-13' };
    const { transactionId } = (await admin.call<RecordUpdateReply>('/guest/updateGuestDetails', save)).data;
    const { told, later } = await checkOut(id);
    // Two of the five nights are lost, so 2 × $84.70 = $169.40 is taken off the $423.50 in the
    // text, although the invoice itself is unchanged. After the answer that the charges are kept,
    // the full amount is owed again.
    expect(told).toEqual([unpaid('$254.10', invoice)]);
    await post('keepCharges', { customerguestinstanceId: id, transactionId });
    expect(await later()).toEqual([unpaid('$423.50', invoice)]);
  });
});

test('"Payments" names a price that no schedule charges, until charges reach the departure', async () => {
  const named = async (customerguestinstanceId: unknown) =>
    (await post<string[]>('getBillingHints', { customerguestinstanceId })).data;
  const hint = expect.stringMatching('There is a price for Rent, but no schedule charges it.');
  const customerguestinstanceId = newStay(...stayDays);
  expect(await named(customerguestinstanceId)).toEqual([hint]);
  const nights = (startdate: string, enddate: string, quantity: number) => {
    const price = 80 * quantity;
    const charges = [{ chargename: 'Room', price, payeeId }];
    return addItem({ customerguestinstanceId, startdate, enddate, quantity, price, charges });
  };
  // The first charge reaches only 03/13, so the hint stays. The second one continues from there to
  // the departure on 03/15, and only then is there nothing left to charge.
  await nights('2031-03-10', '2031-03-13', 3);
  expect(await named(customerguestinstanceId)).toEqual([hint]);
  await nights('2031-03-13', '2031-03-15', 2);
  expect(await named(customerguestinstanceId)).toEqual([]);

  // Who shares the room owes only what was agreed with them.
  const stayId = newStay(...stayDays, { masterId: customerguestinstanceId });
  expect(await named(stayId)).toEqual([]);
  // The rate is tied to the stay and not to the room. With a price agreed for this guest alone,
  // the sub tenant owes rent too, and the hint appears for them as well.
  const rent = rates(store).by('roomId', stays(store).get(stayId)!.roomId)[0]!;
  rates(store).insert({ ...rent, id: undefined, roomId: null, stayId });
  expect(await named(stayId)).toEqual([hint]);
});

describe('after a change of a stay, a charge on an invoice stays the same, and the user', () => {
  const desk = as('new@demo.test');

  // Makes a stay whose five nights are all on an invoice. The connection opens only after billing,
  // and `told` waits for one message at a time, so a test has to read each expected message before
  // it looks for the next.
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
    // The departures go up, below the billed end on 03/15, back to it, and past it again. One
    // night too many on the invoice is $84.70. On 03/15 the stay and the invoice agree, so there
    // is no text.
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
      // A billed charge can't be updated along with the stay, so none of these saves asks a
      // question, whichever way the departure moves.
      expect((await save(departure)).chargeUpdates).toBeUndefined();
      if (text) expect(await told()).toEqual([text]);
      // A save without a change sends no message. Otherwise it would arrive before the next one.
      await save(departure);
    }
  });

  test('reads it later, if a colleague without the right to see charges has made the change', async () => {
    const { customerguestinstanceId, save, told } = await billedStay();
    const openEntries = () =>
      journeyOf(store, ['stay', customerguestinstanceId]).flatMap(({ status, message }) => (status ? [] : message));
    for (const departure of [17, 18]) {
      await save(departure, desk);
      // After the second change there is still one open entry, with the newer dates. Changes that
      // nobody has read yet replace the entry and don't pile up.
      expect(openEntries()).toEqual([expect.stringContaining(`03/10/2031 to 03/${departure}/2031`)]);
    }
    const [item] = await itemsOf(customerguestinstanceId);
    expect(item!.staysAsItIs).toBe('"Rent" is billed until 03/15/2031, the stay lasts until 03/18/2031.');
    // With this answer the days are settled. Both marks have to go together: the question on the
    // charge and the open entry in the journey.
    await post('keepCharges', { customerguestinstanceId, transactionId: item!.outdatedBy });
    expect((await itemsOf(customerguestinstanceId))[0]!.outdatedBy).toBeUndefined();
    expect(openEntries()).toEqual([]);

    // The next user with the right can also read it after a save of their own.
    await save(19, desk);
    expect(openEntries()).toHaveLength(1);
    // The departure is the same as the one that the colleague has saved, so this save changes
    // nothing. It still shows the user the open text, and having read it closes the entry.
    await save(19);
    expect(await told()).toEqual([expect.stringContaining('the stay lasts until 03/19/2031')]);
    expect(openEntries()).toEqual([]);

    // If a rule updates the charges, no user reads the results, so the journey entry stays open.
    await save(20, desk);
    updateCharges(server, systemCall(store, 1), customerguestinstanceId);
    expect(openEntries()).toEqual([expect.stringContaining('some of its days are not billed')]);
  });

  // An unpaid invoice can have its charge shortened, while a paid one needs a credit. The third
  // case checks that a user who has made the change themselves can still correct the invoice
  // later.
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
      // The stay ends two nights before the billed end: 2 × $84.70 = $169.40. The same text has to
      // appear in the list of invoices, on the invoice and on the charge.
      const lostDays = `"Rent" is on invoice ${invoiceId} until 03/15/2031, the stay ends on 03/13/2031: $169.40 of it is for later days.`;
      const shown = async () => {
        const { data: rows } = await post<InvoiceRow[]>('getCustomerInvoices', { invoiceId });
        return [rows[0]!.lostDays, (await load(invoiceId!)).lostDays];
      };
      expect(await shown()).toEqual([lostDays, lostDays]);

      const [item] = await itemsOf(customerguestinstanceId);
      expect(item).toMatchObject({ staysAsItIs: lostDays, correction: { amount: 169.4 } });
      const { shorten } = item!.correction!;
      expect(Boolean(shorten)).toBe(!isPaid);
      if (shorten) {
        // The shortened dates come from the offered correction. The quantity and price are set to
        // match them: 3 nights × $80 = $240.
        const charges = [{ ...item!.charges[0], price: 240 }];
        await post('updateInvoiceItem', { ...item, ...shorten, quantity: 3, price: 240, charges });
      } else {
        const request = { customerguestinstanceId, transactionId: item!.outdatedBy };
        // The credit has to be the amount that the user was shown. An answer with one night's
        // $84.70 is refused, so a credit can't be given for an amount that has changed since or
        // never applied.
        expect((await post('checkForChargeUpdates/', { ...request, creditAmount: 84.7 })).status).toBe(409);
        await post('checkForChargeUpdates/', { ...request, creditAmount: 169.4 });
      }

      // Both ways lead to the same total: $423.50 − $169.40 = $254.10, which is three nights with
      // tax. After that no text about lost days, no question and no journey entry may be left
      // over.
      expect(invoices(store).get(invoiceId!)).toMatchObject({ total: 254.1 });
      expect(await shown()).toEqual([undefined, undefined]);
      expect((await itemsOf(customerguestinstanceId)).filter(({ outdatedBy }) => outdatedBy)).toEqual([]);
      expect(journeyOf(store, ['stay', customerguestinstanceId]).filter(({ status }) => !status)).toEqual([]);

      // If the stay gets the days again, they are not billed any more.
      await save(15, desk);
      const rest = '"Rent" is billed until 03/13/2031, the stay lasts until 03/15/2031.';
      expect((await itemsOf(customerguestinstanceId)).map(({ staysAsItIs }) => staysAsItIs)).toContain(rest);
    },
  );

  test('reads that an earlier refund is already taken off the credit for lost days, and what to refund now', async () => {
    const { customerguestinstanceId, save, told } = await billedStay();
    const invoiceId = (await itemsOf(customerguestinstanceId))[0]!.charges[0]!.invoiceId!;
    await post('payCharges', { invoiceId, payFull: true, paymentmethodId: 3 });
    // The refund is part of what the guest gets back for the two lost nights: $169.40 − $36.55 =
    // $132.85. With both taken off, $423.50 comes down to $254.10, the price of the three nights
    // left.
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
    const tooMuch = `$132.85 has been paid too much on invoice ${invoiceId}. Refund it there.`;
    expect(await told()).toEqual([`$132.85 is credited on invoice ${invoiceId}.`, tooMuch]);
    expect(await told()).toEqual([tooMuch]);
  });

  test('can still correct the invoice after an answer about other charges that a colleague has given already', async () => {
    const { customerguestinstanceId, save } = await billedStay();
    const invoiceId = (await itemsOf(customerguestinstanceId))[0]!.charges[0]!.invoiceId!;
    await addItem({ customerguestinstanceId, invoiceitemname: 'Garage', ratetypeId: 2 });
    const { transactionId } = await save(13);
    const { total } = invoices(store).get(invoiceId)!;
    const answer = { customerguestinstanceId, transactionId };
    // The same answer comes twice, as from two windows, and neither one names a credit. The
    // invoice therefore keeps its total, and the credit of $169.40 is still on offer afterwards.
    for (let window = 1; window <= 2; window++) await post('checkForChargeUpdates/', answer);
    // The question has been answered by now, so a late "No" keeps nothing and the reply says so.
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
    // A colleague without the right to see charges makes this change, so the connected user gets
    // no text about it. The first message that `told` reads is then the one after the invoice is
    // active again.
    await save(13, desk);
    await send(await load(invoiceId));
    for (const operation of ['voidInvoice', 'voidToUnbilled']) await post(operation, { invoiceId });
    expect(await told()).toEqual([expect.stringContaining('$169.40 of it is for later days')]);
  });

  test('is not asked any more after the invoice was deleted with its charges', async () => {
    const { customerguestinstanceId, save } = await billedStay();
    const invoiceId = (await itemsOf(customerguestinstanceId))[0]!.charges[0]!.invoiceId!;
    await save(13, desk);
    // With the charges gone, no days are billed wrongly any more, so the open entry has to close
    // by itself.
    await post('deleteInvoice', { invoiceId, deleteCharges: true });
    expect(journeyOf(store, ['stay', customerguestinstanceId]).filter(({ status }) => !status)).toEqual([]);
  });

  test('finds the card uncharged while an invoice bills days that the stay has lost', async () => {
    const { customerguestinstanceId, save } = await billedStay();
    const invoiceId = (await itemsOf(customerguestinstanceId))[0]!.charges[0]!.invoiceId!;
    // The invoice is read from the store at each call, so the second attempt sees it as it is
    // after the stay has its days back.
    const charged = () => chargeInvoice(server, systemCall(store, 1), invoices(store).get(invoiceId)!);
    // The card has to be complete and valid. Otherwise the first attempt could fail for want of a
    // card and not because of the lost days. The second attempt, which succeeds, confirms that the
    // card works.
    contacts(store).update(payeeId, { cctype: 'Visa', ccdigits: '4242', ccexp: '12/39' });
    await save(13, desk);
    expect(charged()).toBe(false);
    expect(journeyOf(store, ['stay', customerguestinstanceId]).map(({ message }) => message)).toContainEqual(
      expect.stringContaining('It bills days that the stay no longer has.'),
    );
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
    // The parking covers 3 × $80 = $240 until 03/13, two days before the stay ended even before
    // the change. It never reached the departure, so a longer stay doesn't make it incomplete,
    // unlike the rent.
    const parking = { ratetypeId: 2, enddate: '2031-03-13', quantity: 3, price: 240, invoiceitemname: 'Parking' };
    const charges = [{ chargename: 'Parking', price: 240, payeeId }];
    await addItem({ customerguestinstanceId, ...parking, charges });
    await save(17);
    expect(await told()).toEqual(['"Rent" is billed until 03/15/2031, the stay lasts until 03/17/2031.']);
  });

  test('reads from which day on the new room has another price', async () => {
    const { customerguestinstanceId, save, told } = await billedStay();
    const [former, present] = [newRoom(80), newRoom(95)];
    // The stay is put into the $80 room in the store first. The billed price then matches the room
    // before the move, and the difference of the text comes from the move alone.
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
    await told();
    // This charge starts where the billed one ends and has two nights, $160. It has no invoice, so
    // after the next change it can grow to 03/20 by itself: 5 nights are $423.50 with tax, where 2
    // were $169.40.
    const more = { startdate: period.enddate, enddate: '2031-03-17T12:00:00.000Z', quantity: 2, price: 160 };
    await addItem({ customerguestinstanceId, ...more, charges: [{ chargename: 'Room', price: 160, payeeId }] });
    const { transactionId, chargeUpdates } = await save(20);
    expect(chargeUpdates).toHaveLength(1);
    await post('checkForChargeUpdates/', { customerguestinstanceId, transactionId });
    expect(await told()).toEqual(['"Room" is now $423.50 for 03/15/2031 to 03/20/2031 with tax. It was $169.40.']);
  });
});

test('a shorter stay removes the lost nights from each part of a divided charge, and from its name', async () => {
  const part = (startdate: string, enddate: string, quantity: number, more: object) => {
    const [invoiceitemname, price] = [`Room to ${shownDay(enddate)}`, 80 * quantity];
    const charges = [{ chargename: invoiceitemname, price, payeeId }];
    return addItem({ invoiceitemname, startdate, enddate, quantity, price, charges, ...more });
  };
  // The first part has 4 nights from 03/10 to 03/13, because in a divided charge that goes on
  // until `invoiceenddate` the night of the part's last day counts too. With departure on 03/12,
  // only the nights of 03/10 and 03/11 are left, 2 × $80 = $160. The second part lies wholly
  // outside the stay. The name has to change as well, since it contains the end date.
  const { customerguestinstanceId } = await part('2031-03-10', '2031-03-13', 4, { invoiceenddate: '2031-03-15' });
  await part('2031-03-14', '2031-03-15', 1, { customerguestinstanceId });
  const { next } = await admin.connect();

  const save = { datatype: 1, guestId: customerguestinstanceId, departureDate: '2031-03-12' };
  const { transactionId } = (await admin.call<RecordUpdateReply>('/guest/updateGuestDetails', save)).data;
  await post('checkForChargeUpdates/', { customerguestinstanceId, transactionId });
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
  // The lease ends on the same day as the stay does at first. Nothing charges the week that the
  // extension to 04/08 adds.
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
  // The departure is set back in the store so that the second user makes the same extension again,
  // this time without the right to read the result.
  stays(store).update(id, { departure: '2031-04-01' });
  await save('2031-04-08', as('new@demo.test'));
  // The expected text stops before an apostrophe, so the check doesn't depend on how the journey
  // escapes it.
  expect(journeyOf(store, ['stay', id]).map(({ message }) => message)).toContainEqual(
    expect.stringContaining('and its price isn'),
  );

  // In this case, the schedule continues but the agreed rate ends.
  for (const { id: linkId } of scheduleLinks(store).by('stayId', id)) scheduleLinks(store).remove(linkId);
  stays(store).update(id, { roomId: 1 });
  // The rate ends on 04/07, while the schedule linked below goes on. The text names that day, so
  // the end of the price limits what is billed just as the end of a schedule does.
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
  // The part has the nights of 03/10 to 03/13. Departure on 03/14 takes none of them away, so a
  // question isn't certain to come, and the answer is sent only if there is a transaction.
  // Departure on 03/13 removes the last night, which leaves 3 × $80 = $240.
  for (const departureDate of ['2031-03-14', '2031-03-13']) {
    const save = { datatype: 1, guestId: customerguestinstanceId, departureDate };
    const { transactionId } = (await admin.call<RecordUpdateReply>('/guest/updateGuestDetails', save)).data;
    if (transactionId) await post('checkForChargeUpdates/', { customerguestinstanceId, transactionId });
  }
  expect((await itemsOf(customerguestinstanceId))[0]).toMatchObject({ quantity: 3, price: 240 });
});

test('a charge that was kept unchanged when the stay was extended is shortened if the stay later ends before it', async () => {
  const { customerguestinstanceId } = await addItem();
  const answer = async (departure: number, how: string) => {
    const request = { datatype: 1, guestId: customerguestinstanceId, departureDate: `2031-03-${departure}` };
    const { transactionId } = (await admin.call<RecordUpdateReply>('/guest/updateGuestDetails', request)).data;
    await post(how, { customerguestinstanceId, transactionId });
    return (await itemsOf(customerguestinstanceId))[0]!.quantity;
  };
  // The array runs its two answers in order. "No" leaves 5 nights when the stay gets longer. That
  // answer holds only for that change: when the stay ends on 03/13, the charge can still be cut to
  // 3 nights.
  expect([await answer(20, 'keepCharges'), await answer(13, 'checkForChargeUpdates/')]).toEqual([5, 3]);
});

test('who answers "No" to "Update Charges?" reads which charges begin before the stay or end after it', async () => {
  const stay = ['2031-03-10', '2031-04-20', { roomId: newRoom(900, PriceType.monthly) }] as const;
  const [guestId, colleague] = [newStay(...stay), newStay(...stay)];
  const charge = (invoiceitemname: string, startdate: string, enddate: string, pricetypeId: number, more?: object) => {
    // The quantity and the price are calculated from the dates and the price type, so each charge
    // fits its own period before the stay changes.
    const item = calculateInvoiceItem({ startdate, enddate, pricetypeId, baseprice: 900, quantity: 1, price: 900 });
    const charges = [{ chargename: invoiceitemname, price: item.price, payeeId }];
    return addItem({ ...item, customerguestinstanceId: guestId, invoiceitemname, charges, ...more });
  };
  const { full, monthly, nightly } = PriceType;
  await charge('Nights before the arrival', '2031-03-10', '2031-03-12', nightly);
  await charge('First nights', '2031-03-10', '2031-03-20', nightly);
  await charge('Nights to the departure', '2031-04-01', '2031-04-11', nightly);
  // "Yes" would charge the nightly price of the new room for the same days.
  await charge('Month to the departure', '2031-03-12', '2031-04-11', monthly);
  await charge('Month to the next day', '2031-03-13', '2031-04-12', monthly);
  const paidByColleague = { customerguestinstanceId: colleague, assignedguestinstanceId: guestId };
  await charge('Last nights', '2031-04-10', '2031-04-20', nightly, paidByColleague);
  await charge('Key', '2031-04-20', '2031-04-20', full);
  const { invoiceitemId } = await charge('Cleaning', '2031-04-14', '2031-04-20', full);
  // The cleaning is charged once, but has a period that ends after the new departure, so it is
  // named. The key lies after the departure too, but has no such period and isn't named.
  invoiceItems(store).update(invoiceitemId!, { period: { startdate: '2031-04-14', enddate: '2031-04-20' } });

  const dates = { arrivalDate: '2031-03-12', departureDate: '2031-04-11' };
  const save = { datatype: 1, guestId, ...dates, customerTabletId: newRoom(95) };
  const { transactionId, chargeUpdates } = (await admin.call<RecordUpdateReply>('/guest/updateGuestDetails', save))
    .data;
  // Six updates are offered, but only five charges are named below. The month that ends on the new
  // departure would get another price, yet it has no days outside the stay, so the answer "No"
  // leaves nothing to say about it.
  expect(chargeUpdates).toHaveLength(6);
  // The connection opens after the save and before the answer, so the first details that arrive
  // are those with the list of charges.
  const { next } = await admin.connect();
  await post('keepCharges', { transactionId, chargeUpdates: true });
  const named = [
    'Nights before the arrival, 03/10/2031 to 03/12/2031',
    'First nights, 03/10/2031 to 03/20/2031',
    'Month to the next day, 03/13/2031 to 04/12/2031',
    'Last nights, 04/10/2031 to 04/20/2031',
    'Cleaning, 04/14/2031 to 04/20/2031',
  ].join('; ');
  expect((await next<RecordDetails>('sendGuestDetails')).notifications).toMatchObject([
    {
      text:
        `${contactName(store, model.contactId)} stays from 03/12/2031 to 04/11/2031, but these charges are for more days: ${named}. ` +
        "Shorten or delete them if the other days aren't owed.",
    },
  ]);
});
