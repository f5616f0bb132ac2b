/*
 * Drives the page of a single stay or contact in a browser and checks what staff see while its
 * data loads, fails, changes or arrives from elsewhere. Each test begins with the administrator
 * signed in on `page`; a colleague joins through `elsewhereAs`, and another `signedInAs` replaces
 * the user. Several tests hold back or falsify replies with routes, which must be registered
 * before the navigation whose requests they should catch. Where a test needs a stay with certain
 * properties, it looks one up on the running server instead of relying on a fixed number.
 */
import type { Page } from '@playwright/test';

import { stays } from '../server/areas/records/records.service.ts';
import { expect, test } from './console.ts';
import { button } from './controls.ts';

/** The newest entry of the journey, or the text of an empty journey. */
const journey = (page: Page) => page.locator('app-record-journey').locator('li, app-empty-state').first();

test.beforeEach(async ({ signedInAs }) => {
  await signedInAs('admin@demo.test');
});

test('staff change the status of a stay, and a colleague sees it without reloading', async ({ page, elsewhereAs }) => {
  const colleague = await elsewhereAs('frontdesk@demo.test');
  // This promise stays pending until the test resolves it, and the status options of `page` wait
  // for it. Without it, a quick server could deliver the options before the click on the box, and
  // the case of a click on a list that is still loading would go untested. The colleague's page
  // has no such route.
  const { promise: mayCome, resolve: letStatusesCome } = Promise.withResolvers<void>();
  await page.route('**/getCustomerStatuses/*', (route) => mayCome.then(() => route.continue()));
  // The address says "child", yet the page must end up under "guest", which the next line checks.
  for (const each of [page, colleague]) await each.goto('/main/records/child/42');
  await expect(page).toHaveURL(/records\/guest\/42$/);
  const status = (each: Page) => each.getByRole('combobox', { name: 'Guest Status' });
  await expect(status(colleague)).toBeVisible();

  // The list opens when its options arrive.
  await status(page).click();
  letStatusesCome();
  await page.getByRole('option', { name: 'Waitlist' }).click();
  await page.getByRole('button', { name: 'Save status' }).click();
  await expect(page.getByText('Guest status updated')).toBeVisible();
  // The colleague's page is not touched after it was opened, so the new text can only get there by
  // itself.
  await expect(status(colleague)).toHaveText('Waitlist');
});

test("a stay opens even if the customer's words and the statuses fail to load, and these are loaded again", async ({
  page,
}) => {
  // The pattern needs exactly one more path segment after the given path, so
  // "guest/getCustomerStatuses/1" would fail, but the bare path would not.
  const fail = (path: string) =>
    page.route(`**/${path}/*`, (route) => route.fulfill({ status: 500, json: { error: 'Out of order' } }));
  await fail('configuration/translate');
  await fail('guest/getCustomerStatuses');
  await page.goto('/main/records/guest/42');
  const status = page.locator('app-guest-update-status');
  await expect(status).toContainText("The list couldn't be loaded");
  // Removes both failing routes at once. The page doesn't notice this by itself; the click on "Try
  // again" sends the requests that now reach the server.
  await page.unrouteAll();
  await status.getByRole('button', { name: 'Try again' }).click();
  await expect(status.getByRole('combobox')).toHaveText('Reserved');
});

test('a server error hides neither the labels in the list nor the related guests of a stay', async ({
  page,
  signedInAs,
}) => {
  // The route comes before the second sign-in, so that requests made while the manager's console
  // starts fail as well, not just those of the stay.
  await page.route(/userConfig\/get|getRelatedGuests/, (route) => route.fulfill({ status: 500, json: {} }));
  await signedInAs('manager@demo.test');
  await expect(page.getByRole('listitem').filter({ hasText: 'Returning Guest' }).first()).toBeVisible();
  await page.goto('/main/records/guest/7');
  await page.getByRole('button', { name: 'View Related Guests' }).click();
  await expect(page.getByRole('dialog').getByRole('button', { name: 'Try again' })).toBeVisible();
});

test('stay 42 and contact 42 are never mixed up, however quickly the user switches', async ({ page }) => {
  // Collects everything that was shown at the same time: the kind of record, the name, and the start of the newest entry.
  await page.addInitScript(() => {
    // The set lives on the window, so each full page load starts an empty one, while moves within
    // the loaded console keep adding to it. Repeated sights count once, and the order of insertion
    // is kept.
    const seen = ((window as unknown as { seen: Set<string> }).seen = new Set());
    const look = () => {
      const text = (selector: string) => document.querySelector(selector)?.textContent?.trim() ?? '';
      const name = text('h1');
      // Moments without a name or a header are skipped, because they can't show a mixture of two
      // records.
      if (!name || !document.querySelector('app-record-header')) return;
      const facts = [...document.querySelectorAll('app-record-header dt')].map(({ textContent }) => textContent);
      // The kind is read from the facts on show and not from the address, since the address
      // changes before the content does.
      const kind = facts.includes('Nights') ? 'stay' : 'contact';
      seen.add(`${kind} ${name}: ${text('app-record-journey li').slice(0, 25)}`);
    };
    // The observer watches the whole document, including mere changes of text, because a record
    // may be swapped by rewriting text in elements that stay.
    new MutationObserver(look).observe(document, { childList: true, subtree: true, characterData: true });
  });
  const seen = () => page.evaluate(() => [...(window as unknown as { seen: Set<string> }).seen]);
  const allowed: string[] = [];
  for (const address of ['/main/records/guest/42', '/main/records/contact/42']) {
    await page.goto(address);
    await expect(journey(page)).toBeVisible();
    await expect.poll(seen).not.toEqual([]);
    // The newest sight is taken once the journey is visible, so it holds name and entry together.
    // For "stay Ann Lee: Arrived today", the shortened form "stay Ann Lee: " is allowed too. The
    // `s` flag lets the cut run across line breaks.
    const whole = (await seen()).at(-1)!;
    // The name may appear before the journey.
    allowed.push(whole, whole.replace(/: .*/s, ': '));
  }
  // Changes the address without loading the page anew, then announces it as the browser's Back
  // button would. A real navigation would throw away the set of sights and the requests still
  // under way.
  const open = (kind: string) =>
    page.evaluate((address) => {
      history.pushState(null, '', address);
      dispatchEvent(new PopStateEvent('popstate'));
    }, `/main/records/${kind}/42`);
  // Even turns open the stay, odd ones the contact. The pauses grow from 0 to 165 milliseconds, so
  // that the switches hit different moments of loading.
  for (let turn = 0; turn < 12; turn++) {
    await open(turn % 2 ? 'contact' : 'guest');
    await page.waitForTimeout(turn * 15);
  }
  await open('guest');
  // The last full load was that of the contact, so its set held no stay at first. Waiting for one
  // proves that the switches really took effect.
  await expect.poll(async () => (await seen()).some((entry) => entry.startsWith('stay'))).toBe(true);
  await expect(journey(page)).toBeVisible();
  // The expected side is built from what was seen: each sight must be among the allowed ones, but
  // an allowed one needn't have occurred.
  expect(allowed).toEqual(expect.arrayContaining(await seen()));
});

test('on a reloaded page, the link back leads to the list of the same kind', async ({ page }) => {
  await page.goto('/main/records/contact/42');
  await page.getByRole('link', { name: 'Contact List' }).click();
  await page.waitForURL('**/main/records/contacts');
  await page.goto('/main/records/guest/42');
  await expect(page.getByRole('link', { name: 'Guest List' })).toBeVisible();
});

test("a guest's message appears on the open page, and the blocks keep their arrangement", async ({ page, server }) => {
  const letters = (await (await fetch(`${server.address}/outbox`)).json()) as {
    id: number;
    answer?: { stayId: number };
  }[];
  // Takes a letter whose answer belongs to a stay, so that the message written below has a page on
  // which it can appear.
  const { id, answer } = letters.find((letter) => letter.answer?.stayId)!;
  await page.goto(`/main/records/guest/${answer!.stayId}`);
  await expect(page.getByText('Journey', { exact: true })).toBeVisible();
  const outbox = await page.context().newPage();
  await outbox.goto('/outbox');
  await outbox.locator(`form[action="/outbox/${id}/answer"] input`).fill('Is there a late bus?');
  await outbox.keyboard.press('Enter');
  await expect(page.getByText('Is there a late bus?')).toBeVisible();

  await page.getByRole('button', { name: 'Move Up Tasks' }).click();
  const firstBlock = page.locator('app-record-journey-block h2').first();
  await expect(firstBlock).toHaveText('Tasks');
  await page.getByRole('button', { name: 'Open Tasks' }).click();
  // The button is named after what a click would do, so "Close Tasks" exists only while the block
  // is open. The locator is looked up anew on each use and therefore also works after the reload.
  const isOpen = page.getByRole('button', { name: 'Close Tasks' });
  await expect(isOpen).toBeVisible();
  await page.reload();
  await expect(isOpen).toBeVisible();
  await expect(firstBlock).toHaveText('Tasks');
});

test('input in the details is kept when their block moves, and leaving the page asks first', async ({ page }) => {
  await page.goto('/main/records/guest/42');
  await page.getByRole('button', { name: 'Open Details' }).click();
  const title = page.getByLabel('Title', { exact: true });
  await title.fill('Captain');
  // Each of these steps moves, folds or hides the block that holds the field. If one of them built
  // the form anew, the unsaved "Captain" would be lost, which the check after the loop would
  // reveal.
  for (const move of [
    'Close Details',
    'Open Details',
    'Move Down Details',
    'Primary View Details',
    'Primary View Journey',
    'Hide side panel',
  ]) {
    await page.getByRole('button', { name: move }).click();
  }
  await page.getByRole('button', { name: 'Show side panel' }).click();
  await expect(title).toHaveValue('Captain');

  const question = page.getByRole('dialog', { name: 'Leave without saving?' });
  const list = page.getByRole('link', { name: 'In House', exact: true });
  await list.click();
  await question.getByRole('button', { name: 'Stay' }).click();
  await expect(title).toHaveValue('Captain');
  // Staying must not use up the question: the second attempt to leave has to ask again, and only
  // the answer "Leave" changes the address.
  await list.click();
  await question.getByRole('button', { name: 'Leave' }).click();
  await expect(page).toHaveURL(/\/list$/);
});

test('a stay is loaded during the access check, but shown only after it', async ({ page }) => {
  const asked: string[] = [];
  // Notes the digit after "datatype" in each frame that the page sends. `slice(1)` keeps just the
  // captured digit, and a frame without a match adds nothing. The listener is set before the
  // navigation, so that the first frames aren't missed.
  page.on('websocket', (socket) =>
    socket.on('framesent', ({ payload }) => asked.push(...(/"datatype":(\d)/.exec(String(payload))?.slice(1) ?? []))),
  );
  const check = Promise.withResolvers<void>();
  await page.route('**/checkGuestCustomer/', (route) => check.promise.then(() => route.continue()));
  await page.goto('/main/records/guest/42');
  // The access check is still held back here, so these two requests prove that loading doesn't
  // wait for it. Checking the header before they were sent would prove little.
  await expect.poll(() => asked).toEqual(['1', '2']);
  await expect(page.locator('app-record-header')).toBeHidden();
  check.resolve();
  await expect(journey(page)).toBeVisible();
  // Further frames may follow, so just the first three are compared. The third one was not yet
  // sent while the check was pending.
  await expect.poll(() => asked.slice(0, 3)).toEqual(['1', '2', '5']);
});

test('the guided tour explains the blocks once', async ({ page }) => {
  await page.goto('/main/records/guest/42');
  await page.getByRole('button', { name: 'More', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Restart Tour' }).click();
  for (const title of ['Content Blocks', 'Visibility', 'Move Up', 'Move Down']) {
    await page.getByRole('dialog', { name: title }).getByRole('button', { name: 'Next' }).click();
  }
  await page.keyboard.press('Escape');
  await expect(page.getByRole('heading', { name: 'Example' })).toBeHidden();
});

test('on a phone, a stay opens with its journey, and a mark leads to its subject', async ({ page, server }) => {
  const { store } = server.local;
  // With exactly one kind of alert set, the mark clicked below can't lead to a chat instead.
  const stay = stays(store).find(({ guestAlert, chatAlert }) => guestAlert === 1 && !chatAlert)!;
  await page.setViewportSize({ width: 360, height: 740 });
  await page.goto(`/main/records/guest/${stay.id}`);
  const open = page.getByRole('article').filter({ hasText: 'Open' }).first();
  const details = page.getByRole('heading', { level: 1 });
  // An element scrolled out of sight still counts as visible, so the test asks whether it lies
  // within the small screen.
  await expect(page.getByRole('article').first()).toBeInViewport();
  await expect(details).toBeHidden();
  await button(page, 'Show side panel').click();
  await expect(details).toBeInViewport();
  await button(page, 'Something on the journey needs attention').click();
  await expect(details).toBeHidden();
  await expect(open).toBeInViewport();
});
