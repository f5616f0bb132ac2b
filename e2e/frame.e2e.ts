/*
 * Checks what surrounds the single pages: the drawer and its counts, sign-in and sign-out, the
 * loading of code, settings, focus and notices. The tests act through the page and, where a user
 * can't cause a situation, change the store of the test server or hold back, fail or drop
 * requests. Waits for requests and events are set up before the action that triggers them, since
 * they would otherwise miss a fast one. Several tests press Enter in quick succession, which needs
 * `pressAnew`, because the console takes a second Enter for half of a double press.
 */
import type { Locator, Request } from '@playwright/test';

import { users } from '../server/platform/accounts.ts';
import { guestWrites } from '../server/areas/guest-chat/guest-chat.service.ts';
import { importRuns } from '../server/areas/guest-import/sources.ts';
import { announceChange } from '../server/areas/records/announce.service.ts';
import { stays } from '../server/areas/records/records.service.ts';
import { expect, test } from './console.ts';
import { button, choose } from './controls.ts';

test('the frame shows only pages that the user may open, with live counts', async ({
  elsewhereAs,
  page,
  signedInAs,
}) => {
  await signedInAs('manager@demo.test');
  const drawer = page.getByRole('navigation', { name: 'Areas' });
  await expect(drawer.getByRole('link', { name: 'Messages' })).toBeHidden();
  await drawer.getByRole('button', { name: 'Manage' }).click();
  await expect(drawer.getByRole('link', { name: 'Messages' })).toBeVisible();
  // The entry is missing altogether for a manager. The link above was merely hidden until its
  // group was opened.
  await expect(drawer.getByText('Administration')).toHaveCount(0);
  await expect(page).toHaveTitle(/^\(\d+\) Arrivals · Guest List · Tolvi$/);

  const colleague = await elsewhereAs('admin@demo.test');
  await colleague.goto('/main/internal-chat');
  await colleague.getByText('Front Desk').first().click();
  await colleague.getByRole('textbox', { name: 'Enter Chat' }).fill('The printer works again');
  await colleague.getByRole('button', { name: /send/i }).click();
  // The count stands next to the link and not inside it, so the check reads the parent element.
  await expect(drawer.getByRole('link', { name: 'Chat' }).locator('..')).toContainText('1');
  await colleague.close();

  await drawer.getByRole('link', { name: 'Chat' }).click();
  await expect(drawer.getByRole('link', { name: 'Chat' })).toHaveAttribute('aria-current', 'page');
});

test('no file of a page is loaded twice', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test');
  // The second value is part of the address of a request that the page sends for its data. It
  // marks the point up to which files are counted.
  for (const [address, question] of [
    ['/main/invoices', 'getCustomerInvoices'],
    ['/main/manage', 'getMessagesByCustomer'],
    ['/main/manage/company/new', 'getRecordViewByUserId'],
  ] as const) {
    const asked: string[] = [];
    const note = (request: Request) => {
      // The previous page still sends requests until the new one starts, so the list starts again here.
      if (/main-[\w-]+\.js/.test(request.url())) asked.length = 0;
      // The request for the main file is itself noted after the list is emptied, so the list
      // begins with it.
      asked.push(request.url());
    };
    page.on('request', note);
    await Promise.all([page.waitForRequest((request) => request.url().includes(question)), page.goto(address)]);
    page.off('request', note);
    // Files that are requested after the first data request are cut off, because they are no
    // longer part of the start of the page.
    const files = asked
      .slice(
        0,
        asked.findIndex((url) => url.includes(question)),
      )
      .filter((url) => /chunk-/.test(url));
    // An empty list has no duplicates either, so a minimum number of files keeps the comparison
    // below meaningful.
    expect(files.length, address).toBeGreaterThan(3);
    expect(new Set(files).size, address).toBe(files.length);
  }
});

test("the sign-in page doesn't wait for the code of the wanted page, and says so if the console itself is slow", async ({
  page,
}) => {
  const files: string[] = [];
  // An address without the pattern gives null, which adds nothing to the list.
  page.on('request', (request) => void files.push(...(/chunk-/.exec(request.url()) ?? [])));
  const late = page.getByText('This takes longer than usual');
  await page.goto('/main/invoices');
  await expect(page.getByLabel('Username')).toBeVisible();
  expect(files).toEqual([]);
  await expect(late).toBeHidden();

  // Without the main file the console can't start, so the notice must appear without its help.
  await page.route('**/main-*.js', (route) => route.abort());
  await page.reload();
  await expect(late).toBeVisible();
});

test("a tab with an older version of the console says what it can't open any more, and continues with the new version", async ({
  page,
  signedInAs,
}) => {
  await signedInAs('manager@demo.test', { at: '/main/records/guest/7' });
  const note = page.getByRole('button', { name: 'Add Note' });
  await note.waitFor();
  let isOld = true;
  await page.route('**/*', (route, request) => {
    // The flag turns false at the first HEAD request and stays so until the test sets it again.
    // From then on, the files that were answered with 404 can be loaded, as if the tab had reached
    // the new version.
    isOld &&= request.method() !== 'HEAD';
    return isOld && request.url().includes('/chunk-') ? route.fulfill({ status: 404 }) : route.continue();
  });
  // The code behind this button is requested only now, after the page itself has loaded, so it
  // meets the 404.
  await note.click();
  await expect(page.getByText("This couldn't be opened. Please load the page again.")).toBeVisible();
  const payments = page.locator('[data-panel=payments]');
  await payments.locator('.toggle').click();
  await payments.getByRole('button', { name: 'Try again' }).click();
  await expect(payments.getByRole('button', { name: 'Add Charge' })).toBeVisible();
  // The files are missing once more. This time the console must get to the page by itself, without
  // a message that the user has to act on.
  isOld = true;
  await page.getByRole('link', { name: 'Reports', exact: true }).click();
  await expect(page.getByRole('heading', { name: 'Reports' })).toBeVisible();
});

test('a block that failed to load can be loaded again without losing input on the page', async ({
  page,
  signedInAs,
}) => {
  await signedInAs('manager@demo.test', { at: '/main/records/guest/7' });
  await page.getByRole('button', { name: 'Open Details' }).click();
  const name = page.getByLabel('Last Name');
  // Typing replaces the selected name and leaves an unsaved change, which is the input that must
  // survive.
  await name.selectText();
  await page.keyboard.type('Berg');
  await page.route('**/chunk-*', (route) => route.abort());
  const payments = page.locator('[data-panel=payments]');
  await payments.locator('.toggle').click();
  const again = payments.getByRole('button', { name: 'Try again' });
  const charge = payments.getByRole('button', { name: 'Add Charge' });
  await expect(again).toBeVisible();
  // The connection works again from here on, so a failure after this point comes from what the
  // browser remembers.
  await page.unroute('**/chunk-*');
  // Older versions of Chromium never load a file again that has failed once. So the console reloads the page there, and the
  // browser asks first.
  const loadedOrAsked = Promise.race([
    charge.waitFor(),
    page.waitForEvent('dialog').then((question) => question.dismiss()),
  ]);
  // The race above already listens for both outcomes. A click before it could open the dialog with
  // nobody there to answer, and dismissing the dialog is what keeps the page and its input.
  await again.click();
  await loadedOrAsked;
  await expect(name).toHaveValue('Berg');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  // With the name saved, a reload no longer asks and loses nothing. The button is therefore
  // pressed once more if the block is still missing.
  await expect(page.getByText('Unsaved changes')).toBeHidden();
  if (await again.isVisible()) await again.click();
  await expect(charge).toBeVisible();
  await expect(name).toHaveValue('Berg');
});

test('the record views are counted even if the console is opened at a record', async ({ page, signedInAs }) => {
  // This answer comes half a second late, so the counts must not depend on it being there when the
  // record opens.
  await page.route('**/checkGuestCustomer/', (route) => void setTimeout(() => void route.continue(), 500));
  await signedInAs('frontdesk@demo.test', { at: '/main/records/guest/42' });
  const drawer = page.getByRole('navigation', { name: 'Areas' });
  await expect(drawer.getByRole('link', { name: /^In House/ }).locator('..')).toContainText(/\d/);
});

test('settings are saved at once, reset if that fails, and correct after a reload during the save', async ({
  page,
  server,
  signedInAs,
}) => {
  await signedInAs('frontdesk@demo.test');
  const openSettings = async () => {
    await page.getByRole('button', { name: 'Account' }).click();
    await page.getByRole('button', { name: 'User Settings' }).click();
  };
  const sound = page.getByRole('switch', { name: 'Notification Sound' });
  await openSettings();
  // Waiting for the response makes sure that the server has dealt with this change before the
  // route below starts to fail the next one.
  await Promise.all([page.waitForResponse('**/userConfig/set'), sound.click()]);
  await expect(sound).not.toBeChecked();

  await page.route('**/userConfig/set', (route) => route.fulfill({ status: 500, json: { error: 'The disk is full' } }));
  await sound.click();
  await expect(page.getByText('The disk is full')).toBeVisible();
  await expect(sound).not.toBeChecked();
  // The reload shows that the switch went back to the value on the server, and not just to some
  // earlier state of the page.
  await page.reload();
  await openSettings();
  await expect(sound).not.toBeChecked();

  // The next route passes the request on to the server but gives the page no answer, so the save
  // looks unfinished in the browser although it is stored.
  await page.unroute('**/userConfig/set');
  // The user leaves the page before the answer arrives.
  await page.route('**/userConfig/set', async (route) => void (await route.fetch()));
  const stored = () => users(server.local.store).by('username', 'frontdesk@demo.test')[0]!.settings;
  await sound.click();
  // The page must not be reloaded before the server has the new value, or the request itself could
  // be lost. The poll also covers the case that the setting isn't in the list yet.
  await expect
    .poll(() => stored().find(({ userConfigName }) => userConfigName === 'Notification Sound'))
    .toMatchObject({ userConfigValue: '1' });
  await page.reload();
  await openSettings();
  await expect(sound).toBeChecked();

  // Signing out doesn't cancel running saves.
  await page.route(/\/(userSettings|employee)\//, async (route) => {
    // The delay keeps the save running while the user signs out.
    await new Promise((done) => setTimeout(done, 300));
    await route.continue();
  });
  const user = () => users(server.local.store).by('username', 'frontdesk@demo.test')[0]!;
  const before = Boolean(user().notificationFlag);
  await page.getByRole('switch', { name: 'Notifications' }).click();
  await page.getByRole('button', { name: 'Logout' }).click();
  await expect(page).toHaveURL(/\/login$/);
  // The value is read once, without polling, so the save must have ended by the time the sign-in
  // page appears.
  expect(Boolean(user().notificationFlag)).toBe(!before);
});

test('the next user sees nothing of the previous one', async ({ page, server, signedInAs }) => {
  const { store } = server.local;
  // The latest import run of customer 1 is marked as failed, which makes the card appear for the
  // first user.
  const run = importRuns(store).by('customerId', 1).at(-1)!;
  importRuns(store).update(run.id, { successfullLogin: 0 });
  await signedInAs('admin@demo.test');
  const card = page.getByText('Guests are not imported');
  await expect(card).toBeVisible();
  await page.getByRole('button', { name: 'Account' }).click();
  await page.getByRole('button', { name: 'Logout' }).click();
  await signedInAs('manager@demo.test');
  await expect(card).toHaveCount(0);

  await page.getByRole('button', { name: 'Notifications' }).click();
  // This answer ends the session while the list of notifications is open. The list must close too,
  // or the next user would see it above the sign-in page.
  await page.route('**/posts/clearNotification', (route) =>
    route.fulfill({ status: 401, contentType: 'text/plain', body: 'Authorization rejected' }),
  );
  await page
    .getByRole('button', { name: /^Dismiss/ })
    .first()
    .click();
  await expect(page).toHaveURL(/\/login$/);
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('a page opens at its top, and Back leads to the row that was opened', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test');
  // The labels are inside the panel of a tab.
  for (const [at, place] of [
    ['/main/invoices', 30],
    ['/main/administration/labels/custom-labels', 30],
    ['/main/automation', -1],
  ] as const) {
    await page.goto(at);
    const row = page.locator('main .opens').nth(place);
    await row.press('Enter');
    // Going back before the address has changed could leave the list instead of the opened record.
    await expect(page).toHaveURL(/\/\d+$/);
    await page.goBack();
    await expect(row).toBeFocused();
    await expect(row).toBeInViewport();
  }

  // The loop ends on the automation page, scrolled to its last row. The new page must not take
  // over that position.
  await pressAnew(page.getByRole('link', { name: 'New task' }));
  await expect(page.getByRole('heading', { name: 'New Task' })).toBeInViewport();
});

/** Presses Enter after another key. Otherwise the console would ignore it as the second half of a double press. */
async function pressAnew(target: Locator): Promise<void> {
  await target.press('Shift');
  await target.press('Enter');
}

test('the focus stays in place when a row moves or disappears, or after a dialog', async ({ page, signedInAs }) => {
  const row = (name: string) => page.getByRole('row', { name });
  const press = (name: string | RegExp, role: 'button' | 'menuitem' = 'button') =>
    pressAnew(page.getByRole(role, { name }).first());

  await signedInAs('manager@demo.test', { at: '/main/manage/messages' });
  await press('Move Second day');
  await press('Move to Top', 'menuitem');
  await expect(page.getByText('Message Order Saved')).toBeVisible();
  // The row is at another place now, but the focus must still be on the button that opened the
  // menu.
  await expect(page.getByRole('button', { name: 'Move Second day' })).toBeFocused();

  await page.goto('/main/invoices/discount-templates/list');
  await press('Delete Full Week');
  await press('Yes');
  // The deleted row can't hold the focus any more, so a row that remains must get it.
  await expect(row('Long Stay')).toBeFocused();

  await page.goto('/main/invoices');
  // The text is read before the payment, because the first row may be a different one afterwards.
  const payee = (await page.locator('main .opens').first().textContent())!;
  await press(/^Pay invoice/);
  await page.getByLabel('Pay via Stripe').uncheck();
  await choose(page, 'Payment Method', 'Cash');
  await press('Pay Full');
  await expect(row(payee).first()).toBeFocused();

  await page.goto('/main/records/guest/7');
  const more = page.getByRole('article', { name: 'Order' }).getByRole('button', { name: 'More actions' }).first();
  await more.press('Enter');
  await press('Forward', 'menuitem');
  await expect(page.getByRole('dialog', { name: 'Custom Message' })).toBeVisible();
  await page.keyboard.press('Escape');
  // The menu item that opened the dialog is gone with its menu, so the focus has to return to the
  // button that opened the menu.
  await expect(more).toBeFocused();
});

test('Enter works at once, also while the page is loading or after a dialog has closed', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const stay = stays(store).get(7)!;
  let read = () => {};
  // The listener must exist before signing in, as it only hears about sockets that open later. It
  // calls whatever `read` holds at that moment, which does nothing until the test replaces it.
  page.on('websocket', (socket) =>
    socket.on('framesent', ({ payload }) => String(payload).includes('getGuestDetails') && read()),
  );
  await signedInAs('manager@demo.test', { at: `/main/records/guest/${stay.id}` });
  const more = page.getByRole('article', { name: 'Order' }).getByRole('button', { name: 'More actions' }).first();
  await more.waitFor();
  // The function is replaced only after the page is ready, so the first reading of the guest
  // doesn't count. It must also happen before the announcement, which triggers the reading that
  // the test waits for.
  const hasRead = new Promise<void>((resolve) => (read = resolve));
  announceChange(server.local, [stay]);
  await more.press('Enter');
  // The menu was opened while the guest was being read again. It must still be usable once that
  // request has gone out.
  await hasRead;
  await pressAnew(page.getByRole('menuitem', { name: 'Forward' }));
  const dialog = page.getByRole('dialog', { name: 'Custom Message' });
  await pressAnew(button(dialog, 'Cancel'));
  // No check stands between closing the dialog and this key, because a wait would hide an Enter
  // that is lost in that moment.
  await pressAnew(more);
  await pressAnew(page.getByRole('menuitem', { name: 'Forward' }));
  await expect(dialog).toBeVisible();
});

test.describe('on a phone', () => {
  test.use({ viewport: { width: 360, height: 740 } });

  test('the bottom bar navigates and opens the drawer', async ({ page, signedInAs }) => {
    await signedInAs('admin@demo.test');
    const drawer = page.getByRole('navigation', { name: 'Areas' });
    await expect(drawer).toBeHidden();
    await page.getByRole('navigation', { name: 'Shortcuts' }).getByRole('button', { name: 'More' }).click();
    await drawer.getByRole('link', { name: 'Company', exact: true }).click();
    await expect(page).toHaveURL(/main\/manage\/company/);
    // The drawer isn't opened again for this link, so it must have stayed open after the first one
    // and close after this one.
    await drawer.getByRole('link', { name: 'Contact', exact: true }).click();
    await expect(drawer).toBeHidden();
    // Two pages were opened through the drawer, so it takes two steps to return to the start.
    await page.getByRole('button', { name: 'Back' }).click();
    await page.getByRole('button', { name: 'Back' }).click();
    await expect(page).toHaveURL(/main\/records/);
  });

  test("a notice and the cards of guests' messages cover neither each other nor the controls of the page", async ({
    page,
    server,
    signedInAs,
  }) => {
    // The notice and the cards are shown until the end of the test.
    await page.addInitScript(() => {
      // The original function is kept under its own name. If the replacement looked it up on
      // `window`, it would call itself without end.
      const { setTimeout } = window;
      // Waits of exactly 5 or 30 seconds become ten minutes. Others keep their length, so the rest
      // of the page runs as usual.
      const later = (step: TimerHandler, wait?: number, ...more: unknown[]) =>
        setTimeout(step, wait === 5000 || wait === 30_000 ? 600_000 : wait, ...more);
      Object.assign(window, { setTimeout: later });
    });
    await signedInAs('frontdesk@demo.test', { at: '/main/task/1/update' });
    await page.getByLabel('Issue').fill('Extra pillows');
    const save = page.getByRole('button', { name: 'Update Task' });
    await save.click();
    await expect(page.getByText('Task Updated')).toBeVisible();
    const { store } = server.local;
    // Each message has 900 characters, 50 times 18, so the cards are tested with far more text
    // than fits on a line.
    for (const stay of stays(store).by('statusFlag', 2).slice(0, 3))
      guestWrites(server.local, stay, 'Is the pool open? '.repeat(50));
    const card = page.locator('app-notify-item');
    // A trial click checks that the button is visible and that nothing else would receive the
    // click, but doesn't press it. The cards therefore remain for the next page. The count first
    // makes sure that the notice is still there, as there would be nothing to overlap without it.
    const cardIsFree = async () => {
      await expect(page.locator('mat-snack-bar-container')).toHaveCount(1);
      for (const name of ['Dismiss', 'View']) await button(card, name).click({ trial: true });
    };
    await cardIsFree();
    await save.click({ trial: true });
    // The same check is repeated on pages with other controls at the lower edge or the top, since
    // a position that is free on one page may be taken on the next.
    await page.getByRole('link', { name: /^Chat/ }).click();
    await page.getByRole('link', { name: /^Front Desk/ }).click();
    await cardIsFree();
    await page.getByRole('textbox', { name: 'Enter Chat' }).click({ trial: true });
    await page.getByRole('link', { name: /^Records/ }).click();
    await cardIsFree();
    await page.getByLabel('Guest Search').click({ trial: true });
  });
});
