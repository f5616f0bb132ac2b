/*
 * Checks the lists of guests and contacts in a browser: searching, sorting, selecting, scrolling
 * and opening a record, and what is remembered on the way back or for the next user. The tests
 * sign in by themselves, because the user and the first address differ from case to case. Some
 * prepare records or settings directly in the store of the running server, and do so before
 * signing in, so that the console starts with the changed data. Locators such as `rows` are
 * evaluated on each use, so one constant serves before and after a search, a reload or a new
 * sign-in.
 */
import { customers, sessions, users } from '../server/platform/accounts.ts';
import { contacts, stays } from '../server/areas/records/records.service.ts';
import { StayStatus } from '../src/app/records/stay-status.model.ts';
import { expect, test } from './console.ts';

test('the front desk finds a guest, and the next user sees all guests in the same order', async ({
  page,
  server,
  signedInAs,
}) => {
  await signedInAs('frontdesk@demo.test');
  await expect(page).toHaveURL(/records\/1\/list/);
  const rows = page.getByRole('listitem');
  const search = page.getByRole('textbox', { name: 'Guest Search' });
  // The list must hold at least ten guests, because the search below is recognised by the count
  // falling to a single digit.
  await expect(page.getByRole('heading', { name: /^Guest List \(\d{2,}\)/ })).toBeVisible();

  await page.getByRole('button', { name: 'Arrived On' }).click();
  await expect(rows.first()).toContainText('Arrival today');

  // Takes the last word of a name that is really in the list: "Anna Maria Berg" gives "Berg". The
  // search therefore has at least one hit.
  const name = await rows.nth(1).getByRole('link').first().innerText();
  const lastName = name.split(' ').at(-1)!;
  const asked = new Set();
  // The counts in the navigation use the same address, but without a name.
  page.on('request', (request) => {
    const { nameSearch } = request.url().endsWith('/guest/getGuests') ? request.postDataJSON() : {};
    if (nameSearch) asked.add(nameSearch);
  });
  await search.focus();
  // Sends all keys at once. Otherwise a slow page would cause pauses between them.
  await Promise.all([...lastName].map((letter) => page.keyboard.type(letter)));
  await expect(search).toHaveValue(lastName);
  await expect(page.getByRole('heading', { name: /^Guest List \(\d\)/ })).toBeVisible();
  // Only the complete name may have been sent. For "Berg", a request for "B" or "Be" would show
  // that the page doesn't wait for a pause in typing.
  expect([...asked]).toEqual([lastName]);
  // No row without the name may remain. This pattern returns below with `not`, where it means that
  // the list is no longer narrowed.
  await expect(rows.filter({ hasNotText: lastName })).toHaveCount(0);

  await page.getByRole('button', { name: 'Account' }).click();
  await page.getByRole('button', { name: 'Logout' }).click();
  await server.signInOnPage(page, 'manager@demo.test');
  // The chosen order outlives the logout, but the search text must not: the next user would
  // otherwise see a shortened list without knowing why.
  await expect(rows.first()).toContainText('Arrival today');
  await expect(rows.filter({ hasNotText: lastName })).not.toHaveCount(0);
  await expect(search).toHaveValue('');

  await search.click();
  await page.keyboard.type(lastName);
  await expect(rows.filter({ hasNotText: lastName })).toHaveCount(0);
  // The session of this user expires.
  for (const { id } of sessions(server.local.store).filter(() => true)) sessions(server.local.store).remove(id);
  // The page learns of the lost session through the reload and asks for a new sign-in. The same
  // rule as after a logout is then checked for this way out.
  await page.reload();
  await server.signInOnPage(page, 'frontdesk@demo.test');
  await expect(rows.first()).toContainText('Arrival today');
  await expect(search).toHaveValue('');

  await search.click();
  await page.keyboard.type('nobody of this name');
  await expect(search).toHaveValue('nobody of this name');
  await page.getByRole('button', { name: 'Clear search' }).click();
  await expect(rows.first()).toContainText('Arrival today');
  await rows.first().getByRole('link').first().click();
  await expect(page).toHaveURL(/records\/guest\/\d+/);
  await page.getByRole('link', { name: 'Guest List' }).click();
  // Coming back puts the focus on the link that was left, so that someone using the keyboard can
  // go on from there.
  await expect(rows.first().getByRole('link').first()).toBeFocused();
});

test('a search for a guest who has left says which statuses were searched, and finds her in the others', async ({
  page,
  server,
  signedInAs,
}) => {
  // The search uses the confirmation number of this stay, because a name could also match guests
  // who are still in the house.
  const left = stays(server.local.store).find((stay) => stay.customerId === 1 && stay.statusFlag === 4)!;
  await signedInAs('frontdesk@demo.test', { at: '/main/records/2/list' });
  // After "Reset", the filter excludes guests who have left.
  for (const name of ['Filter', 'Reset', 'Apply']) await page.getByRole('button', { name, exact: true }).click();
  const preset = page.getByText('Not departed yet');
  await expect(preset).toBeVisible();
  const search = page.getByRole('textbox', { name: 'Guest Search' });
  await search.fill(left.confirmationNumber);
  await expect(page.getByRole('heading', { name: 'Nobody in In House' })).toBeVisible();
  await expect(page.getByText('Searched: Checked In', { exact: true })).toBeVisible();
  await page.getByRole('button', { name: 'Search Checked Out too' }).click();
  const row = page.getByRole('listitem');
  await expect(row).toHaveCount(1);
  // The wider search replaces the preset of the filter, so its label must go; otherwise the page
  // would claim a limit that no longer holds.
  await expect(preset).toBeHidden();

  // The guest is still in the list when the user returns from her page.
  await row.getByRole('link').first().click();
  await page.getByRole('link', { name: 'Guest List' }).click();
  await expect(row).toHaveCount(1);
  await expect(page.getByText('The search covers all statuses of this list')).toBeVisible();
  // A new search covers only the statuses of the view again.
  await search.fill('HR');
  await expect(page.getByText('The search covers all statuses of this list')).toHaveCount(0);
  await expect(page.getByRole('heading', { name: /^Guest List \(\d{2,}\)/ })).toBeVisible();
});

test('if a search finds other guests with the same name, past guests can still be searched', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  // Gives the guest of the first stay with this status a new last name. Two calls with the same
  // name produce one hit inside the searched statuses and one outside them.
  const named = (lastName: string, statusFlag: number) => {
    const stay = stays(store).find((stay) => stay.customerId === 1 && stay.statusFlag === statusFlag)!;
    contacts(store).update(stay.contactId, { lastName });
  };
  named('Halvorsen', StayStatus.checkedIn);
  named('Halvorsen', StayStatus.checkedOut);
  await signedInAs('frontdesk@demo.test', { at: '/main/records/2/list' });
  await page.getByRole('textbox', { name: 'Guest Search' }).fill('Halvorsen');
  const rows = page.getByRole('listitem');
  // The hit among the present guests must not hide that the search was limited: the past guest is
  // missing, and the button below offers to look for him.
  await expect(rows.filter({ hasText: 'Checked In' })).toHaveCount(1);
  await expect(rows.filter({ hasText: 'Checked Out' })).toHaveCount(0);
  const others = page.getByRole('button', { name: 'Search Checked Out too' });
  await expect(others).toBeVisible();
  // While a row is ticked, the offer to widen the search is withdrawn, and it returns once nothing
  // is selected.
  await rows.first().getByRole('checkbox').check();
  await expect(others).toBeHidden();
  await rows.first().getByRole('checkbox').uncheck();
  await others.click();
  await expect(rows.filter({ hasText: 'Checked Out' })).not.toHaveCount(0);
  // After widening, no status is left to add, so no button of this pattern may remain, whatever
  // status it names.
  await expect(page.getByRole('button', { name: /^Search .* too$/ })).toHaveCount(0);
});

test('a click on a row opens the guest, but not while selecting text, ticking boxes or opening a new tab', async ({
  page,
  context,
  signedInAs,
}) => {
  await signedInAs('frontdesk@demo.test', { at: '/main/records/3/list' });
  const row = page.getByRole('listitem').nth(1);
  // The box gives the position in the window, which the raw mouse calls need. It is null for an
  // element that isn't visible, so the row must be drawn by now.
  const { x, y } = (await row.locator('.dates').boundingBox())!;
  await page.mouse.move(x + 2, y + 8);
  await page.mouse.down();
  // The movement is split into steps, so that the browser sees a drag and selects text. The
  // release ends in the row, yet must not open the guest.
  await page.mouse.move(x + 70, y + 8, { steps: 4 });
  await page.mouse.up();
  expect(await page.evaluate(() => String(getSelection()))).toMatch(/\d/);

  // A click just beside the checkbox doesn't open the record.
  await row.click({ position: { x: 4, y: 20 } });
  await row.getByRole('checkbox').check();
  // As long as a row is ticked, a click elsewhere in it doesn't open the guest; the count of
  // selected rows must still be on show.
  await row.locator('.status').click();
  await expect(page.getByText('1 selected')).toBeVisible();
  await row.getByRole('checkbox').uncheck();

  // Only its request counts, because some versions of Chromium crash in a tab that was opened like this.
  const tab = context.waitForEvent('request', (request) => request.isNavigationRequest());
  // The modifier is Control or, on a Mac, Command. The wait for the request began before this
  // click, so a quick tab can't be missed.
  await row
    .getByRole('link')
    .first()
    .click({ modifiers: ['ControlOrMeta'] });
  expect((await tab).url()).toMatch(/records\/guest\/\d+$/);
  await expect(page).toHaveURL(/records\/3\/list$/);

  // The same spot as above, now with nothing ticked, opens the guest. This shows that the earlier
  // clicks were held back by the selection.
  await row.locator('.status').click();
  await expect(page).toHaveURL(/records\/guest\/\d+$/);
});

test('a row without a checkbox opens its record wherever it is clicked', async ({ elsewhereAs }) => {
  const contactList = await elsewhereAs('new@demo.test', { at: '/main/records/contacts' });
  const contact = contactList.getByRole('listitem').filter({ hasText: '@' }).first();
  // Clicks are placed relative to the row, so its left edge is subtracted. With the status at 620
  // and the row at 20, the result is 580, which is 20 pixels before the status.
  const endOfEmail = (await contact.locator('.status').boundingBox())!.x - (await contact.boundingBox())!.x - 20;
  for (const x of [4, endOfEmail]) {
    await contact.click({ position: { x, y: 20 } });
    await expect(contactList).toHaveURL(/records\/contact\/\d+$/);
    await contactList.goBack();
  }
  const phone = await elsewhereAs('new@demo.test', { viewport: { width: 360, height: 740 } });
  await phone
    .getByRole('listitem')
    .first()
    .click({ position: { x: 4, y: 20 } });
  await expect(phone).toHaveURL(/records\/guest\/\d+$/);
});

test('all stays of a view load while scrolling, also after the server was down', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test');
  const heading = page.getByRole('heading', { name: /^Guest List \(\d+\)/ });
  await expect(heading).toBeVisible();
  const total = Number(/\d+/.exec(await heading.innerText())![0]);
  // A long list is needed, as the check below that fewer than 60 rows are drawn would say nothing
  // about a short one.
  expect(total).toBeGreaterThan(100);

  const list = page.locator('cdk-virtual-scroll-viewport');
  // The height is read at each call, because it may have grown with the rows loaded since the last
  // one.
  const toTheEnd = () => list.evaluate((element) => element.scrollTo(0, element.scrollHeight));
  // Aborting looks to the page like a broken connection, not like an error reply. The route is set
  // after the first rows have arrived, so just the loading of further ones fails.
  await page.route('**/guest/getGuests', (route) => route.abort());
  await toTheEnd();
  await expect(page.getByRole('alert')).toContainText("The server can't be reached");
  await page.unroute('**/guest/getGuests');
  await page.getByRole('button', { name: 'Try again' }).click();
  // One jump to the end may only trigger the next portion, so jumping and checking are repeated
  // until the last row bears the total as its position. The short timeout keeps a failed round
  // from holding up the next jump.
  await expect(async () => {
    await toTheEnd();
    await expect(page.getByRole('listitem').last()).toHaveAttribute('aria-posinset', String(total), { timeout: 200 });
  }).toPass();
  // Only a few of the loaded rows are drawn, so that the list scrolls smoothly.
  expect(await page.getByRole('listitem').count()).toBeLessThan(60);

  const last = page.getByRole('listitem').last();
  await last.getByRole('link').first().click();
  await page.getByRole('link', { name: /^Guest List/ }).click();
  // `last` is the last row drawn at the moment. Its position must again equal the total, which
  // proves that the list returned to its end and not to its top.
  await expect(last).toBeInViewport();
  await expect(last).toHaveAttribute('aria-posinset', String(total));
});

test('the automatic chat reply can be switched on and off without losing its hours', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test');
  const sent: unknown[] = [];
  page.on('request', (request) => {
    if (request.url().includes('updateAutoReply')) sent.push(request.postDataJSON());
  });
  await page.getByRole('button', { name: 'List Options' }).click();
  const answers = page.getByRole('switch', { name: 'Auto Reply' });
  await answers.click();
  const dialog = page.getByRole('dialog', { name: 'Auto Response Message' });
  await dialog.getByLabel('Message').fill('Back at 8');
  await dialog.getByLabel('Start Time').fill('09:30');
  await page.keyboard.press('Enter');
  await expect(page.getByText('Chat auto-reply settings updated')).toBeVisible();
  await answers.click();
  await expect.poll(() => sent).toHaveLength(2);
  // The time of sending differs on each run, so any number will do.
  const sender = { customerId: 1, userId: 1, asOf: expect.any(Number) };
  // Switching off repeats the message but sends no start time. An additional `start` in the second
  // request would fail the comparison.
  expect(sent).toEqual([
    { ...sender, status: 1, message: 'Back at 8', start: '09:30' },
    { ...sender, status: 0, message: 'Back at 8' },
  ]);
});

test('the records open with the default view, and a stay opens even if the address calls it a contact', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const desk = users(store).by('username', 'frontdesk@demo.test')[0]!;
  users(store).update(desk.id, { defaultcustomerrecordviewId: 3 });
  // The customer's word for guests now equals the one for the other kind of record. The stay must
  // still open as a guest, under the name shown in the list.
  customers(store).update(desk.customerId, { words: { guestAlt: 'Contact' } });
  await signedInAs(desk.username);
  await expect(page).toHaveURL(/records\/3\/list/);

  const first = page.getByRole('listitem').first().getByRole('link').first();
  const name = await first.innerText();
  await first.click();
  await expect(page).toHaveURL(/records\/guest\/\d+/);
  await expect(page.getByRole('heading', { name, level: 1 })).toBeVisible();
});

test("a task leads to its guest even if the customer's word for guests contains a slash", async ({
  page,
  server,
  signedInAs,
}) => {
  customers(server.local.store).update(1, { words: { guestAlt: 'Guest/Resident' } });
  await signedInAs('manager@demo.test', { at: '/main/task' });
  // The link is found by the beginning of its address, which also fits "guest-resident". A slash
  // kept from the word would add a path segment, and the address would no longer lead to a record.
  const guest = page.locator('task-list a[href*="/main/records/guest"]').first();
  const name = await guest.innerText();
  await guest.click();
  await expect(page).toHaveURL(/records\/guest-resident\/\d+$/);
  await expect(page.getByRole('heading', { name, level: 1 })).toBeVisible();
});
