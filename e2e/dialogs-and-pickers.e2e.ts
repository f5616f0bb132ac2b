/*
 * Checks how dialogs and the pickers in them treat unfinished input, slow or failing loading of
 * their code, and text that is typed but not chosen from the list. Most steps use the keyboard,
 * the mouse or the browser's history as a user would, and then look at what is still open, filled
 * or focused. For slow loading, the requests for scripts are held until the test releases them.
 * Only the last test also writes to the server's store, to add contacts that the page hasn't
 * loaded.
 */
import type { Locator, Page } from '@playwright/test';

import { contacts } from '../server/areas/records/records.service.ts';
import { expect, test } from './console.ts';
import { button, clickBeside, withoutPreloading } from './controls.ts';

/**
 * The whole name must match, so "Payee" doesn't find a field called "Payee*". Taking a locator as
 * well as a page lets a test search inside one dialog.
 */
const picker = (page: Page | Locator, name: string) => page.getByRole('combobox', { name, exact: true });

test('a dialog keeps its input until the user discards it, and returns the focus', async ({ page, signedInAs }) => {
  await signedInAs('frontdesk@demo.test');
  await button(page, 'Account').click();
  await button(page, 'Reset Password').click();
  await page.getByLabel('Your current password').fill('half');
  // A click beside the dialog and Escape, further down, are both attempts to close it, and with
  // input in it both must ask first. Keeping the input also puts the focus back into the field, so
  // typing can go on.
  await clickBeside(page);
  await button(page, 'Keep editing').click();
  await expect(page.getByLabel('Your current password')).toHaveValue('half');
  await expect(page.getByLabel('Your current password')).toBeFocused();
  await page.keyboard.press('Escape');
  await button(page, 'Discard').click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // The focus returns to the button that was pressed first, not to Reset Password, which was
  // pressed after it.
  await expect(button(page, 'Account')).toBeFocused();
});

test('users are asked once before leaving a page would lose input, also input in a dialog', async ({
  page,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test', { at: '/main/administration/users' });
  await page.getByRole('link', { name: 'Record Views' }).click();
  await button(page, 'Add New Record View').click();
  const name = page.getByRole('dialog').getByRole('textbox').first();
  await name.fill('Half');
  await page.goBack();
  await button(page, 'Stay').click();
  await expect(name).toHaveValue('Half');
  // Having stayed must not use up a step of the history: going back again asks again, and after
  // Leave it arrives at the users, the page before this one.
  await page.goBack();
  await button(page, 'Leave').click();
  await expect(page).toHaveURL(/users$/);
  await expect(page.getByRole('dialog')).toHaveCount(0);

  await page.getByRole('link', { name: 'Task', exact: true }).click();
  await button(page, 'Filter').click();
  // A ticked filter is not input that could be lost. Going back therefore asks nothing, and the
  // dialog disappears with its page.
  await page.getByRole('dialog').getByLabel('Show Archived').check();
  await page.goBack();
  await expect(page).toHaveURL(/users$/);
  await expect(page.getByRole('dialog')).toHaveCount(0);

  await button(page, 'Add New User').click();
  // A form without changes closes without a question, or the click on the next link would be
  // blocked.
  await button(page, 'Cancel').click();
  await page.getByRole('link', { name: 'Dining Rooms' }).click();
  await button(page, 'Add New Dining Room').click();
  await page.getByRole('textbox').first().fill('Half');
  // This address redirects to the first list of stays.
  await page.setViewportSize({ width: 390, height: 800 });
  await page.getByRole('link', { name: /^Records/ }).click();
  // One answer has to be enough for the link and for the redirect that follows it. A second
  // question would keep the page from reaching the list.
  await button(page, 'Leave').click();
  await expect(page).toHaveURL(/records\/\d+\/list$/);
});

test('a dialog whose code loads slowly opens only once, and an error is shown if its code is missing', async ({
  page,
  signedInAs,
}) => {
  // Must come before signing in, as the script takes effect when a page loads. With preloading,
  // the code could already be there and there would be nothing to delay.
  await withoutPreloading(page);
  await signedInAs('frontdesk@demo.test');
  // The empty function is only a start value. The promise runs its callback at once, so the real
  // one is in place before the next line.
  let arrive = () => {};
  const arrival = new Promise<void>((resolve) => (arrive = resolve));
  await page.route('**/*.js', (route) => arrival.then(() => route.continue()));
  // Both clicks fall in the time when the code is still held back. The check for visibility
  // accepts only one matching element, so a second dialog would fail it.
  await button(page, 'List Options').dblclick();
  arrive();
  await expect(page.getByRole('dialog', { name: 'List Options' })).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toHaveCount(0);

  // The route added last is asked first, so from here on scripts fail although the earlier route
  // still exists. The filter needs code that the first dialog hasn't loaded.
  await page.route('**/*.js', (route) => route.abort());
  await button(page, 'Filter').click();
  await expect(page.getByText("This part of the console can't be loaded")).toBeVisible();
});

test("on a slow connection, Escape closes a dialog, but a second click doesn't", async ({ page, signedInAs }) => {
  await withoutPreloading(page);
  await signedInAs('frontdesk@demo.test');
  // The first dialog also loads the code that shows the loading of further dialogs.
  await button(page, 'List Options').click();
  await expect(page.getByRole('dialog', { name: 'List Options' })).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toHaveCount(0);

  const frame = page.getByRole('progressbar', { name: 'Loading the dialog' });
  // The place is measured while the button is uncovered. The later click goes to this point by
  // mouse, because a click on the button itself would wait until nothing covers it.
  const { x, y } = (await button(page, 'Filter').boundingBox())!;
  let arrive = () => {};
  const arrival = new Promise<void>((resolve) => (arrive = resolve));
  await page.route('**/*.js', (route) => arrival.then(() => route.continue()));
  await button(page, 'Filter').click();
  await expect(frame).toBeVisible();
  // The code is still held back here, so Escape has to close the frame that stands in for the
  // dialog, without waiting for the dialog itself.
  await page.keyboard.press('Escape');
  await expect(frame).toHaveCount(0);

  await button(page, 'Filter').click();
  await expect(frame).toBeVisible();
  // Imitates the second half of a hasty double click, which now hits what lies over the button. It
  // must not close the dialog that is loading.
  await page.mouse.click(x + 10, y + 10);
  arrive();
  // Exactly one filter may appear, although its opening was requested twice. The one closed with
  // Escape must not come back when the code arrives.
  await expect(page.getByRole('dialog', { name: 'Filter' })).toBeVisible();
});

test('a room that is typed but not clicked is accepted, or prevents saving', async ({ page, signedInAs }) => {
  await signedInAs('frontdesk@demo.test');
  await page.getByRole('link', { name: 'New record in Arrivals' }).click();
  await page.getByLabel('First Name').fill('Greta');
  await page.getByLabel('Last Name').fill('Halvorsen');
  await page.getByLabel('Arrived On').fill('12/21/2030');
  await page.getByLabel('Number of Nights').fill('15');
  // The room "0", for a stay without a room, is chosen when the rooms have loaded.
  await expect(picker(page, 'Room')).not.toHaveValue('');
  // Even after several clicks into the field, typing replaces the choice.
  await picker(page, 'Room').click();
  await picker(page, 'Room').click();
  // Fits several rooms, so leaving the field can't settle on one, and saving is blocked instead of
  // guessing.
  await page.keyboard.type('M30');
  await page.keyboard.press('Tab');
  await expect(page.getByText('Several entries fit. Choose one from the list.')).toBeVisible();
  await expect(button(page, 'SUBMIT')).toBeDisabled();

  // Fits a single room, whatever the case of the letters. The click on SUBMIT waits until the
  // button is enabled, so the text must be accepted without a choice from the list.
  await picker(page, 'Room').fill('m304');
  await button(page, 'SUBMIT').click();
  const facts = page.locator('app-record-header dl');
  await expect(facts).toContainText('M304');
  // 15 nights from 21 December: ten lead to 31 December, and five more to 5 January.
  await expect(facts).toContainText('Dec 21, 2030 – Jan 5, 2031');
});

test("a filter with an unknown company is not applied, and Escape in an open list doesn't close the filter", async ({
  page,
  signedInAs,
}) => {
  await signedInAs('frontdesk@demo.test');
  await button(page, 'Filter').click();
  await picker(page, 'Company').fill('no such firm');
  await expect(button(page, 'Apply')).toBeDisabled();
  // The first Escape only empties the field. The dialog must remain, as the next lines go on using
  // it.
  await page.keyboard.press('Escape');
  await expect(picker(page, 'Company')).toHaveValue('');
  await picker(page, 'Type').click();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('listbox')).toHaveCount(0);
  // Shows two things: the filter is still open after its list was closed, and an emptied company
  // no longer prevents applying.
  await expect(button(page, 'Apply')).toBeEnabled();
});

test('the save bar names all invalid fields, not only the first one', async ({ page, signedInAs }) => {
  await signedInAs('frontdesk@demo.test');
  await button(page, 'Filter').click();
  await picker(page, 'Company').fill('North');
  await picker(page, 'Payee').fill('Abernathy');
  // A second match proves that the entries have loaded and that the name is ambiguous. Leaving the
  // field earlier could give another result.
  await expect(page.getByRole('option', { name: /Abernathy/ }).nth(1)).toBeVisible();
  await page.keyboard.press('Tab');
  await expect(button(page, 'Please check: Company, Payee')).toBeVisible();
});

test('a new guest can be billed at once, also if a colleague has added them', async ({ page, server, signedInAs }) => {
  const { store } = server.local;
  // Skips contacts whose address is null or empty, because the address is used below to recognise
  // the entry in the list.
  const known = contacts(store).find(({ email }) => Boolean(email))!;
  await signedInAs('manager@demo.test');
  // Loads the list that all contact pickers share, before the new guest is added.
  await button(page, 'Filter').click();
  await picker(page, 'Payee').fill(known.lastName);
  await page.getByRole('option', { name: known.email! }).waitFor();
  await page.keyboard.press('Escape');
  await button(page, 'Cancel').click();

  await page.getByRole('link', { name: 'New record in Arrivals' }).click();
  await page.getByLabel('First Name').fill(known.firstName);
  // The new guest's last name is the beginning of the other guest's, so a search finds both.
  const lastName = known.lastName.slice(0, -1);
  await page.getByLabel('Last Name').fill(lastName);
  await page.getByLabel('Email').fill('just@example.com');
  await button(page, 'SUBMIT').click();
  await page
    .getByRole('button', { name: / Payments$/ })
    .first()
    .click();
  await button(page, 'Add Charge').click();
  const payee = picker(page.getByRole('dialog'), 'Payee*').first();
  // This is the whole name of the new guest, but only the beginning of the known one. The exact
  // match must win, which the new guest's address shows.
  await payee.fill(`${known.firstName} ${lastName}`);
  await page.keyboard.press('Tab');
  await expect(payee).toHaveValue(/just@example.com/);

  // Goes straight into the store, so the page has not loaded this contact and must look further
  // than its shared list. Clearing the id keeps the copy from carrying that of the known contact.
  contacts(store).insert({ ...known, id: undefined, firstName: 'Petra', lastName: 'Quill' });
  await payee.fill('Petra Quill');
  await page.keyboard.press('Tab');
  await expect(payee).toHaveValue(/Petra Quill - /);

  contacts(store).insert({ ...known, id: undefined, firstName: 'Quentin', lastName: 'Mute', email: null });
  await payee.fill('mute');
  // A contact without an address is still listed, with the reason why it can't be billed, instead
  // of seeming not to exist.
  await expect(page.getByRole('option', { name: 'Quentin Mute has no e-mail address' })).toBeVisible();
});
