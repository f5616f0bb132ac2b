/*
 * Checks in the browser that lists stay usable when loading fails, names get long, the screen is
 * narrow or only the keyboard is at hand. Failures come from routes that answer in place of the
 * server, so they must be registered before the page asks. Each test signs in through the fixture
 * and then follows focus, titles and addresses, because these show where a key press or a click
 * has led.
 */
import { users } from '../server/platform/accounts.ts';
import { expect, test } from './console.ts';
import { pause } from './controls.ts';

const diskFull = { status: 500, json: { error: 'The disk is full' } };

test('a list that failed to load can be loaded again, and the keyboard leads from its search through its rows', async ({
  page,
  signedInAs,
}) => {
  // With `times: 1`, only the first request fails and the one from 'Try again' reaches the server.
  await page.route('**/company/getCompanyList/', (route) => route.fulfill(diskFull), { times: 1 });
  await signedInAs('manager@demo.test', { at: '/main/manage/company' });
  await expect(page.getByRole('alert')).toContainText('The disk is full');
  // A string must match the whole text, so this heading has no count yet. The count in parentheses
  // appears once the list is loaded.
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Company');
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByRole('heading', { name: /^Company \(\d+\)$/ })).toBeVisible();
  // Focus has to stay somewhere in the main area after the retry, or keyboard users would have to
  // start from the top of the page.
  await expect(page.locator('main :focus')).toBeAttached();

  const search = page.getByLabel('Search Companies');
  await search.fill('no such firm');
  await page.getByRole('button', { name: 'Show all companies' }).click();
  await search.fill('northwind');
  await search.press('Enter');
  // `exact` is needed because 'Northwind Consulting Europe', the row that the arrow key reaches
  // next, contains this name too.
  await expect(page.getByRole('link', { name: 'Northwind Consulting', exact: true })).toBeFocused();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await expect(page).toHaveTitle(/Northwind Consulting Europe · Tolvi$/);
  await expect(page.locator('main:focus-within')).toBeAttached();
});

test('the last column of a list stays visible, however long the names are', async ({ page, server, signedInAs }) => {
  const { store } = server.local;
  // `toArray` collects the users before the first update, so the loop doesn't walk through data
  // that it is changing. Each name becomes 18 × 5 = 90 letters without a space at which a line
  // could break.
  for (const { id } of users(store).all().toArray())
    users(store).update(id, { lastName: 'Wolfeschlegelstein'.repeat(5) });
  for (const width of [1440, 1024, 390]) {
    await page.setViewportSize({ width, height: 900 });
    await signedInAs('admin@demo.test', { at: '/main/administration/users' });
    // A ratio of 1 demands the complete element. Without it, a badge of which one edge is visible
    // would pass.
    await expect(page.locator('main .badge').first()).toBeInViewport({ ratio: 1 });
    await expect(page.locator('main tr .opens').first()).toBeInViewport({ ratio: 1 });
  }
});

test('a row opens on a click even in browsers such as Safari that lay out nothing within a row', async ({
  page,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test', { at: '/main/invoices' });
  // A static row is no longer the containing block of absolutely positioned content, so a link
  // stretched over its row would be placed relative to something further out.
  await page.addStyleTag({ content: 'tbody tr { position: static !important }' });
  // A row far down the list.
  const row = page.locator('main tbody tr').nth(40);
  // Read before the click, since the number in this cell has to be the end of the next address.
  const invoice = await row.locator('td.figure').first().innerText();
  await row.click();
  await expect(page).toHaveURL(new RegExp(`/invoices/${invoice}$`));
});

test('record views that failed to load are not shown as an empty list and can be loaded again', async ({
  page,
  signedInAs,
}) => {
  const views = '**/getRecordViewByUserId/**';
  // Without `times`, each request fails until `unroute`, which covers both pages visited here and
  // both the main area and the drawer.
  await page.route(views, (route) => route.fulfill(diskFull));
  await signedInAs('manager@demo.test');
  const [main, drawer] = [page.getByRole('main'), page.getByRole('navigation', { name: 'Areas' })];
  await expect(main.getByRole('alert')).toContainText('The disk is full');
  await page.goto('/main/records/1/list');
  await expect(main.getByRole('alert')).toContainText('The disk is full');
  await expect(drawer.getByRole('alert')).toContainText("The record views couldn't be loaded");

  await page.unroute(views);
  // One retry in the main area has to bring back the drawer's links as well, as nothing is clicked
  // there.
  await main.getByRole('button', { name: 'Try again' }).click();
  await expect(main.getByRole('listitem').first()).toBeVisible();
  await expect(drawer.getByRole('link', { name: 'Arrivals', exact: true })).toBeVisible();
});

test('a search that is started on a record continues in the list, and Enter opens the found record', async ({
  page,
  signedInAs,
}) => {
  await signedInAs('manager@demo.test');
  const names = page.locator('app-record-list .opens');
  const wanted = await names.nth(8).innerText();
  // The last word of the name: 'Anna Berg' would give 'Berg', typed below as 'Be' and 'rg'.
  const lastName = wanted.split(' ').at(-1)!;
  await names.first().click();
  await expect(page.getByRole('link', { name: /^Guest List/ })).toBeVisible();
  await expect(page.getByRole('link', { name: 'Arrivals', exact: true })).toHaveAttribute('aria-current', 'page');

  const search = page.getByLabel('Guest Search');
  await search.pressSequentially(lastName.slice(0, 2));
  await page.waitForURL('**/list');
  // These keys go to whatever has the focus, not to a chosen field. If the change to the list
  // dropped the focus or the first two letters, the next check would fail.
  await page.keyboard.type(lastName.slice(2));
  await expect(search).toHaveValue(lastName);
  await page.keyboard.press('Enter');
  await expect(names.first()).toBeFocused();
  await expect(names.first()).toContainText(lastName);

  await page.keyboard.press('Enter');
  await expect(page).toHaveTitle(new RegExp(`${lastName} · Tolvi$`));
  await pause(page);
  await search.press('Enter');
  await expect(names.first()).toBeFocused();
});

test('the stays are a table on a small desk, and the chat begins with its groups on a phone', async ({
  page,
  signedInAs,
}) => {
  await page.setViewportSize({ width: 1024, height: 700 });
  await signedInAs('manager@demo.test');
  await expect(page.getByRole('button', { name: 'Arrived On' })).toBeVisible();

  await page.setViewportSize({ width: 360, height: 740 });
  await page.goto('/main/internal-chat');
  const group = page.getByRole('link', { name: /^Front Desk/ });
  await group.click();
  await expect(page.getByRole('log')).toBeVisible();
  // On a phone, the groups and the conversation take turns, so the link has to be hidden before
  // 'Groups' brings it back.
  await expect(group).toBeHidden();
  await page.getByRole('button', { name: 'Groups' }).click();
  await group.click();
  await expect(page.getByRole('log')).toBeVisible();
});
