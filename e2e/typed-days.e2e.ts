/*
 * Types days into the console's and the signing page's date fields with real key presses and
 * checks which date each field then holds. The browser clock is fixed in the console tests,
 * because a day without a year is completed from today's date. The first two tests walk tables of
 * pages, repeating their checks for the same three moments; the last two follow one field or one
 * document through a sequence of clicks and keys. In the tables, buttons are pressed after the
 * address has loaded.
 */
import { documentInstances, signersOf } from '../server/areas/documents/instances.service.ts';
import { DocumentInstanceStatus } from '../src/app/documents/document-instance.model.ts';
import { expect, test } from './console.ts';

/** The pages with date fields, and the buttons that open them. */
const places: [address: string, ...buttons: string[]][] = [
  ['/main/guest-manager/new'],
  ['/main/records/contacts/new'],
  ['/main/records/guest/42', 'Primary View Details'],
  ['/main/records', 'Filter'],
  ['/main/records', 'Account', 'User Settings'],
  ['/main/task/new'],
  ['/main/dashboard/rooms'],
  ['/main/dashboard/guests', 'Filter Guests'],
  ['/main/invoices', 'Filter'],
  ['/main/invoices/items'],
  ['/main/invoices/new'],
  ['/main/invoices/expenses/new', 'Add Line'],
  ['/main/posts/new'],
  ['/main/administration/user-tracking'],
];
/**
 * The order matters: the expected days in `kinds` are matched to these by index, and the click
 * test takes the third one for 28 December.
 */
const moments = ['2030-03-10T15:00:00Z', '2030-09-20T15:00:00Z', '2030-12-28T15:00:00Z'];

test('a day that is typed letter by letter is accepted unchanged in every date field, on any day of the year', async ({
  page,
  signedInAs,
}) => {
  // The clock is set before signing in, so the console's first page already starts on the fixed
  // day. A fixed time leaves timers running, so the page keeps working.
  await page.clock.setFixedTime(moments[0]!);
  await signedInAs('admin@demo.test');
  // A locator is looked up anew at each use, so this one serves every page of the loop.
  const fields = page.locator('.mat-datepicker-input, .mat-date-range-input-inner').filter({ visible: true });
  // Mismatches are collected instead of failing at once, so that one run names each wrong field
  // with its page and moment.
  const wrong: string[] = [];
  for (const [address, ...buttons] of places) {
    await page.goto(address);
    for (const name of buttons) await page.getByRole('button', { name, exact: true }).click();
    // The customer's own fields also contain dates.
    if (address.includes('/guest/')) await page.getByLabel('Search', { exact: true }).fill('due');
    // `all()` doesn't wait. Without this line, a page that is still loading would give an empty
    // list and pass unchecked.
    await expect(fields.first(), address).toBeVisible();
    for (const moment of moments) {
      // The page isn't loaded again, so the same fields have to cope with a today that changes
      // under them.
      await page.clock.setFixedTime(moment);
      for (const field of await fields.all()) {
        // Typing then replaces the old date instead of being added to it.
        await field.selectText();
        await page.keyboard.type('01/05/2031');
        await page.keyboard.press('Tab');
        const shown = await field.inputValue();
        if (shown !== '01/05/2031') wrong.push(`${address}, ${moment}: ${shown}`);
      }
    }
  }
  expect(wrong).toEqual([]);
});

/**
 * The date that a field shows in March, September and December of 2030. Without an address, the field is on the same page as
 * the one above.
 */
const kinds: [address: string, button: string, label: string, typed: string, ...shown: string[]][] = [
  ['/main/guest-manager/new', '', 'Arrived On', '1/5', '01/05/2031', '01/05/2031', '01/05/2031'],
  ['', '', 'Departing On', '12/31', '12/31/2031', '12/31/2031', '12/31/2031'],
  ['/main/administration/user-tracking', '', 'Start date', '12/20', '12/20/2029', '12/20/2029', '12/20/2030'],
  ['/main/invoices/items', 'New Item', 'Start Date', '12/20', '12/20/2029', '12/20/2030', '12/20/2030'],
  ['', '', 'End Date', '1/5', '01/05/2030', '01/05/2031', '01/05/2031'],
  ['/main/records/contacts/new', '', 'Date of Birth', '1/5', '01/05/2030', '01/05/2030', '01/05/2030'],
];

// For example, 12/20 typed as the start of user tracking on 10 March 2030 means 2029, a past day,
// while 1/5 as an arrival means 2031, a coming one. Departing On relies on the row before it: with
// an arrival of 01/05/2031, 12/31 becomes 12/31/2031 even in March 2030.
test('a day that is typed without a year falls into the twelve months that make sense for its field', async ({
  page,
  signedInAs,
}) => {
  await page.clock.setFixedTime(moments[0]!);
  await signedInAs('admin@demo.test');
  for (const [index, moment] of moments.entries()) {
    await page.clock.setFixedTime(moment);
    for (const [address, button, label, typed, ...shown] of kinds) {
      // Rows without an address go on with the page, and the open form, of the row above, so the
      // rows can't be reordered freely.
      if (address) await page.goto(address);
      if (button) await page.getByRole('button', { name: button, exact: true }).click();
      const field = page.getByLabel(label, { exact: true });
      await field.selectText();
      await page.keyboard.type(typed);
      await page.keyboard.press('Tab');
      await expect(field, moment).toHaveValue(shown[index]!);
    }
  }
});

test('the first click into a date field selects the date, and the next one places the cursor', async ({
  page,
  signedInAs,
}) => {
  await page.clock.setFixedTime(moments[2]!);
  await signedInAs('frontdesk@demo.test', { at: '/main/guest-manager/new' });
  const arrival = page.getByLabel('Arrived On');
  await expect(arrival).toHaveValue('12/28/2030');
  // The field holds 12/28/2030 here. The typed 1/4 comes out as a clean date only if this click
  // has selected the old text.
  await arrival.click();
  await page.keyboard.type('1/4');
  await page.keyboard.press('Tab');
  await expect(arrival).toHaveValue('01/04/2031');

  // An invalid day stays in the field, so that the user can correct it.
  await arrival.fill('1/44');
  await page.keyboard.press('Tab');
  await arrival.click();
  // End drops the selection that the click made, so Backspace removes just the last digit: 1/44
  // becomes 1/4.
  for (const key of ['End', 'Backspace', 'Tab']) await page.keyboard.press(key);
  await expect(arrival).toHaveValue('01/04/2031');

  await arrival.click();
  const selected = () => arrival.evaluate((box: HTMLInputElement) => box.selectionEnd! - box.selectionStart!);
  // Ten characters are the whole of 01/04/2031.
  expect(await selected()).toBe(10);
  // Two clicks close together are a double click, which selects a word.
  await page.waitForTimeout(600);
  await arrival.click();
  expect(await selected()).toBe(0);

  // The user types after pressing Tab, and then corrects the day.
  for (const key of ['Tab', 'Shift+Tab']) await page.keyboard.press(key);
  // Shift+Tab brings the focus back with the text selected, so this replaces it. The click that
  // follows must not select again, or the correction would start from an empty field.
  await page.keyboard.type('1/5/2031');
  await arrival.click();
  for (const key of ['End', 'Backspace', '2', 'Tab']) await page.keyboard.press(key);
  await expect(arrival).toHaveValue('01/05/2032');
});

test('guests can type the day of their signature in several formats, but not with an impossible year', async ({
  page,
  browser,
  server,
}) => {
  const { store } = server.local;
  const waiting = documentInstances(store).by('documentInstanceStatusId', DocumentInstanceStatus.sent)[0]!;
  // The document is changed in the server's store before the page opens, so that the page shows a
  // birth date beside the date of signature.
  documentInstances(store).update(waiting.id, { requireDate: true, displayHTML: '[input|date|born|Date of birth]' });
  await page.goto(`/document/sign/${waiting.uuid}/${signersOf(store, waiting)[0]!.uuid}`);
  const [born, signed] = [page.getByLabel('Date of birth'), page.getByLabel("Today's Date")];
  await born.pressSequentially('5/7/1990');
  await signed.pressSequentially('1/15/2027');
  // The value is in ISO form whatever was typed: 5/7/1990 is read with the month first and gets
  // its zeros.
  await expect(born).toHaveValue('1990-05-07');
  await expect(signed).toHaveValue('2027-01-15');
  // Sets the value in the same way as the browser's calendar.
  await signed.fill('2027-01-20');
  await expect(signed).toHaveValue('2027-01-20');

  // These are the years 90 and 27, complete dates in form but refused on submitting, each field
  // with its own message.
  await born.fill('0090-05-07');
  await signed.fill('0027-12-20');
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByRole('alert')).toContainText('Please check the required fields: Date of birth');
  await expect(page.getByRole('alert')).toContainText('Please enter the date.');
  await signed.pressSequentially('2/3/2027');
  await expect(signed).toHaveValue('2027-02-03');
  await expect(page.getByRole('alert')).not.toContainText('Please enter the date.');

  // On many keyboards, "/" needs Shift. Quick typists press the next key before they release the last one.
  await born.focus();
  for (const key of ['1', 'Shift+/', '1', '5', 'Shift+/', '2', '0', '2']) await page.keyboard.press(key);
  // The keys go down without being released, so 7 is still held when Enter arrives, and the year
  // must still become 2027.
  for (const key of ['7', 'Enter']) await page.keyboard.down(key);
  await expect(born).toHaveValue('2027-01-15');

  const german = await browser.newPage({ locale: 'de-DE' });
  await german.goto(page.url());
  // A German browser would put the day first in its own date field; the page must still read 12/5
  // as 5 December.
  await german.getByLabel('Date of birth').pressSequentially('12/5/1990');
  await expect(german.getByLabel('Date of birth')).toHaveValue('1990-12-05');
  await german.close();
});
