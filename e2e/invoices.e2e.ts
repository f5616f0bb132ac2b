/*
 * Tests the way of a charge from its price to the paid invoice, including stays that change after
 * they were billed. A test usually picks or builds its records in the server's store, works on the
 * page, and then compares the stored amounts with those on the screen. Helpers find a nightly
 * charge without an invoice and put it on a new one, and several tests start from that. Two groups
 * run in time zones on either side of Greenwich, where a day turned into a local time could slip
 * by one. Colleagues with other rights or outdated pages are played by a second signed-in page.
 */
import type { Page } from '@playwright/test';

import { invoiceItems, invoices, settle, shares, type StoredItem } from '../server/areas/invoices/invoices.service.ts';
import { scheduleLinks } from '../server/areas/invoices/schedules/schedules.service.ts';
import { companies, type Company } from '../server/areas/companies/companies.service.ts';
import { contactOf, contacts, personName, stays } from '../server/areas/records/records.service.ts';
import { dayPlus, shownDay, todayOf } from '../server/platform/days.ts';
import type { Store } from '../server/platform/store.ts';
import { PriceType } from '../src/app/invoices/billing-setup.model.ts';
import { StayStatus } from '../src/app/records/stay-status.model.ts';
import { shownMoney } from '../src/app/shared/money/money.model.ts';
import { expect, test } from './console.ts';
import { button, choose, pressImpatiently } from './controls.ts';

/**
 * Looks only inside the confirmation, because the page behind it may have a button with the same
 * name.
 */
const answer = (page: Page, name: string) =>
  page.locator('app-confirm').getByRole('button', { name, exact: true }).click();

/** A charge for more than two nights until the departure, which is not on an invoice. */
const nightsToBill = (store: Store) =>
  invoiceItems(store).find(
    ({ id, stayId, pricetypeId, quantity, enddate }) =>
      pricetypeId === PriceType.nightly &&
      quantity! > 2 &&
      enddate === stays(store).get(stayId ?? 0)?.departure &&
      shares(store)
        .by('invoiceitemId', id)
        .every(({ invoiceId }) => !invoiceId),
  )!;

/** Puts the charges of an item on a new invoice, and returns its id. */
function invoiceFor(store: Store, item: StoredItem): number {
  // An unpaid, unsent invoice serves as the pattern. The copy has no id, so that it gets a new
  // one, and it goes to the payee of the item.
  const model = invoices(store).find(({ paid, sentOn }) => !paid && !sentOn)!;
  const { id } = invoices(store).insert({ ...model, id: undefined, payeeId: item.payeeId! });
  // An item can be split among several shares, and all of them move to the new invoice before it
  // is settled.
  for (const share of shares(store).by('invoiceitemId', item.id)) shares(store).update(share.id, { invoiceId: id });
  return settle(store, id).id;
}

/**
 * The pattern also fits "Close Payments", so this is meant for a page on which the payments are
 * still closed.
 */
const openPayments = (page: Page) =>
  page
    .getByRole('button', { name: / Payments$/ })
    .first()
    .click();

test.describe('west of Greenwich', () => {
  // Here midnight UTC still belongs to the day before, so a date read as UTC and shown in local
  // time would be one day early.
  test.use({ timezoneId: 'America/Los_Angeles' });

  // Prices a stay of 59 nights as one amount, saves it in two parts despite a failed request, and
  // bills both.
  test('a long stay is priced from a template, cut where its tax ends, and invoiced in bulk', async ({
    page,
    server,
    signedInAs,
  }) => {
    const { store } = server.local;
    // Needs a future stay in a room other than the first, whose guest has an email address.
    const model = stays(store).find(
      (stay) =>
        stay.statusFlag !== 4 &&
        stay.departure > new Date().toJSON() &&
        stay.roomId! > 1 &&
        // A schedule that charges the same nights would open a dialog between the two parts.
        !scheduleLinks(store).by('stayId', stay.id).length &&
        Boolean(contactOf(store, stay).email),
    )!;
    // 2040 is a leap year, so from January 1 to February 29 there are 31 + 28 = 59 nights.
    const stay = stays(store).update(model.id, { arrival: '2040-01-01', departure: '2040-02-29' });
    await signedInAs('manager@demo.test', { at: '/main/invoices/items' });
    await button(page, 'New Item').click();
    const dialog = page.getByRole('dialog');
    await dialog.getByLabel('Assigned Record').fill(stay.confirmationNumber);
    await page.getByRole('option', { name: /2040/ }).click();
    await dialog.getByLabel('From Template').click();
    await page.getByRole('option', { name: 'Nightly Room Charge' }).click();
    await button(page, 'Apply').click();
    const price = dialog.getByRole('textbox', { name: 'Price', exact: true });
    await expect(price).toHaveValue('149.00');
    await dialog.getByLabel('End Date').fill(shownDay(stay.departure));
    await dialog.getByLabel('Start Date').fill(shownDay(stay.arrival));
    // The price covers the whole stay, and the base price follows from it: 5900 / 59 = 100 a
    // night.
    await price.fill('5900');
    await expect(dialog.getByLabel('Base Price')).toHaveValue('100.00');
    await expect(dialog.getByRole('group', { name: 'All charges' })).toContainText('500.75');

    // At first, only one of the two parts is saved.
    await page.route('**/addInvoiceItem', (route) => route.abort(), { times: 1 });
    await button(page, 'Save').click();
    await expect(page.getByText("is saved. The rest: The server didn't answer")).toBeVisible();
    await button(page, 'Save').click();
    // Only the part that failed is still to be sent. The check below would find a third slice if
    // the saved part were sent again.
    await button(page, 'Send again').click();
    await expect(page.getByText('Invoice Items Added')).toBeVisible();
    // Days are stored as year, month and day, so comparing them as text also compares them in
    // time.
    const slices = invoiceItems(store).filter(({ startdate }) => startdate > '2039');
    // The cut comes after 30 nights: 30 × 100 = 3000 and 29 × 100 = 2900, together the 5900 that
    // were entered. The first part ends in the store on January 30, and the next begins on the
    // following day.
    expect(slices.map((slice) => [slice.invoiceitemname, slice.startdate, slice.enddate, slice.price]).sort()).toEqual([
      ['Room 01/01/2040 to 01/31/2040', '2040-01-01', '2040-01-30', 3000],
      ['Room 01/31/2040 to 02/29/2040', '2040-01-31', '2040-02-29', 2900],
    ]);

    for (const name of ['$3,000.00 - Room 01/01', '$2,900.00 - Room 01/31'])
      await page.getByRole('checkbox', { name }).check();
    await button(page, 'Invoice Selected').click();
    // 3,000 + 2,900 for the room and the 500.75 of further charges make 6,400.75.
    await expect(page.getByRole('link', { name: '$6,400.75' })).toBeVisible();
    // A charge that is on an invoice can't be selected for another one.
    await expect(page.getByRole('checkbox', { name: '$3,000.00 - Room 01/01' })).toBeDisabled();
  });
});

test.describe('east of Greenwich', () => {
  // Local time is ahead of UTC here. Local midnight falls on the previous day in UTC, so a due
  // date converted that way would be stored one day early.
  test.use({ timezoneId: 'Pacific/Auckland' });

  test('an invoice is built, sent, voided, reactivated and deleted', async ({ page, server, signedInAs }) => {
    const { store } = server.local;
    // The last charge above 1,000 that isn't on an invoice. It leads to the email address of a
    // guest, who becomes the payee below.
    const share = shares(store)
      .by('invoiceId', null)
      .findLast(({ price }) => price > 1000)!;
    const { email } = contactOf(store, stays(store).get(invoiceItems(store).get(share.invoiceitemId)!.stayId!)!);
    await signedInAs('manager@demo.test', { at: '/main/invoices/new' });
    // A digit followed by a comma fits amounts from $1,000 to $9,999.
    const add = page.getByRole('button', { name: /^Add \$\d,/ }).first();
    await add.click();
    await expect(page.locator('[aria-busy=true]')).toHaveCount(0);
    // There is a line on the invoice, but no payee yet.
    await expect(button(page, 'Submit')).toBeDisabled();
    await page.locator('section').getByRole('combobox', { name: 'Payee' }).fill(email!);
    await page.getByRole('option', { name: email! }).click();
    await page.getByLabel('Due Date').fill('3/5/2040');
    await button(page, 'Submit').click();
    await expect(page.getByText('(due 03/05/2040)')).toBeVisible();
    // The store lists the invoice that was just added last.
    const { id, duedate } = [...invoices(store).all()].at(-1)!;
    expect(duedate).toBe('2040-03-05');

    const status = page.locator('app-invoice-status');
    const step = (name: string) => page.locator('mat-step-header', { hasText: name }).click();
    // Sends the message from the dialog, waits for its result, and closes the dialog with Escape
    // so that the page can be used again.
    const sendPreview = async () => {
      await page.getByRole('dialog').getByRole('button', { name: 'Send', exact: true }).click();
      await page.locator('app-guest-message-result').waitFor();
      await page.keyboard.press('Escape');
    };
    const manual = page.getByRole('switch', { name: "Don't Send Automatically" });
    // Reads the store, not the switch, because the two may differ while a request is under way.
    const isManual = () => invoices(store).get(id)!.manualSendOnly;
    await manual.click();
    await expect.poll(isManual).toBe(1);
    // The user moves the switch again before the first answer arrives. It must stay at its last position.
    await page.route(
      '**/updateInvoice',
      async (route) => {
        // The server handles the request, but its answer is held back until the switch was clicked
        // again.
        const response = await route.fetch();
        await manual.click();
        await route.fulfill({ response });
      },
      { times: 1 },
    );
    // The switch goes from 1 to 0 with this click and back to 1 with the click inside the route.
    // The late answer to the first change still says 0 and must not move the switch.
    await Promise.all([page.waitForResponse('**/updateInvoice'), manual.click()]);
    await expect.poll(isManual).toBe(1);
    await expect(manual).toBeChecked();
    // Limited to the section, since the dialog has a "Send" button too.
    await page.locator('section').getByRole('button', { name: 'Send', exact: true }).click();
    await sendPreview();
    await expect(status).toHaveText('Sent');
    await expect(page.getByRole('row', { name: 'Remaining' })).toBeVisible();

    await step('Charges');
    await button(page, 'VOID').click();
    await answer(page, 'Yes');
    await sendPreview();
    await expect(status).toHaveText('Void');
    // Voiding also sends a letter, and it has to name this invoice.
    expect(server.lastLetter(email!)).toContain(`Invoice ${id} for`);
    await button(page, 'Reactivate').click();
    await answer(page, 'Yes');
    await expect(page.getByRole('heading', { name: 'Send Invoice' })).toBeVisible();

    await step('Charges');
    // Without a limit, each attempt to save a charge fails from here on.
    await page.route('**/saveCharge', (route) => route.abort());
    await page.getByRole('button', { name: /^Remove / }).click();
    await answer(page, 'Yes');
    await expect(page.getByText("The server can't be reached")).toBeVisible();
    // The removal wasn't saved, so the line has to be on the page still.
    await expect(page.getByRole('button', { name: /^Remove / })).toBeVisible();
    await button(page, 'Delete').click();
    await answer(page, 'Invoice Only');
    await expect(page).toHaveURL(/invoices$/);
    // The invoice is gone, and no share may go on pointing to it.
    expect([invoices(store).get(id), shares(store).by('invoiceId', id)]).toEqual([undefined, []]);
  });
});

// Two users have the same unsent invoice open. The second to send it must learn about the first.
test('before sending an invoice that a colleague has just sent, the user is asked', async ({
  page,
  server,
  signedInAs,
  elsewhereAs,
}) => {
  const { store } = server.local;
  // An empty or void invoice wouldn't do, so one with an amount to pay is chosen.
  const invoice = invoices(store).find(({ sentOn, isVoid, total }) => !sentOn && !isVoid && total > 0)!;
  const at = `/main/invoices/${invoice.id}`;
  await signedInAs('manager@demo.test', { at });
  const colleague = await elsewhereAs('admin@demo.test', { at });
  const send = (of: Page) => of.locator('section').getByRole('button', { name: 'Send', exact: true }).click();
  const go = (of: Page) => button(of.getByRole('dialog'), 'Send').click();
  // Both open the message before either sends it. That way the colleague's page can't know of the
  // first letter.
  for (const of of [page, colleague]) {
    await send(of);
    await button(of.getByRole('dialog'), 'Send').waitFor();
  }
  await go(page);
  await page.locator('app-guest-message-result').waitFor();
  const times = () => invoices(store).get(invoice.id)!.sentMessages.length;
  // The colleague has the message open, and the page behind it still shows "Unbilled".
  await go(colleague);
  await expect(colleague.locator('app-confirm')).toContainText('sent this invoice on');
  // "No" leaves the dialog open and sends nothing, so the count stays at 1 and the colleague can
  // press "Send" again.
  await answer(colleague, 'No');
  expect(times()).toBe(1);
  await go(colleague);
  await answer(colleague, 'Yes');
  await colleague.locator('app-guest-message-result').waitFor();
  expect(times()).toBe(2);
});

test('the journey shows the text of an invoice mail, without the lines of the invoice', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  // Puts a charge on a new invoice, so that the mail has at least one line that could show up in
  // the journey.
  const item = nightsToBill(store);
  const id = invoiceFor(store, item);
  await signedInAs('manager@demo.test', { at: `/main/invoices/${id}` });
  await page.locator('section').getByRole('button', { name: 'Send', exact: true }).click();
  await button(page.getByRole('dialog'), 'Send').click();
  await page.locator('app-guest-message-result').waitFor();
  await page.goto(`/main/records/guest/${item.stayId}`);
  // The mail is recognised by the name of its attachment. It shows the greeting, but not the table
  // with its "Amount" heading.
  const mail = page.locator('app-message-body', { hasText: `Invoice ${id}.pdf` });
  await expect(mail).toContainText('Kind regards');
  await expect(mail).not.toContainText('Amount');
});

test('a template that needs a payee gets the one that the user has chosen, in any order', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const payee = contacts(store).find(({ email, customerId }) => Boolean(email) && customerId === 1)!;
  // The guest of the stay must be somebody other than the payee, otherwise the test couldn't tell
  // which of them was used.
  const stay = stays(store).find(({ contactId, statusFlag }) => contactId !== payee.id && statusFlag !== 4)!;
  await signedInAs('manager@demo.test', { at: '/main/invoices/items' });
  await button(page, 'New Item').click();
  const dialog = page.getByRole('dialog');
  // The template comes first, while neither a payee nor a record has been chosen.
  await choose(dialog, 'From Template', 'Monthly Rent');
  await expect(dialog.getByText('Nothing to choose yet')).toBeVisible();
  const chosen = dialog.getByRole('combobox', { name: 'Payee*' });
  await chosen.fill(payee.email!);
  await page.getByRole('option', { name: payee.email! }).click();
  // The record is chosen after the payee and brings its own guest. This must not replace the
  // payee.
  await dialog.getByLabel('Assigned Record').fill(stay.confirmationNumber);
  await page.getByRole('option', { name: personName(contactOf(store, stay)) }).click();
  const financial = dialog.getByRole('combobox', { name: 'Financial Payee' });
  await expect(financial).toContainText('The payee below');
  // Opens the choices to see that the guest of the stay is offered too. Escape closes them without
  // a change.
  await financial.press('Enter');
  await expect(page.getByRole('option', { name: personName(contactOf(store, stay)) })).toBeVisible();
  await page.keyboard.press('Escape');
  await button(dialog, 'Apply').click();
  await expect(dialog.getByLabel('Base Price')).toHaveValue('2850.00');
  await expect(chosen).toHaveValue(new RegExp(payee.email!));
});

test('the list keeps its filter, and an invoice is paid from its row', async ({ page, server, signedInAs }) => {
  // An invoice that is paid in part, so there is a rest to pay.
  const { id } = invoices(server.local.store).find(({ paid, total }) => paid > 0 && paid < total)!;
  await signedInAs('manager@demo.test', { at: '/main/invoices' });
  // The search starts on the second page of 50 invoices. Its result has a single row and must
  // still be found.
  await button(page, 'Next page').click();
  await expect(page.locator('app-pager')).toContainText('51 –');
  await button(page, 'Filter').click();
  await page.getByLabel('Invoice Id').fill(String(id));
  await button(page, 'Search').click();
  await expect(button(page, 'Filter (1)')).toBeVisible();
  await page.reload();
  // A list with one text demands exactly one status on the page, so after the reload the filter is
  // still in force.
  await expect(page.locator('app-invoice-status')).toHaveText(['Past Due']);

  await button(page, `Pay invoice ${id}`).click();
  const byCard = page.getByLabel('Pay via Stripe');
  await expect(byCard).toBeChecked();
  await page.getByLabel('Payment Method').click();
  await page.getByRole('option', { name: 'Cash' }).click();
  // Cash can't be paid by card, so choosing it has to clear the box that was ticked at the start.
  await expect(byCard).not.toBeChecked();
  await button(page, 'Pay Full').click();
  await expect(page.locator('app-invoice-status')).toHaveText(['Paid']);
  await expect(page.getByRole('cell', { name: '$0.00' })).toBeVisible();
});

test('a stay opens from the list of invoices', async ({ page, signedInAs }) => {
  await signedInAs('manager@demo.test', { at: '/main/invoices' });
  await page.locator('td.stays a').first().click();
  await expect(page).toHaveURL(/records\/guest\/\d+$/);
  await expect(page.locator('app-record-header')).toBeVisible();
});

// Shortens the same stay twice. The first time the user refuses to adjust the charge, the second
// time they agree.
test('when a guest leaves early, Enter shortens the charge for the room, and after "No" the user reads that it is too long', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const item = nightsToBill(store);
  await signedInAs('manager@demo.test', { at: `/main/records/child/${item.stayId}` });
  await openPayments(page);
  const listed = page.locator('app-record-payments');
  await expect(listed).toContainText(shownMoney(item.price));
  const results = page.getByRole('dialog', { name: 'Results' });
  await button(page, 'Primary View Details').click();
  // Enter saves the new number of nights. The question that follows has its focus on "Yes", so
  // another Enter would agree.
  const leaveAfter = async (nights: number) => {
    await page.getByLabel('Number of Nights').fill(String(nights));
    await page.keyboard.press('Enter');
    await expect(page.getByRole('heading', { name: 'Update Charges?' })).toBeVisible();
    await expect(button(page, 'Yes')).toBeFocused();
  };

  // One night less than billed. After "No" the stay is shorter, but the charge keeps its quantity,
  // and the user is told so.
  await leaveAfter(item.quantity! - 1);
  await answer(page, 'No');
  await expect(results).toContainText(`these charges are for more days: ${item.invoiceitemname}`);
  expect(invoiceItems(store).get(item.id)).toMatchObject({ quantity: item.quantity });
  await button(results, 'OK').click();

  // At least one night is left, because the item was chosen with more than two. A charge for 5
  // nights goes to 3 here, although the stay itself had already been cut to 4.
  const nights = item.quantity! - 2;
  await leaveAfter(nights);
  // Answers by keyboard, which works only because "Yes" has the focus.
  await page.keyboard.press('Enter');
  await expect(results).toContainText(`"${item.invoiceitemname}" is now`);
  expect(invoiceItems(store).get(item.id)).toMatchObject({ quantity: nights, price: nights * item.baseprice });
  // The list behind the dialog has to show the new amount without a reload.
  await expect(listed).toContainText(shownMoney(nights * item.baseprice));
});

test('when somebody who may not see charges extends a stay, the next user who opens its payments is asked for the price', async ({
  page,
  server,
  signedInAs,
  elsewhereAs,
}) => {
  const { store } = server.local;
  const item = nightsToBill(store);
  // Two nights more than are charged, so the change leaves nights without a price.
  const nights = item.quantity! + 2;
  await signedInAs('new@demo.test', { at: `/main/records/child/${item.stayId}` });
  await button(page, 'Primary View Details').click();
  const extend = async (to: number) => {
    await page.getByLabel('Number of Nights').fill(String(to));
    // Waits for the server's answer. Without it, the check for a dialog could pass before the stay
    // is even saved.
    const saved = page.waitForResponse('**/updateGuestDetails');
    await button(page, 'Save').click();
    await saved;
    // This user can't confirm a price, so no dialog opens.
    await expect(page.getByRole('dialog')).toHaveCount(0);
  };
  await extend(nights);

  // The manager didn't make the change, but is the first to open the payments with the right to
  // confirm a price.
  const manager = await elsewhereAs('manager@demo.test', { at: `/main/records/child/${item.stayId}` });
  await openPayments(manager);
  await expect(manager.getByRole('heading', { name: 'Update Charges?' })).toBeVisible();
  await answer(manager, 'Yes');
  await expect(manager.getByRole('dialog')).toContainText(`"${item.invoiceitemname}" is now`);
  // After the answer the charge covers the new nights at its old base price.
  expect(invoiceItems(store).get(item.id)).toMatchObject({ quantity: nights, price: nights * item.baseprice });

  // Charges on an invoice aren't adjusted. The user reads which nights aren't billed, until they press "OK".
  const invoiceId = invoices(store).find(({ paid }) => !paid)!.id;
  // Moves the charge onto an unpaid invoice directly in the store, then the stay is extended by
  // one more night.
  for (const { id } of shares(store).by('invoiceitemId', item.id)) shares(store).update(id, { invoiceId });
  await extend(nights + 1);
  // The order matters: "Later" brings the message back after the next reload, while "OK" settles
  // it for good.
  for (const choice of ['Later', 'OK']) {
    await manager.reload();
    await expect(manager.locator('app-confirm')).toContainText('the stay lasts until');
    await answer(manager, choice);
  }
  // Once the user has confirmed with "OK", the stay is no longer marked as having an open price.
  await expect(manager.getByText('Price open')).toHaveCount(0);
});

// The charge is for one night more than the stay. Paying it is possible only after a question, and
// correcting it removes the question.
test('a full payment for more nights than the guest stays is questioned, until the charge is corrected', async ({
  page,
  server,
  signedInAs,
  elsewhereAs,
}) => {
  const { store } = server.local;
  const item = nightsToBill(store);
  const id = invoiceFor(store, item);

  // The manager has opened the list before the stay was changed.
  const manager = await elsewhereAs('manager@demo.test', { at: '/main/invoices' });
  // Makes sure the list has been loaded before the stay changes, so the manager's page is out of
  // date.
  await expect(manager.getByRole('row', { name: String(id) })).toBeVisible();

  await signedInAs('new@demo.test', { at: `/main/records/child/${item.stayId}` });
  await button(page, 'Primary View Details').click();
  // Done by a user who may not see charges, so nobody is asked about the price at this point.
  await page.getByLabel('Number of Nights').fill(String(item.quantity! - 1));
  const saved = page.waitForResponse('**/updateGuestDetails');
  await button(page, 'Save').click();
  await saved;

  // Pays the whole invoice in cash from its row. The test uses it before and after the correction.
  const payFull = async () => {
    await button(manager, `Pay invoice ${id}`).click();
    await choose(manager, 'Payment Method', 'Cash');
    await button(manager, 'Pay Full').click();
  };
  await payFull();
  await expect(manager.locator('app-confirm')).toContainText('later days');
  await answer(manager, 'No');
  // "No" must not book anything.
  expect(invoices(store).get(id)!.paid).toBe(0);
  await manager.reload();
  // The hint is also part of the row once the list has been loaded again.
  await expect(manager.getByRole('row', { name: String(id) })).toContainText('later days');

  await manager.goto(`/main/records/child/${item.stayId}`);
  await openPayments(manager);
  await answer(manager, 'Correct the Charge');
  await button(manager.getByRole('dialog'), 'Save').click();
  await expect(manager.getByText('Price open')).toHaveCount(0);
  // Read after the correction, so this is the smaller total that the payment has to match.
  const total = shownMoney(invoices(store).get(id)!.total);
  expect(invoiceItems(store).get(item.id)).toMatchObject({ quantity: item.quantity! - 1 });

  await manager.goto('/main/invoices');
  await payFull();
  // The payment form is a second row with this name until the payment is booked.
  await expect(manager.getByRole('row', { name: String(id) }).first()).toContainText('Paid');
  // Compared as shown amounts, so tiny differences between two sums of decimals don't matter.
  expect(shownMoney(invoices(store).get(id)!.paid)).toBe(total);
});

// The correction has to reach the list of open amounts that is already on the screen.
test('who ends a stay early reads once what its invoice bills too much, and then what is left to pay', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const item = nightsToBill(store);
  const today = todayOf(store, item.customerId);
  // Arrived yesterday and due to leave in two days, which makes three nights. Ending the stay
  // today leaves one, so two nights are billed too much.
  const [arrival, departure] = [-1, 2].map((days) => dayPlus(today, { days })) as [string, string];
  stays(store).update(item.stayId!, { arrival, departure, statusFlag: StayStatus.checkedIn, contactId: item.payeeId! });
  const price = 3 * item.baseprice;
  // Item and share get the same price for these three nights. The amounts must be in place before
  // the invoice is made from them.
  invoiceItems(store).update(item.id, { startdate: arrival, enddate: departure, quantity: 3, price });
  const [share] = shares(store).by('invoiceitemId', item.id);
  shares(store).update(share!.id, { price });
  const id = invoiceFor(store, item);

  await signedInAs('manager@demo.test', { at: `/main/records/child/${item.stayId}` });
  await openPayments(page);
  await choose(page, 'Guest Status', 'Checked Out');
  await button(page, 'Save status').click();
  await answer(page, 'End the stay today');
  // The warning opens above the results. The results name only the unpaid invoice, so the user
  // doesn't read about the later days twice.
  await expect(page.locator('app-confirm')).toContainText('later days');
  const results = page.getByRole('dialog', { name: 'Results' });
  await expect(results).toContainText(`on invoice ${id} is not paid yet`);
  await expect(results).not.toContainText('later days');
  await answer(page, 'Correct the Charge');
  // Two dialogs are open, and the form for the charge is the last of them.
  await button(page.getByRole('dialog').last(), 'Save').click();
  // Saving closes the form but leaves the results, which now have to show the lowered total.
  await expect(page.getByRole('dialog')).toHaveCount(1);
  await expect(results).toContainText(`${shownMoney(invoices(store).get(id)!.total)} on invoice ${id}`);
});

test('"Add All" takes the payee whom the matching charges of all pages have in common', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  // Reads the charges without an invoice anew at each call, since the test changes them and
  // expects none at the end.
  const unbilled = () => shares(store).by('invoiceId', null);
  const [share] = unbilled();
  const item = invoiceItems(store).get(share!.invoiceitemId)!;
  // Adds 100 copies for the same payee. They push the charges of other payees off the first page,
  // so looking at that page alone would give the wrong answer.
  for (let more = 0; more < 100; more++) {
    const { id: invoiceitemId } = invoiceItems(store).insert({ ...item, id: undefined });
    shares(store).insert({ ...share!, id: undefined, invoiceitemId });
  }
  await signedInAs('manager@demo.test', { at: '/main/invoices/new' });
  const addAll = button(page, 'Add All');
  await expect(addAll).toBeEnabled();
  // Only the later pages have charges of other payees.
  expect(await pressImpatiently(addAll, '**/getCustomerInvoiceItems')).toBe(1);
  await expect(page.getByText('Please select a payee')).toBeVisible();
  // While the payee is open, no line may have been put on the invoice.
  await expect(page.locator('app-invoice-lines').getByRole('button')).toHaveCount(0);

  const { payeeId } = share!;
  const { firstName, lastName, email } = contacts(store).get(payeeId)!;
  const payee = page.getByLabel('Payee').last();
  // Here the user names a payee, but some charges belong to others. The console asks before it
  // puts them all on one invoice.
  await payee.fill(email!);
  await addAll.click();
  const question = page.getByRole('dialog', { name: 'Add All' });
  await expect(question).toContainText(`Put all on the invoice of ${firstName} ${lastName}?`);
  await button(question, 'No').click();
  // Emptied again, so that the payee has to come from the charges themselves.
  await payee.fill('');

  // Now all charges have one payee, and the invoice is made without a question.
  for (const { id } of unbilled()) shares(store).update(id, { payeeId });
  await addAll.click();
  await expect(page.getByText('Invoice Added')).toBeVisible();
  expect(unbilled()).toEqual([]);
  expect([...invoices(store).all()].at(-1)).toMatchObject({ payeeId });
});

test('"Add All" applies a filter for which nobody has pressed "Search" yet', async ({ page, server, signedInAs }) => {
  const { store } = server.local;
  const { payeeId } = shares(store).by('invoiceId', null)[0]!;
  await signedInAs('manager@demo.test', { at: '/main/invoices/new' });
  const payee = page.getByLabel('Payee').first();
  // A name that is typed but not chosen from the options is no valid filter. Ignoring it would
  // bill the charges of everybody.
  await payee.fill('nobody');
  await button(page, 'Add All').click();
  await expect(page.getByText('Please check the filter')).toBeVisible();
  const { email } = contacts(store).get(payeeId)!;
  await payee.fill(email!);
  // The filter is set, but "Search" isn't pressed, so the page still lists the unfiltered charges.
  await page.getByRole('option', { name: email! }).click();
  await button(page, 'Add All').click();
  await expect(page.getByText('Invoice Added')).toBeVisible();
  const { id } = [...invoices(store).all()].at(-1)!;
  // The set has a single payee, so no charge from outside the filter got onto the invoice.
  expect(
    new Set(
      shares(store)
        .by('invoiceId', id)
        .map((share) => share.payeeId),
    ),
  ).toEqual(new Set([payeeId]));
});

// Creating the invoice takes the user through another page and back. Neither may remain in the
// history as an extra step.
test('after "New Invoice" on a stay, a single "Back" leaves the stay', async ({ page, server, signedInAs }) => {
  const stay = `/main/records/guest/${nightsToBill(server.local.store).stayId}`;
  await signedInAs('manager@demo.test', { at: '/main/invoices' });
  // The list of invoices is now the entry before the stay, and the one that "Back" has to reach.
  await page.goto(stay);
  await openPayments(page);
  await page.getByRole('checkbox', { name: /\$/ }).first().check();
  await button(page, 'Add Charges to Invoice').click();
  await choose(page, 'Invoice', 'New Invoice');
  await button(page, 'Add').click();
  await button(page, 'Submit').click();
  await page.waitForURL(`**${stay}`);
  // The user returns to the stay with its payments open, as they left it.
  await expect(button(page, 'Close Payments')).toBeVisible();
  await page.goBack();
  await expect(page).toHaveURL(/\/main\/invoices$/);
});

test('after billing a whole page of charges, the user gets all the next ones', async ({ page, server, signedInAs }) => {
  const { store } = server.local;
  const [share] = shares(store).by('invoiceId', null);
  const item = invoiceItems(store).get(share!.invoiceitemId)!;
  // With 250 more charges there are several pages of 100, and billing the first leaves others
  // behind.
  for (let more = 0; more < 250; more++) {
    const { id: invoiceitemId } = invoiceItems(store).insert({ ...item, id: undefined });
    shares(store).insert({ ...share!, id: undefined, invoiceitemId });
  }
  // A payee with a credit gets no invoice, so the charge stays in the list.
  const payeeId = contacts(store).find(({ id, customerId }) => customerId === 1 && id !== share!.payeeId)!.id;
  // The price of -10 makes this payee's sum a credit.
  shares(store).update(share!.id, { payeeId, price: -10 });
  await signedInAs('manager@demo.test', { at: '/main/invoices/items' });
  await button(page, 'Select All').click();
  await button(page, 'Invoice Selected').click();
  await expect(page.getByText('1 invoice created')).toBeVisible();
  // The list counts charges, but a charge may have several shares. The set counts each charge
  // once.
  const left = new Set(
    shares(store)
      .by('invoiceId', null)
      .map(({ invoiceitemId }) => invoiceitemId),
  ).size;
  // The billed charges have left the list, and later ones have moved up. The next page therefore
  // starts at 1. Starting at 101 would skip charges that the user has never seen.
  await button(page, 'Next page').click();
  await expect(page.locator('app-pager')).toContainText(`1 – 100 of ${left}`);
});

test(`the search finds an invoice on any page, and doesn't say "none" while more pages may follow`, async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  // Takes the first invoice in the store as the oldest. It must not be on the first page of the
  // list.
  const [oldest] = invoices(store).by('customerId', 1);
  const [{ id: companyId, companyname }] = companies(store).by('customerId', 1) as [Company];
  // Gives the payee a company, so that the invoice can also be searched by the company's name.
  const { firstName, lastName } = contacts(store).update(oldest!.payeeId, { companyId });
  await signedInAs('manager@demo.test', { at: '/main/invoices' });
  const search = page.getByLabel('Filter Invoices');
  const found = page.getByRole('cell', { name: String(oldest!.id), exact: true });
  // One heading row and 50 invoices.
  await expect(page.getByRole('row')).toHaveCount(51);
  await expect(found).toBeHidden();
  const { total } = oldest!;
  // The name in small letters, the company, the amount as shown and the amount as a plain number
  // must each find the invoice.
  for (const text of [`${firstName} ${lastName}`.toLowerCase(), companyname, shownMoney(total), total.toFixed(2)]) {
    await search.fill(text);
    await expect(found).toBeVisible();
    // Clearing the field hides the invoice again, so the next text can't pass on the result of the
    // one before.
    await search.fill('');
    await expect(found).toBeHidden();
  }

  // Adds page 1 to requests that don't name a page. A page in the request comes later in the
  // object and wins. So the console gets one page at a time and can't search the whole list.
  await page.route('**/getCustomerInvoices', (route) =>
    route.continue({ postData: JSON.stringify({ page: 1, ...(route.request().postDataJSON() as object) }) }),
  );
  await page.reload();
  await search.fill(String(oldest!.id));
  // The invoice isn't on this page, but the console may not claim that there is none.
  await expect(page.getByText('Search and order work on this page only')).toBeVisible();
  // The search text stays in force when the page changes, and the oldest invoice is on the last
  // one.
  await button(page, 'Last page').click();
  await expect(found).toBeVisible();
});
