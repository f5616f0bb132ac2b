/*
 * Takes reports through their whole life in a browser: adding, setting up, opening, exporting,
 * moving, removing and sharing them. `card` finds a report by its title, `pick` chooses from a
 * menu, and `downloaded` returns an exported file, whose content is then compared with what the
 * page shows. Within each test the steps build on one another, so a report must be saved before
 * its card can be used and opened before its figures can be read.
 */
import { readFileSync } from 'node:fs';
import { read, utils } from '@e965/xlsx';
import type { Locator, Page } from '@playwright/test';

import { pivotReports } from '../server/areas/reports/stored.ts';
import { expect, test } from './console.ts';
import { choose } from './controls.ts';

const card = (page: Page, name: string) => page.getByRole('group', { name, exact: true });

async function pick(page: Page, button: Locator, entry: string): Promise<void> {
  await button.click();
  await page.getByRole('menuitem', { name: entry, exact: true }).click();
  // Waits until the menu has gone, so that the next step can't meet an entry of the old one.
  await expect(page.getByRole('menu')).toHaveCount(0);
}

async function downloaded(page: Page, start: () => Promise<void>): Promise<Buffer> {
  // The wait starts before the action, because a download that begins at once would otherwise be
  // missed. `path` resolves when the file is complete.
  const [download] = await Promise.all([page.waitForEvent('download'), start()]);
  return readFileSync(await download.path());
}

test('a report is placed twice, drilled into, exported in its order, moved and removed', async ({
  page,
  signedInAs,
}) => {
  await signedInAs('manager@demo.test', { at: '/main/reports' });
  await pick(page, page.getByRole('button', { name: 'Add', exact: true }), 'Add report');
  await choose(page, 'Report', 'Occupancy Outlook');
  await page.getByLabel('Title').fill('This week');
  await page.getByLabel('Days').fill('9999');
  // Leaving the field triggers the check of its value, so the limit is reported before anything is
  // saved.
  await page.getByLabel('Days').press('Tab');
  await expect(page.getByText('At most 366').first()).toBeVisible();
  await page.getByLabel('Days').fill('7');
  await page.getByLabel('New Group Name').fill('Mornings');
  await page.getByLabel('New Group Name').press('Tab');
  // A group name that was typed but not yet added counts as unfinished input. The "Add" button
  // next to it settles this; it is the last of that name, after the one of the page.
  await expect(page.getByText('Please check: New Group Name')).toBeVisible();
  await page.getByRole('button', { name: 'Add', exact: true }).last().click();
  // The form is still open here, so tabs that are hidden from assistive technology behind it are
  // counted too.
  await expect(page.getByRole('tab', { name: 'Mornings', includeHidden: true })).toHaveCount(1);
  await page.getByRole('button', { name: 'Save' }).click();

  const [week, outlook] = [card(page, 'This week'), card(page, 'Occupancy Outlook')];
  await week.getByRole('button', { name: 'Show figures' }).click();
  await outlook.getByTitle('Show report').click();
  await expect(outlook.getByRole('img', { name: /^Chart/ })).toBeVisible();
  await expect(week.locator('tbody tr')).toHaveCount(7);
  await outlook.getByTitle('Hide report').click();
  await week.getByTitle('Settings').click();
  await page.getByLabel('Days').fill('3');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  // The open report must follow its changed settings: seven days gave seven rows, three days give
  // three.
  await expect(week.locator('tbody tr')).toHaveCount(3);

  await week.locator('tbody button').first().click();
  const behind = page.getByRole('dialog', { name: /^In House/ });
  await behind.getByRole('button', { name: 'Name' }).click();
  const { Sheets } = read(await downloaded(page, () => behind.getByRole('button', { name: 'Save Excel' }).click()));
  const names = utils.sheet_to_json<{ Name: string }>(Sheets['Sheet1']!).map(({ Name }) => Name);
  // `toSorted` returns a copy, so `names` keeps the order of the file. The comparison ignores case
  // and accents, so "Émile" and "emile" count as equal.
  expect(names).toEqual(names.toSorted(new Intl.Collator('en', { sensitivity: 'base' }).compare));
  const [stay] = await Promise.all([
    page.context().waitForEvent('page'),
    behind.locator('tbody button').first().click(),
  ]);
  // The first name in the file must be the guest behind the first row on the screen, which ties
  // the export to the order chosen there.
  await expect(stay).toHaveTitle(new RegExp(names[0]!));
  await stay.close();
  await behind.getByRole('button', { name: 'Close' }).click();

  await week.getByTitle('Hide report').click();
  await page.getByRole('button', { name: 'Move This week' }).press('Home');
  await expect(page.getByText('Report Order Updated')).toBeVisible();
  await outlook.getByTitle('Remove').click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(outlook).toHaveCount(0);
  await expect(page.locator('app-report-frame').first()).toContainText('This week');

  // The page has enough space for nine columns without cutting off any amount.
  await page.getByRole('tab', { name: 'Finance' }).click();
  await card(page, 'Open Invoices').getByTitle('Show report').click();
  const table = card(page, 'Open Invoices').locator('app-report-table');
  // Counts the elements whose content is wider than their box: 130 pixels in a box of 120 count,
  // 120 in 120 don't.
  const cut = (parts: Element[]) => parts.filter((part) => part.scrollWidth > part.clientWidth).length;
  // `evaluateAll` doesn't wait and would find nothing in a table that is still empty. The counts
  // would then be zero without any amount having been measured.
  await expect(table.locator('td.figure').first()).toBeVisible();
  expect([await table.evaluateAll(cut), await table.locator('.figure').evaluateAll(cut)]).toEqual([0, 0]);

  // Imitates Safari, which blocks new tabs that aren't opened directly by a click.
  await page.evaluate(() => {
    // The original function is kept, because the replacement still needs it for every target other
    // than a new tab.
    const { open } = window;
    window.open = (address, target) => (target === '_blank' ? null : open(address, target));
  });
  await table.locator('tbody button').first().click();
  // As no new tab could be opened, the invoice must appear in this one.
  await expect(page).toHaveURL(/\/invoices\/\d+$/);
});

test('a pivot report is created, found again, exported and seen by a colleague', async ({
  page,
  server,
  signedInAs,
  elsewhereAs,
}) => {
  // Without a printer, printing would end at once, and the printed page would be removed before the test can read it.
  await page.addInitScript(() => (window.print = () => undefined));
  await signedInAs('manager@demo.test', { at: '/main/reports' });
  await pick(page, page.getByRole('button', { name: 'Add', exact: true }), 'Create a new report');
  await page.getByLabel('Title').fill('Nights');
  await page.getByLabel('Description').fill('By status');
  await choose(page, 'Report Layout', 'Pivot');
  await choose(page, 'Data Object', 'Stays');
  await page.getByRole('switch', { name: 'Share with users' }).click();
  await choose(page, 'Share the report as', 'Share as report');
  await choose(page, 'Choose users', /Fiona/);
  await page.getByRole('button', { name: 'Save' }).click();

  const report = card(page, 'Nights');
  await pick(page, report.getByRole('button', { name: 'Add Stay Status' }), 'Add to Rows');
  await pick(page, report.getByRole('button', { name: 'Add Nights' }), 'Add to Measures');
  await pick(page, report.getByRole('button', { name: 'Options of Stay Status' }), 'Choose members');
  await page.getByRole('checkbox', { name: 'Cancelled' }).uncheck();
  await page.getByRole('button', { name: 'Apply' }).click();
  await report.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Report saved successfully')).toBeVisible();
  const table = report.getByRole('table');
  // The `s` flag lets the pattern run across rows, so it also demands that the total comes after
  // the statuses.
  await expect(table).toContainText(/Checked In.*Grand Total/s);
  await expect(table).not.toContainText('Cancelled');
  const shown = await table.innerText();
  const csv = await downloaded(page, () => pick(page, report.getByRole('button', { name: 'Export' }), 'CSV'));
  // The last number of the table is its grand total: a text ending in "Grand Total 57" yields
  // "57", and the file must contain "Grand Total,57".
  expect(csv.toString()).toContain(`Grand Total,${/\d+\s*$/.exec(shown)![0].trim()}`);
  await pick(page, report.getByRole('button', { name: 'Export' }), 'Print');
  const printed = page.frameLocator('iframe.printed-report').getByText('Grand Total').first();
  // A text can be present in the frame without being laid out. A width above zero shows that the
  // printed page really displays it.
  await expect.poll(() => printed.evaluate((cell) => cell.getBoundingClientRect().width)).toBeGreaterThan(0);

  const stored = () => pivotReports(server.local.store).find(({ reportname }) => reportname === 'Nights');
  const before = stored();
  // Just one request is aborted, so the report fails when it is first opened after the reload, and
  // "Try again" gets through.
  await page.route('**/pivotData', (request) => request.abort(), { times: 1 });
  await page.reload();
  await report.getByTitle('Show report').click();
  await report.getByRole('button', { name: 'Try again' }).click();
  // `shown` was read as rendered text, with breaks between the cells, so the comparison has to
  // read the table in the same way.
  await expect(table).toHaveText(shown, { useInnerText: true });
  // Compares by identity: reloading, failing and trying again must leave the very same entry in
  // the store.
  expect(stored()).toBe(before);

  const colleague = await elsewhereAs('frontdesk@demo.test', { at: '/main/reports' });
  await card(colleague, 'Nights').getByTitle('Show report').click();
  await expect(colleague.getByRole('table')).toHaveText(shown, { useInnerText: true });
});
