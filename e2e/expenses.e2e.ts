/*
 * Drives the expense pages in a browser and compares what they show with the server's data. The
 * tests share that data with the running server through `server.local.store`: they prepare records
 * there, play the colleague who changes or deletes one while a page is open, and read the result
 * after a save. Such a change belongs between opening a form and saving it, because only then does
 * the page work with outdated data. The last test instead fails a request on purpose and uses
 * `eventsOf` to break and restore the event connection.
 */
import { readFileSync } from 'node:fs';

import { expenseLines, expenseLinks, expenses } from '../server/areas/expenses/expenses.service.ts';
import { stays } from '../server/areas/records/records.service.ts';
import { rooms } from '../server/areas/rooms/rooms.service.ts';
import { expect, test } from './console.ts';
import { button, choose, holdBack, pause } from './controls.ts';
import { eventsOf } from './events.ts';

// Los Angeles is behind UTC. A stored day such as 2031-03-01 that was parsed as midnight UTC would
// be shown there as February 28, so a mix of UTC and local days becomes visible in these tests.
test.use({ timezoneId: 'America/Los_Angeles' });

test('an expense with two lines is added once, edited without changing its amounts, and reviewed', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  // The size is kept because `Save` is pressed twice below. Only the first press may add an
  // expense, so the store must grow by exactly one.
  const before = expenses(store).size;
  await signedInAs('manager@demo.test', { at: '/main/invoices/expenses/new' });
  await choose(page, 'Expense for', 'Building');
  await page.getByRole('combobox', { name: 'Building', exact: true }).first().fill('Lighthouse');
  await page.getByRole('combobox', { name: 'Vendor', exact: true }).fill('Elevator');
  await button(page, 'Add Line').click();
  for (const [index, amount] of ['100', '20'].entries()) {
    const line = page.getByRole('group', { name: `Line ${index + 1}` });
    await line.getByLabel('Expense Description').fill('Roof repair');
    await choose(line, 'Rate Type', 'Repairs');
    await line.getByLabel('Amount').fill(amount);
  }
  await page.getByLabel('Tax', { exact: true }).first().fill('7.5');
  await page.getByLabel('Due Date').fill('3/1/2031');
  // The request has to be held before `Save` is pressed. The form can then be examined while its
  // answer is still missing, until `arrive` lets the request go on.
  const arrive = await holdBack(page, '**/createExpenses');
  await button(page, 'Save').click();
  // Input at this time would be lost.
  await expect(page.locator('section', { has: page.getByLabel('Comment') })).toHaveAttribute('inert');
  arrive();
  // The address gets the new id only after the first save. Waiting for it makes the second `Save`
  // an update of that expense instead of another new one.
  await expect(page).toHaveURL(/expenses\/\d+$/);
  await button(page, 'Save').click();
  await expect(page.getByText('Expense Saved')).toBeVisible();
  const { id } = expenses(store).find(({ totalAmt }) => totalAmt === 127.5)!;
  expect(expenses(store).size).toBe(before + 1);

  await page.getByRole('link', { name: 'Back' }).click();
  await button(page, 'Roof repair').click();
  await page.getByLabel('Payment Date').fill('3/2/2031');
  // A colleague writes a comment after the form was opened. The form still has the old comment, so
  // a save that sent back all its fields would erase the new one.
  expenses(store).update(id, { entryComment: 'From a colleague' });
  await button(page, 'Save').click();
  const row = page.getByRole('row', { name: /Roof repair/ });
  await row.getByRole('button', { name: 'Review and Sync' }).click();
  await expect(row).toContainText('by Marcus Oyelaran');
  expect(expenses(store).get(id)).toMatchObject({ totalAmt: 127.5, dueDate: '2031-03-01', paymentDate: '2031-03-02' });
  expect(expenses(store).get(id)!.entryComment).toBe('From a colleague');
  expect(
    expenseLines(store)
      .by('journalId', id)
      .map(({ amount, moduleId }) => [amount, moduleId]),
  ).toEqual([
    [100, 8],
    [20, 8],
  ]);

  // The row is still on the page when its expense disappears from the store. Its button therefore
  // asks for something that no longer exists, and the page must say so and remove the row.
  expenses(store).remove(id);
  await pause(page);
  await row.getByRole('button', { name: 'Review and Sync' }).click();
  await expect(page.getByText('A colleague has changed this')).toBeVisible();
  await expect(row).toBeHidden();
});

test('only the expenses that are selected on two pages are changed and exported', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const [model, room] = [expenses(store).find(({ moduleId }) => moduleId === 1)!, rooms(store).get(5)!];
  const [line] = expenseLines(store).by('journalId', model.id);
  // Each copy gets a new id, and its line points to that id through `journalId`. The numbers 0 to
  // 119 in the descriptions show later exactly which copies were changed. All copies have vendor
  // 2, so the filter for one vendor finds these 120 and nothing else.
  for (let index = 0; index < 120; index++) {
    const { id: journalId } = expenses(store).insert({ ...model, id: undefined, vendorId: 2 });
    expenseLines(store).insert({ ...line!, id: undefined, journalId, entryDetails: `Copy ${index}` });
  }
  await signedInAs('manager@demo.test', { at: '/main/invoices/expenses/list' });
  await button(page, 'Filter').click();
  await page.getByRole('combobox', { name: 'Vendor' }).fill('Northwind Consulting Europe');
  await button(page.getByRole('dialog'), 'Filter').click();
  await expect(page.getByRole('heading', { name: 'Expenses (120)' })).toBeVisible();

  // The newest copies come first, so this page holds the 100 copies from 119 down to 20, and the
  // next one the copies 19 to 0. Copy 3 would be number 101, which is too many.
  await page.getByLabel('Toggle All').click();
  await button(page, 'Next page').click();
  // The comma belongs to the label. Without it, "Select Copy 3" would also match the copies 30 to
  // 39.
  await page.getByLabel('Select Copy 3,').check();
  await expect(page.getByText('Too many Selected')).toBeVisible();
  await expect(button(page, 'Group Actions')).toBeDisabled();
  // On the second page this leaves only the 20 copies of that page selected and drops those of the
  // first page. With copy 119, which is added next, 21 are selected.
  await page.getByLabel('Toggle All').click();
  await button(page, 'Previous page').click();
  await page.getByLabel('Select Copy 119,').check();

  // The wait starts before the click, so that a quick download can't be missed. The file has one
  // line more than the 21 selected expenses.
  const download = page.waitForEvent('download');
  await button(page, 'Export Selected to CSV').click();
  expect(readFileSync(await (await download).path(), 'utf8').split('\n')).toHaveLength(22);

  await button(page, 'Group Actions').click();
  await choose(page, 'Assigned to', 'Room');
  await page.getByRole('dialog').getByRole('combobox', { name: 'Room' }).fill(room.LocationNumber);
  await page.getByRole('option').filter({ hasText: room.LocationNumber }).first().click();
  await button(page, 'Update Expenses').click();
  await expect(page.getByText('Selected Expenses Updated')).toBeVisible();
  const moved = expenseLines(store).filter(
    (other) => other.entryDetails.startsWith('Copy') && other.customerTabletid === room.id,
  );
  // `slice(5)` cuts off "Copy ", so "Copy 119" becomes 119. The numbers need a comparison of their
  // own, because the default order is that of texts and would put 119 before 2.
  expect(moved.map(({ entryDetails }) => Number(entryDetails.slice(5))).sort((a, b) => a - b)).toEqual([
    ...Array(20).keys(),
    119,
  ]);
  // The new assignment replaces the old one completely: the line gets another `moduleId` and no
  // longer points to a stay.
  expect(moved[0]).toMatchObject({ moduleId: 3, customerguestinstanceId: null });

  // No success is reported if nothing was entered, or if colleagues have deleted all selected expenses.
  await page.getByLabel('Select Copy 119,').check();
  await button(page, 'Group Actions').click();
  await button(page, 'Update Expenses').click();
  await expect(page.getByText('You entered nothing')).toBeVisible();
  await page.getByLabel('Select Copy 119,').check();
  await button(page, 'Group Actions').click();
  await page.getByLabel('Payment date').fill('3/2/2031');
  // The only selected expense is deleted while the dialog is open, so the update finds nothing
  // that it could change.
  expenses(store).remove(moved.find(({ entryDetails }) => entryDetails === 'Copy 119')!.journalId);
  await button(page, 'Update Expenses').click();
  await expect(page.getByText('Somebody has deleted this')).toBeVisible();
  await expect(page.getByLabel('Select Copy 119,')).toHaveCount(0);
});

test("a stay's expense is typed into its block, and another is made from its schedule", async ({
  page,
  server,
  signedInAs,
}) => {
  const stayId = expenseLinks(server.local.store).get(1)!.customerguestinstanceId!;
  await signedInAs('manager@demo.test', { at: `/main/records/guest/${stayId}` });
  await page
    .getByRole('button', { name: /Expenses/ })
    .first()
    .click();
  // The form and its buttons are looked for in this element only, because other parts of the
  // guest's page can have the same labels. `Save` and the answers to questions are looked for on
  // the whole page.
  const list = page.locator('app-expenses-list');
  await button(list, 'Add a New Expense').click();
  await list.getByLabel('Description').fill('Birthday cake');
  await choose(list, 'Expense Type', 'Catering');
  await list.getByRole('combobox', { name: 'Vendor', exact: true }).fill('Sparkle');
  await list.getByLabel('Total Amount').fill('32.50');
  await button(list, 'Add Expense').click();
  await expect(list.getByRole('row', { name: /Birthday cake/ })).toContainText('$32.50');
  // After an expense is added, the form is empty again. The emptied fields must not be reported as
  // missing input.
  await expect(list.getByLabel('Description')).toHaveValue('');
  await expect(list.getByText('is required')).toHaveCount(0);

  await button(list, 'Schedule Expenses').click();
  await button(list, 'Create Expense').click();
  await expect(list.getByRole('row', { name: /Weekly clean/ })).toContainText('$55.00');
  // The schedule doesn't create an expense again that was saved from the preview.
  const next = list
    .getByRole('article')
    .locator('dl > div')
    .filter({ hasText: /^Start\/End Date/ });
  // The button is enabled again when the first expense has been made. Reading the dates earlier
  // could give those of the first period, and the comparison after the second expense would prove
  // nothing.
  await expect(button(list, 'Preview Expense')).toBeEnabled();
  const second = await next.innerText();
  await button(list, 'Preview Expense').click();
  await button(page, 'Save').click();
  await expect(list.getByRole('row', { name: /Weekly clean/ })).toHaveCount(2);
  await expect(next).not.toHaveText(second);

  await button(list, 'SUBMIT').click();
  await expect(list.getByText('Template is required')).toBeVisible();
  // The arrival is moved into the past only now, so that a schedule counted from the arrival
  // starts with periods that are already over. The expected message names this day in its American
  // form, 01/01/2024.
  stays(server.local.store).update(stayId, { arrival: '2024-01-01' });
  await choose(list, 'Template', 'Linen Hire');
  await choose(list, 'Schedule', 'Weekly from arrival');
  await button(list, 'SUBMIT').click();
  const alsoPast = '"Linen Hire" also makes the expenses since 01/01/2024. Delete the ones that are not owed.';
  await expect(page.getByText(`${alsoPast} Template Scheduled`)).toBeVisible();
  await expect(list.getByRole('article')).toHaveCount(2);
  await expect(list.getByText('Template is required')).toBeHidden();
  // The first question is answered with No. If that deleted the schedule anyway, the second round
  // would delete the other one too, and no article would be left instead of one.
  await button(list, 'DELETE').last().click();
  await button(page, 'No').click();
  await button(list, 'DELETE').last().click();
  await button(page, 'Yes').click();
  await expect(list.getByRole('article')).toHaveCount(1);
});

test('the form shows whether an expense is still reviewed, and loads failed lists again', async ({
  page,
  server,
  signedInAs,
}) => {
  let asked = 0;
  // Playwright controls only the connections that a page opens after this call, so it comes before
  // the page is loaded.
  const events = await eventsOf(page);
  await page.route('**/getFinancialListWithData', (route) => {
    asked++;
    return route.fulfill({ status: 500, json: { error: 'Away' } });
  });
  const { id } = expenses(server.local.store).find(({ review }) => Boolean(review))!;
  await signedInAs('manager@demo.test', { at: `/main/invoices/expenses/${id}` });
  await expect(page.getByText('Reviewed on')).toBeVisible();
  await page.getByLabel('Amount').first().fill('5');
  await button(page, 'Save').click();
  await expect(page.getByText('Reviewed on')).toBeHidden();
  await button(page, 'Review').click();
  await expect(page.getByText('Reviewed on')).toBeVisible();

  const failure = page.getByText("The list couldn't be loaded");
  await expect(failure).toBeVisible();
  // A second time when the event connection is there.
  expect(asked).toBeLessThanOrEqual(2);

  await button(page, 'Add Items').click();
  const dialog = page.getByRole('dialog');
  await expect(dialog.getByRole('alert')).toBeVisible();
  // From here on the list can be loaded, but nothing has asked for it again. `cut` closes the
  // event connection and `restore` lets the next one through, which gives the page its reason to
  // ask. The box "Income" exists only if the list has come, and the message in the form behind the
  // dialog must go away as well.
  await page.unroute('**/getFinancialListWithData');
  await events.cut();
  events.restore();
  await dialog.getByLabel('Income').check();
  await button(dialog, 'Done').click();
  await expect(failure).toBeHidden();
  await expect(page.getByRole('row', { name: /Income/ })).toBeVisible();
});
