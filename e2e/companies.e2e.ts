/*
 * Adds, changes and finds companies through the console's forms and lists, and follows their
 * contacts to the records. All checks go through the pages, so a saved value is proven by opening
 * the company again. The tests also cover what can go wrong around saving: leaving an unfinished
 * form, a request without an answer, and two forms open for the same company.
 */
import { expect, test } from './console.ts';

test('a company is added with its parent company, found and changed', async ({ page, signedInAs }) => {
  await signedInAs('manager@demo.test');
  await page.goto('/main/manage/company');
  await page.getByRole('main').getByRole('link', { name: 'New Company' }).click();
  await page.getByLabel('Company Name').fill('Lakeside Clinic');
  await page.getByLabel('Discount %').fill('12.5');
  // Leaving the page with unsaved input brings up a question, and Stay keeps the form. The name is
  // exact because 'New Company' contains 'Company' too.
  await page.getByRole('link', { name: 'Company', exact: true }).click();
  await page.getByRole('button', { name: 'Stay' }).click();

  await page.getByRole('combobox', { name: 'Parent Company' }).click();
  await page.getByRole('option', { name: 'New Company' }).click();
  const dialog = page.getByRole('dialog');
  // The page behind the dialog has the same labels, so the fields are looked up inside the dialog.
  // The new parent is then selected without another search.
  await dialog.getByLabel('Company Name').fill('Lakeside Holding');
  await dialog.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByRole('combobox', { name: 'Parent Company' })).toHaveValue('Lakeside Holding');

  // After a failed save, the form keeps its input.
  await page.route('**/company/addCompany/', (route) => route.abort(), { times: 1 });
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByText("The server didn't answer")).toBeVisible();
  await page.getByRole('button', { name: 'Submit' }).click();
  // The browser can't tell whether the unanswered request reached the server, and a repetition
  // might add the company twice. So the second Submit asks before it sends.
  await page.getByRole('button', { name: 'Send again' }).click();
  await expect(page.getByRole('heading', { name: 'Lakeside Clinic' })).toBeVisible();
  await expect(page).toHaveURL(/company\/update\/\d+$/);

  await page.getByRole('button', { name: 'Company' }).click();
  await page.getByRole('switch', { name: 'Preferred Partner' }).click();
  await page.getByLabel('Zip').fill('60601');
  await page.getByRole('switch', { name: 'Active', exact: true }).click();
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByText('Company Updated')).toBeVisible();

  await page.getByLabel('Search Companies').fill('lakeside');
  // Two rows are the table's head and Lakeside Holding. Lakeside Clinic matches the search as
  // well, but has just been made inactive.
  await expect(page.getByRole('row')).toHaveCount(2);
  await page.getByLabel('Filter Company').click();
  await page.getByRole('option', { name: 'In-active' }).click();
  const found = page.getByRole('link', { name: 'Lakeside Clinic' });
  await expect(found).toBeVisible();
  // The link is clicked right after the reload, so the search and the filter must have outlasted
  // it.
  await page.reload();
  await found.click();
  // The discount and the parent come from the first save, the zip and the switch from the second.
  // The second must not have lost the earlier values.
  await expect(page.getByLabel('Discount %')).toHaveValue('12.5');
  await expect(page.getByLabel('Zip')).toHaveValue('60601');
  await expect(page.getByRole('combobox', { name: 'Parent Company' })).toHaveValue('Lakeside Holding');
  await page.getByRole('button', { name: 'Company' }).click();
  await expect(page.getByRole('switch', { name: 'Preferred Partner' })).toBeChecked();
});

test("two users who change the same company keep each other's changes", async ({ page, context, signedInAs }) => {
  await signedInAs('manager@demo.test');
  const colleague = await context.newPage();
  // Both forms are loaded before either is saved, so the colleague's still holds the old zip and
  // switch when it is submitted.
  for (const desk of [page, colleague]) {
    await desk.goto('/main/manage/company/update/5');
    await desk.getByRole('button', { name: 'Company', exact: true }).click();
  }
  const partner = page.getByRole('switch', { name: 'Preferred Partner' });
  await partner.click();
  await page.getByLabel('Zip').fill('60601');
  await page.getByRole('button', { name: 'Submit' }).click();
  // The return to the list shows that the first save is complete. Only then does the colleague
  // save, which fixes the order of the two.
  await page.waitForURL('**/company');
  await colleague.getByLabel('Booking Code').fill('LAKE7');
  await colleague.getByRole('button', { name: 'Submit' }).click();
  await colleague.waitForURL('**/company');

  await page.goto('/main/manage/company/update/5');
  await expect(page.getByLabel('Booking Code')).toHaveValue('LAKE7');
  await expect(page.getByLabel('Zip')).toHaveValue('60601');
  await page.getByRole('button', { name: 'Company', exact: true }).click();
  await expect(partner).toBeChecked();
});

test('the contacts of a company lead to their records', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test');
  await page.goto('/main/manage/company');
  await page.getByRole('link', { name: 'Hudson University' }).click();
  const contacts = page.locator('app-related-contacts');
  const names = contacts.locator('tbody tr td:first-child');
  await contacts.getByRole('button', { name: 'FirstName' }).click();
  // `allInnerTexts` doesn't wait, so the names may be read only after the column is marked as
  // sorted.
  await expect(contacts.getByRole('columnheader', { name: 'FirstName' })).toHaveAttribute('aria-sort', 'ascending');
  const shown = await names.allInnerTexts();
  // A list with a single name would be in order whatever the sorting does.
  expect(shown.length).toBeGreaterThan(1);
  expect(shown).toEqual(shown.toSorted((a, b) => a.localeCompare(b)));

  await contacts.locator('mat-form-field', { hasText: 'Filter By Contact Type' }).click();
  await page.getByRole('option', { name: 'Owner' }).click();
  // The list of types stays open after a choice and would cover the table.
  await page.keyboard.press('Escape');
  // Only the table's head has no cell with this type.
  const others = contacts.getByRole('row').filter({ hasNot: page.getByRole('cell', { name: 'Owner' }) });
  await expect(others).toHaveCount(1);
  await names.first().click();
  await expect(page).toHaveURL(/records\/contact\/\d+/);
});
