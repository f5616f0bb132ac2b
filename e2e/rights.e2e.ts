/*
 * Signs users with limited rights in to the console and follows where it takes them: the page they
 * start on, the links they are offered, and the list they land on when a record is refused. The
 * tests prepare the case by writing rights, record views or alerts straight into the store of the
 * running server, then sign in or navigate so that the page is loaded with those values. The
 * outcome is judged by the address and by what the page shows, not by reading the store back.
 */
import { recordViews } from '../server/areas/record-views/record-view.service.ts';
import { contacts, stays } from '../server/areas/records/records.service.ts';
import { users } from '../server/platform/accounts.ts';
import { expect, test } from './console.ts';
import { button, withoutPreloading } from './controls.ts';

const refusal = 'You do not have access to this record';

test('a user with access to contacts only can open a contact, and a link to a stay leads back to the contacts', async ({
  page,
  signedInAs,
}) => {
  await signedInAs('contacts@demo.test', { at: '/' });
  await expect(page).toHaveURL(/records\/contacts$/);
  // The slash after `contact` matters: it matches links to a single contact, but not the address
  // of the contact list.
  await page.locator('a[href*="/records/contact/"]').first().click();
  await expect(page.locator('app-record-header h1')).not.toBeEmpty();
  await expect(page).toHaveURL(/records\/contact\/\d+$/);
  await page.setViewportSize({ width: 360, height: 740 });
  await expect(page.getByRole('link', { name: 'Contacts', exact: true })).toHaveAttribute('aria-current', 'page');
  await page.setViewportSize({ width: 1440, height: 900 });
  // The reload drops whatever the page held in memory, so the link back to the list can't depend
  // on the list having been opened before.
  await page.reload();
  await page.getByRole('link', { name: 'Contact List' }).click();
  await expect(page).toHaveURL(/records\/contacts$/);

  await page.goto('/main/records/guest/42');
  await expect(page.getByText(refusal)).toBeVisible();
  await expect(page).toHaveURL(/records\/contacts$/);
});

test('a refused contact leads to a list that the user may open, and a server error refuses nobody', async ({
  page,
  signedInAs,
}) => {
  await signedInAs('frontdesk@demo.test', { at: '/main/records/contact/999999' });
  await expect(page.getByText(refusal)).toBeVisible();
  // This is the list without a view number in its address, unlike `/records/1/list` in a later
  // test.
  await expect(page).toHaveURL(/records\/list$/);

  // The route is set before the navigation, so that the check sent while the page opens meets the
  // error. The user still ends up on the list, but must read the server's message instead of the
  // refusal.
  await page.route('**/checkGuestCustomer/', (route) => route.fulfill({ status: 500, json: { error: 'Disk full' } }));
  await page.goto('/main/records/guest/42');
  await expect(page.getByText('Disk full')).toBeVisible();
  await expect(page).toHaveURL(/records\/list$/);
});

test('a search on the page of a payee leads a user without access to contacts to the stays', async ({
  page,
  signedInAs,
}) => {
  await signedInAs('frontdesk@demo.test', { at: '/main/records/contact/42' });
  await page.getByLabel('Guest Search').fill('Be');
  await expect(page).toHaveURL(/records\/\d+\/list$/);
});

/** Pages whose addresses differ only in ids and parameters have the same links, so the test opens only one of them. */
const kindOf = (address: string) => address.split(/[;?#]/)[0]!.replace(/\d+/g, '0');

// The third element is optional. If it is missing, the account keeps the rights it has in the
// sample data; otherwise they are replaced before the sign-in.
for (const [who, username, security] of [
  ['the front desk', 'frontdesk@demo.test'],
  ['a user with access to contacts only', 'contacts@demo.test'],
  ['a user with access to the dashboard only', 'new@demo.test', { dashboard: 1 }],
] as const) {
  test(`no link signs out ${who}`, async ({ page, server, signedInAs }) => {
    const { store } = server.local;
    if (security) users(store).update(users(store).by('username', username)[0]!.id, { security });
    await withoutPreloading(page);
    await signedInAs(username);
    const links = [
      { to: '/main', on: 'the start' },
      { to: '/main/records/guest/42', on: 'a list of stays' },
      { to: '/main/records/contact/42', on: 'an invoice' },
    ];
    const opened = new Set<string>();
    // The array grows while it is being walked: `for...of` also reaches the entries pushed below.
    // The crawl ends once the remaining links are of kinds that were opened before.
    for (const { to, on } of links) {
      // For example, `/main/records/guest/42` and `/main/records/guest/7?a=1` both become
      // `/main/records/guest/0`, so the second is skipped.
      if (opened.has(kindOf(to))) continue;
      opened.add(kindOf(to));
      // Each link is opened as in a new tab. There, the console doesn't know from which list the user has come.
      await page.goto(to);
      // Waiting for the login field as well lets a sign-out fail below with a message that names
      // the link, instead of running into a timeout here.
      await page.locator('main h1').or(page.getByLabel('Username')).first().waitFor();
      expect(page.url(), `the link to ${to} on ${on}`).not.toContain('/login');
      await page.waitForLoadState('networkidle');
      // `evaluateAll` takes the links that exist at this moment and doesn't wait for more, hence
      // the wait for a quiet network before it.
      const found = await page
        .locator('a[href^="/main/"]')
        .evaluateAll((all) => all.map((link) => link.getAttribute('href')!));
      links.push(...found.map((next) => ({ to: next, on: to })));
    }
    // The three starting addresses are three kinds by themselves, so a fourth proves that links
    // were found and followed.
    expect(opened.size, 'pages with links').toBeGreaterThan(3);
  });
}

test('a user whose record view was removed gets another list', async ({ page, server, signedInAs }) => {
  const views = recordViews(server.local.store);
  const takeAway = (id: number) => views.update(id, { status: false });
  await signedInAs('frontdesk@demo.test', { at: '/main/records' });
  await expect(page).toHaveURL(/records\/1\/list$/);
  takeAway(1);
  await page.goto('/main/records');
  await expect(page).toHaveURL(/records\/2\/list$/);
  // View 1 is switched off a second time here, which changes nothing. With no view left, the list
  // without a number has to show the stays.
  for (const { id } of views.by('customerId', 1)) takeAway(id);
  await page.goto('/main/records');
  await expect(page).toHaveURL(/records\/list$/);
  await expect(page.locator('a[href*="/records/guest/"]').first()).toBeVisible();
});

test('a user who is limited to a company starts on a useful page, not in the setup', async ({
  server,
  elsewhereAs,
}) => {
  const { store } = server.local;
  const { id } = users(store).by('username', 'travel@northwind.test')[0]!;
  // The second case adds one right to the first, which moves the start from the reports to the
  // invoices.
  for (const [security, address] of [
    [{ admin: 1 }, '/main/reports'],
    [{ admin: 1, invoices: 1 }, '/main/invoices'],
    [{ manage: 1 }, '/main/manage/company'],
    [{ taskManager: 1 }, '/main/task/manager'],
  ] as const) {
    users(store).update(id, { security });
    // No address is passed, so the console picks the page. A string given to `toHaveURL` must
    // match the whole address, including the host.
    await expect(await elsewhereAs('travel@northwind.test')).toHaveURL(server.address + address);
  }
});

test('a user who may not see the journey gets no link to it', async ({ page, server, signedInAs }) => {
  const { store } = server.local;
  const people = contacts(store).by('companyId', 1);
  // Stays are looked up by contact, so the company's stays are gathered through its contacts. The
  // first one found will do.
  const stay = people.flatMap(({ id }) => stays(store).by('contactId', id))[0]!;
  stays(store).update(stay.id, { guestAlert: 1 });
  await signedInAs('travel@northwind.test', { at: `/main/records/guest/${stay.id}` });
  const mark = 'Something on the journey needs attention';
  // The mark has to be visible first. Otherwise the count of zero buttons would also hold on a
  // page that is still loading.
  await expect(page.getByText(mark)).toBeVisible();
  await expect(button(page, mark)).toHaveCount(0);
  await button(page, 'Hide side panel').click();
  await expect(page.getByText(mark)).toBeHidden();
  await expect(button(page, mark)).toHaveCount(0);
});

test('a user who is limited to a company must choose a stay for a new task', async ({ page, server, signedInAs }) => {
  const { store } = server.local;
  const { id } = users(store).by('username', 'travel@northwind.test')[0]!;
  users(store).update(id, { security: { taskManager: 1, dashboard: 1 } });
  await signedInAs('travel@northwind.test', { at: '/main/dashboard/rooms' });
  // Waits for a row, because an empty dashboard would have no such button either.
  await expect(page.locator('app-dashboard-row').first()).toBeVisible();
  await expect(page.getByRole('button', { name: 'Add Task for' })).toHaveCount(0);
  await page.goto('/main/task');
  await expect(page.getByRole('link', { name: 'Add New Task' })).toBeVisible();
  await expect(page.getByRole('link', { name: 'View Task Templates' })).toHaveCount(0);
  await page.goto('/main/task/new');
  await expect(page.locator('task-form app-guest-select')).toBeVisible();
  await expect(page.getByLabel('Link to Guest')).toHaveCount(0);
});

test('a user who is removed from a chat group no longer sees its messages', async ({
  page,
  signedInAs,
  elsewhereAs,
}) => {
  const at = '/main/internal-chat';
  const [admin] = await Promise.all([
    elsewhereAs('admin@demo.test', { at }),
    signedInAs('frontdesk@demo.test', { at }),
  ]);
  // Both pages open the group before the removal, so the user loses access while looking at it.
  for (const each of [page, admin]) await each.locator('internal-chat-tab').getByText('Front Desk').first().click();
  await expect(page.locator('app-chat-composer')).toBeVisible();
  await admin.getByRole('button', { name: 'Remove Fiona Castellanos' }).click();
  // This page is neither reloaded nor clicked after the removal, so the notice has to arrive by
  // itself.
  await expect(page.getByText('You are no longer a member of this group')).toBeVisible();
  await expect(page.locator('app-chat-composer')).toBeHidden();
});
