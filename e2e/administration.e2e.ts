/*
 * Checks how an administrator works with users and with the options of a customer, both in the
 * page and in the server's store. A test usually changes something in the browser and then reads
 * the stored record, or it changes the store itself to stand for someone else's work. Some
 * requests are aborted, held back or answered with an error, to see what the page shows meanwhile.
 * Helpers such as stored and config are functions because they must read the store anew after a
 * change.
 */
import type { Route } from '@playwright/test';

import { customers, users } from '../server/platform/accounts.ts';
import { expect, test } from './console.ts';
import { button, choose } from './controls.ts';

test("an administrator adds a user, and a later change doesn't restore a right that a colleague has removed", async ({
  page,
  signedInAs,
  server,
}) => {
  const stored = () => users(server.local.store).by('username', 'ines@demo.test')[0]!;
  // Lists the rights whose stored value is truthy, so a right stored as 0 counts as not given.
  const given = () => Object.keys(stored().security).filter((right) => stored().security[right]);
  // If the departments couldn't be loaded, the list must not look as if nobody belonged to one.
  await page.route('**/employee/getDepartments/', (route) => route.abort(), { times: 3 });
  await signedInAs('admin@demo.test', { at: '/main/administration' });
  await page.getByRole('alert').filter({ hasText: 'departments' }).getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByRole('cell', { name: 'Housekeeping' })).toBeVisible();

  await page.getByRole('button', { name: 'Add New User' }).click();
  await page.getByLabel('User Name/Email').fill('ines@demo.test');
  await page.getByLabel('First Name').fill('Ines');
  await page.getByLabel('Mobile Number').fill('(212) 555-0199');
  await page.getByLabel('Password').fill('Harbour1!');
  await page.getByRole('textbox', { name: 'Expires' }).fill('5/12/2099');
  await choose(page, 'Departments', 'Front Desk');
  await page.getByLabel('recordManager').check();
  await page.getByLabel('Invoices, payments and expenses').check();
  await choose(page, 'Choose reservation access', 'All Guests');
  await choose(page, 'Choose Default Record View', 'All Guests');
  const sent = page.waitForRequest('**/employee/newEmployee/');
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByText('User Added')).toBeVisible();
  // The typed password must not be readable in the request. The stored record then shows two
  // conversions: the phone number is reduced to its digits, and 5/12/2099 is read as month, day
  // and year.
  expect((await sent).postData()).not.toContain('Harbour1!');
  expect(stored()).toMatchObject({ mobile: '2125550199', expiration: '2099-05-12' });
  expect(given()).toEqual(['recordManager', 'invoices']);

  // The form for the next user starts with the default values again. The user name must be an e-mail address.
  await page.getByRole('button', { name: 'Add New User' }).click();
  await expect(page.getByRole('combobox', { name: 'Active' })).toHaveText('Yes');
  await page.getByLabel('User Name/Email').fill('ines');
  await page.getByLabel('First Name').fill('Ines');
  await expect(page.getByText('This is not an e-mail address')).toBeVisible();
  await page.getByRole('button', { name: 'Cancel' }).click();

  // This is the colleague's change: the right to invoices goes away in the store, while the page
  // isn't told by the test. The returned id and password are kept to show that the edit below
  // changes neither.
  const { id, password } = users(server.local.store).update(stored().id, { security: { recordManager: 1 } });
  await page.getByLabel('Filter Users').fill('ines@');
  await page.getByRole('button', { name: 'Ines' }).click();
  await page.getByLabel('Last Name').fill('Varga');
  await page.getByLabel('User Name/Email').fill('ines');
  // Moves the focus out of the user name, as filling in the first name did above, so that the page
  // judges the entry.
  await page.getByLabel('Last Name').focus();
  await expect(page.getByText('This is not an e-mail address')).toBeVisible();
  await page.getByLabel('User Name/Email').fill('ines@demo.test');
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByRole('button', { name: 'Ines Varga' })).toBeVisible();
  expect(stored()).toMatchObject({ id, password, lastName: 'Varga' });
  // If the form sent back the rights it was given earlier, invoices would appear here again.
  expect(given()).toEqual(['recordManager']);
});

test('a warning appears if a record view lets a limited user see the guests of all companies', async ({
  page,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test', { at: '/main/administration/users' });
  await page.getByLabel('Filter Users').fill('travel@');
  await page.getByRole('button', { name: 'Nora' }).click();
  const sentence = page.getByText('This user sees the guests of all companies');
  await expect(page.getByRole('combobox', { name: 'Choose reservation access' })).toHaveText('Our People');
  await expect(sentence).toBeHidden();
  await choose(page, 'Choose reservation access', 'Arrivals');
  // The end of the pattern matters: no other view may be named after Arrivals.
  await expect(sentence).toHaveText(/record views: Arrivals$/);
  // The warning is about a user who belongs to a company. Without one it must go, although
  // Arrivals is still chosen.
  await page.getByRole('combobox', { name: 'Company' }).fill('');
  await expect(sentence).toBeHidden();
});

test('a field that saves itself stores only finished values', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: '/main/administration/configuration' });
  const sent: unknown[] = [];
  page.on('request', (request) => {
    if (request.url().endsWith('/saveConfigOption')) sent.push((request.postDataJSON() as { value: unknown }).value);
  });
  // The keys pass through unfinished values that must not be sent. Three steps up end at 17, so 15
  // and 16 must not arrive at the server, nor may channel 1 on the way to 2. In the message, Enter
  // is part of the text and becomes a line break.
  const entries: [label: string, keys: string[], stored: unknown][] = [
    ['Standard Checkout Time', ['0', '9', '1', '5', 'A', 'Enter'], '09:15'],
    ['Option Expiration', ['ArrowUp', 'ArrowUp', 'ArrowUp'], 17],
    ['Auto Reply Message', ['ControlOrMeta+a', 'a', 'Enter', 'b'], 'a\nb'],
    ['Custom Message Channel', ['ArrowDown', 'ArrowDown'], 2],
  ];
  for (const [label, keys, stored] of entries) {
    await page.getByLabel(label).focus();
    for (const key of [...keys, 'Tab']) await page.keyboard.press(key);
    await button(page, 'OK').click();
    // splice empties the list and returns what was in it. The comparison therefore fails on a
    // second request for the same field, and the next entry starts with an empty list.
    expect(sent.splice(0)).toEqual([stored]);
  }
});

test('options save themselves and are reset if that fails, and the accounting system is connected in a popup', async ({
  page,
  signedInAs,
  server,
}) => {
  const config = () => customers(server.local.store).get(1)!.config;
  await signedInAs('admin@demo.test', { at: '/main/administration/configuration' });
  const saved = Promise.withResolvers<void>();
  // Lets the server store the value at once but keeps its answer from the page until saved is
  // resolved. In between, the store has the new value while the page still counts it as being
  // saved.
  const answerLater = async (route: Route) => {
    const response = await route.fetch();
    await saved.promise;
    await route.fulfill({ response });
  };
  await page.route('**/saveConfigOption', answerLater, { times: 2 });
  // The field is saved when the user clicks on the switch, and that click counts too.
  await page.getByLabel('Standard Checkout Time').fill('10:30');
  await page.getByRole('switch', { name: 'Count Days' }).click();
  await expect.poll(config).toMatchObject({ SETTINGS_STANDARDCHECKOUTTIME: '10:30' });

  // An incomplete time must not delete the stored one, even while that is still being saved.
  await page.getByLabel('Standard Checkout Time').press('Backspace');
  await page.getByLabel('Option Expiration').click();
  await expect(page.getByText('This time is not complete')).toBeVisible();
  saved.resolve();
  // Discards the incomplete entry. The field must then show 10:30, which was saved in the
  // meantime, and not the time that was loaded with the page.
  await button(page, 'Show what is stored for Standard Checkout Time').click();
  await expect(page.getByText('Not saved yet')).toHaveCount(0);
  await expect.poll(config).toMatchObject({ UI_GUESTMANAGER_NUMBEROFDAYS: 1 });
  // With an e next to the stored 14, the entry is no longer a number. It must lead to a message,
  // and the 14 must stay in the store.
  await page.getByLabel('Option Expiration').press('e');
  await page.getByLabel('Option Expiration').blur();
  await expect(page.getByText('This is not a number')).toBeVisible();
  await button(page, 'Show what is stored for Option Expiration').click();
  await expect(page.getByLabel('Option Expiration')).toHaveValue('14');
  await expect(page.getByLabel('Standard Checkout Time')).toHaveValue('10:30');
  expect(config()).toMatchObject({ SETTINGS_STANDARDCHECKOUTTIME: '10:30', DEAL_EXPIRATION_DAYS: 14 });

  // A form keeps its input when the user goes to another section.
  await page.getByRole('checkbox', { name: 'Sports' }).check();
  await page.getByRole('link', { name: 'Record Details' }).click();
  await page.waitForURL(/#RecordDetails/);
  await page.locator('app-config-news').getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByText('News Options Saved')).toBeVisible();
  await expect(page.getByRole('checkbox', { name: 'Sports' })).toBeChecked();

  // Playwright asks the route that was added last first, so the next save gets this error.
  await page.route('**/saveConfigOption', (route) => route.fulfill({ status: 500, json: { error: 'Disk full' } }));
  await page.getByRole('switch', { name: 'Count Days' }).click();
  await expect(page.getByText('Disk full')).toBeVisible();
  // The switch was saved as on further up. The click turns it off, and the failure must turn it on
  // again.
  await expect(page.getByRole('switch', { name: 'Count Days' })).toBeChecked();

  // Starts from a customer who isn't connected, so that the 1 expected below must come from the
  // popup. The other options are copied along to keep them.
  customers(server.local.store).update(1, { config: { ...config(), QB_ACCESS: 0 } });
  const opened = page.waitForEvent('popup');
  await page.getByRole('button', { name: 'Connect QuickBooks', exact: true }).click();
  const popup = await opened;
  await popup.getByText('Harbour Residences').waitFor();
  expect(new URL(popup.url()).origin).not.toBe(server.address);
  // The console page loads again when the connection is made, so the wait for it starts together
  // with the click. noWaitAfter keeps the click from waiting for a navigation in a popup that is
  // about to close.
  await Promise.all([
    page.waitForEvent('load'),
    popup.getByRole('button', { name: 'Connect' }).click({ noWaitAfter: true }),
  ]);
  await expect(page.getByRole('button', { name: 'Disconnect QuickBooks' })).toBeVisible();
  expect(config().QB_ACCESS).toBe(1);
  await expect.poll(() => popup.isClosed()).toBe(true);
});
