/*
 * Drives guest record 42 and a company form through real browser pages, checking what is stored,
 * what the history shows and how the form reacts to invalid input, a lost connection or a
 * colleague's save. The guest tests sign in first and then call openDetails, which leaves the form
 * filtered by the search text 'a'. A test that needs other fields therefore changes the search
 * before it looks for them.
 */
import type { Page } from '@playwright/test';

import { fieldRules } from '../server/areas/labels/visibility.service.ts';
import { stays } from '../server/areas/records/records.service.ts';
import { expect, test } from './console.ts';

const address = '/main/records/guest/42';

async function openDetails(page: Page): Promise<void> {
  await page.goto(address);
  await page.getByRole('button', { name: 'Primary View Details' }).click();
  await page.getByLabel('Search', { exact: true }).fill('a');
  // Waiting for a field that matches 'a' lets callers fill in the form at once.
  await expect(page.getByLabel('Number of Adults')).toBeVisible();
}

test('the values that staff enter are stored correctly, and the history shows who entered them', async ({
  page,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test');
  await openDetails(page);
  await page.getByLabel('Number of Adults').fill('0');
  // Scrolling over the field must not change its value: the checks below still expect 0, which
  // must also not be treated as empty.
  await page.getByLabel('Number of Adults').hover();
  await page.mouse.wheel(0, 100);
  // Markup has to survive as plain text. If the history rendered it as an element, the text
  // comparison below would not find it.
  await page.getByLabel('Allergies').fill('<img src=x onerror=alert(1)> & nuts');
  await page.getByRole('switch', { name: 'Parking' }).click();
  await page.getByLabel('Account Manager').fill('manager@demo');
  await page.getByRole('option', { name: 'manager@demo.test' }).click();
  await page.getByLabel('Search', { exact: true }).fill('');
  await page.getByRole('button', { name: 'Save', exact: true }).click();

  // The newest change is at the top.
  await page.getByRole('button', { name: 'Archive Fields' }).click();
  await page.locator('app-archive-fields .opens').first().click();
  // A locator is looked up anew at each use, so this one also reads the second change once that is
  // opened.
  const changes = page.locator('app-archive-field-details tbody tr');
  await expect(changes.filter({ hasText: 'Number of Adults' }).locator('td').last()).toHaveText('0');
  // Fields of the contact are a separate change.
  await page.locator('app-archive-fields .opens').nth(1).click();
  await expect(changes.filter({ hasText: 'Allergies' })).toContainText('<img src=x onerror=alert(1)> & nuts');

  // Reloading drops what the form holds in memory, so the values below come from what was stored.
  await page.reload();
  await page.getByLabel('Search', { exact: true }).fill('a');
  await expect(page.getByLabel('Number of Adults')).toHaveValue('0');
  await expect(page.getByLabel('Allergies')).toHaveValue('<img src=x onerror=alert(1)> & nuts');
  await expect(page.getByRole('combobox', { name: 'Account Manager' })).toHaveValue(/manager@demo.test/);
});

test('an invalid date stays visible in every search and prevents saving', async ({ page, server, signedInAs }) => {
  // A sample rule shows the date on leases only.
  const { store } = server.local;
  const [rule] = fieldRules(store).filter(({ instancetypeId }) => instancetypeId.length > 0);
  // The type has to change before the page opens, so that the form loads record 42 with a type for
  // which the rule applies.
  stays(store).update(42, { instanceTypeId: rule!.instancetypeId[0]! });
  await signedInAs('admin@demo.test');
  await openDetails(page);
  const search = page.getByLabel('Search', { exact: true });
  await search.fill('Deposit');
  const date = page.getByLabel('Deposit Due');
  await date.fill('soon');
  await search.fill('Adults');
  await page.getByLabel('Number of Adults').fill('3');
  // 'Adults' does not match 'Deposit Due', so the field can only be found here because its invalid
  // value keeps it on the page.
  await expect(date).toHaveValue('soon');
  await search.fill('');
  // With the keyboard, because the button moves when all fields are shown again.
  await page.getByRole('button', { name: 'Save', exact: true }).press('Enter');
  await expect(date).toBeInViewport();
  await expect(date).toHaveValue('soon');
  await expect(page.getByText('Guest details saved')).toBeHidden();
});

test('the connection error disappears after the details could be saved', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test');
  await openDetails(page);
  const [adults, failure] = [page.getByLabel('Number of Adults'), page.getByText("The server can't be reached")];
  await adults.fill('3');
  // Aborting makes the request fail as if the network were down. The route has to be in place
  // before the click on Save.
  await page.route('**/guest/updateGuestDetails*', (route) => route.abort());
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(failure).toBeVisible();
  await page.unrouteAll();
  await adults.press('Enter');
  await expect(page.getByText('Guest details saved')).toBeVisible();
  // One second is enough only if the error goes away along with the successful save.
  await expect(failure).toBeHidden({ timeout: 1000 });
});

test('a name that is being typed is kept when a colleague saves the company', async ({
  page,
  signedInAs,
  elsewhereAs,
}) => {
  const colleague = await elsewhereAs('manager@demo.test');
  await signedInAs('admin@demo.test');
  await openDetails(page);
  await openDetails(colleague);
  for (const each of [page, colleague]) await each.getByLabel('Search', { exact: true }).fill('Employer');
  const employer = page.getByRole('combobox', { name: 'Employer' });
  // The first text matches several companies, the second only one.
  for (const [typed, saved] of [
    ['Northw', 'Atlas Shipping'],
    ['Atlas', 'Northwind Consulting Europe'],
  ] as const) {
    await employer.fill(typed);
    await colleague.getByRole('combobox', { name: 'Employer' }).fill(saved);
    await colleague.getByRole('option', { name: saved }).click();
    await colleague.getByRole('button', { name: 'Save', exact: true }).click();
    // Waiting for the message first ensures that the colleague's save has reached this page.
    // Otherwise the next check could pass too early.
    await expect(page.getByText('Somebody else has just saved Employer.')).toBeVisible();
    await expect(employer).toHaveValue(typed);
    await page.keyboard.press('Tab');
    await page.getByRole('button', { name: 'Show what is stored' }).click();
    await expect(employer).toHaveValue(saved);
  }
});

test('a chosen day is the same day in all time zones', async ({ elsewhereAs }) => {
  const companyIn = async (timezoneId: string) => {
    const page = await elsewhereAs('manager@demo.test', { timezoneId, at: '/main/manage/company/update/3' });
    await page.getByLabel('Search', { exact: true }).fill('contract');
    return { page, day: page.getByLabel('Contract Until') };
  };
  // Midnight in Auckland is still the previous day in Honolulu, so a day stored as a moment in
  // time would show up one day early there.
  const auckland = await companyIn('Pacific/Auckland');
  await auckland.day.fill('3/5/2031');
  await auckland.page.getByRole('button', { name: 'Submit' }).click();
  // The form's own address ends in /3, so this waits until the page has moved on before Honolulu
  // loads the company.
  await auckland.page.waitForURL('**/company');

  const honolulu = await companyIn('Pacific/Honolulu');
  await expect(honolulu.day).toHaveValue('03/05/2031');
  await honolulu.page.getByRole('button', { name: 'Archive Fields' }).click();
  await honolulu.page.locator('app-archive-fields .opens').first().click();
  await expect(honolulu.page.locator('app-archive-field-details')).toContainText('03/05/2031');
});
