/*
 * Checks that pages catch up with changes made while the event connection was cut, and that
 * failures and guest messages are announced properly. `eventsOf` controls the connection from the
 * browser's side, while the changes are made directly in the server's store. It has to be called
 * before signing in, so that the page starts without a connection. One table of pages drives the
 * first group of tests.
 */
import { guestWrites } from '../server/areas/guest-chat/guest-chat.service.ts';
import { posts } from '../server/areas/posts/posts.service.ts';
import { contacts, stays } from '../server/areas/records/records.service.ts';
import { tasks } from '../server/areas/tasks/tasks.service.ts';
import { users } from '../server/platform/accounts.ts';
import type { Store } from '../server/platform/store.ts';
import { expect, test } from './console.ts';
import { eventsOf } from './events.ts';

/**
 * Changes all records of a kind, so the new text must appear whichever rows the page happens to
 * show.
 */
const rename = {
  posts: (store: Store, title: string) =>
    posts(store)
      .all()
      .forEach(({ id }) => posts(store).update(id, { title })),
  tasks: (store: Store, issueDesc: string) =>
    tasks(store)
      .all()
      .forEach(({ id }) => tasks(store).update(id, { issueDesc })),
  people: (store: Store, firstName: string) =>
    contacts(store)
      .all()
      .forEach(({ id }) => contacts(store).update(id, { firstName })),
};

for (const { at, rows, what } of [
  { at: '/main/posts', rows: 'app-post-item', what: rename.posts },
  { at: '/main/posts/1', rows: 'app-post-item', what: rename.posts },
  { at: '/main/task', rows: 'task-list-item', what: rename.tasks },
  { at: '/main/records', rows: 'app-contact-record', what: rename.people },
  { at: '/main/records/contacts', rows: 'app-contact-record', what: rename.people },
  { at: '/main/dashboard/rooms', rows: 'app-dashboard-row', what: rename.people },
  // These pages load their data by events, so they are complete when the connection is.
  { at: '/main/records/guest/1', rows: 'main', what: rename.people },
  { at: '/main/task/1', rows: 'main', what: rename.tasks },
]) {
  test(`what happens while ${at} opens, and while the connection is lost, is there without a reload`, async ({
    page,
    server,
    signedInAs,
  }) => {
    const { store } = server.local;
    const events = await eventsOf(page, { isCut: true });
    await signedInAs('admin@demo.test', { at });
    await expect(page.locator(rows).first()).toBeVisible();
    // The first round covers changes before the page has ever connected, the second those made
    // after a working connection was lost.
    for (const news of ['Meanwhile', 'Later']) {
      // The change must come before `restore`, or it could arrive as an ordinary event. The cut at
      // the end of the round prepares the next one.
      what(store, news);
      events.restore();
      await expect(page.locator(rows, { hasText: news }).first()).toBeVisible();
      await events.cut();
    }
  });
}

test('without the event connection, the frame says so once, and affected parts can be loaded again', async ({
  page,
  signedInAs,
}) => {
  const events = await eventsOf(page, { isCut: true });
  await signedInAs('admin@demo.test', { at: '/main/records/guest/1' });
  const missing = page.getByText('The live connection is lost');
  await expect(page.getByText("This record can't be shown")).toBeVisible();
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByText("This record can't be shown")).toBeHidden();
  // The error goes away and comes back, which shows that the button really tried again.
  await expect(page.getByText("This record can't be shown")).toBeVisible();
  // Several parts lack their data, yet the frame shows a single notice.
  await expect(missing).toHaveCount(1);
  // Counts are loaded by requests, so they don't need the event connection.
  await expect(page.getByRole('link', { name: 'Task', exact: true }).locator('..')).toContainText(/\d/);

  await page.getByRole('link', { name: 'Chat' }).click();
  await expect(page.getByRole('alert')).toContainText("The groups couldn't be loaded");
  await expect(page.getByRole('progressbar')).toBeHidden();
  // Nobody presses a button here: the groups must load and the notices vanish by themselves.
  events.restore();
  await expect(page.getByRole('navigation', { name: 'Groups' }).getByRole('link').first()).toBeVisible();
  await expect(missing).toBeHidden();
  await expect(page.getByRole('alert')).toBeHidden();
});

test("the first message of a guest is announced, even if the user hasn't touched the page yet", async ({
  page,
  server,
  signedInAs,
}) => {
  await signedInAs('frontdesk@demo.test', { at: '/main/records' });
  await expect(page.locator('app-contact-record').first()).toBeVisible();
  const [first, second] = stays(server.local.store).filter(({ statusFlag }) => statusFlag === 2);
  const { id } = users(server.local.store).by('username', 'frontdesk@demo.test')[0]!;
  // The messages arrive right after the page has connected, before the code that shows them is loaded.
  await expect.poll(() => server.local.events.isOnline(id), { intervals: [5] }).toBe(true);
  guestWrites(server.local, first!, 'Is the pool open?');
  guestWrites(server.local, second!, 'Where is my taxi?');
  // A count of one means that neither message is lost, shown twice or pushed out by the other.
  for (const message of ['Is the pool open?', 'Where is my taxi?'])
    await expect(page.locator('app-notify-container').getByText(message)).toHaveCount(1);
});
