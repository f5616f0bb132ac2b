/*
 * Tests for the guest import and for settings of the administration area: the email pattern
 * tester, labels and voice answers, tax rates and the reset of a second factor. Most steps act on
 * the page alone. Where the outcome isn't visible there, the test looks at the body of the request
 * or at the server's store. Requests are waited for before the click that sends them, because a
 * fast one would otherwise be missed.
 */
import { readFile } from 'node:fs/promises';
import { read, utils, write } from '@e965/xlsx';
import type { Route } from '@playwright/test';

import { stays } from '../server/areas/records/records.service.ts';
import { expect, test } from './console.ts';
import { choose } from './controls.ts';

// Downloads the template, fills it in, and gets the import through a lost connection and an
// attempt to leave the page.
test('a filled-in template is imported, and the import continues after a failed batch', async ({
  page,
  server,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test', { at: '/main/administration/guest-import' });
  await choose(page, 'Import Type', 'Guest', 'Room');
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    page.getByRole('button', { name: 'Download Template' }).click(),
  ]);
  expect(download.suggestedFilename()).toBe('Excel-Import-Guest-Room-Template.xlsx');
  const book = read(await readFile(await download.path()));
  // 45 rows, of which the one with n = 30 has a word in place of the arrival date. It lies beyond
  // the first 20 rows, so it is met only after the interruption.
  const rows = Array.from({ length: 45 }, (_none, n) => [
    'Ida',
    `Import ${n}`,
    n === 30 ? 'soon' : '3/5/2031',
    '3/9/2031',
  ]);
  // Starting at A2 leaves the template's heading row as it is.
  utils.sheet_add_aoa(book.Sheets['Guest']!, rows, { origin: 'A2' });
  const upload = (buffer: Buffer) =>
    page.locator('input[type=file]').setInputFiles({ name: 'guests.xlsx', mimeType: '', buffer });

  // A DataTransfer exists only in the browser. The handle keeps it there, so that the drop event
  // can carry the two files.
  const dataTransfer = await page.evaluateHandle(() => {
    const dropped = new DataTransfer();
    for (const name of ['one.xlsx', 'two.xlsx']) dropped.items.add(new File([''], name));
    return dropped;
  });
  await page.locator('app-file-drop').dispatchEvent('drop', { dataTransfer });
  await expect(page.getByText('Cannot use multiple files')).toBeVisible();
  await upload(Buffer.from('no workbook'));
  await expect(page.getByText('could not be read as a workbook')).toBeVisible();
  await upload(write(book, { type: 'buffer' }) as Buffer);
  // The second batch is cut off. The 20 rows of the first are already imported and must not be
  // sent again.
  let batches = 0;
  await page.route('**/callStandardInterface', (route) => (++batches === 2 ? route.abort() : route.continue()));
  await page.getByRole('button', { name: 'Continue' }).click();
  await expect(page.getByText('The import stopped after 20 of 45 rows')).toBeVisible();
  await page.getByRole('button', { name: 'Continue' }).click();
  // Playwright asks the route that was added last first, so this one takes the next batch and
  // holds it. Later batches go back to the counting route, which lets them pass.
  const waiting = new Promise<Route>((resolve) => void page.route('**/callStandardInterface', resolve, { times: 1 }));
  await page.getByRole('button', { name: 'Send again' }).click();
  await waiting;
  // Leaving the page while a batch is under way must lead to a question.
  await page.getByRole('link', { name: 'Task', exact: true }).click();
  await expect(
    page.getByText('20 of 45 rows are imported so far. If you leave this page, the import stops.'),
  ).toBeVisible();
  await page.getByRole('button', { name: 'Stay' }).click();
  // Only now does the held batch go to the server, and the import runs on to its end.
  await (await waiting).continue();
  await expect(page.getByText('44 imported, 1 not imported')).toBeVisible();
  await expect(page.getByRole('group', { name: 'Results: Guest' }).locator('tbody tr').first()).toContainText(
    '"soon" is no date',
  );
  // Exactly 44 stays: the row with "soon" is missing, and no row of the first batch was imported
  // twice.
  expect(stays(server.local.store).by('arrival', '2031-03-05')).toHaveLength(44);
});

test('the tester marks the matches of all patterns, even if one of them is invalid', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: '/main/administration/import-email/template/1' });
  await page.getByRole('button', { name: 'Email Regex Tester' }).click();
  // The text has no exclamation mark, so the expensive pattern further down can't end early with a
  // match.
  await page.locator('.cm-content').fill('TRAVELLER: Ana Ruiz\nMove-in: 3/5/2031');
  const pattern = page.getByLabel('Parser Regex').first();
  await pattern.fill('(');
  await expect(page.getByText('First name: not a valid pattern')).toBeVisible();
  // The first pattern is invalid, so both marks come from the other patterns.
  await expect(page.locator('.myInlineDecoration')).toHaveText(['TRAVELLER: Ana Ruiz', 'Move-in: 3/5/2031']);
  // A pattern that runs endlessly must not block the page or the other rows.
  await pattern.fill('(.*.*.*.*)*!');
  await page.getByLabel('Parser Regex').nth(2).fill('move');
  // One row is still searching while another already shows its result. "move" also finds "Move",
  // so case doesn't matter.
  await expect(page.locator('app-email-tester').getByRole('status')).toContainText(/searching.*Move-in: 1 found/);
  await expect(page.locator('.myInlineDecoration')).toHaveText(['TRAVELLER: Ana Ruiz', 'Move']);
  // Replaces the endless pattern by a valid one before the template is saved.
  await pattern.fill('x*');
  // The old pattern isn't a valid choice for a list.
  await choose(page, 'Special Handler', 'List Data Static');
  await choose(page, 'Mapped Field', 'Purpose Of Stay (Additional)');
  // A static list value needs to be chosen before the template can be saved.
  await expect(page.getByRole('button', { name: 'Save' })).toBeDisabled();
  await choose(page, 'List Value', 'Business');
  await page.getByLabel('Template Name').fill('Moves');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByRole('link', { name: 'Moves', exact: true })).toBeVisible();
});

test('labels for the extension and answers for voice commands are saved', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: '/main/administration/extension-config' });
  await choose(page, 'CSS Selector List', 'Address');
  const sent = page.waitForRequest('**/saveExtensionLabels/');
  await page.getByRole('button', { name: 'Save' }).click();
  // The body is JSON, in which the quotes of the selector are escaped. String.raw keeps these
  // backslashes in the expected text.
  expect((await sent).postData()).toContain(String.raw`"selector":"[itemprop=\"streetAddress\"],address"`);
  await expect(page.getByText('Extension Config Saved')).toBeVisible();
  // After a reload the value can't come from the state of the form any more.
  await page.reload();
  await expect(page.getByRole('combobox', { name: 'CSS Selector List' })).toHaveText('Address');

  await page.goto('/main/alexa');
  // A locator is looked up at each use, so the same one finds the card again after the reload.
  const card = page.getByRole('form', { name: 'Laundry' });
  await card.getByLabel('Response').fill('In the basement.');
  await card.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByText('Response Saved')).toBeVisible();
  await page.reload();
  await expect(card.getByLabel('Response')).toHaveValue('In the basement.');
});

test("a super-admin updates a place, goes on to the next one, and resets a user's two-factor sign-in", async ({
  page,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test');
  await page.goto('/tolvi-admin');
  await page.getByRole('link', { name: 'Update Tax Rates' }).click();
  await choose(page, 'State', 'MA');
  await choose(page, 'County', 'Suffolk');
  await page.getByRole('button', { name: 'Search' }).click();
  await page.getByLabel('Percentage').fill('1.1');
  const sent = page.waitForRequest('**/updateTaxRates');
  await page.getByRole('button', { name: 'Update' }).click();
  // The user types a percentage, but the request has a fraction: 1.1 becomes 0.011.
  expect((await sent).postDataJSON()).toMatchObject({ taxratepercentage: 0.011, taxratenightly: null });
  await page.getByRole('button', { name: 'Continue' }).click();
  await expect(page.locator('.place')).toHaveText(/NY\s*›\s*Kings/);

  await page.goto('/tolvi-admin/tfa-reset');
  await choose(page, 'Customer', 'Harbour Suites');
  // A customer alone isn't enough. A user has to be chosen too.
  await expect(page.getByRole('button', { name: 'Reset' })).toBeDisabled();
  await page.getByRole('combobox', { name: 'Customer' }).click();
  await page.getByRole('option').first().click();
  // The list of customers must be gone, so that the next option is looked up in the list of users.
  await expect(page.getByRole('listbox')).toHaveCount(0);
  await page.getByRole('combobox', { name: 'User' }).click();
  await page.getByRole('option', { name: 'frontdesk@demo.test' }).click();
  await page.getByRole('button', { name: 'Reset' }).click();
  await expect(page.getByText('2-Factor Auth Reset')).toBeVisible();
});
