/*
 * Fills in the forms of the console like a user and checks what they show, send and keep. Most
 * tests sign in directly at a form, change fields, leave them with Tab or a change of focus, and
 * then save. Failures come from routes that abort or answer requests in place of the server, often
 * for a limited number of times, so that the same test can go on with a real save. Tests about
 * dates fix the clock of the page first, because the year that the console adds depends on the
 * current day.
 */
import type { Page } from '@playwright/test';

import { expect, test } from './console.ts';
import { editorHasCome } from './controls.ts';

/** Presses a button with Enter. This also works if it can't save: it then leads to the field with the error. */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).press('Enter');

test('a form shows errors only after the first try to save, leads to the first one, and sends only changed values', async ({
  page,
  signedInAs,
}) => {
  await signedInAs('manager@demo.test', { at: '/main/records/contacts/new' });
  // The required field gets the focus and is left empty. That alone must not bring up an error,
  // which the count of zero below checks.
  await page.getByLabel('First Name').focus();
  await page.getByLabel('Date of Birth').fill('5/1/55');
  await page.getByLabel('City').focus();
  await expect(page.getByLabel('Date of Birth')).toHaveValue('05/01/1955');
  await expect(page.getByText('Unsaved changes')).toBeVisible();
  await expect(page.getByText('is required')).toHaveCount(0);

  await press(page, 'SUBMIT');
  await expect(page.getByText('Please check: First Name, Last Name')).toBeVisible();
  await expect(page.getByLabel('First Name')).toBeFocused();
  await page.getByLabel('First Name').fill('Ada');
  await page.getByLabel('Last Name').fill('Lund');

  const address = '**/guestMaster/addGuestMaster/';
  // The answer reports success but holds no saved record, so the form must keep its changes as
  // unsaved. It is used once.
  await page.route(address, (route) => route.fulfill({ json: { data: {} } }), { times: 1 });
  // The wait starts before Enter is pressed, because a request that is sent earlier than the wait
  // would be missed.
  const request = page.waitForRequest(address);
  await page.keyboard.press('Enter');
  const sent = (await request).postDataJSON() as object;
  expect(sent).toMatchObject({ firstName: 'Ada', dateOfBirth: '1955-05-01T00:00:00.000Z' });
  // Fields that nobody filled in must be left out, not sent as null.
  expect(Object.values(sent)).not.toContain(null);
  await expect(page.getByText('The server has not confirmed')).toBeVisible();
  await expect(page.getByText('Unsaved changes')).toBeVisible();
});

test('a date without a year is the next one for future events and the last one for past events', async ({
  page,
  signedInAs,
}) => {
  // Only the date stands still; timers go on. Seen from 27 December 2030, 1/5 becomes 2031, since
  // January 2030 is almost a year ago, while 12/26 was yesterday and stays in 2030.
  await page.clock.setFixedTime('2030-12-27T15:00:00Z');
  await signedInAs('admin@demo.test', { at: '/main/guest-manager/new' });
  const [arrival, departure] = [page.getByLabel('Arrived On'), page.getByLabel('Departing On')];
  await arrival.fill('1/5');
  await arrival.press('Tab');
  await expect(arrival).toHaveValue('01/05/2031');
  await departure.fill('1/7');
  await departure.press('Tab');
  await expect(departure).toHaveValue('01/07/2031');
  // Staff may enter a guest who has just arrived, so this day is in the past.
  await arrival.fill('12/26');
  await arrival.press('Tab');
  await expect(arrival).toHaveValue('12/26/2030');

  await page.goto('/main/administration/user-tracking');
  // Dashes work like slashes here. The range crosses the new year: its end must fall in 2031 to
  // come after the start.
  await page.getByLabel('Start date').fill('12-30');
  await page.getByLabel('End date').fill('1-2');
  await page.keyboard.press('Tab');
  await expect(page.getByLabel('End date')).toHaveValue('01/02/2031');
  await expect(page.getByText('The end date is before the start date')).toHaveCount(0);

  // On 4 January 2031, both days of December are still ahead in this year, so for past events they
  // belong to 2030.
  await page.clock.setFixedTime('2031-01-04T15:00:00Z');
  await page.getByLabel('Start date').fill('12/1');
  await page.getByLabel('End date').fill('12/31');
  await page.keyboard.press('Tab');
  await expect(page.getByLabel('Start date')).toHaveValue('12/01/2030');
  await expect(page.getByLabel('End date')).toHaveValue('12/31/2030');
  // The last day can't be before the first one, so it is in the same year.
  await page.getByLabel('Start date').fill('1/1');
  await page.getByLabel('End date').fill('12/31');
  await page.keyboard.press('Tab');
  await expect(page.getByLabel('End date')).toHaveValue('12/31/2031');

  await page.clock.setFixedTime('2031-08-04T15:00:00Z');
  // Both fields are emptied and left first, so that the old dates can't influence the year of the
  // new ones.
  await page.getByLabel('Start date').fill('');
  await page.getByLabel('End date').fill('');
  await page.keyboard.press('Tab');
  // The end is filled in before the start this time. In August 2031, the last 5 January was in
  // 2031 and the last 15 December in 2030, which is also the right order.
  await page.getByLabel('End date').fill('1/5');
  await page.getByLabel('Start date').fill('12/15');
  await page.keyboard.press('Tab');
  await expect(page.getByLabel('Start date')).toHaveValue('12/15/2030');
  await expect(page.getByLabel('End date')).toHaveValue('01/05/2031');

  await page.clock.setFixedTime('2031-01-04T15:00:00Z');
  await page.goto('/main/invoices/items');
  await page.getByLabel('Between').fill('1/1');
  // The first date becomes the lower limit of the second field. The test waits for it, because the
  // year of the second date depends on it: on this day, 12/31 alone would mean 2030, as above.
  await expect(page.getByLabel('And', { exact: true })).toHaveAttribute('min', /^2031-01-01/);
  await page.getByLabel('And', { exact: true }).fill('12/31');
  await page.keyboard.press('Tab');
  await expect(page.getByLabel('And', { exact: true })).toHaveValue('12/31/2031');
});

test('an invalid date prevents saving, also in a closed group', async ({ page, signedInAs }) => {
  await signedInAs('manager@demo.test', { at: '/main/manage/company/update/5' });
  const group = page.getByRole('button', { name: 'Company', exact: true });
  await group.click();
  const day = page.getByLabel('Contract Until');
  await day.fill('3/66');
  // The second click closes the group again, so the wrong date is out of sight when the form is
  // submitted.
  await group.click();
  await press(page, 'Submit');
  await expect(page.getByText('Please check: Contract Until')).toBeVisible();
  // A hidden field can't take the focus, so this also proves that the group has opened again.
  await expect(day).toBeFocused();
  await day.fill('3/6/2031');
  await press(page, 'Submit');
  await expect(page.getByText('Company Updated')).toBeVisible();
});

test('a form that failed to load can be loaded again, and its save bar never covers the focused field', async ({
  page,
  signedInAs,
}) => {
  await page.setViewportSize({ width: 360, height: 640 });
  // Only the first three requests are aborted. Later ones reach the server, so that loading again
  // can succeed.
  await page.route('**/company/getUpdatedCompany/', (route) => route.abort(), { times: 3 });
  await signedInAs('manager@demo.test', { at: '/main/manage/company/update/5' });
  await expect(page.getByText("The server can't be reached")).toBeVisible();
  await expect(page.getByRole('button', { name: 'Submit' })).toHaveCount(0);
  await page.getByRole('button', { name: 'Try again' }).click();

  const tabThrough = async (times: number) => {
    for (let step = 0; step < times; step++) {
      await page.keyboard.press('Tab');
      // The frame of an editor doesn't match `:focus`. Of a high editor, only the beginning must be visible.
      const end = await page.evaluate(() => {
        // For a field at 500 with a height of 40, the result is 540. For an editor at 300 with a
        // height of 400, it is 400, as only the first 100 pixels count.
        const { top, height } = document.activeElement!.getBoundingClientRect();
        return top + Math.min(height, 100);
      });
      expect(end).toBeLessThanOrEqual((await page.locator('app-save-bar').boundingBox())!.y);
    }
  };
  await page.getByLabel('Company Name').focus();
  await tabThrough(20);

  await page.goto('/main/manage/documents/new');
  // Tabbing before the editor is there could pass over its place without testing it.
  await editorHasCome(page);
  await page.getByLabel('Document Name').focus();
  await tabThrough(4);
});

test('a chosen status is marked as unsaved, and leaving the page asks first', async ({ page, signedInAs }) => {
  await signedInAs('frontdesk@demo.test', { at: '/main/records/guest/42' });
  await page.getByRole('combobox', { name: 'Guest Status' }).click();
  // An option that isn't selected yet is needed, because choosing the current status would change
  // nothing.
  await page.getByRole('option', { selected: false }).first().click();
  await expect(page.getByText('Status not saved yet')).toBeVisible();
  await page.getByRole('link', { name: /^Arrivals/ }).click();
  // Staying must keep the chosen status, or there would be nothing left to save in the next step.
  await page.getByRole('button', { name: 'Stay', exact: true }).click();
  await page.getByRole('button', { name: 'Save status' }).click();
  await expect(page.getByText('Status not saved yet')).toBeHidden();
});

test('the details leave out the labels that the record view excludes', async ({ page, signedInAs }) => {
  await signedInAs('frontdesk@demo.test');
  // The number says how often the field Parking Space must appear: once for Arrivals, not at all
  // for Leads.
  for (const [view, fields] of [
    ['Arrivals', 1],
    ['Leads', 0],
  ] as const) {
    await page.getByRole('link', { name: new RegExp(`^${view}`) }).click();
    // The first record is clicked only after the name of the view appears in the page, as it could
    // otherwise still belong to the previous list.
    await expect(page.getByRole('main').getByText(view, { exact: true }).first()).toBeVisible();
    await page.locator('app-stay-record a').first().click();
    if (fields) await page.getByRole('button', { name: 'Primary View Details' }).click();
    await page.getByLabel('Search', { exact: true }).fill('parking');
    // This field matches the search in both views. Once it is visible, a count of zero for the
    // other one means that it is excluded, not that the details are still loading.
    await expect(page.getByRole('switch', { name: 'Parking' })).toBeVisible();
    await expect(page.getByLabel('Parking Space')).toHaveCount(fields);
  }
});

test('the fields of a new record are disabled while it is being saved, and enabled again if that fails', async ({
  page,
  signedInAs,
}) => {
  await signedInAs('manager@demo.test', { at: '/main/records/contacts/new' });
  const [name, city] = [page.getByLabel('Last Name'), page.getByLabel('City')];
  await page.getByLabel('First Name').fill('Ada');
  await name.fill('Lund');
  let answer = () => {};
  // The function given to a promise runs at once, so `answer` already releases the route when the
  // request comes in.
  const asked = new Promise<void>((done) => (answer = done));
  await page.route(
    '**/guestMaster/addGuestMaster/',
    async (route) => {
      await asked;
      await route.fulfill({ status: 500, json: { error: 'The disk is full' } });
    },
    { times: 1 },
  );
  await name.press('Enter');
  await expect(page.getByText('Saving…')).toBeVisible();
  // A disabled field ignores this call, which is how the test notices that the form is locked.
  await city.focus();
  await expect(city).not.toBeFocused();
  answer();
  await expect(page.getByText('The disk is full')).toBeVisible();
  await expect(name).toBeFocused();
  await expect(name).toHaveValue('Lund');
  await city.fill('Oslo');
  // The failing route was used up by the first try, so this save reaches the server and leads to
  // the new record.
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL(/contact\/\d+$/);
});
