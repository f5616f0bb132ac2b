/*
 * Fills in the billing pages of the console in a browser, then checks what has reached the store
 * of the test's own server. The pages are driven as a user would, while the store is read directly
 * for what they don't show, such as ids and nulls. It is also written to directly, to create in a
 * moment what would take long by hand, such as hundreds of tax rates or charges. The tests share
 * no data, because the server fixture starts with fresh sample data. Within a test the order
 * matters, since later steps use the records and counts of earlier ones.
 */
import type { Page } from '@playwright/test';

import { schedules as invoiceSchedules } from '../server/areas/invoice-schedules/schedules.ts';
import { shares } from '../server/areas/invoices/invoices.service.ts';
import { schedules } from '../server/areas/invoices/schedules/schedules.service.ts';
import { financialListItems, itemTemplates, taxRates } from '../server/areas/invoices/setup/setup.service.ts';
import { expect, test } from './console.ts';
import { button, choose } from './controls.ts';

/**
 * The label must match exactly, because a plain `getByLabel` also accepts parts: 'Name' would find
 * 'Full Name', and 'End Date' would find 'End Date Type'. Fields outside the main area and the
 * dialogs don't count.
 */
const box = (page: Page, name: string) => page.locator('main, app-dialog').getByLabel(name, { exact: true });

// This zone is behind UTC. A stored date that was read as midnight UTC would show as the day
// before, so mistakes with dates come to light here.
test.use({ timezoneId: 'America/Los_Angeles' });

test('a tax rate, a template and a schedule are entered, and store what their choices ask for', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  await signedInAs('manager@demo.test', { at: '/main/invoices/tax-rates' });
  await button(page, 'New Tax Rate').click();
  await choose(page, 'Tax Rate Type', 'State');
  await box(page, 'Percent').fill('6');
  // The type decides which fields the form has. With State, there is a percentage but no nightly
  // amount.
  await expect(box(page, 'Nightly')).toHaveCount(0);
  await button(page, 'Add').click();
  await box(page, 'City').fill('New York');
  await box(page, 'State').fill('NY');
  await button(page, 'SAVE').click();
  // The sample data already has a State rate for New York, NY, so the first save is refused. The
  // form stays open with its input, and changing the city is enough for the second attempt.
  await expect(page.getByText('This tax rate is already defined')).toBeVisible();
  await box(page, 'City').fill('Albany');
  // Waiting starts before the click. The other way round, the request could be over before anyone
  // listens for it.
  const [sent] = await Promise.all([page.waitForRequest('**/invoices/saveTaxRate'), button(page, 'SAVE').click()]);
  expect(sent.postDataJSON()).toMatchObject({ locations: [{ city: 'Albany', state: 'NY', zip: null }] });
  // `toMatchObject` ignores additional properties, so only a look at the raw text shows that
  // `countryId` isn't sent.
  expect(sent.postData()).not.toContain('countryId');
  await expect(page.getByRole('row', { name: /State - 6%.*Albany, NY/ })).toBeVisible();
  // A new record comes last in the store. The 6 typed as a percentage is stored as the fraction
  // 0.06.
  const added = [...taxRates(store).all()].at(-1)!;
  expect(added.taxratepercentage).toBe(0.06);
  // The list is loaded in parts of a hundred, so the total isn't known until the last part.
  for (let count = 0; count < 500; count++) taxRates(store).insert({ ...added, id: undefined });
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Tax Rates' })).toHaveText('Tax Rates (500+)');

  await page.goto('/main/invoices/templates/new');
  await box(page, 'Template Name').fill('Locker');
  await box(page, 'Invoice Item Name').fill('Locker');
  await choose(page, 'Rate Type', 'Fee');
  // Financial is chosen only to fill in Price Rate Type, which belongs to it. After the change to
  // Fixed, that choice must not be saved, so `priceratetypeId` is expected to be null below.
  await choose(page, 'Price From', 'Financial');
  await choose(page, 'Price Rate Type', 'Rent');
  await choose(page, 'Price From', 'Fixed');
  await box(page, 'Fixed Price').fill('100');
  await choose(page, 'Price Type', 'Full');
  await choose(page, 'Payee Type', 'Guest/Contact');
  await box(page, 'Taxable').check();
  await choose(page, 'Tax Rate Type', 'State');
  await button(page, 'Save').click();
  await expect(page.getByRole('heading', { name: 'Edit Invoice Item Template' })).toBeVisible();
  // A function, so that each check reads the store anew after a save.
  const locker = () => itemTemplates(store).by('invoiceitemname', 'Locker');
  // The array must also have the same length. One entry after both saves shows that the second one
  // changed the template instead of adding another.
  expect(locker()).toMatchObject([{ price: 100, priceratetypeId: null, taxratetypeIds: [1] }]);
  await box(page, 'Taxable').uncheck();
  // Zero is a valid price, not a missing one. It has to survive the save, and the reload below
  // shows that the form doesn't turn it into an empty field either.
  await box(page, 'Fixed Price').fill('0');
  await button(page, 'Save').click();
  await expect(page.getByText('Invoice Item Template Updated')).toBeVisible();
  expect(locker()).toMatchObject([{ price: 0, taxable: false, taxratetypeIds: [] }]);
  await page.reload();
  await expect(box(page, 'Fixed Price')).toHaveValue('0');

  await page.goto('/main/invoices/schedules/1');
  await choose(page, 'End Date Type', 'Fixed date');
  await box(page, 'End Date').fill('5/1/2041');
  // The End Date field disappears with this choice, but the date typed before it is still expected
  // in the store.
  await choose(page, 'Frequency', 'Once');
  await expect(box(page, 'End Date')).toHaveCount(0);
  await button(page, 'SUBMIT').click();
  await expect(page.getByText('Financial Schedule Saved')).toBeVisible();
  expect(schedules(store).get(1)).toMatchObject({
    invoiceitemschedulefrequencyId: 5,
    endDate: '2041-05-01',
    prorate: true,
  });
});

test('a company that pays for its guests is made a payee and gets invoices', async ({ page, server, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: '/main/manage/invoice-schedule' });
  const left = page.getByText(/No schedule invoices .*, Atlas Shipping: \$[\d,.]+ open/);
  // Takes the guest's name from between 'invoices ' and ', Atlas', because it depends on the
  // sample data. The same name then finds the contact for the new user.
  const [, name] = /invoices (.*), Atlas/.exec(await left.first().innerText())!;
  const count = await left.count();

  await page.goto('/main/administration');
  await button(page, 'Add New User').click();
  await page.getByLabel('User Name/Email').fill('billing@atlas.example');
  await page.getByLabel('First Name').fill('Atlas');
  await page.getByLabel('Last Name').fill('Billing');
  // This links the new user to the guest's contact. The schedule form then offers the user as a
  // payee, under the first and last name typed above.
  await page.getByRole('combobox', { name: 'Contact' }).fill(name!);
  await page.getByRole('option', { name }).first().click();
  await choose(page, 'Departments', 'Front Desk');
  await button(page, 'Submit').click();
  await expect(page.getByText('User Added')).toBeVisible();

  await page.goto('/main/manage/invoice-schedule/new');
  await choose(page, 'Payee', 'Atlas Billing');
  await box(page, 'Start Date').fill('1/1/2031');
  await box(page, 'End Date').fill('12/31/2031');
  await box(page, 'Invoice Time').fill('09:00');
  // Everything but the payment frequency is filled in, so that alone keeps the button disabled.
  await expect(button(page, 'Submit')).toBeDisabled();
  await choose(page, 'Payment Frequency', 'Monthly');
  await button(page, 'Submit').click();
  await expect(page.getByText('Atlas Billing - Monthly')).toBeVisible();
  // A locator searches again whenever it is used, so `left` now counts the current lines. One
  // guest has got a schedule, so one line fewer remains.
  await expect(left).toHaveCount(count - 1);
  expect([...invoiceSchedules(server.local.store).all()].at(-1)).toMatchObject({ paymentfrequencytypeId: 3 });
});

test('a list grows as a tree, and an item that is booked to stays', async ({ page, server, signedInAs }) => {
  await signedInAs('manager@demo.test', { at: '/main/invoices/financial-lists/view/form/new' });
  await box(page, 'List Name').fill('Sites');
  await button(page, 'Add sub-item').click();
  // `first()` takes the button of the top item again. So the second and third items both become
  // children of the first: North contains Quay and Mill.
  await button(page, 'Add sub-item').first().click();
  for (const [index, name] of ['North', 'Quay', 'Mill'].entries()) {
    await box(page, 'Name').nth(index).fill(name);
    await box(page, 'Full Name').nth(index).fill(name);
  }
  await button(page, 'Submit').click();
  await button(page, 'North').click();
  await expect(page.locator('mat-panel-title')).toHaveText(['Quay', 'Mill']);

  const { store } = server.local;
  // A template now refers to Quay, which makes the item one that is in use. The id is looked up by
  // name, since the store assigned it on saving.
  itemTemplates(store).update(1, { financiallist: [financialListItems(store).by('listitemname', 'Quay')[0]!.id] });
  await page.getByRole('link', { name: 'Edit List' }).click();
  await button(page, 'Delete item').first().click();
  await button(page, 'Yes').click();
  await expect(page.getByText('This item is in use')).toBeVisible();
  await button(page, 'Delete item').last().click();
  await button(page, 'Yes').click();
  await expect(page.getByText('List Item Deleted!')).toBeVisible();
  // With Mill deleted, Quay is the last row. An item in use can't be deleted, but it can be
  // renamed.
  await box(page, 'Name').last().fill('East Quay');
  await button(page, 'Submit').click();
  await button(page, 'North').click();
  await expect(page.locator('mat-panel-title')).toHaveText(['East Quay']);
});

test('only the rows selected in the ledger get the post date, across pages and filters', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const model = shares(store).find(({ invoiceId }) => !invoiceId)!;
  for (let count = 0; count < 150; count++) shares(store).insert({ ...model, id: undefined });
  // Counted after the copies are inserted, because the pager and the later checks are compared
  // with this number.
  const unposted = shares(store).filter(({ postDate }) => !postDate).length;
  await signedInAs('manager@demo.test', { at: '/main/invoices/ledger' });
  await choose(page, 'Type', 'Charge');
  await box(page, 'Hide Unbilled Charges').uncheck();
  await button(page, 'Filter').click();
  await expect(page.locator('app-pager')).toContainText(`of ${unposted}`);
  // This selects all charges that match the filter, not just those on the visible page. One is
  // then deselected on the second page, which leaves `unposted - 1`.
  await box(page, 'Toggle All').check();
  await button(page, 'Next page').click();
  await page.locator('tbody input').first().uncheck();
  // The other type hides the selected charges, but they stay selected. The update below must still
  // reach them.
  await choose(page, 'Type', 'Credit Memo');
  await button(page, 'Filter').click();
  await expect(page.getByText(`${unposted - 1} of them not in this list`)).toBeVisible();

  await button(page, 'Update Post Dates').click();
  await box(page, 'Post Date').fill('3/1/2040');
  await button(page, 'Update').click();
  await expect(page.getByText('Post Dates Saved')).toBeVisible();
  expect(shares(store).by('postDate', '2040-03-01')).toHaveLength(unposted - 1);
  // The list still shows credit memos, and none of them was selected, so the new date must not
  // appear in it.
  await expect(page.locator('tbody')).not.toContainText('03/01/2040');

  // A credit memo that isn't used up has two rows.
  const rows = await page.locator('tbody tr').count();
  await button(page, `Select all ${rows}`).click();
  // Without `exact`, '2 selected' would also be found in '12 selected'.
  await expect(page.getByText(`${rows} selected`, { exact: true })).toBeVisible();
});
