/*
 * Follows money and cards through the console and through the page where a payee stores a card.
 * The tests look up or insert fitting records in the local server's store, act on the page, and
 * compare what is then shown or booked. Failures are staged by card digits that the gateway
 * declines and by routes that delay, abort or answer a request, and such a route has to be set
 * before the click that sends the request. Several tests give a payee a rare last name, so that a
 * search field offers just that contact.
 */
import type { Page, Route } from '@playwright/test';

import { cardLinkFor } from '../server/areas/card-gateway/links.service.ts';
import { invoiceItems, invoices, payments, shares } from '../server/areas/invoices/invoices.service.ts';
import { creditMemos } from '../server/areas/invoices/memos/memos.service.ts';
import { typesWithoutSchedule } from '../server/areas/invoices/room-billing/unbilled-rooms.service.ts';
import { scheduleLinks } from '../server/areas/invoices/schedules/schedules.service.ts';
import { contactOf, contacts, personName, stays } from '../server/areas/records/records.service.ts';
import { customers } from '../server/platform/accounts.ts';
import { StayStatus } from '../src/app/records/stay-status.model.ts';
import { shownMoney } from '../src/app/shared/money/money.model.ts';
import { expect, test } from './console.ts';
import { choose } from './controls.ts';

/**
 * Needs exactly one button with this full name, since a second match makes the click fail. Buttons
 * that may occur twice are therefore looked up within a form, a dialog or with first().
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

/**
 * Only fills the fields. Callers submit for themselves, because the button has another name at
 * each gateway and an invalid number is reported before anything is submitted.
 */
async function typeCard(page: Page, number: string) {
  await page.getByLabel('Card number').fill(number);
  await page.getByLabel('Expiry').fill('1299');
  await page.getByLabel('CVC').fill('123');
}

test('an invoice is paid by a new credit memo and in cash, corrected and refunded', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  // The payee of an existing credit memo who also has an unpaid invoice, so that the memo made
  // below can be used to pay it.
  const { id, payeeId } = invoices(store).find(
    (invoice) => invoice.payeeId === creditMemos(store).get(1)!.payeeId && !invoice.paid,
  )!;
  // A stored card ending in 0051 is declined for insufficient funds, which the first attempt to
  // pay relies on.
  const payee = contacts(store).update(payeeId, { lastName: 'Quillfeather', cctype: 'Visa', ccdigits: '0051' });
  await signedInAs('manager@demo.test', { at: '/main/invoices/credit-memos/new' });
  await page.getByRole('combobox', { name: 'Payee' }).fill(personName(payee));
  await page.getByRole('option', { name: 'Quillfeather' }).click();
  await page.getByLabel('Description').fill('Broken lamp');
  // Two at 10.10 make the 20.20 that the memo offers for payment further down.
  await page.getByLabel('Quantity').fill('2');
  await page.getByRole('textbox', { name: 'Rate' }).fill('10.10');
  await press(page, 'Save');
  await page.waitForURL('**/credit-memos/update/*');

  await page.goto(`/main/invoices/${id}`);
  const form = page.getByRole('form', { name: 'Payment', exact: true });
  await choose(page, 'Payment Method', 'Credit Card');
  // Before a full payment, the page loads the invoice. After each attempt it loads it again, while the user enters the next
  // payment.
  const { promise: isEntered, resolve: letInvoiceCome } = Promise.withResolvers<void>();
  // One entry for each expected request: the first goes through at once, the second hangs until
  // letInvoiceCome is called. The route ends after two requests, so shift() doesn't meet an empty
  // array.
  const waits = [Promise.resolve(), isEntered];
  await page.route('**/getInvoice', (route) => waits.shift()!.then(() => route.continue()), { times: 2 });
  await press(page, 'Pay Invoice');
  await expect(form.getByRole('alert')).toHaveText('Payment failed: Your card has insufficient funds.');

  await choose(page, 'Payment Method', 'Credit Memo');
  await choose(page, 'Credit Memos', '$20.20 | Broken lamp');
  await expect(form.getByLabel('Amount')).toHaveValue('20.20');
  // Starts listening before the invoice is released, as the response could otherwise pass
  // unnoticed. Paying only after it has arrived shows that the chosen memo and its amount outlast
  // the reload.
  const memosCameAgain = page.waitForResponse('**/getCreditmemoforpayee*');
  letInvoiceCome();
  await memosCameAgain;
  await press(page, 'Pay Invoice');
  await expect(page.getByRole('link', { name: 'Credit Memo - Amount $20.20' })).toBeVisible();
  // After a payment the form starts afresh, and its empty fields must not be reported as errors.
  await expect(form).not.toContainText('is required');

  await choose(page, 'Payment Method', 'Cash');
  await form.getByLabel('Amount').fill('5');
  // The second click must not book a second payment. The list of booked amounts at the end of the
  // test would show it.
  await page.getByRole('button', { name: 'Pay Invoice' }).dblclick();
  await press(page, 'Edit Amount');
  // Calculated in whole cents to keep floating-point remainders out of the comparison below. A
  // total of 100 gives 10000 - 2020 = 7980 cents, so 79.8.
  const rest = Math.round(invoices(store).get(id)!.total * 100 - 2020) / 100;
  await page.getByLabel('Paid Amount').fill(shownMoney(rest));
  await press(page, 'Update');
  await press(page, 'Yes');

  const refund = page.getByRole('form', { name: 'Refund' });
  await refund.getByLabel('Amount').fill('7');
  // Pressed without a note at first, which must stop the refund with a message.
  await press(page, 'Refund Amount');
  await expect(refund.getByText('Note is required')).toBeVisible();
  await refund.getByLabel('Note').fill('Minibar');
  await press(page, 'Refund Amount');
  // This answer doesn't call off the refund: it is booked after "No" here and after "Yes" in the
  // next test.
  await press(page, 'No');
  await expect(page.getByText('$7.00 refunded')).toBeVisible();
  // The refund counts against the cash payment, so what is left is that payment less 7.
  await expect(refund).toContainText(`(${shownMoney(rest - 7)} left)`);
  const booked = payments(store).by('invoiceId', id);
  // The 5 typed at first is missing, because the correction changes the payment itself and doesn't
  // add another one. The refund is a payment of its own with a negative amount.
  expect(booked.map(({ paymentamount }) => paymentamount)).toEqual([20.2, rest, -7]);
});

test('"Charge Full" shows a declined card and charges only once, and a refund whose reply was lost is not repeated', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const { id, payeeId, total } = invoices(store).find(
    (invoice) => invoice.payeeId === creditMemos(store).get(1)!.payeeId && !invoice.paid,
  )!;
  contacts(store).update(payeeId, { cctype: 'Visa', ccdigits: '0051', ccexp: '12/99' });
  await signedInAs('manager@demo.test', { at: `/main/invoices/${id}` });
  await page.locator('mat-step-header').first().click();
  await press(page, 'Charge Full');
  await expect(page.getByText('Your card has insufficient funds.')).toBeVisible();
  // Changed in the store while the page stays open, so the next charge has to go by the card
  // stored now.
  contacts(store).update(payeeId, { ccdigits: '1111' });
  // Two clicks, one charge: the amounts booked at the end hold the total once.
  await page.getByRole('button', { name: 'Charge Full' }).dblclick();
  await expect(page.getByText("charged to the payee's card")).toBeVisible();

  await page.goto(`/main/invoices/${id}`);
  // fetch() lets the server carry out the refund, and abort() then withholds the reply. To the
  // page this looks like a broken connection, although the money has been booked.
  await page.route('**/refundPayment', (route) => route.fetch().then(() => route.abort()));
  const refund = page.getByRole('form', { name: 'Refund' });
  await refund.getByLabel('Amount').fill('7');
  await refund.getByLabel('Note').fill('Minibar');
  await press(page, 'Refund Amount');
  await press(page, 'Yes');
  // The page has to find out by itself that the refund exists. It also empties the amount, so that
  // the user isn't led to send the same refund again.
  await expect(page.locator('app-past-payments')).toContainText('Minibar');
  await expect(refund.getByLabel('Amount')).toBeEmpty();
  const booked = payments(store).by('invoiceId', id);
  expect(booked.map(({ paymentamount }) => paymentamount)).toEqual([total, -7]);
});

test('a charge from the office stands on its stay, where a lost zero that would close its invoice is put right', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  // The comparison with 1 also leaves out stays without a room, as null and undefined both compare
  // as false.
  const stay = stays(store).find(
    (stay) => stay.roomId! > 1 && !stay.masterId && Boolean(contactOf(store, stay).email),
  )!;
  const payee = contactOf(store, stay);
  await signedInAs('manager@demo.test', { at: '/main/invoices/items' });
  await press(page, 'New Item');
  const dialog = page.getByRole('dialog');
  const price = dialog.getByRole('textbox', { name: 'Price', exact: true });
  await dialog.getByLabel('Name', { exact: true }).fill('Conference room');
  // Matches any option that has text, so the test doesn't depend on the names of the rate types.
  await choose(dialog, 'Rate Type', /./);
  await choose(dialog, 'Price Type', 'Full');
  for (const day of ['Start Date', 'End Date']) await dialog.getByLabel(day).fill('1/5/2031');
  await price.fill('1000');
  await dialog.getByRole('combobox', { name: 'Payee*' }).first().fill(personName(payee));
  await page.getByRole('option', { name: payee.lastName }).first().click();
  // The stay is searched by its confirmation number, while the option to click is recognised by
  // the guest's last name.
  await dialog.getByLabel('Assigned Record').fill(stay.confirmationNumber);
  await page.getByRole('option', { name: payee.lastName }).first().click();
  await press(page, 'Save');
  await expect(page.getByText('Invoice Item Added')).toBeVisible();

  // A locator is evaluated anew at each use, so this one serves for both visits to the page of the
  // stay.
  const item = page.locator('app-record-item').filter({ hasText: 'Conference room' });
  await page.goto(`/main/records/guest/${stay.id}`);
  await page
    .getByRole('button', { name: / Payments$/ })
    .first()
    .click();
  // The payee of the item gets the invoice.
  const payer = contacts(store).insert({ ...payee, id: undefined, lastName: 'Quillfeather', email: 'q@example.test' });
  await item.getByRole('button', { name: 'Edit' }).click();
  await dialog.getByRole('combobox', { name: 'Payee*' }).first().fill('Quillfeather');
  await page.getByRole('option', { name: 'Quillfeather' }).click();
  await press(page, 'Save');
  await expect(item).toContainText('Quillfeather');
  await item.getByRole('checkbox').check();
  await press(page, 'Add Charges to Invoice');
  await choose(page, 'Invoice', 'New Invoice');
  await press(page, 'Add');
  await press(page, 'Submit');
  await page.waitForURL(`**/main/records/*/${stay.id}`);
  // The payer was inserted during this test, so the first invoice found for this contact is the
  // one just created.
  const { id } = invoices(store).by('payeeId', payer.id)[0]!;
  await page.goto(`/main/invoices/${id}`);
  await page.getByText('Invoice Payments').first().click();
  await choose(page, 'Payment Method', 'Cash');
  await page.getByRole('form', { name: 'Payment', exact: true }).getByLabel('Amount').fill('100');
  await press(page, 'Pay Invoice');
  await expect(page.getByText('Partially Paid').first()).toBeVisible();

  await page.goto(`/main/records/guest/${stay.id}`);
  // Doesn't wait for the save to finish, because what follows differs: a question in one case, a
  // new status of the invoice in the other.
  const enter = async (amount: string) => {
    await item.getByRole('button', { name: 'Edit' }).click();
    await price.fill(amount);
    await press(page, 'Save');
  };
  // The price drops from 1000 to 100, which is exactly what has been paid. Saving would turn the
  // invoice to "Paid", so the page asks first.
  await enter('100');
  await expect(page.getByText(`Invoice ${id} now costs $100.00, and $100.00 has been paid`)).toBeVisible();
  await press(page, 'Yes');
  await expect(item).toContainText(`${id} : Paid`);
  // With 1000 due and 100 paid, the invoice must open again, here without a question to answer.
  await enter('1000');
  await expect(item).toContainText(`${id} : Partially Paid`);
});

test('a scheduled charge goes to a new payee and on a new invoice', async ({ page, server, signedInAs }) => {
  const { store } = server.local;
  const { stayId } = scheduleLinks(store).get(1)!;
  const payee = contacts(store).insert({
    ...contacts(store).get(1)!,
    id: undefined,
    lastName: 'Quillfeather',
    email: 'q@example.test',
  });
  await signedInAs('manager@demo.test', { at: `/main/records/guest/${stayId}` });
  await page
    .getByRole('button', { name: / Payments$/ })
    .first()
    .click();
  await press(page, 'Schedule Charges');
  await press(page, 'SUBMIT');
  await expect(page.getByText('Template is required')).toBeVisible();
  await choose(page, 'Template', 'Parking');
  await press(page, 'Schedule Charges');
  // With a template chosen but not submitted, the name of the button gains "Not saved yet". As
  // press() compares the full name, this click also checks that the draft is still marked.
  await press(page, 'Schedule Charges Not saved yet');
  await press(page, 'Close');
  await press(page, 'Keep editing');
  // The form for the next schedule starts with the guest's own record again, not with the last assigned one.
  const assigned = page.getByRole('combobox', { name: 'Assigned Record' });
  const own = await assigned.inputValue();
  // Needs another contact than the guest of this stay, or the field would show the same name
  // before and after the choice.
  const other = stays(store).find(
    (stay) => stay.customerId === 1 && stay.contactId !== stays(store).get(stayId!)!.contactId,
  )!;
  await assigned.fill(personName(contactOf(store, other)));
  await page
    .getByRole('option', { name: personName(contactOf(store, other)) })
    .first()
    .click();
  // Makes sure that the other record was really taken, since the check after "Discard" would
  // otherwise prove nothing.
  await expect(assigned).not.toHaveValue(own);
  await press(page, 'Close');
  await press(page, 'Discard');
  await press(page, 'Schedule Charges');
  await expect(assigned).toHaveValue(own);
  await choose(page, 'Template', 'Parking');
  await choose(page, 'Schedule', 'Weekly');
  await expect(page.locator('app-charges-at-once')).toContainText(/Charges at once: .* \$\d/);
  await press(page, 'SUBMIT');
  const link = page.getByRole('article').filter({ hasText: 'Weekly from arrival' });
  // The amount fits a week at the base price of 18 that the preview shows below: 7 x 18 = 126.
  const made = page.locator('app-record-item').filter({ hasText: '$126.00 - Parking' });
  const create = link.getByRole('button', { name: 'Create Charge' });
  const next = link.locator('dl > div').filter({ hasText: 'Next charge create date' });
  // Read before the click, because a changed date is the sign that the charge was created and the
  // schedule moved on.
  const first = await next.innerText();
  await create.dblclick();
  await expect(made).toHaveCount(1);
  await expect(next).not.toHaveText(first);
  // On a slow device, the second Enter of a double press arrives after the first one was answered.
  const second = await next.innerText();
  const session = await page.context().newCDPSession(page);
  // Taken before the first press and in seconds, as the protocol expects. The late key event
  // carries this time, so it appears to have been pressed together with the first one.
  const timestamp = Date.now() / 1000;
  await create.press('Enter');
  await expect(made).toHaveCount(2);
  await expect(next).not.toHaveText(second);
  // A disabled button would swallow the late key press, and the test would pass without having
  // tried it.
  await expect(create).toBeEnabled();
  await page.waitForTimeout(600);
  // The text is needed for the key to act like a real Enter, which clicks the focused button.
  const enter = { key: 'Enter', code: 'Enter', text: '\r', windowsVirtualKeyCode: 13 };
  for (const type of ['keyDown', 'keyUp'] as const)
    await session.send('Input.dispatchKeyEvent', { ...enter, type, timestamp });
  await expect(create).toBeFocused();
  await link.getByRole('button', { name: 'Preview Charge' }).click();
  await expect(page.getByRole('dialog').getByLabel('Base Price')).toHaveValue(/18/);
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /Save|Submit/ })
    .click();
  // One charge from the double click, one from the first Enter and one from the preview. If the
  // late Enter had counted, there would be four.
  await expect(made.getByRole('img', { name: 'Made by a schedule' })).toHaveCount(3);

  await page.getByRole('combobox', { name: 'Default Payee' }).fill('Quillfeather');
  await page.getByRole('option', { name: 'Quillfeather' }).click();
  await press(page, 'Select All');
  const offered = page.getByRole('dialog').getByRole('checkbox', { name: 'Parking' });
  await expect(offered).toHaveCount(3);
  // A colleague bills one of these charges first. It looks the same as the others.
  const colleagueFirst = (route: Route) => {
    // Counts from the end, so that Parking charges already in the store don't matter: the third
    // from last is the first of the three made above.
    const { id: billed } = shares(store).by('chargename', 'Parking').at(-3)!;
    shares(store).update(billed, {
      invoiceId: invoices(store).find((invoice) => !invoice.isVoid && !invoice.sentOn)!.id,
    });
    return route.continue();
  };
  // The handler changes the store before it lets the request go on, so the server meets a charge
  // that was billed after the dialog had listed it.
  await page.route('**/updateChargePayees', colleagueFirst, { times: 1 });
  await press(page, 'Submit');
  // The first submit comes back with the billed charge gone from the list, and the second one goes
  // through with the remaining two.
  await expect(offered).toHaveCount(2);
  await press(page, 'Submit');
  await expect(made.first()).toContainText('Quillfeather');

  await made.first().getByRole('checkbox').check();
  await press(page, 'Add Charges to Invoice');
  await choose(page, 'Invoice', 'New Invoice');
  await press(page, 'Add');
  await press(page, 'Submit');
  await page.waitForURL(`**/main/records/*/${stayId}`);
  // The payee is new, so there must be exactly one invoice, and its price is that of a single
  // charge.
  expect(invoices(store).by('payeeId', payee.id)).toMatchObject([{ price: 126 }]);
});

test('who deletes an invoice with its charges reads whether their schedule makes them again', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  // Only an item with a single payee is deleted together with its invoice.
  const share = shares(store).find(({ invoiceId, invoiceitemId }) => {
    // A share without an invoice looks up id 0. The substitute has an empty text as sentOn, not
    // null, so such a share fails the next condition and the destructuring doesn't break.
    const { sentOn, paid, isVoid } = invoices(store).get(invoiceId ?? 0) ?? { sentOn: '' };
    return sentOn === null && !paid && !isVoid && shares(store).by('invoiceitemId', invoiceitemId).length === 1;
  })!;
  const id = share.invoiceId!;
  const { stayId } = invoiceItems(store).get(share.invoiceitemId)!;
  // The copied schedule is moved to the stay of the item, and the item then points to it as if the
  // schedule had made the charge.
  const link = scheduleLinks(store).insert({ ...scheduleLinks(store).get(1)!, id: undefined, stayId });
  invoiceItems(store).update(share.invoiceitemId, { linkId: link.id });
  await signedInAs('manager@demo.test', { at: `/main/invoices/${id}` });
  await page.getByText('Charges', { exact: true }).first().click();
  await press(page, 'Delete');
  await press(page, 'Invoice and Charges');
  await page.waitForURL('**/main/invoices');
  // The notice must still be readable after the page has moved on to the list of invoices.
  await expect(page.getByRole('dialog')).toContainText("doesn't make this charge again");
});

test('an agreed price that no schedule charges is noticed in the list of charges and at the check-out', async ({
  page,
  server,
  signedInAs,
  elsewhereAs,
}) => {
  const { store } = server.local;
  const stay = stays(store)
    .by('statusFlag', StayStatus.checkedIn)
    .find((stay) => typesWithoutSchedule(store, stay).length)!;
  // Fails only the first request, so "Try again" reaches the server.
  await page.route('**/getBillingHints*', (route) => route.fulfill({ status: 500 }), { times: 1 });
  await signedInAs('manager@demo.test', { at: `/main/records/guest/${stay.id}` });
  await press(page, 'Open Payments');
  await press(page, 'Try again');
  const hint = page.getByText('There is a price for Parking, but no schedule charges it.');
  await expect(hint).toBeVisible();

  await choose(page, 'Guest Status', 'Checked Out');
  await press(page, 'Save status');
  await page.getByRole('button', { name: /^Check out, keep/ }).click();
  await expect(page.getByRole('dialog')).toContainText('Parking has not been charged.');
  await page.getByRole('dialog').getByRole('button', { name: 'OK' }).click();

  await press(page, 'Schedule Charges');
  await choose(page, 'Template', 'Parking');
  await choose(page, 'Schedule', 'Monthly, by the calendar');
  await press(page, 'SUBMIT');
  await expect(page.getByText('Template Scheduled')).toBeVisible();
  // The hint has to go without a reload once a schedule charges Parking.
  await expect(hint).toHaveCount(0);

  // Opened before the new price is entered and not reloaded afterwards, so the hint for Utilities
  // must reach this window on its own.
  const colleague = await elsewhereAs('admin@demo.test', { at: `/main/records/guest/${stay.id}` });
  await press(colleague, 'Open Payments');
  await press(page, 'Set Financials');
  const dialog = page.getByRole('dialog');
  await press(page, 'Add New');
  await choose(dialog, 'Type', 'Utilities');
  await choose(dialog, 'Price Type', 'Monthly');
  await dialog.getByLabel('Price', { exact: true }).fill('60');
  await dialog.getByLabel('Start date').fill('1/1/2026');
  await dialog.getByLabel('End date').fill('12/31/2039');
  await dialog.getByRole('button', { name: 'Add', exact: true }).click();
  await press(page, 'Save');
  for (const window of [page, colleague])
    await expect(window.getByText('There is a price for Utilities, but no schedule charges it.')).toBeVisible();
});

test('a payee stores a card at either gateway, and its number goes nowhere', async ({ page, server }) => {
  const { store } = server.local;
  const { id } = contacts(store).find(({ cctype, customerId }) => customerId === 1 && !cctype)!;
  const address = `/payments/${cardLinkFor(store, 1, [id]).shortCode}`;
  // Collects address, body and authorization header of the requests. It has to be registered
  // before the first page is opened, so that none is missed.
  const sent: string[] = [];
  page.on('request', (request) =>
    sent.push(`${request.url()} ${request.postData()} ${request.headers()['authorization']}`),
  );

  // Returns the policy sent with the page itself. The payment page allows the Stripe script even
  // for an unknown link, while the login page at the end must not mention it.
  const policyOf = async (path: string) => (await page.goto(path))!.headers()['content-security-policy'];
  expect(await policyOf('/payments/unknown')).toContain('js.stripe.com');
  await expect(page.getByRole('heading')).toHaveText('This link is not valid');
  await page.route('**/guestAction/**', (route) => route.abort(), { times: 1 });
  await page.goto(address);
  await expect(page.getByRole('heading')).toHaveText("The server can't be reached");
  await press(page, 'Try again');
  // The last digit breaks the checksum: the digits add up to 31 instead of a multiple of 10. The
  // message appears without a click on "Submit".
  await typeCard(page, '4111111111111112');
  await expect(page.getByRole('alert')).toHaveText('Your card number is invalid.');
  await typeCard(page, '4000000000000002');
  await press(page, 'Submit');
  await expect(page.getByRole('alert')).toHaveText('Your card was declined.');
  await typeCard(page, '4111111111111111');
  await press(page, 'Submit');
  await expect(page.getByRole('alert')).toHaveText('Information submitted successfully');
  expect(contacts(store).get(id)).toMatchObject({ ccdigits: '1111', stripeCustomer: 1 });

  // Spreads the existing configuration, so that only the gateway changes. After the reload, the
  // same link leads to other steps: first "Submit", then the card, then "Store card".
  customers(store).update(1, { config: { ...customers(store).get(1)!.config, PAYMENT_GATEWAY: 2 } });
  await page.reload();
  await press(page, 'Submit');
  await typeCard(page, '4000000000000051');
  await press(page, 'Store card');
  await expect(page.getByRole('alert')).toContainText('Your card is stored');
  expect(contacts(store).get(id)).toMatchObject({ ccdigits: '0051', worldNetStoreCardRef: 1 });
  // The two beginnings cover all four numbers typed above, with or without a space after the
  // fourth digit. The page also has to do without a sign-in token and a live connection.
  expect(sent.join()).not.toMatch(/4111 ?1111|4000 ?0000|Bearer|socket\.io/);
  expect(await policyOf('/login')).not.toContain('stripe');
});
