/*
 * Selects stays in the guest list and applies the actions for several records at once: labels,
 * merging, messages, a master, tasks and the prices of upgrades. The tests prepare special cases
 * directly in the store, act on the page, and compare the store with what the page reports.
 * `tickTwo` connects the two sides, as it turns the selected rows into the ids under which the
 * store has the stays. Several steps change data while a dialog or a colleague's page is open, so
 * their order is part of what is tested.
 */
import type { Page } from '@playwright/test';

import { sentMessages } from '../server/areas/guest-messages/sent-messages.service.ts';
import { storedMessages, type StoredMessage } from '../server/areas/guest-messages/stored-messages.service.ts';
import { labels, listValues } from '../server/areas/labels/labels.service.ts';
import { contactOf, personName, stays } from '../server/areas/records/records.service.ts';
import { upgrades } from '../server/areas/rooms/upgrades.service.ts';
import { tasks } from '../server/areas/tasks/tasks.service.ts';
import { users } from '../server/platform/accounts.ts';
import { expect, test } from './console.ts';
import { button, choose } from './controls.ts';
import { eventsOf } from './events.ts';

/** Selects the first two stays and returns their ids. */
async function tickTwo(page: Page): Promise<number[]> {
  // The ids have the order of the list, which the callers rely on when they tell the first stay
  // from the second.
  const ids = [];
  for (const index of [0, 1]) {
    const row = page.locator('app-contact-record').nth(index);
    await row.getByRole('checkbox').check();
    // The row itself shows no id, so it is taken from the end of the link to the record:
    // '/records/guest/42' gives 42.
    ids.push(Number((await row.locator('a[href*="/records/guest/"]').first().getAttribute('href'))!.split('/').at(-1)));
  }
  return ids;
}

test('a user gives several selected stays a label of any type, and merges them into one stay', async ({
  page,
  server,
  signedInAs,
  elsewhereAs,
}) => {
  const { store } = server.local;
  // `tagValueTypeId` decides what kind of value the label takes. As the values below show, 8 is
  // stored as `valuedate`, 4 as `valuelist` and 3 as `valueint`.
  const chip = (tagName: string, tagValueTypeId: number) =>
    labels(store).insert({ customerId: 1, tagName, tagValueTypeId, moduleId: [1], active: 1, isguestinstance: 1 }).id;
  const [day, list, number] = [chip('Key due', 8), chip('Pillow', 4), chip('Extra beds', 3)];
  const firm = listValues(store).insert({ customerId: 1, tagId: list, valuename: 'Firm', active: 1 });
  const desk = users(store).by('username', 'frontdesk@demo.test')[0]!;
  // This has to come before the sign-in, which puts the user's rights into the stored session. The
  // other rights are kept, and only the button for tasks disappears.
  users(store).update(desk.id, { security: { ...desk.security, taskManager: 0 } });
  const nameOf = (id: number) => personName(contactOf(store, stays(store).get(id)!));
  await signedInAs(desk.username);
  const [kept, other] = await tickTwo(page);
  await expect(button(page, 'Add Tasks')).toHaveCount(0);

  const value = page.getByLabel('Value');
  // These are functions, because the input for the value depends on the label and can only be
  // filled once that is chosen. The 0 checks that a number isn't mistaken for an empty field.
  const entries: [string, () => Promise<void>][] = [
    ['Key due', () => value.fill('3/5/2030')],
    ['Pillow', () => choose(page, 'Value', 'Firm')],
    ['Extra beds', () => value.fill('0')],
  ];
  for (const [label, enter] of entries) {
    await button(page, 'Apply Labels').click();
    await choose(page, 'Label', label);
    await enter();
    await button(page, 'Add Label').click();
    await expect(page.getByRole('dialog')).toHaveCount(0);
  }
  const values = [
    { tagId: day, valuedate: '2030-03-05' },
    { tagId: list, valuelist: firm.id },
    { tagId: number, valueint: 0 },
  ];
  // The sample stays may have other labels too, so the three new ones only need to be among them.
  for (const id of [kept!, other!]) expect(stays(store).get(id)!.labels).toEqual(expect.arrayContaining(values));

  const late = chip('Crib', 3);
  await button(page, 'Apply Labels').click();
  await choose(page, 'Label', 'Crib');
  await value.fill('1');
  const fromColleague = [...stays(store).get(other!)!.labels, { tagId: late, valueint: 2 }];
  // Plays a colleague who gives the second stay the same label, with the value 2, while the dialog
  // is still open. The user's 1 must not replace it, so adding the label is refused.
  stays(store).update(other!, { labels: fromColleague });
  await button(page, 'Add Label').click();
  await expect(page.getByText('A selected guest already has this label')).toBeVisible();
  expect(stays(store).get(other!)!.labels).toEqual(fromColleague);
  await button(page, 'Close').click();

  // Only the first merge request fails. The second one goes through to the server, which shows
  // that the user can try again from the same dialog.
  await page.route(
    '**/mergeGuestRecords/',
    (route) => route.fulfill({ status: 500, json: { error: 'Out of order' } }),
    { times: 1 },
  );
  await button(page, 'Merge Guests').click();
  await choose(page, 'Merge other Guests into', stays(store).get(kept!)!.confirmationNumber);
  // The colleague has the stay open that is about to disappear. Waiting for its More button makes
  // sure that the page has loaded it before the merge.
  const colleague = await elsewhereAs('manager@demo.test', { at: `/main/records/guest/${other}` });
  await expect(colleague.getByRole('button', { name: 'More', exact: true })).toBeVisible();
  // The stays belong to two different people, so the user is asked.
  await button(page, 'Submit').click();
  // The question lies on top of the merge dialog, so it is the last one. The name has to be read
  // now, because the stay no longer exists after the merge.
  await expect(page.getByRole('dialog').last()).toContainText(`The stays of ${nameOf(other!)} become part`);
  await button(page, 'Yes').click();
  await expect(page.getByText('Out of order')).toBeVisible();
  await button(page, 'Submit').click();
  await button(page, 'Yes').click();
  await expect(page.getByText('Guests merged')).toBeVisible();
  expect(stays(store).get(other!)).toBeUndefined();
  await expect(page.locator(`app-contact-record a[href$="/${other}"]`)).toHaveCount(0);
  // The colleague's page gets this link without a reload.
  const onward = colleague.getByRole('link', { name: 'Open that stay' });
  await expect(onward).toBeVisible();
  // A difference of 0 means that the text fits into the link and isn't cut off. The next lines
  // check that the link is also completely visible on a screen as narrow as a phone's.
  expect(await onward.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0);
  await colleague.setViewportSize({ width: 360, height: 740 });
  await expect(onward).toBeInViewport({ ratio: 1 });
  // Opening the address of the merged stay anew must offer the same link, not only a page that was
  // open during the merge.
  await colleague.reload();
  await onward.click();
  await expect(colleague).toHaveURL(new RegExp(`/${kept}$`));
  await expect(colleague.getByText('merged into')).toHaveCount(0);
});

test('selected stays get a message, a master and a new task', async ({ page, server, signedInAs }) => {
  const { store, outbox } = server.local;
  await signedInAs('manager@demo.test');
  const ticked = await tickTwo(page);
  // From the last checkbox, one Tab and Enter lead to the actions, so keyboard users needn't pass
  // through the rest of the list.
  for (const key of ['Tab', 'Enter']) await page.keyboard.press(key);
  await expect(button(page, 'Merge Guests')).toBeFocused();
  // The message may be sent only once, and one of the two guests already has it.
  const { id: _id, ...sent } = sentMessages(store).find(({ messageId }) => messageId !== null)!;
  // The second stay must not have the message yet. With the record inserted below for the first
  // stay, exactly one message is sent and one refused, hence '1 not sent'.
  for (const { id } of sentMessages(store).by('stayId', ticked[1]!)) sentMessages(store).remove(id);
  const [{ id: messageId }] = storedMessages(store).by('Description', 'Welcome') as [StoredMessage];
  sentMessages(store).insert({
    ...sent,
    messageId,
    stayId: ticked[0]!,
    contactId: stays(store).get(ticked[0]!)!.contactId,
  });
  // Ids grow with each message, so a higher one after sending proves that something new has gone
  // out.
  const before = outbox.newestFirst()[0]!.id;
  await button(page, 'Send Message').click();
  await choose(page, 'Choose Message', /Welcome/);
  await button(page, 'Send').click();
  // More than one open dialog can have a button to send, so the right one is found by its text.
  await page
    .getByRole('dialog')
    .filter({ hasText: 'Selected Reservations' })
    .getByRole('button', { name: /^Send/ })
    .click();
  const result = page.getByRole('dialog').filter({ hasText: '1 not sent' });
  await expect(result).toBeVisible();
  expect(outbox.newestFirst()[0]!.id).toBeGreaterThan(before);
  // Escape may close only the result on top. The dialog below it is still there, and gets its own
  // click on Close.
  await page.keyboard.press('Escape');
  await expect(result).toHaveCount(0);
  await button(page, 'Close').click();

  // A master must not have a master itself, and it can't be one of the selected stays.
  const master = stays(store).find(
    ({ id, customerId, masterId, statusFlag }) =>
      customerId === 1 && !masterId && statusFlag === 2 && !ticked.includes(id),
  )!;
  await button(page, 'Link Master').click();
  await page.getByRole('combobox', { name: 'Select Master Guest' }).fill(master.confirmationNumber);
  // Waits until the options have narrowed down to the search, because Tab then takes one without a
  // click.
  await expect(page.getByRole('option')).toHaveCount(2);
  await page.keyboard.press('Tab');
  await button(page, 'Submit').click();
  await expect(page.getByText('Master Guest Set')).toBeVisible();
  expect(ticked.map((id) => stays(store).get(id)!.masterId)).toEqual([master.id, master.id]);

  // The slash before the id matters: without it, the row of stay 15 would also be found for stay
  // 5.
  const row = (id: number) => page.locator('app-contact-record', { has: page.locator(`a[href$="/${id}"]`) });
  // Linked stays leave the list and are shown under their master, which is why the master is
  // searched for next.
  await expect(row(ticked[0]!)).toHaveCount(0);
  const search = page.getByRole('textbox', { name: 'Guest Search' });
  await search.fill(master.confirmationNumber);
  await expect(page.locator('app-contact-record')).toHaveCount(1);
  // A stay with sub tenants is linked together with them.
  await row(master.id).getByRole('checkbox').check();
  await button(page, 'Link Master').click();
  const another = stays(store).find(
    ({ id, customerId, masterId, statusFlag }) =>
      customerId === 1 && !masterId && statusFlag === 2 && id !== master.id && !ticked.includes(id),
  )!;
  await page.getByRole('combobox', { name: 'Select Master Guest' }).fill(another.confirmationNumber);
  await expect(page.getByRole('option')).toHaveCount(2);
  await page.keyboard.press('Tab');
  await button(page, 'Submit').click();
  const names = ticked.map((id) => personName(contactOf(store, stays(store).get(id)!)));
  // The question must name both sub tenants, since they would move along with their master.
  for (const name of names) await expect(page.getByRole('dialog').last()).toContainText(name);
  await button(page, 'No').click();
  await button(page, 'Close').click();
  // After No, nothing may have been saved.
  expect(stays(store).get(master.id)!.masterId).toBeNull();
  // Otherwise the master would still be selected, and ending the link would not concern the two
  // sub tenants alone.
  await row(master.id).getByRole('checkbox').uncheck();
  await page.getByRole('button', { name: /^Show/ }).click();
  for (const id of ticked) await row(id).getByRole('checkbox').check();
  await button(page, 'Link Master').click();
  // Nothing is chosen, so submitting leads the focus to the empty field instead of sending
  // anything.
  await button(page, 'Submit').press('Enter');
  await expect(page.getByRole('combobox', { name: 'Select Master Guest' })).toBeFocused();
  await button(page, 'End Link').click();
  await expect(page.getByText('Master Guest Removed')).toBeVisible();
  expect(ticked.map((id) => stays(store).get(id)!.masterId)).toEqual([null, null]);

  await search.fill('');
  // Waits for the full list. Otherwise `tickTwo` could still read rows of the search result.
  await expect(row(ticked[0]!)).toHaveCount(1);
  const housed = await tickTwo(page);
  await button(page, 'Add Tasks').click();
  await choose(page, 'Link Tasks to', 'Rooms');
  await button(page, 'Submit').click();
  await page.getByRole('textbox', { name: 'Issue' }).fill('Air the room');
  await page.getByRole('combobox', { name: 'Department' }).click();
  await page.getByRole('option').last().click();
  await page.getByLabel('Due Date').fill('3/5/2040');
  await page.getByLabel('Due Time').fill('10:00');
  await button(page, 'Add Task').click();
  // A set, because both stays may be in the same room.
  const rooms = new Set(housed.map((id) => stays(store).get(id)!.roomId));
  const added = () => tasks(store).filter((task) => JSON.stringify(task).includes('Air the room'));
  // No message on the page tells when the tasks are stored, so the store is asked repeatedly.
  await expect.poll(() => new Set(added().map(({ roomId }) => roomId))).toEqual(rooms);
});

test('a price is set for the listed upgrades only', async ({ page, server, signedInAs }) => {
  const rates = (loyaltyId: number | null) =>
    upgrades(server.local.store)
      .by('loyaltyId', loyaltyId)
      .map(({ rate }) => rate);
  // The upgrades without a loyalty level aren't in the filtered list. Their prices are remembered
  // to show that the update leaves them alone.
  const others = rates(null);
  const events = await eventsOf(page, { isCut: true });
  await signedInAs('frontdesk@demo.test');
  await page.route('**/getGMFilterMetaData/*', (route) =>
    route.fulfill({ status: 500, json: { error: 'Out of order' } }),
  );
  await button(page, 'List Options').click();
  await page.getByRole('button', { name: 'Room Upgrades To check' }).click();
  await expect(page.getByText("The list couldn't be loaded")).toBeVisible();
  // The failing route has to go before the events are restored. The list then recovers without a
  // reload, and its filter can be used.
  await page.unroute('**/getGMFilterMetaData/*');
  events.restore();
  await choose(page, 'Loyalty', 'Gold');
  const all = page.locator('form', { hasText: 'Update All' });
  await all.getByRole('button').click();
  await expect(all).toContainText('Type a price');
  await all.getByLabel('Per Night').fill('5');
  await all.getByRole('button').click();
  await expect(page.getByLabel('Per Stay')).toHaveValue('5');
  // All upgrades of level 3, Gold, now cost 5, so their set has a single entry. The others have
  // the same prices as before.
  expect([new Set(rates(3)), rates(null)]).toEqual([new Set([5]), others]);

  await button(page, 'Close').click();
  await page.reload();
  await button(page, 'List Options').click();
  await expect(button(page, 'Room Upgrades')).toBeVisible();
});
