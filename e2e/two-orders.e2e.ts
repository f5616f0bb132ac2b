/*
 * Runs the console in browser pages, makes two changes of an order or a group overlap, and checks
 * that neither is lost. A second browser session or a direct write to the store plays the
 * colleague. The requests that save an order are caught by their address, which lets a test hold
 * one back, drop its reply or slip another change in before it reaches the server. Such a route
 * must be set up before the key or click that sends the request.
 */
import type { Page, Route } from '@playwright/test';

import { serviceFamilies } from '../server/areas/guest-services/services.service.ts';
import { labels } from '../server/areas/labels/labels.service.ts';
import { offers } from '../server/areas/offers/offers.service.ts';
import { inOrder } from '../server/platform/positions.ts';
import { expect, test } from './console.ts';
import { button } from './controls.ts';

// A high window, so that each list draws all its rows at once. The tests read the names of all rows.
test.use({ viewport: { width: 1440, height: 2400 } });

/** The pages with lists that users can put in order. Each list has at least three rows. For a new list, add a line. */
const pages = [
  'manage/offers',
  'manage/messages',
  'task/template',
  'automation',
  'administration/record-views',
  'administration/info/view',
  'administration/info/create',
  'administration/services/view-services',
  'administration/services/manage-categories',
  'administration/services/manage-families',
  'administration/labels/custom-labels',
  'administration/configuration',
];

const isOrder = (address: string) => /order|sort/i.test(address);
const orders = ({ pathname }: URL) => isOrder(pathname);

/** The handles of the first list on the page. */
const handles = (page: Page) =>
  page
    .locator('.cdk-drop-list:not(:has(.cdk-drop-list)):has(> :nth-child(3) .order-handle)')
    .first()
    .locator('.order-handle');

test('two users sort the same list, and both changes are kept, even if a reply is lost', async ({
  page,
  server,
  signedInAs,
  elsewhereAs,
}) => {
  const families = serviceFamilies(server.local.store);
  // The copies go in without the id of the original. With them the customer has at least three
  // families, which `open` below waits for.
  const { id: _id, ...family } = families.by('customerId', 1)[0]!;
  ['For children', 'For pets'].forEach((familyName, index) =>
    families.insert({ ...family, familyName, position: index + 1 }),
  );
  await signedInAs('admin@demo.test');
  const colleague = await elsewhereAs('admin@demo.test');

  const namesOn = (window: Page) =>
    handles(window).evaluateAll((all) => all.map((handle) => handle.getAttribute('aria-label')));
  // The wait starts before the key is pressed, as a quick reply would otherwise be missed. A
  // failed reply doesn't count.
  const move = async (window: Page, place: 'first' | 'last', key: string) => {
    const stored = window.waitForResponse((reply) => reply.ok() && isOrder(reply.url()));
    await handles(window)[place]().press(key);
    await stored;
  };
  for (const path of pages) {
    const open = async (window: Page) => {
      await window.goto(`/main/${path}`);
      await expect(handles(window).nth(2)).toBeVisible();
    };
    await Promise.all([page, colleague].map(open));
    const [first, ...others] = await namesOn(page);
    // The user's page has already loaded the stored order, but the colleague saves first.
    const colleagueFirst = async (route: Route) => {
      await move(colleague, 'first', 'End');
      await route.continue();
    };
    await page.route(orders, colleagueFirst, { times: 1 });
    await move(page, 'last', 'Home');
    // Without the reload, the names would come from what this page drew itself and not from the
    // server.
    await page.reload();
    await expect(handles(page).nth(2)).toBeVisible();
    // With A, B, C, D stored, the colleague makes it B, C, D, A, and the user then moves D to the
    // top. Both changes together give D, B, C, A.
    const both = [others.at(-1), ...others.slice(0, -1), first];
    expect.soft(await namesOn(page), path).toEqual(both);

    // The server gets the request, but the page sees a failed one and has to send it again. From
    // D, B, C, A the list must end as B, C, A, D.
    await page.route(orders, (route) => route.fetch().then(() => route.abort()), { times: 1 });
    let sent = 0;
    const again = page.waitForRequest((request) => isOrder(request.url()) && ++sent === 2);
    await handles(page).first().press('End');
    await again;
    await expect.poll(() => namesOn(page), path).toEqual([...both.slice(1), both[0]]);
  }
});

test('waiting changes of an order are saved although the user leaves the page, and closing the tab asks first', async ({
  page,
  server,
  signedInAs,
}) => {
  const order = () => inOrder(offers(server.local.store).by('customerId', 1)).map(({ id }) => id);
  const before = order();
  await signedInAs('admin@demo.test', { at: '/main/manage/offers' });
  // Order requests wait for this promise, so both moves are still unsaved when the tab is closed
  // and the page is left.
  const line = Promise.withResolvers<void>();
  await page.route(orders, (route) => line.promise.then(() => route.continue()));
  // Starting from A, B, Y, Z, the first move gives Z, A, B, Y and the second Y, Z, A, B. The two
  // rows now on top stand in the same order as at the end of the old list.
  for (let moves = 0; moves < 2; moves++) {
    const name = await handles(page).last().getAttribute('aria-label');
    await handles(page).last().press('Home');
    await expect(handles(page).first()).toHaveAttribute('aria-label', name!);
  }
  const question = page.waitForEvent('dialog');
  void page.close({ runBeforeUnload: true });
  await (await question).dismiss();
  await page.getByRole('link', { name: 'Messages', exact: true }).click();
  await expect(page).toHaveURL(/messages$/);
  line.resolve();
  await expect.poll(() => order().slice(0, 2)).toEqual(before.slice(-2));
});

test('two labels that two users remove from the same group are both removed', async ({ page, server, signedInAs }) => {
  const { store } = server.local;
  const named = (name: string) => labels(store).by('tagName', name)[0]!;
  await signedInAs('admin@demo.test', { at: '/main/administration/labels' });
  await button(page, 'Move Pet').waitFor();
  const [from, to] = [named('Pet').tagGroupId, named('VIP').tagGroupId];
  // Parking joins the target group in the store after the page was drawn. The last check wants it
  // to stay there.
  labels(store).update(named('Parking').id, { tagGroupId: to });
  // After the page has loaded the stored order, a colleague moves another label out of the target group.
  const colleagueFirst = (route: Route) => {
    labels(store).update(named('VIP').id, { tagGroupId: from });
    return route.continue();
  };
  await page.route(orders, colleagueFirst, { times: 1 });
  await button(page, 'Move Pet').click();
  await page.getByRole('menuitem', { name: 'Move to Group' }).click();
  await page.getByRole('menuitem', { name: 'Person' }).click();
  await expect.poll(() => named('Pet').tagGroupId).toBe(to);
  expect([named('Parking').tagGroupId, named('VIP').tagGroupId]).toEqual([to, from]);
});
