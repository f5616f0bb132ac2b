/*
 * Checks what happens when two people work on the same record and one of them acts on a page that
 * is out of date. The usual course is to load a page, change the record in the store behind its
 * back, and then act on the page. The colleague's step has to come after the load, or there would
 * be no conflict. Depending on the case, both changes must survive, or the action must be refused
 * and succeed on a second try, once the user has seen the new state.
 */
import type { Page, Route } from '@playwright/test';

import { expenseLines, expenses } from '../server/areas/expenses/expenses.service.ts';
import { serviceItemOptions, serviceItems } from '../server/areas/guest-services/services.service.ts';
import { invoiceItems, invoices, shares } from '../server/areas/invoices/invoices.service.ts';
import { scheduleLinks } from '../server/areas/invoices/schedules/schedules.service.ts';
import { buildings, listValues } from '../server/areas/labels/labels.service.ts';
import { discountTemplates, rates } from '../server/areas/rates/rates.service.ts';
import { stays } from '../server/areas/records/records.service.ts';
import { rooms } from '../server/areas/rooms/rooms.service.ts';
import type { Store } from '../server/platform/store.ts';
import { shownMoney } from '../src/app/shared/money/money.model.ts';
import { expect, test } from './console.ts';
import { button, choose, pause } from './controls.ts';

/**
 * One conflict for the table below. The steps run in the order open, colleague, user, so the page
 * has loaded the old state before the store changes.
 */
interface Case {
  /**
   * The path below /main/. It also names the test step and appears in the message if the stored
   * record doesn't match.
   */
  at: string;
  /** Opens what the user sees before the colleague saves. */
  open?(page: Page): Promise<unknown>;
  colleague(store: Store): unknown;
  user(page: Page): Promise<unknown>;
  done: string;
  stored(store: Store): unknown;
  /**
   * The fields that the record must have in the end, from the colleague's change as well as the
   * user's.
   */
  both: Record<string, unknown>;
}

test('a change in an open list keeps what a colleague has saved since it was loaded', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const dialog = page.getByRole('dialog');
  // Starts from status 1, so that the colleague's change to 2 is a real one and would be noticed
  // if the page wrote the old value back.
  const expense = expenses(store).find((expense) => expense.customerId === 1 && expense.entryStatusId === 1)!;
  const [line] = expenseLines(store).by('journalId', expense.id);
  // Gives the expense a text by which its row can be found on the page.
  expenseLines(store).update(line!.id, { entryDetails: 'New boiler' });
  const option = serviceItemOptions(store).find(({ customerId }) => customerId === 1)!;
  const service = serviceItems(store).get(option.serviceItemId)!;
  const roomsIn = (id: number) => rooms(store).filter(({ labels }) => labels.some(({ valuelist }) => valuelist === id));
  // Needs at least two rooms, because the colleague moves the default from the first to the
  // second.
  const building = buildings(store, 1).find(({ id }) => roomsIn(id).length > 1)!;
  const [first, second] = roomsIn(building.id).map(({ id }) => id);
  // Sets the starting point: the first room is the default when the page loads, so its checkbox is
  // ticked.
  listValues(store).update(building.id, { baseRoomId: first });

  const invoice = invoices(store).find((invoice) => invoice.customerId === 1 && !invoice.isVoid && !invoice.sentOn)!;
  const { stayId } = scheduleLinks(store).get(1) as { stayId: number };

  // Matches a checkbox only while it is ticked. It is looked up anew at each use, so it can be
  // defined before the page is open.
  const isDefault = page.getByRole('checkbox', { name: 'Widget Default', checked: true });

  const cases: Case[] = [
    {
      at: 'invoices/expenses/list',
      open: () => page.getByLabel(/^Select New boiler/).check(),
      colleague: () => expenses(store).update(expense.id, { entryStatusId: 2, entryComment: 'From a colleague' }),
      user: async () => {
        await button(page, 'Group Actions').click();
        // Takes whichever payment method matches first. For this reason, the expected value below
        // is any number rather than a certain ID.
        await choose(dialog, 'Payment Method', /./);
        await button(dialog, 'Update Expenses').click();
      },
      done: 'Selected Expenses Updated',
      stored: () => expenses(store).get(expense.id),
      both: { entryStatusId: 2, entryComment: 'From a colleague', paymentmethodId: expect.any(Number) as unknown },
    },
    {
      at: 'administration/services',
      // Goes as far as the edit form of the option, which then holds the old value while the
      // colleague stores 77. Saving the availability must not send that old value back.
      open: async () => {
        await button(page, service.ServiceName).click();
        await dialog.getByRole('button', { name: /^Options/ }).click();
        await button(dialog, 'Edit').first().click();
      },
      colleague: () => serviceItemOptions(store).update(option.id, { value: 77 }),
      user: async () => {
        await choose(dialog, 'Option Availability', 'Not Available');
        await button(dialog, 'Update Option').click();
      },
      done: 'option',
      stored: () => serviceItemOptions(store).get(option.id),
      both: { value: 77, isOptionAvailable: 0 },
    },
    {
      at: `administration/buildings/${building.id}`,
      open: async () => {
        await page.locator('app-building-rooms mat-expansion-panel-header').click();
        await isDefault.waitFor();
      },
      colleague: () => listValues(store).update(building.id, { baseRoomId: second }),
      // Unticks the default of the first room, which is what the page still shows. By now the
      // second room is the default, and this click must not clear it.
      user: () => isDefault.click(),
      done: '',
      stored: () => listValues(store).get(building.id),
      both: { baseRoomId: second },
    },
    {
      at: `invoices/${invoice.id}`,
      open: () => page.locator('mat-step-header', { hasText: 'Send' }).click(),
      colleague: () => invoices(store).update(invoice.id, { duedate: '2050-06-01' }),
      user: () => page.getByRole('switch', { name: "Don't Send Automatically" }).click(),
      done: 'Invoice Updated',
      // The user's click flips the switch, so the expected value is the opposite of what the
      // invoice had at the start: 0 if it was set, otherwise 1.
      stored: () => invoices(store).get(invoice.id),
      both: { duedate: '2050-06-01', manualSendOnly: invoice.manualSendOnly ? 0 : 1 },
    },
    {
      at: `records/guest/${stayId}`,
      open: async () => {
        await page
          .getByRole('button', { name: / Payments$/ })
          .first()
          .click();
        // The field is disabled at first. Waiting here makes sure that the stay is loaded before
        // the colleague changes it.
        await expect(page.getByRole('combobox', { name: 'Payment Term' })).toBeEnabled();
      },
      colleague: () => stays(store).update(stayId, { payeeId: 7 }),
      user: () => choose(page, 'Payment Term', 'Net 30'),
      done: 'Payment Term Updated',
      stored: () => stays(store).get(stayId),
      both: { payeeId: 7 },
    },
  ];
  await signedInAs('admin@demo.test');
  for (const { at, open, colleague, user, done, stored, both } of cases) {
    await test.step(at, async () => {
      await page.goto(`/main/${at}`);
      await open?.(page);
      colleague(store);
      // Has to be set up before the user acts, or a quick reply could be missed. It accepts the
      // reply to any POST request.
      const sent = page.waitForResponse((reply) => reply.request().method() === 'POST');
      await user(page);
      await sent;
      if (done) await expect(page.getByText(done).first()).toBeVisible();
      // Polls the store rather than the page, since the page could show the right values without
      // having saved them.
      await expect.poll(() => stored(store), at).toMatchObject(both);
    });
  }
});

test("when a colleague pays first, the user's input for another payment and the open amount are kept", async ({
  page,
  server,
  signedInAs,
  elsewhereAs,
}) => {
  const { store } = server.local;
  // The total above 500 leaves an open amount after the colleague's payment of 100.
  const open = invoices(store).find(
    (invoice) => invoice.customerId === 1 && !invoice.isVoid && !invoice.paid && invoice.total > 500,
  )!;
  const at = `/main/invoices/${open.id}`;
  await signedInAs('manager@demo.test', { at });
  const colleague = await elsewhereAs('admin@demo.test', { at });
  // Both windows open the form before anybody pays, so both offer the full amount.
  for (const window of [page, colleague]) {
    await window.locator('mat-step-header', { hasText: 'Invoice Payments' }).click();
    await choose(window, 'Payment Method', 'Cash');
  }
  await page.getByLabel('Note').fill('In an envelope');
  const form = colleague.getByRole('form', { name: 'Payment', exact: true });
  await form.getByLabel('Amount').fill('100');
  await button(colleague, 'Pay Invoice').click();
  await expect.poll(() => invoices(store).get(open.id)!.paid).toBe(100);

  // The page still wants to pay the full amount, of which 100 is paid already. The whole payment
  // is refused, rather than booked in part or in excess.
  await button(page, 'Pay Invoice').click();
  await expect(page.getByText('Nothing was booked').first()).toBeVisible();
  // For a total of 650, this gives "550.00". The amount is brought up to date, while the note that
  // the user typed stays.
  const rest = (open.total - 100).toFixed(2);
  await expect(page.getByRole('form', { name: 'Payment', exact: true }).getByLabel('Amount')).toHaveValue(rest);
  await expect(page.getByLabel('Note')).toHaveValue('In an envelope');
  await pause(page);
  await button(page, 'Pay Invoice').click();
  // The second try pays the rest, so the sum of both payments is exactly the total.
  await expect.poll(() => invoices(store).get(open.id)!.paid).toBe(open.total);
});

test('a charge that a colleague has billed in the meantime can be removed from a new invoice', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  await signedInAs('manager@demo.test', { at: '/main/invoices/new' });
  // Takes a charge with one digit before the comma: "$1,250.00" matches, but "$950.00" and
  // "$12,500.00" don't.
  const add = page.getByRole('button', { name: /^Add \$\d,/ }).first();
  await add.click();
  // The second charge keeps the invoice from being empty after the first one is removed below.
  await add.click();
  const lines = page.locator('app-invoice-lines');
  const taken = await lines.locator('tbody tr').first().innerText();
  await page.locator('section').getByRole('combobox', { name: 'Payee' }).fill('felix abernathy');
  await page.getByRole('option', { name: 'Felix Abernathy' }).click();
  const open = invoices(store).find((invoice) => invoice.customerId === 1 && !invoice.isVoid && !invoice.sentOn)!;
  // Finds the stored charge behind the first line of the page. Among those without an invoice,
  // both the name and the formatted price have to occur in the text of the row.
  const share = shares(store)
    .by('invoiceId', null)
    .find(({ chargename, price }) => taken.includes(chargename) && taken.includes(shownMoney(price)))!;
  shares(store).update(share.id, { invoiceId: open.id });

  await button(page, 'Submit').click();
  await expect(page.getByText(`is on invoice ${open.id} already`)).toBeVisible();
  // The first line is the one that was billed elsewhere. With it gone, the rest can be submitted
  // without choosing the payee again.
  await lines
    .getByRole('button', { name: /^Remove/ })
    .first()
    .click();
  await button(page, 'Submit').click();
  await expect(page.getByText('Invoice Added')).toBeVisible();
});

test('an invoice that a colleague has voided is no longer offered for the refused charge', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const { stayId } = scheduleLinks(store).get(1) as { stayId: number };
  // Looks for a charge of this stay on an invoice that is not sent. For a charge without an
  // invoice, the lookup finds nothing, and undefined is not equal to null, so it is passed over.
  const share = shares(store).find((share) => {
    const invoice = invoices(store).get(share.invoiceId ?? 0);
    return invoice?.sentOn === null && invoiceItems(store).get(share.invoiceitemId)!.stayId === stayId;
  })!;
  // Takes the charge off its invoice, so that the page offers it for adding again.
  shares(store).update(share.id, { invoiceId: null });
  await signedInAs('manager@demo.test', { at: `/main/records/guest/${stayId}` });
  await button(page, 'Open Payments').click();
  await page.getByRole('checkbox', { name: share.chargename }).check();
  await button(page, 'Add Charges to Invoice').click();
  const field = page.getByRole('combobox', { name: 'Invoice', exact: true });
  // Picks an option with an amount in brackets, which stands for an existing invoice.
  await choose(page, 'Invoice', /\(\$/);
  invoices(store).update(share.invoiceId!, { isVoid: true });
  await button(page, 'Add').click();
  await expect(page.getByText('is void')).toBeVisible();
  // After the refusal, the field must let go of the voided invoice, whose amount it would
  // otherwise still show.
  await expect(field).not.toContainText('$');
});

test("an expense that a colleague has changed in the meantime can't be reviewed or deleted unseen", async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const expense = expenses(store).find((expense) => expense.customerId === 1 && expense.entryStatusId === 2)!;
  const [line] = expenseLines(store).by('journalId', expense.id);
  expenseLines(store).update(line!.id, { entryDetails: 'New boiler' });
  // Clears the review, so that the row offers the button for it.
  expenses(store).update(expense.id, { review: null });
  await signedInAs('admin@demo.test', { at: '/main/invoices/expenses/list' });
  const row = page.getByRole('row', { name: /New boiler/ });
  // The row has to be on the page before the amount changes; otherwise the user would see the new
  // amount from the start.
  await row.waitFor();
  expenses(store).update(expense.id, { totalAmt: 4321 });
  // The page shows the old amount at this click, so the review is refused and the row brought up
  // to date. The second click concerns the amount that is now visible, and goes through.
  await row.getByRole('button', { name: 'Review and Sync' }).click();
  await expect(page.getByText('A colleague has changed this')).toBeVisible();
  await expect(row).toContainText('$4,321.00');
  expect(expenses(store).get(expense.id)!.review).toBeNull();
  await row.getByRole('button', { name: 'Review and Sync' }).click();
  await expect(row).toContainText('Reviewed');

  // The same conflict for deleting. Even the confirmation with "Yes" doesn't help, because it was
  // given for an amount that is out of date.
  expenses(store).update(expense.id, { totalAmt: 1234 });
  await row.getByRole('button', { name: /^Actions for/ }).click();
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  await button(page, 'Yes').click();
  await expect(row).toContainText('$1,234.00');
  expect(expenses(store).get(expense.id)).toBeDefined();
});

test('the rate grid stores only confirmed changes', async ({ page, server, signedInAs }) => {
  const { store } = server.local;
  await signedInAs('manager@demo.test', { at: '/main/manage/rates' });
  const dialog = page.getByRole('dialog');
  await page.getByRole('button', { name: 'Choose a filter' }).click();
  await dialog.getByLabel('Start date').fill('3/1/2050');
  await dialog.getByLabel('End date').fill('3/31/2050');
  await choose(dialog, 'Unit Type', 'Loft');
  await choose(dialog, 'Rate Type', 'Parking');
  await choose(dialog, 'Price Type', 'Daily');
  await button(dialog, 'Apply').click();
  await page.getByLabel('Select Lighthouse').check();
  await page.getByRole('button', { name: 'Add Rates' }).click();
  await expect(dialog.getByLabel('Rate Template Description')).toHaveValue('One car');
  await dialog.getByLabel('Price', { exact: true }).fill('18');
  await dialog.getByRole('button', { name: 'Save' }).click();
  const group = page.getByRole('row').filter({ hasText: 'Lighthouse' });
  const price = group.getByLabel('Rate', { exact: true });
  await expect(price).toHaveValue('18');
  // The start date serves as the key, as the steps below change only the end date, the price and
  // the template.
  const stored = () => rates(store).by('startdate', '2050-03-01');
  const ids = stored().map(({ id }) => id);

  // The store now has 30, while the grid still shows 18. The user then types 99 but saves only the
  // time frame, so 30 has to stay in the store and 99 in the field.
  for (const id of ids) rates(store).update(id, { price: 30 });
  await price.fill('99');
  await group.getByLabel('End date').fill('3/20/2050');
  await group.getByLabel('Save Time Frame').click();
  await expect(page.getByText('would no longer hold after Mar 20, 2050')).toBeVisible();
  await button(page, 'Yes').click();
  await expect(page.getByText('Rate Grid Updated')).toBeVisible();
  // Waits for the reloaded grid. Before that, the page doesn't know the colleague's price.
  await expect(page.getByRole('progressbar', { name: 'Loading' })).toHaveCount(0);
  expect(stored()[0]).toMatchObject({ enddate: '2050-03-20', price: 30 });
  await expect(price).toHaveValue('99');

  // The reverse case: the colleague moves the end date and the user saves only the price. Neither
  // may undo the other.
  for (const id of ids) rates(store).update(id, { enddate: '2050-03-25' });
  await group.getByLabel('Save Rate').click();
  await expect.poll(() => stored()[0]).toMatchObject({ enddate: '2050-03-25', price: 99 });

  // A colleague's newer price is replaced only after a warning.
  await expect(group.getByLabel('End date')).toHaveValue('03/25/2050');
  await price.fill('80');
  // Changes the price while the request is on its way, after the page has sent it but before the
  // server handles it. Only the server can notice this conflict.
  const colleagueFirst = (route: Route) => {
    for (const id of ids) rates(store).update(id, { price: 70 });
    return route.continue();
  };
  // Limited to one request, so that the second click on "Save Rate" meets no new change and may
  // replace the 70.
  await page.route('**/updateRates', colleagueFirst, { times: 1 });
  await group.getByLabel('Save Rate').click();
  await expect(page.getByText('Somebody else has just saved Rate')).toBeVisible();
  expect(stored()[0]).toMatchObject({ price: 70 });
  await group.getByLabel('Save Rate').click();
  await expect.poll(() => stored()[0]).toMatchObject({ price: 80 });

  // A price that is typed during a save is saved afterwards.
  await expect(page.getByRole('progressbar', { name: 'Loading' })).toHaveCount(0);
  const { promise: isTyped, resolve: letSave } = Promise.withResolvers<void>();
  // Holds the save back until the extra digit is typed, which makes sure that the typing falls
  // into the time of the save.
  await page.route('**/updateRates', (route) => isTyped.then(() => route.continue()), { times: 1 });
  await price.fill('60');
  const saving = page.waitForRequest('**/updateRates');
  await price.press('Enter');
  await saving;
  // The request has left with 60, and the field now reads 605. The store gets 60 first, and 605
  // only with the next save.
  await page.keyboard.type('5');
  letSave();
  await expect.poll(() => stored()[0]).toMatchObject({ price: 60 });
  await group.getByLabel('Save Rate').click();
  await expect.poll(() => stored()[0]).toMatchObject({ price: 605 });

  const [theirs, own] = discountTemplates(store).by('customerId', 1);
  await expect(page.getByRole('progressbar', { name: 'Loading' })).toHaveCount(0);
  await group.getByLabel('Units of Lighthouse').click();
  const unit = page.locator('app-rate-units tbody tr').first();
  await expect(unit.getByRole('combobox', { name: 'Discount Template' })).toBeVisible();
  // Gives the rates the colleague's template without telling the page, so the user's choice below
  // rests on an old state and is refused.
  for (const id of ids) rates(store).update(id, { discounttemplateId: theirs!.id });
  await choose(unit, 'Discount Template', own!.name);
  await expect(page.getByText('Somebody else has just saved "Discount Template of ')).toBeVisible();
  await unit.getByRole('button', { name: /^Show what is stored for Discount Template of \w/ }).click();
  await expect(unit.getByRole('combobox', { name: 'Discount Template' })).toContainText(theirs!.name);
  expect(stored()[0]).toMatchObject({ discounttemplateId: theirs!.id });
  // The user has now seen the stored template, so the same choice is accepted as a deliberate one.
  await choose(unit, 'Discount Template', own!.name);
  // The template was chosen for a single unit, so it is enough that one of the rates has it.
  await expect.poll(() => stored().some(({ discounttemplateId }) => discounttemplateId === own!.id)).toBe(true);
});
