/*
 * Checks pages that show data from an earlier visit at once and replace it when the server
 * answers. Most of the tests hold an answer back with `holdBack`, look at or use the page in the
 * meantime, and then call the returned function to let the answer through. Changes by a colleague
 * are written straight into the store, so the page doesn't know of them until that answer arrives.
 * The last two tests make the change in a second tab instead.
 */
import type { Page } from '@playwright/test';

import { placements } from '../server/areas/reports/stored.ts';
import { contacts, stays } from '../server/areas/records/records.service.ts';
import { expect, test } from './console.ts';
import { button, choose, holdBack } from './controls.ts';

const link = (page: Page, name: string) => page.getByRole('navigation').getByRole('link', { name, exact: true });

test('a list that is being updated keeps its row, selection and focus when a colleague has changed the record', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  await signedInAs('admin@demo.test', { at: '/main/records/1/list' });
  const row = page.getByRole('listitem').nth(2);
  const name = row.locator('.opens');
  // The address identifies the record in the row. Its last part is the id of the stay, which is
  // used below to find the contact.
  const address = (await name.getAttribute('href'))!;
  await link(page, 'In House').click();
  await expect(page).toHaveURL(/records\/2\/list/);
  // The other list must not contain this record. Only then does finding it again prove that the
  // first list is back.
  await expect(page.locator(`[href="${address}"]`)).toHaveCount(0);

  const { contactId } = stays(store).get(Number(address.split('/').at(-1)))!;
  contacts(store).update(contactId, { firstName: 'Renamed' });
  const answer = await holdBack(page, '**/guest/getGuests');
  await link(page, 'Arrivals').click();
  // Waits until this list has replaced the former one.
  await expect(name).toHaveAttribute('href', address);
  // Row and name are used while the old data is still shown. The answer released afterwards must
  // update this row in place, because a newly built one would lose focus and selection.
  await row.getByRole('checkbox').check();
  await name.focus();
  answer();
  // The new name is the sign that the answer has been applied, so it is awaited before focus and
  // selection are checked.
  await expect(name).toContainText('Renamed');
  await expect(name).toBeFocused();
  await expect(row.getByRole('checkbox')).toBeChecked();
});

test('expenses that are shown from an earlier visit show their filter at once', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: '/main/invoices/expenses/list' });
  await button(page, 'Filter').click();
  const dialog = page.getByRole('dialog');
  await choose(dialog, 'Status', 'Paid');
  await button(dialog, 'Filter').click();
  await expect(page.getByText('Filtered by Status')).toBeVisible();
  await link(page, 'Reports').click();
  await expect(page).toHaveURL(/reports/);
  // The returned function is ignored on purpose: the answer never arrives, so rows and filter must
  // come from the earlier visit.
  await holdBack(page, '**/getExpenses');
  await page.goBack();
  await expect(page.getByRole('row').nth(1)).toBeVisible();
  // The new answer hasn't arrived yet.
  await expect(page.getByText('Filtered by Status')).toBeVisible();
});

test("a user's own change never seems to be undone while new data is loading", async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: '/main/invoices/expenses/list' });
  await page.getByRole('row').nth(1).locator('.opens').click();
  // The old description is remembered, because the test has to show that it doesn't come back.
  const before = await page.getByLabel('Description').first().inputValue();
  await page.getByLabel('Description').first().fill('Put right');
  await button(page, 'Save').click();
  await expect(button(page, 'Put right')).toBeVisible();
  await link(page, 'Reports').click();
  const title = (place: number) => page.locator('app-report-item').nth(place).locator('.name');
  const first = await title(0).innerText();
  await page.getByRole('button', { name: `Move ${first}` }).press('ArrowDown');
  await expect(page.getByText('Report Order Updated')).toBeVisible();

  // Both lists are held back, so each page has to show what it remembers, including the change
  // that the user has just made there.
  const answers = [await holdBack(page, '**/getExpenses'), await holdBack(page, '**/getReportGroupListForUser/')];
  await page.goBack();
  await expect(page.getByRole('heading', { name: 'Expenses' })).toBeVisible();
  await expect(button(page, before)).toHaveCount(0);
  await page.goForward();
  await expect(page.getByRole('heading', { name: 'Reports' })).toBeVisible();
  // ArrowDown moved the first report from place 0 to place 1. If the page still remembered the
  // former order, the old title would appear at place 0 again.
  await expect(title(0).filter({ hasText: first })).toHaveCount(0);
  for (const answer of answers) answer();
  // With the new answers, the moved report must still be at place 1, now confirmed by the server.
  await expect(title(1)).toHaveText(first);
});

test('a report that is opened before new data arrives stays open and gets its new title', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  await signedInAs('admin@demo.test', { at: '/main/reports' });
  const card = page.locator('app-report-item').first();
  await expect(card).toBeVisible();
  await link(page, 'Dashboard').click();
  await expect(card).toBeHidden();
  // The id in the title keeps the new titles distinct, and "Renamed" tells them from the old ones.
  for (const { id } of placements(store).all()) placements(store).update(id, { title: `Renamed ${id}` });
  const answer = await holdBack(page, '**/getReportGroupListForUser/');
  await link(page, 'Reports').click();
  await card.getByRole('button', { expanded: false }).first().click();
  await expect(card.locator('app-report-view')).toBeVisible();
  answer();
  // The second card is used as the sign that new data has arrived. After that, the view opened in
  // the first card must still be there.
  await expect(page.locator('app-report-item').nth(1)).toContainText('Renamed');
  await expect(card.locator('app-report-view')).toBeVisible();
});

test('a list shows the search that was entered in another tab', async ({ page, context, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: '/main/records/1/list' });
  const search = (tab: Page) => tab.getByRole('textbox', { name: 'Guest Search' });
  // A single digit in the brackets is accepted: "Guest List (3)" matches, "Guest List (12)"
  // doesn't. This tells the narrowed list from a longer one.
  const found = (tab: Page) => tab.getByRole('heading', { name: /^Guest List \(\d\)/ });
  const other = await context.newPage();
  await other.goto(page.url());
  await search(other).fill('Alvarez');
  await expect(found(other)).toBeVisible();
  // Leaving the list and returning makes the first tab show it again without loading the console
  // anew.
  await link(page, 'In House').click();
  await link(page, 'Arrivals').click();
  await expect(found(page)).toBeVisible();
  await expect(search(page)).toHaveValue('Alvarez');
});

test('tasks that are filtered in another tab show this filter', async ({ page, context, signedInAs }) => {
  await signedInAs('manager@demo.test', { at: '/main/task' });
  const columns = page.locator('task-list section');
  // One column is the expected result of the filter, so the test must start from a different
  // number.
  await expect(columns).not.toHaveCount(1);
  const other = await context.newPage();
  await other.goto(page.url());
  await button(other, 'Filter').click();
  await choose(other, 'Departments', 'Maintenance');
  await button(other, 'Search Tasks').click();
  await expect(other.getByText('Filtered by Departments')).toBeVisible();
  // Switching to the calendar and back makes this tab show its tasks again. It was never told of
  // the filter directly.
  for (const view of ['Calendar View', 'Task View']) await button(page, view).click();
  await expect(columns).toHaveCount(1);
  await expect(page.getByText('Filtered by Departments')).toBeVisible();
});
