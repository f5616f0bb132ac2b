/*
 * Tests the chat between colleagues: groups, unread counts, files, drafts, and messages that can't
 * be delivered. Several of them use two windows at once, either of two users or of one user in the
 * same browser context. The helper eventsOf gets hold of the page's live connection, so that a
 * test can cut it, restore it or change what arrives. What a user wrote has to survive this on the
 * page, while the server's store tells whether a message has arrived.
 */
import { join } from 'node:path';
import type { Page } from '@playwright/test';

import { messages } from '../server/areas/internal-chat/groups.ts';
import { sessions } from '../server/platform/accounts.ts';
import { expect, test } from './console.ts';
import { eventsOf } from './events.ts';

const picture = join(import.meta.dirname, '..', 'public', 'logo.png');

test('two colleagues talk in a new group and send each other pictures and files', async ({
  page,
  elsewhereAs,
  signedInAs,
}) => {
  const at = '/main/internal-chat';
  // Both sign in at the same time, each with a page of their own.
  const [colleague] = await Promise.all([
    elsewhereAs('milo@demo.test', { at }),
    signedInAs('frontdesk@demo.test', { at }),
  ]);

  await page.getByPlaceholder('Enter group name').fill('Lift B');
  await page.getByRole('button', { name: 'Add group' }).click();
  // A new group can be written in at once. Opening it by keyboard has to put the focus in the same
  // place.
  await expect(page.getByPlaceholder('Enter Chat')).toBeFocused();
  await page.getByRole('link', { name: 'Lift B' }).press('Enter');
  await expect(page.getByPlaceholder('Enter Chat')).toBeFocused();
  await page.getByRole('combobox', { name: 'Add User' }).click();
  await page.getByRole('option', { name: 'Milo Achterberg' }).click();
  await page.getByRole('button', { name: 'Add to group' }).click();
  await expect(page.getByRole('listitem').filter({ hasText: 'Milo Achterberg' }).getByLabel('Online')).toBeVisible();

  // The colleague's view of the conversation. Within this test the name hides the imported
  // messages of the store.
  const messages = colleague.getByRole('log');
  await page.getByPlaceholder('Enter Chat').fill('Stuck on 4 again');
  await page.getByRole('button', { name: 'Send' }).click();
  // The colleague hasn't opened the group yet, so the message is counted as unread and no reload
  // is needed to see it.
  await expect(colleague.getByRole('link', { name: /Lift B.*Unread messages 1/ })).toBeVisible();
  await colleague.getByRole('link', { name: 'Lift B' }).click();
  await expect(messages.getByText('Stuck on 4 again')).toHaveCount(1);
  await expect(colleague.getByLabel('Unread messages')).toHaveCount(1);

  // On a phone, the list of groups covers the conversation, so new messages don't count as read.
  await colleague.setViewportSize({ width: 360, height: 740 });
  await colleague.getByRole('button', { name: 'Groups' }).click();
  await page.getByPlaceholder('Enter Chat').fill('It moves again');
  await page.getByRole('button', { name: 'Send' }).click();
  // The link still shows one unread message, although the conversation was open before the list
  // covered it. Opening the group clears the count.
  await colleague.getByRole('link', { name: /Lift B.*Unread messages 1/ }).click();
  await expect(messages.getByText('It moves again')).toBeVisible();
  await colleague.setViewportSize({ width: 1280, height: 720 });
  await expect(colleague.getByRole('link', { name: /Lift B.*Unread/ })).toHaveCount(0);

  await page.getByLabel('Picture').setInputFiles(picture);
  await page.getByRole('button', { name: 'Send' }).click();
  const shown = messages.getByRole('img', { name: 'logo.png' });
  // An image element is present even if its file can't be loaded. Only a loaded picture has a
  // natural width.
  await expect.poll(() => shown.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0);

  // The name has an umlaut and a space, and both have to survive the upload and the download.
  await colleague
    .getByLabel('File', { exact: true })
    .setInputFiles({ name: 'Prüfbericht 4.txt', mimeType: 'text/plain', buffer: Buffer.from('Door sensor') });
  await colleague.getByPlaceholder('Enter Chat').fill('It was the sensor');
  await colleague.getByRole('button', { name: 'Send' }).click();
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    page.getByRole('button', { name: 'Prüfbericht 4.txt' }).click(),
  ]);
  expect(download.suggestedFilename()).toBe('Prüfbericht 4.txt');

  // Typed but not sent. The next step loads the page anew, which must neither lose the draft nor
  // list a message twice.
  await colleague.getByPlaceholder('Enter Chat').fill('And the');
  await colleague.goto('/main/internal-chat');
  // The address without a group leads back to a group, whose number is then part of the URL.
  await expect(colleague).toHaveURL(/internal-chat\/\d+$/);
  await expect(colleague.getByPlaceholder('Enter Chat')).toHaveValue('And the');
  await expect(messages.getByText('It was the sensor')).toHaveCount(1);

  // Keeps the address, to try it again after the colleague was removed. The link disappears at
  // once, and the address alone must not open the group either.
  const group = colleague.url();
  await page.getByRole('button', { name: 'Remove Milo Achterberg' }).click();
  await expect(colleague.getByRole('link', { name: 'Lift B' })).toHaveCount(0);
  await colleague.goto(group);
  await expect(colleague.getByText('You do not have access to this group')).toBeVisible();
});

test('a message that could not be sent is kept after a reload, and its group is marked', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  // Called before the sign-in, so that it is in place before the chat connects.
  const events = await eventsOf(page);
  await signedInAs('hana@demo.test', { at: '/main/internal-chat' });
  const group = page.getByRole('navigation', { name: 'Groups' }).getByRole('link').first();
  await group.click();
  await events.cut();
  await page.getByPlaceholder('Enter Chat').fill('No towels in 204');
  await page.getByRole('button', { name: 'Send' }).click();
  await expect(page.getByText('Sending…')).toBeVisible();
  // The connection is still cut when the page is reloaded, so the message can only come from what
  // the browser has kept.
  await page.reload();
  events.restore();
  await expect(group.getByRole('img', { name: 'Unsent message' })).toBeVisible();
  const said = () => messages(store).find(({ text }) => text === 'No towels in 204');
  // The server doesn't have the message yet. It is delivered when the user asks for it, not by the
  // restored connection alone.
  expect(said()).toBeUndefined();
  await page.getByRole('button', { name: 'Send again' }).click();
  await expect(group.getByRole('img', { name: 'Unsent message' })).toBeHidden();
  await expect.poll(said).toBeDefined();
});

test('a user without groups can add the first one, also if the server sends null for an empty list', async ({
  page,
  signedInAs,
}) => {
  // Changes only what starts with 42 and passes on the rest as it is. Each empty list in it
  // becomes null, and the page has to treat that like a list without entries.
  await eventsOf(page, { heard: (text) => (text.startsWith('42') ? text.replaceAll('[]', 'null') : text) });
  await signedInAs('admin@other.test', { at: '/main/internal-chat' });
  await page.getByPlaceholder('Enter group name').fill('Front desk');
  await page.getByRole('button', { name: 'Add group' }).click();
  await expect(page.getByText('No messages yet')).toBeVisible();
});

test('on a phone, a new group asks for its members before anything is written in it', async ({ page, signedInAs }) => {
  await page.setViewportSize({ width: 360, height: 640 });
  await signedInAs('frontdesk@demo.test', { at: '/main/internal-chat' });
  await page.getByPlaceholder('Enter group name').fill('Lift B');
  await page.getByRole('button', { name: 'Add group' }).click();
  const add = page.getByRole('combobox', { name: 'Add User' });
  // The list covers the conversation on a small screen. After adding a group it stays open, so the
  // user sees the field for members first.
  await expect(add).toBeInViewport();
  const open = page.getByRole('link', { name: 'Lift B' });
  await open.click();
  await expect(page.getByText('Nobody else is in this group')).toBeVisible();

  // Goes back from the conversation to the list, where members are added.
  await page.getByRole('button', { name: 'Groups' }).click();
  await add.click();
  await page.getByRole('option', { name: 'Milo Achterberg' }).click();
  await page.getByRole('button', { name: 'Add to group' }).click();
  await open.click();
  await expect(page.getByText('Everybody in the group sees what you write here.')).toBeVisible();
});

// Both windows belong to one browser context and share its storage. If one wrote back all drafts
// as it knew them, it would erase the draft of the other.
test('drafts that are written in two windows are in both groups after a reload', async ({
  page,
  context,
  signedInAs,
}) => {
  await signedInAs('frontdesk@demo.test', { at: '/main/internal-chat' });
  const other = await context.newPage();
  await other.goto(page.url());
  const typed = ['No towels in 204', 'The lift is stuck'];
  const open = async (window: Page, index: number) => {
    const group = window.getByRole('navigation', { name: 'Groups' }).getByRole('link').nth(index);
    await group.click();
    // Waits until the group is the current one. Before that, the box could still belong to another
    // group.
    await expect(group).toHaveAttribute('aria-current', 'page');
    return window.getByPlaceholder('Enter Chat');
  };
  // The first window writes in the first group, the second window in the second. Afterwards the
  // first window alone has to show both.
  for (const [index, window] of [page, other].entries()) await (await open(window, index)).fill(typed[index]!);
  await page.reload();
  for (const [index, text] of typed.entries()) await expect(await open(page, index)).toHaveValue(text);
});

test('an unsent message is kept for the same user when the sign-in expires, but not shown to others', async ({
  page,
  server,
}) => {
  const events = await eventsOf(page);
  await server.signInByHand(page, 'hana@demo.test');
  const card = page.getByRole('article').filter({ hasText: 'Replace the shower curtain' });
  // Changes the area by a click within the console instead of loading a page.
  const area = (name: string) =>
    page.getByRole('navigation', { name: 'Areas' }).getByTitle(name, { exact: true }).click();
  const group = page.getByRole('link', { name: 'Housekeeping' });
  await area('Task');
  await card.getByRole('button', { name: 'Start' }).click();
  await card.getByRole('button', { name: 'Complete' }).click();
  // A comment on a task is left unsent as well, so that drafts outside the chat are covered too.
  await card.getByLabel('Comment').fill('The tap drips');
  await area('Chat');
  await group.click();
  const box = page.getByPlaceholder('Enter Chat');
  await events.cut();
  await box.fill('No towels in 204');
  await page.getByRole('button', { name: 'Send' }).click();
  await expect(page.getByText('Sending…')).toBeVisible();
  // There are now two kinds of unsent text in this group: a message on its way and a draft in the
  // box.
  await box.fill('And the lift');

  // Ends every session on the server, then breaks the connection once. When the page connects
  // again it is no longer signed in and goes to the login page, where the given user signs in.
  const signInAnew = async (username: string) => {
    const { store } = server.local;
    for (const { id } of sessions(store).filter(() => true)) sessions(store).remove(id);
    await events.cut();
    events.restore();
    await expect(page).toHaveURL(/login/);
    // The console opens the login page at most once in two seconds. On a busy machine, its timer is late, and so is this one.
    await page.evaluate(() => new Promise((resolve) => setTimeout(resolve, 2000)));
    await server.signInOnPage(page, username);
  };
  await signInAnew('hana@demo.test');
  await area('Task');
  await expect(card.getByLabel('Comment')).toHaveValue('The tap drips');
  await area('Chat');
  await group.click();
  await expect(box).toHaveValue('And the lift');
  await expect(page.getByRole('log').getByText('No towels in 204')).toBeVisible();

  // Another user in the same browser opens the same group and must see neither the draft nor the
  // waiting message.
  await signInAnew('frontdesk@demo.test');
  await area('Chat');
  await group.click();
  await expect(box).toHaveValue('');
  await expect(page.getByRole('log').getByText('No towels in 204')).toBeHidden();

  // The visit of the other user must not have deleted the draft of the first.
  await signInAnew('hana@demo.test');
  await area('Chat');
  await group.click();
  await expect(box).toHaveValue('And the lift');
});
