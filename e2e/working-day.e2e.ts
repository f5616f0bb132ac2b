/*
 * Plays one guest's whole story through the console, from a lead's quote over booking, signing, a
 * task and an invoice to the reports. The steps share one page and build on each other: each
 * starts where the one before it left the page, so they can't be reordered or run alone. Results
 * are checked on the page, in the last letter sent to the guest, and in places directly in the
 * server's store. The helpers above the test cover the repeated work of opening panels, sending
 * messages and adding reports.
 */
import type { Locator, Page } from '@playwright/test';

import { invoices, payments } from '../server/areas/invoices/invoices.service.ts';
import { tasks } from '../server/areas/tasks/tasks.service.ts';
import { users } from '../server/platform/accounts.ts';
import { calendarOf, shownDay } from '../server/platform/days.ts';
import type { Right } from '../src/app/core/session/rights.model.ts';
import { TaskStatus } from '../src/app/tasks/task.model.ts';
import { expect, test } from './console.ts';
import { button, chooseByMouse, editorHasCome } from './controls.ts';

// A year without sample stays, so that the room is always free.
const year = new Date().getFullYear() + 5;
/**
 * The arrival is written month first, as the console's fields take it. The name must match the
 * first and last names typed for the lead, since links and report rows are found by it.
 */
const [arrival, guest, email] = [`06/02/${year}`, 'Quinn Quillfeather', 'quinn@example.test'];
const issue = 'A cot for the Quillfeathers';
const neededRights: Right[] = [
  'dashboard',
  'recordManager',
  'updateRecord',
  'recordJourney',
  'recordDeals',
  'taskManager',
  'invoices',
  'reports',
];

/** The button appears only while the mouse is on the panel's heading. */
async function showPanel(page: Page, name: string): Promise<void> {
  // The heading's button is called Open or Close depending on the panel's state, so either one is
  // accepted as the place to hover.
  await button(page, `Open ${name}`)
    .or(button(page, `Close ${name}`))
    .hover();
  await button(page, `Primary View ${name}`).click();
}

/**
 * Starts from a page that offers "Send a Message" and goes through preview and result. It returns
 * only when the result dialog is gone, so that the next click doesn't land on it.
 */
async function sendMessage(page: Page, message: string): Promise<void> {
  await chooseByMouse(page, 'Send a Message', message);
  await button(page, 'Send the message').click();
  await editorHasCome(page);
  await button(page.getByRole('dialog', { name: 'Message Preview' }), 'Send').click();
  const result = page.getByRole('dialog', { name: 'Message Result' });
  await expect(result).toContainText('Email sent');
  await button(result, 'Close').click();
  await expect(result).toBeHidden();
}

/**
 * Adds a report to the reports page and returns its group. `typed` maps field labels to values.
 * The title gets "My " in front, so the exact search at the end finds this report by its own
 * title.
 */
async function addReport(page: Page, name: string, typed: Record<string, string>): Promise<Locator> {
  const title = `My ${name}`;
  await button(page, 'Add').click();
  await page.getByRole('menuitem', { name: 'Add report' }).click();
  await chooseByMouse(page, 'Report', name);
  const dialog = page.getByRole('dialog');
  // Number fields have the role spinbutton and the others textbox, so each label is looked up as
  // both. Title is spread in last and would win over a Title in `typed`.
  for (const [label, value] of Object.entries({ ...typed, Title: title }))
    await dialog
      .getByRole('textbox', { name: label })
      .or(dialog.getByRole('spinbutton', { name: label }))
      .fill(value);
  await button(dialog, 'Save').click();
  await expect(dialog).toBeHidden();
  return page.getByRole('group', { name: title, exact: true });
}

test('a working day, from a quote to the reports', async ({ page, context, server, signedInAs }) => {
  const { store } = server.local;
  const desk = users(store).by('username', 'frontdesk@demo.test')[0]!;
  // The rights are written before signing in, as an object such as { dashboard: 1, invoices: 1 },
  // so the session starts with them.
  users(store).update(desk.id, { security: Object.fromEntries(neededRights.map((right) => [right, 1])) });
  await signedInAs(desk.username, { at: '/main/dashboard' });
  // These locators are resolved at each use, so the later steps can share them although the page
  // changes in between.
  const dialog = page.getByRole('dialog');
  const agreement = page.getByRole('article', { name: 'Parking Agreement', exact: true });
  const drawer = page.getByRole('navigation', { name: 'Areas' });
  const facts = page.locator('app-record-header dl');
  const entry = (text: string) => page.getByRole('article').filter({ hasText: text });

  await test.step('a lead gets a quote from the dashboard', async () => {
    await page.getByRole('checkbox', { name: 'Select B101' }).check();
    await button(page, 'Quote').click();
    await button(page, 'No').click();
    await page.getByLabel('First Name').fill('Quinn');
    await page.getByLabel('Last Name').fill('Quillfeather');
    await page.getByRole('textbox', { name: 'Email', exact: true }).fill(email);
    await page.getByLabel('Arrived On').fill(arrival);
    await page.getByLabel('Number of Nights').fill('14');
    await button(page, 'SUBMIT').click();

    const quote = page.getByRole('dialog', { name: 'Send Quote' });
    await quote.getByRole('button', { name: /^B101 - / }).click();
    await quote.getByRole('textbox', { name: 'Lease Rate' }).fill('2400');
    // Waiting for the mark to appear and then to go makes sure that the rate of 2400 is saved
    // before the message is written from the quote.
    await expect(quote.getByText('Unsaved')).toBeVisible();
    await button(quote, 'Submit').click();
    await expect(quote.getByText('Unsaved')).toBeHidden();
    await sendMessage(page, 'Rooms on offer');
    // `[^]*` also crosses line breaks, so the room and the price may stand on different lines of
    // the letter.
    expect(server.lastLetter(email)).toMatch(/B101[^]*2,400/);
    await button(quote, 'Close').click();
  });

  await test.step('the lead becomes a stay', async () => {
    // The dashboard is moved to the arrival day, years ahead, before the guest's link is looked
    // for there.
    await page.getByLabel('Start Date').fill(arrival);
    await page.getByLabel('Start Date').press('Enter');
    await page.getByRole('link', { name: new RegExp(`^${guest}, .*Open option`) }).click();
    await button(page, 'Open Options').click();
    await chooseByMouse(page, 'Status', 'Booked');
    await button(page, 'SUBMIT').click();
    // Booking gives the stay its confirmation number, a C and six digits, which the next step
    // reads from this header.
    await expect(facts).toContainText(/B101[^]*C\d{6}/);
    await expect(page.getByRole('combobox', { name: 'Guest Status' })).toHaveText('Reserved');
    await button(page, 'Close Options').click();
  });

  await test.step('the guest is sent a message and a document', async () => {
    await sendMessage(page, 'Welcome');
    // The number is taken from the page and then searched for in the letter, so the test needs no
    // fixed value.
    const [confirmation] = /C\d{6}/.exec(await facts.innerText())!;
    expect(server.lastLetter(email)).toContain(`Your confirmation number is ${confirmation}`);

    await showPanel(page, 'Documents');
    await button(page, 'Add Document').click();
    await chooseByMouse(page, 'Document', 'Parking Agreement');
    await editorHasCome(page);
    await chooseByMouse(page, 'Signer Message', 'Please sign');
    await button(dialog, 'Select the primary signer').click();
    await chooseByMouse(page, 'Add Signer From', 'Guest');
    await button(page, 'Add Signer').click();
    await button(page, 'Save + Send').click();
    await expect(agreement.getByLabel('Awaiting Signature')).toBeVisible();
  });

  await test.step('the guest signs on a phone', async () => {
    // The phone is a second page beside the console's, which stays open on the stay. That is how
    // the last line of this step can see the status change to Signed without a reload.
    const phone = await context.newPage();
    await phone.setViewportSize({ width: 360, height: 740 });
    // The address is cut out of the guest's last letter, which must therefore still be the one
    // with the document. The match ends at the first character that can't belong to the path, such
    // as a quotation mark.
    await phone.goto(/http\S+\/document\/[\w/-]+/.exec(server.lastLetter(email))![0]);
    await expect(phone.getByText('Room B101')).toBeVisible();
    await phone.getByLabel('License plate').fill('QQ 2400');
    const pad = phone.locator('canvas');
    // The signature is a line drawn with the mouse; the eight steps give the canvas movements
    // between its two ends.
    await pad.dragTo(pad, { sourcePosition: { x: 40, y: 40 }, targetPosition: { x: 200, y: 90 }, steps: 8 });
    await phone.getByLabel('Printed Name').fill(guest);
    // This is a native date field, which takes the ISO form: the same 2 June as the arrival.
    await phone.getByLabel("Today's Date").fill(`${year}-06-02`);
    await button(phone, 'Submit').click();
    await button(phone, 'OK').click();
    await expect(phone.getByText('QQ 2400')).toBeVisible();
    await phone.close();
    await expect(agreement.getByLabel('Signed', { exact: true })).toBeVisible();
  });

  await test.step('a request becomes a task, which is completed with its checklist', async () => {
    await showPanel(page, 'Journey');
    await button(page, 'Add Request').click();
    await page.getByRole('combobox', { name: 'Service' }).click();
    await page.getByRole('option', { name: 'Baby cot' }).click();
    await button(page, 'Submit').click();
    await button(entry('Baby cot'), 'More actions').click();
    await page.getByRole('menuitem', { name: 'Link Task' }).click();
    // The issue holds the guest's family name, by which the keyword report finds the task at the
    // end.
    await page.getByLabel('Issue').fill(issue);
    await chooseByMouse(page, 'Department', 'Front Desk');
    await chooseByMouse(page, 'Checklist', 'Departure Clean');
    // A task for a request with the time "now" has no due date yet.
    await page.getByLabel('Due Date').fill('3/5/2040');
    await page.getByLabel('Due Time').fill('10:00');
    await button(page, 'Add Task').click();
    await page.waitForURL('**/tasklog');

    await button(page, 'Start Task').click();
    await page.getByRole('tab', { name: 'Checklist' }).click();
    // Both questions have an answer called Yes, so each is looked for within its own group.
    for (const name of ['Linen changed?', 'All keys returned?'])
      await page.getByRole('group', { name }).getByText('Yes').click();
    await button(page, 'Submit').click();
    await expect(page.locator('app-past-results')).toContainText('Linen changed?');
    await page.getByRole('tab', { name: 'Log' }).click();
    await button(page, 'Complete').click();
    // The click returns before the server has saved, so the store is asked repeatedly. The array
    // with one member also demands that there is exactly one such task, and `orderId` shows its
    // link to the request.
    await expect
      .poll(() => tasks(store).by('issueDesc', issue))
      .toMatchObject([{ maintenancestatusId: TaskStatus.complete, orderId: expect.any(Number) }]);

    await button(page, 'Back').click();
    await button(entry('Baby cot'), 'Resolve').click();
    await expect(button(entry('Baby cot'), 'Resolve')).toBeHidden();
  });

  // The step hands on the stored invoice, whose total and id the payment and report steps need.
  const invoice = await test.step('charges are scheduled and invoiced', async () => {
    await showPanel(page, 'Payments');
    await button(page, 'Schedule Charges').click();
    await chooseByMouse(page, 'Template', 'Parking');
    await chooseByMouse(page, 'Schedule', 'Weekly');
    await button(page, 'SUBMIT').click();
    await button(entry('Weekly from arrival'), 'Create Charge').click();
    await page.locator('app-record-item').filter({ hasText: '$126.00 - Parking' }).getByRole('checkbox').check();
    await button(page, 'Add Charges to Invoice').click();
    await chooseByMouse(page, 'Invoice', 'New Invoice');
    await button(page, 'Add').click();
    await page.waitForURL('**/invoices/**');
    await button(page, 'Submit').click();
    await page.waitForURL('**/main/records/**');
    // The store is read only after the page has returned to the record; by then the new invoice is
    // saved, and it is the last one.
    const made = [...invoices(store).all()].at(-1)!;
    expect(made.price).toBe(126);

    await page.locator('app-record-item').getByRole('link', { name: 'View' }).click();
    await button(page.locator('section'), 'Send').click();
    await button(dialog, 'Send').click();
    await button(page.getByRole('dialog', { name: 'Message Result' }), 'Close').click();
    expect(server.lastLetter(email)).toContain('Please find your invoice attached');
    return made;
  });

  // Refunds are possible only for completely paid invoices.
  await test.step('the invoice is paid in two parts, and some of it is refunded', async () => {
    const status = page.locator('app-invoice-status');
    const payment = page.getByRole('form', { name: 'Payment', exact: true });
    for (const [amount, then] of [
      [50, 'Partially Paid'],
      [invoice.total - 50, 'Paid'],
    ] as const) {
      // The first round leaves part of the invoice open, the second pays exactly the rest: with a
      // total of 126, that would be 50.00 and then 76.00. Waiting for the status keeps the second
      // payment from starting before the first has counted.
      await chooseByMouse(page, 'Payment Method', 'Cash');
      await payment.getByLabel('Amount').fill(amount.toFixed(2));
      await button(page, 'Pay Invoice').click();
      await expect(status).toHaveText(then);
    }
    const refund = page.getByRole('form', { name: 'Refund' });
    await refund.getByLabel('Amount').fill('18');
    await refund.getByLabel('Note').fill('The garage was closed for a day');
    await button(page, 'Refund Amount').click();
    await button(page, 'No').click();
    await expect(page.getByText('$18.00 refunded')).toBeVisible();
  });

  await test.step('the reports show it all', async () => {
    await drawer.getByRole('link', { name: 'Reports' }).click();
    const arrivals = await addReport(page, 'Arrivals', { 'First Day': arrival, Days: '1' });
    await expect(arrivals.getByRole('row', { name: 'Quillfeather' })).toContainText('B101');
    const found = await addReport(page, 'Tasks by Keyword', { Keyword: 'Quillfeather' });
    await expect(found.getByRole('row', { name: issue })).toContainText('Complete');

    // The test may run over midnight, so it searches on the day of the refund.
    const { paymentdate } = payments(store).by('invoiceId', invoice.id).at(-1)!;
    // The stored time is turned into a day of the user's calendar and written as the report shows
    // it, so that it matches the row's name.
    const day = shownDay(calendarOf({ store, user: desk })(paymentdate));
    const paid = await addReport(page, 'Payments by Day', { Days: '2' });
    await button(paid, 'Show figures').click();
    await paid.getByRole('row', { name: day }).getByRole('button').first().click();
    // The guest has rows for the payments too; the negative amount picks out the refund.
    await expect(dialog.getByRole('row', { name: guest }).filter({ hasText: '-$18.00' })).toContainText('Cash');
  });
});
