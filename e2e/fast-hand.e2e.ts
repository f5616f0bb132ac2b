/*
 * Checks that keys, clicks and taps that come before the page is ready still do what the user
 * meant. Most tests open a page, make its scripts or requests slow, act without waiting, and only
 * then look at fields, focus or the server's store. Some answer a request themselves and type
 * between the moment when the server has saved and the moment when the page learns of it. The
 * order matters: a delay must be set before the action that needs the delayed code or data, and an
 * `expect` between two keys would give the page the time that the test wants to deny it.
 */
import type { Locator, Page } from '@playwright/test';

import { companies } from '../server/areas/companies/companies.service.ts';
import { journeyEntries, subjectOf } from '../server/areas/journey/journey.service.ts';
import { labels } from '../server/areas/labels/labels.service.ts';
import { invoices, shares } from '../server/areas/invoices/invoices.service.ts';
import { scheduleLinks } from '../server/areas/invoices/schedules/schedules.service.ts';
import { loyaltyStatuses } from '../server/areas/loyalty/loyalty.service.ts';
import { contactOf, contacts, stays } from '../server/areas/records/records.service.ts';
import { workPeriods } from '../server/areas/tasks/tasks.service.ts';
import { todayOf } from '../server/platform/days.ts';
import { LabelValueType } from '../src/app/labels/label.model.ts';
import { StayStatus } from '../src/app/records/stay-status.model.ts';
import { expect, test, type LocalServer } from './console.ts';
import { button, choose, fingerOn, holdBack, pause, withoutPreloading } from './controls.ts';

// Experienced users press the next key before the page has answered.

test.beforeEach(({ page }) => withoutPreloading(page));

/** Delays all code that the page loads from now on. */
const delayCode = (page: Page) =>
  page.route('**/*.js', async (route) => {
    // A script that is requested by another script starts its own wait only after that one has
    // come, so the delays can add up to much more than 400 ms.
    await new Promise((done) => setTimeout(done, 400));
    await route.continue();
  });

/** Delays all answers from now on. */
const slowLine = (page: Page) =>
  page.route('**/*', async (route) => {
    // Only requests of the type `xhr` wait. They reach the server 300 ms late, so its data changes
    // late too. Scripts, documents and calls of `fetch` go on at once.
    if (route.request().resourceType() === 'xhr') await new Promise((done) => setTimeout(done, 300));
    await route.continue();
  });

/** Presses keys as fast as possible. A text that isn't the name of a key is typed. */
async function press(page: Page, ...keys: string[]): Promise<void> {
  // The pattern must match the whole text: "Tab" and "Control+A" are pressed, while "net 60" is
  // typed letter by letter. Names that the pattern lacks, such as "Alt", would be typed as words.
  // Each key is awaited only until the browser has received it, which keeps the order but doesn't
  // wait for the page's reaction.
  for (const key of keys)
    await (/^(Tab|Enter|Escape|Home|Arrow\w+|\w+\+\w+)$/.test(key)
      ? page.keyboard.press(key)
      : page.keyboard.type(key));
}

/**
 * Returns the address of the guest to whom the first journey entry with media belongs. If there is
 * no such entry, it throws, and the test ends before it opens a page.
 */
function chattingStay({ local: { store } }: LocalServer): string {
  const [, id] = subjectOf(journeyEntries(store).find(({ details }) => Boolean(details.media))!.subject);
  return `/main/records/guest/${id}`;
}

test('a status that is typed is saved even if the user leaves the field at once', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  // A function, because `expect.poll` must read the record again on each attempt.
  const stored = () => stays(store).get(42)!.statusFlag;
  // For a stay of only today, a new status needs no question about the days.
  stays(store).update(42, { arrival: todayOf(store, 1), departure: todayOf(store, 1) });
  await signedInAs('frontdesk@demo.test', { at: '/main/records/guest/42' });
  const field = page.getByRole('combobox', { name: 'Guest Status' });
  await expect(field).toHaveText('Reserved');
  // The text goes into the field, Tab leaves it for the button that saves, and Enter presses that
  // button. Nothing waits in between, so the choice must be complete when Tab is pressed.
  const type = async (text: string, status: number) => {
    await field.focus();
    await press(page, text, 'Tab', 'Enter');
    await expect.poll(stored).toBe(status);
    // Until the answer arrives, the button ignores the Enter key.
    await expect(page.getByText('Status not saved yet')).toHaveCount(0);
  };
  await type('checked', StayStatus.checkedIn);
  // The status is already the expected one here, so the poll in `type` succeeds at once. Only the
  // message proves that the page has handled the unknown text and rejected it.
  await type('no such status', StayStatus.checkedIn);
  await expect(page.getByText('Nothing has changed')).toBeVisible();
  await type('checked o', StayStatus.checkedOut);
});

test('letters typed right after pressing a button go into the form that it opens', async ({
  page,
  server,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test', { at: chattingStay(server) });
  await button(page, 'Chat').last().click();
  await delayCode(page);
  // Each row has the button, the field for the first text and the field after it. An empty `next`
  // means that the test stops after the first field.
  for (const [name, field, next] of [
    ['Reply', 'Enter Chat', ''],
    ['Add Note', 'Subject', 'Note'],
  ] as const) {
    await button(page, name).first().focus();
    // Each text must reach its field at once. Otherwise the keys would still be waiting for a field at the next press.
    await press(page, 'Enter', 'Two more towels', ...(next ? ['Tab', 'in 204'] : []));
    await expect(page.getByRole('textbox', { name: field })).toHaveValue('Two more towels');
    if (next) await expect(page.getByRole('textbox', { name: next, exact: true })).toHaveValue('in 204');
  }

  await page.goto('/main/administration/users');
  await button(page, 'Add New User').focus();
  await press(page, 'Enter', 'ada@home.test', 'Tab', 'Ada', 'Tab', 'Lund');
  await expect(page.getByLabel('User Name/Email')).toHaveValue('ada@home.test');
  await expect(page.getByLabel('First Name')).toHaveValue('Ada');
  await expect(page.getByLabel('Last Name')).toHaveValue('Lund');

  // The address of the second page needs the id of an existing label whose values form a list.
  const list = labels(server.local.store).by('tagValueTypeId', LabelValueType.list)[0]!;
  for (const [at, name, field] of [
    ['dining-rooms', 'Add New Dining Room', 'Dining Room Name'],
    [`labels/custom/${list.id}`, 'New', 'Value Name'],
  ] as const) {
    // The delay stays in force after `goto`, and Playwright turns off the browser's cache while
    // requests are routed. The code of each form is therefore late again, even if an earlier page
    // has used it.
    await page.goto(`/main/administration/${at}`);
    await button(page, name).focus();
    await press(page, 'Enter', 'Terrace');
    await expect(page.getByLabel(field).first()).toHaveValue('Terrace');
  }
  await page.goto('/main/administration/labels/custom-labels');
  await page.getByRole('link', { name: 'Add New Label' }).focus();
  await press(page, 'Enter', 'Floor');
  await expect(page.getByLabel('Name', { exact: true })).toHaveValue('Floor');
});

test('keys pressed before a field exists have the same effect as in the field', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: '/main/administration/users' });
  // No script arrives until `letCodeCome` is called, so all the keys below come before the form
  // exists. They have to be stored and repeated in the same order.
  const letCodeCome = await holdBack(page, '**/*.js');
  await button(page, 'Add New User').focus();
  await press(page, 'Enter', 'r');
  // These keys can be a part of one letter. The browser reports composed letters only in a field.
  for (const key of ['AltRight', 'Alt', 'CapsLock']) await page.keyboard.press(key);
  // `insertText` causes an input event but no key events. The letter can be kept only if some
  // field has the focus at this time.
  await page.keyboard.insertText('é');
  // Only a few keys, because the console keeps them for three seconds only.
  await press(page, 'Tab', 'A', 'Tab', 'W', 'Control+A', 'i', 'Home', 'L', 'Shift+Tab', 'Bo');
  letCodeCome();
  await expect(page.getByLabel('First Name')).toHaveValue('Bo');
  await expect(page.getByLabel('Last Name')).toHaveValue('Li');
  await expect(page.getByLabel('User Name/Email')).toHaveValue('ré');
});

test('text typed for a form that loads very slowly is not lost', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: '/main/administration/users' });
  const letCodeCome = await holdBack(page, '**/*.js');
  await button(page, 'Add New User').focus();
  await press(page, 'Enter', 'ada@home.test', 'Tab', 'Ada', 'Tab', 'Lund');
  // The field "Loading" takes the keys while the form is missing. Here it has already given up
  // when the code arrives, and the text must still reach the three fields.
  await expect(page.getByRole('textbox', { name: 'Loading' })).toHaveCount(0);
  letCodeCome();
  await expect(page.getByLabel('Last Name')).toHaveValue('Lund');
  await expect(page.getByLabel('First Name')).toHaveValue('Ada');
  await expect(page.getByLabel('User Name/Email')).toHaveValue('ada@home.test');
});

test('keys stop waiting for a form that never loads, and never wait for data', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: '/main/administration/users' });
  const add = button(page, 'Add New User');
  for (const end of ['Escape', 'a click', 'time']) {
    // After the reload at the end of a round, the page needs its own scripts first. If they were
    // held back before the button is there, the button would never appear.
    await add.waitFor();
    await holdBack(page, '**/*.js');
    await add.focus();
    await press(page, 'Enter', 'a', 'Tab');
    await expect(page.getByRole('textbox', { name: 'Loading' })).toBeFocused();
    if (end === 'Escape') await press(page, 'Escape');
    if (end === 'a click') await page.getByRole('heading', { name: 'Users' }).click();
    // Nobody does anything in this round. The waiting must end by itself and give the focus back
    // to the button that started it.
    if (end === 'time') await expect(add).toBeFocused();
    await add.focus();
    // Tab must move the focus again. If the keys were still being collected, the focus would stay
    // on the button.
    await press(page, 'Tab');
    await expect(add).not.toBeFocused();
    await expect(page.getByRole('textbox', { name: 'Loading' })).toHaveCount(0);
    // The held scripts are never released, so their handlers are still waiting. This option
    // removes them without waiting for them and ignores the errors they may cause afterwards.
    await page.unrouteAll({ behavior: 'ignoreErrors' });
    await page.reload();
  }

  await page.goto('/main/invoices/expenses/list');
  await button(page, 'Filter').click();
  await choose(page.getByRole('dialog'), 'Status', 'Paid');
  await button(page.getByRole('dialog'), 'Filter').click();
  // This time the code is there and only data is missing. No form is expected, so Tab must work at
  // once, although a letter was typed before it.
  await holdBack(page, '**/getExpenses');
  await button(page, 'Clear filter').focus();
  await press(page, 'Enter', 'x');
  // An element can't be returned from the browser, so its markup is compared instead. This works
  // because the controls next to each other differ in their markup.
  const place = () => page.evaluate(() => document.activeElement!.outerHTML);
  const before = await place();
  await press(page, 'Tab');
  expect(await place()).not.toBe(before);
});

test('keys pressed before a page, an editor or a dialog is ready go into it', async ({ page, server, signedInAs }) => {
  const { store } = server.local;
  contacts(store).update(stays(store).get(42)!.contactId, { MobilePhone: '' });
  await signedInAs('manager@demo.test', { at: '/main/records/guest/42' });
  await delayCode(page);
  const message = page.getByRole('combobox', { name: 'Send a Message' });
  await expect(message).toBeEnabled();
  await message.focus();
  // "custom" chooses the entry, Tab goes to the button beside it and Enter opens the editor. The
  // next text is for its subject. The last one has to get into an iframe, which is a document of
  // its own with its own focus.
  await press(page, 'custom', 'Tab', 'Enter', 'Your parcel', 'Tab', 'Hello Omar, it waits here.');
  await expect(page.getByLabel('Subject')).toHaveValue('Your parcel');
  await expect(page.frameLocator('app-rich-text iframe').locator('body')).toHaveText('Hello Omar, it waits here.');

  // Here the keys have to survive a change of the page, because a link opens the form. Each text
  // must arrive in the first field of the new page.
  for (const [at, name, field, text] of [
    ['manage/company', 'New Company', 'Company Name', 'Lund'],
    ['invoices/credit-memos', 'New Credit Memo', 'Payee', 'Nadia'],
    ['manage/documents', 'New Document', 'Document Name', 'House rules'],
  ] as const) {
    await page.goto(`/main/${at}`);
    await page.getByRole('link', { name }).last().focus();
    await press(page, 'Enter', text);
    await expect(page.getByLabel(field).first()).toHaveValue(text);
  }
});

test('in an open list, Enter takes the marked entry, or nothing if none matches the typed letters', async ({
  page,
  signedInAs,
}) => {
  await signedInAs('frontdesk@demo.test', { at: '/main/records/guest/42' });
  const status = page.getByRole('combobox', { name: 'Guest Status' });
  await expect(status).toHaveText('Reserved');
  await status.focus();
  // Enter opens the list again in each round, because the previous choice has closed it. The same
  // letter "c" leads from "Reserved" to "Checked In" and from there to "Checked Out", since the
  // search starts behind the current entry. "checked i" is one search text and doesn't move on
  // with each letter.
  for (const [letters, chosen] of [
    ['c', 'Checked In'],
    ['c', 'Checked Out'],
    ['checked i', 'Checked In'],
  ] as const) {
    await press(page, 'Enter', letters, 'Enter');
    await expect(status).toHaveText(chosen);
  }

  const message = page.getByRole('combobox', { name: 'Send a Message' });
  await expect(message).toBeEnabled();
  const before = await message.textContent();
  await message.focus();
  // No entry matches "taxi", so Enter must not take the one that was marked before. The list may
  // still be open then, and Escape closes it without a choice.
  await press(page, 'Enter', 'taxi', 'Enter');
  await press(page, 'Escape');
  await expect(message).toHaveText(before!);
});

test("a question that opens while the user is typing doesn't take any keys", async ({ page, server, signedInAs }) => {
  // The clock must be replaced before the page is loaded, so that all timers of the page use it.
  await page.clock.install();
  await signedInAs('frontdesk@demo.test', { at: chattingStay(server) });
  await button(page, 'Chat').last().click();
  await button(page.getByRole('article', { name: 'Chat' }).first(), 'Reply').click();
  const text = page.getByPlaceholder('Enter Chat');
  await text.fill('Your taxi is here');
  // Stops the page's clock, so that a busy machine can't cause pauses between the keys.
  await page.clock.pauseAt(Date.now() + 60_000);
  // After each letter, 60 ms pass on the page's clock, however long the test really takes. For the
  // page, this is somebody who types without a break.
  const type = async (letters: string) => {
    for (const letter of letters) {
      await page.keyboard.type(letter);
      await page.clock.runFor(60);
    }
  };
  await press(page, 'Enter');
  const question = page.getByRole('dialog', { name: 'Inactive Guest' });
  // The number of rounds before the question appears isn't fixed, so the text is collected to know
  // the exact value that the field must have.
  let typed = '';
  // Types until the question appears, and continues typing.
  while (!(await question.isVisible())) {
    await type('it waits ');
    typed += 'it waits ';
  }
  await type('for you');
  await expect(text).toHaveValue(`${typed}for you`);
  // A second without a key counts as the end of the typing. Only then does the question take the
  // focus.
  await page.clock.runFor(1000);
  await expect(button(question, 'No')).toBeFocused();
  // The text contains a space, which would normally press the focused button and close the
  // question. It must stay open.
  await type('for you');
  await expect(question).toBeVisible();
  // The timers of the page would stand still after the reload if the clock remained stopped.
  await page.clock.resume();

  // The same if the field appears late, so that all keys arrive together.
  await page.reload();
  await button(page, 'Chat').last().click();
  await delayCode(page);
  await button(page.getByRole('article', { name: 'Chat' }).first(), 'Reply').focus();
  await press(page, 'Enter', 'It is red', 'Enter', 'and small', 'Enter');
  await expect(question).toBeVisible();
  // The match is exact, so one message with both texts joined would not be enough. Each Enter has
  // to send its own message.
  for (const message of ['It is red', 'and small'])
    await expect(page.getByText(message, { exact: true })).toBeVisible();
});

test('keys pressed while a menu loads go to that menu, not to another guest', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: '/main/records' });
  const actions = page.getByRole('button', { name: /^Actions for/ }).nth(2);
  // The first word after "for" in the button's label is the guest's first name. It is read before
  // the menu opens, and shows at the end whether the form is about the right guest.
  const [, firstName] = /for (\S+)/.exec((await actions.getAttribute('aria-label'))!)!;
  await delayCode(page);
  await actions.focus();
  // Enter opens the menu, ArrowDown goes to its second entry and the last Enter chooses it. If the
  // list behind the menu took these keys, they would lead to a different guest.
  await press(page, 'Enter', 'ArrowDown', 'Enter');
  await expect(page).toHaveURL(/list\/new$/);
  await expect(page.getByLabel('First Name')).toHaveValue(firstName!);
  await expect(page.getByRole('dialog')).toHaveCount(0);

  await page.unrouteAll({ behavior: 'ignoreErrors' });
  await page.goBack();
  // The menu is closed and opened again at once.
  await actions.focus();
  const first = page.getByRole('dialog', { name: 'Actions' }).getByRole('button').first();
  await press(page, 'Enter');
  await expect(first).toBeFocused();
  // The second Enter comes while the menu is closing. It must open the menu again with the focus
  // on the first entry, so that ArrowDown and Enter below lead to the same page as before.
  await press(page, 'Escape', 'Enter');
  await expect(first).toBeFocused();
  await press(page, 'ArrowDown', 'Enter');
  await expect(page).toHaveURL(/list\/new$/);
});

test('a select and a picker take the intended entry, even if their lists have changed', async ({
  page,
  server,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test', { at: chattingStay(server) });
  await page.route('**/fetchServiceItems/**', async (route) => {
    await new Promise((done) => setTimeout(done, 1500));
    await route.continue();
  });
  await button(page, 'Add Request').click();
  const request = page.getByRole('dialog');
  const service = request.getByRole('combobox', { name: 'Service' });
  await button(request, 'Submit').focus();
  // The first Enter submits the empty form, which moves the focus to the missing service. The
  // second Enter belongs to the same haste and must not open the list there.
  await press(page, 'Enter', 'Enter');
  await expect(service).toBeFocused();
  await expect(page.getByRole('listbox')).toHaveCount(0);
  // The list of services is still loading.
  await press(page, 'laundry', 'Tab', ' ');
  await expect(service).toHaveText('Laundry');
  await expect(request.getByRole('checkbox').first()).toBeFocused();
  await expect(request.getByRole('checkbox').first()).toBeChecked();
  await button(request, 'Cancel').click();
  await button(page, 'Add Request').click();
  await service.click();
  await page.getByRole('option', { name: 'Laundry' }).click();
  await expect(service).toHaveText('Laundry');
  await button(request, 'Cancel').click();
  await button(page, 'Add Request').focus();
  // The description belongs to the choice "other". The text is typed right after Tab, so that
  // field must get the focus as soon as it exists.
  await press(page, 'Enter', 'other', 'Tab', 'Two pillows');
  await expect(request.getByLabel('Request Description')).toHaveValue('Two pillows');
  await button(request, 'Cancel').click();

  await page.goto('/main/records');
  await page.getByRole('link', { name: 'New record in Arrivals' }).click();
  const room = page.getByRole('combobox', { name: 'Room', exact: true });
  await room.click();
  await expect(page.getByRole('option').first()).toBeVisible();
  // The list is open with all rooms when the typing begins. ArrowDown and Enter must refer to the
  // list that "M304" leaves, not to the entries that were shown before.
  await press(page, 'M304', 'ArrowDown', 'Enter');
  await expect(room).toHaveValue(/^M304 \(/);
});

test('after a choice, Tab leads to the field that the choice has enabled', async ({ page, signedInAs }) => {
  await signedInAs('frontdesk@demo.test', { at: '/main/records/guest/42' });
  const message = page.getByRole('combobox', { name: 'Send a Message' });
  await expect(message).toBeEnabled();
  await message.focus();
  await press(page, 'welcome', 'Tab');
  // The button can be used only after a message is chosen. Tab must not skip it just because it
  // was disabled when the key was pressed.
  await expect(button(page, 'Send the message')).toBeFocused();

  // The form already knows the room, but its lists are still loading.
  await page.goto('/main/dashboard');
  await button(page, 'Add Task for B102').click();
  // Nothing is focused by the test, so the first text also shows that the form puts the focus on
  // the issue. "maint" is enough for "Maintenance", and leaving the field before its list has come
  // must not count as an error.
  await press(page, 'The tap drips', 'Tab', 'maint', 'Tab');
  await expect(page.getByLabel('Issue')).toHaveValue('The tap drips');
  await expect(page.getByRole('combobox', { name: 'Department' })).toHaveText('Maintenance');
  await expect(page.getByText('Please check:')).toHaveCount(0);
});

test('text typed after a choice with a link goes into the next field', async ({ page, signedInAs }) => {
  await signedInAs('frontdesk@demo.test', { at: '/main/records/1/list/new' });
  const room = page.getByRole('combobox', { name: 'Room', exact: true });
  // The form fills in a room by itself. Typing before that could be overwritten by the late
  // default.
  await expect(room).not.toHaveValue('');
  await room.focus();
  // The known room determines its type, so Tab goes straight to the status. The "3" is the number
  // of nights: December 30, 2040 plus 3 nights is January 2, 2041.
  await press(page, 'B202', 'Tab', 'checked in', 'Tab', '12/30/2040', 'Tab', '3', 'Tab');
  await expect(room).toHaveValue(/^B202 \(/);
  await expect(page.getByRole('combobox', { name: 'Choose Guest Status' })).toHaveText('Checked In');
  await expect(page.getByLabel('Departing On')).toHaveValue('01/02/2041');
});

test('text typed into a select before its list has loaded chooses the right entry', async ({ page, signedInAs }) => {
  const letListsCome = await holdBack(page, '**/getpaymentTerm/**', '**/getMessagesMetaData/**');
  await signedInAs('manager@demo.test', { at: '/main/manage/company/new' });
  const terms = page.getByRole('combobox', { name: 'Payment Term' });
  await terms.focus();
  await press(page, 'net 60', 'Tab');
  // The second tab belongs to the same context and therefore shares the sign-in. The first tab
  // keeps its unanswered text meanwhile.
  const messages = await page.context().newPage();
  await messages.goto('/main/manage/messages/new');
  const channel = messages.getByRole('combobox', { name: 'Message Channel' });
  await channel.focus();
  await press(messages, 'push, then email', 'Tab');
  letListsCome();
  await expect(terms).toHaveText('Net 60');
  await expect(channel).toHaveText('Push, then Email');
});

test('text typed while a field is still loading goes into that field, not into the next one', async ({
  page,
  signedInAs,
}) => {
  const letListsCome = await holdBack(page, '**/getCreditMemoProductServices**', '**/getCreditMemoClases**');
  await signedInAs('admin@demo.test', { at: '/main/invoices/credit-memos/new' });
  await page.getByRole('combobox', { name: 'Payee' }).focus();
  // "util" is typed while the products are missing. It must wait for its own field and must not
  // hold up or mix with "Broken lamp", which goes into the next one.
  await press(page, 'Nadia Oliveira', 'Tab', 'util', 'Tab', 'Broken lamp');
  letListsCome();
  const line = page.getByRole('group', { name: 'Line 1' });
  await expect(line.getByRole('combobox', { name: 'Product/Service' })).toHaveText('Utilities');
  await expect(line.getByLabel('Description')).toHaveValue('Broken lamp');

  const letLabelsCome = await holdBack(page, '**/getAllLabelsForCustomer**');
  await page.goto('/main/administration/rooms/manage/new');
  const type = page.getByRole('combobox', { name: 'Room Type' });
  await type.focus();
  await press(page, 'studio', 'Tab', 'Lighthouse', 'Tab');
  letLabelsCome();
  await expect(page.getByRole('combobox', { name: 'Building' })).toHaveValue(/Lighthouse/);
  // The last Tab leads here. An empty field shows that no letters for the fields before it have
  // spilled over.
  await expect(page.getByLabel('Identifier')).toHaveValue('');
});

test("a second setting in the same request doesn't reset the first one while it is being saved", async ({
  page,
  server,
  signedInAs,
}) => {
  const payee = contacts(server.local.store).find(
    ({ firstName, lastName }) => `${firstName} ${lastName}` === 'Nadia Oliveira',
  );
  await signedInAs('manager@demo.test', { at: '/main/records/guest/42' });
  await button(page, 'Open Payments').click();
  await expect(page.getByRole('combobox', { name: 'Payment Term' })).toBeEnabled();
  // The first setting reaches the server 300 ms late, so the second one is made while the page
  // still waits for it. If the second request contained the old payee, or its answer reset the
  // field, the choice would be lost.
  await page.route('**/*GuestDefaultPayee', async (route) => {
    await new Promise((done) => setTimeout(done, 300));
    await route.continue();
  });
  await page.getByRole('combobox', { name: 'Default Payee' }).focus();
  await press(page, 'Nadia Oliveira', 'Tab', 'net 30', 'Tab');
  await expect(page.getByText('Payment Term Updated')).toBeVisible();
  await expect(page.getByRole('combobox', { name: 'Payment Term' })).toHaveText('Net 30');
  expect(stays(server.local.store).get(42)!.payeeId).toBe(payee!.id);
});

// Each row has a part of the test's title, the keys, the text that the room field must show in the
// end, and the field that must have the focus after Tab. The word boundary in the second pattern
// accepts "0" followed by its type, but no longer number such as "01".
for (const [what, keys, shown, next] of [
  // If a room is chosen, its type is known, so the Tab key skips that field.
  ['the room that was typed', ['B202', 'Tab'], /^B202 \(/, 'Choose Guest Status'],
  ['room "0" when the typing was taken back', ['B202', 'Escape', 'Tab'], /^0\b/, 'Room Type'],
] as const)
  test(`a walk-in gets ${what}, also before the rooms have come`, async ({ page, signedInAs }) => {
    // The rooms are requested as soon as the page opens, so they have to be held before the
    // sign-in leads there.
    const letRoomsCome = await holdBack(page, '**/fetchAllCustomerRooms2/**');
    await signedInAs('frontdesk@demo.test', { at: '/main/records/1/list/new' });
    const room = page.getByRole('combobox', { name: 'Room', exact: true });
    await room.focus();
    await press(page, ...keys);
    await expect(page.getByRole('combobox', { name: next })).toBeFocused();
    letRoomsCome();
    // When the list has loaded, the chosen room is shown with its type.
    await expect(room).toHaveValue(shown);

    // Typing replaces the choice.
    await room.focus();
    await press(page, 'B204', 'Enter');
    await expect(room).toHaveValue(/^B204 \(/);
    // The field already contains a chosen room with its type. New letters must replace this text
    // and not be added to its end.
    await press(page, 'B202', 'Enter');
    await expect(room).toHaveValue(/^B202 \(/);
  });

test('text typed while an offer is being saved counts as unsaved', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: '/main/manage/offers/update/1' });
  // `fetch` lets the server save "Free drinks" and waits for its answer. The rest is typed before
  // `fulfill` passes that answer on, so the page must compare the field with what it has sent, not
  // with what it contains when the answer comes.
  await page.route('**/offer/update', async (route) => {
    const response = await route.fetch();
    await page.keyboard.type(' tonight');
    await route.fulfill({ response });
  });
  await page.getByLabel('Headline').fill('Free drinks');
  await page.keyboard.press('Enter');
  await expect(page.getByText('Offer updated')).toBeVisible();
  await expect(page.getByLabel('Headline')).toHaveValue('Free drinks tonight');
  await expect(page.getByText('Unsaved changes')).toBeVisible();
});

test('no letters are lost when the next entry is typed while the previous one is being added', async ({
  page,
  server,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test', { at: '/main/administration/loyalty' });
  await button(page, 'New Loyalty Status').click();
  const name = page.getByRole('textbox', { name: 'Loyalty Status' });
  // Only the request that adds a status is used for typing. Other requests for the same address
  // pass unchanged, because they would type "Dia" as well.
  await page.route('**/loyalty/**', async (route) => {
    if (route.request().method() !== 'POST') return route.continue();
    const response = await route.fetch();
    await page.keyboard.type('Dia');
    await route.fulfill({ response });
  });
  await name.fill('Platinum');
  await page.keyboard.press('Enter');
  await expect(name).toHaveValue('Dia');
  // Without this, adding the second status would type "Dia" once more. "Dia" from before the
  // answer and "mond" from after it must form one word.
  await page.unrouteAll();
  await page.keyboard.type('mond');
  await page.keyboard.press('Enter');
  await expect(name).toHaveValue('');
  // The new records are the last ones of this customer, so their order also shows that none was
  // added twice.
  const added = loyaltyStatuses(server.local.store).by('customerId', 1).slice(-2);
  expect(added.map(({ description }) => description)).toEqual(['Platinum', 'Diamond']);

  await page.goto('/main/administration/services/view-services');
  await button(page, 'Breakfast basket').click();
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /^Options/ })
    .click();
  await choose(page, 'Option', 'New option…');
  const option = page.getByLabel('New Option Name');
  // The name is replaced during the save, but the price isn't touched. So "Jam" must stay, while
  // the price 1.5 was used for "Honey" and has to be cleared.
  await page.route('**/addOneServiceItemOptions', async (route) => {
    const response = await route.fetch();
    await option.focus();
    await page.keyboard.press('Control+A');
    await page.keyboard.type('Jam');
    await route.fulfill({ response });
  });
  await option.fill('Honey');
  await page.getByLabel('Option Price').fill('1.5');
  await page.keyboard.press('Enter');
  await expect(page.getByText('Honey - $1.50')).toBeVisible();
  await expect(option).toHaveValue('Jam');
  await expect(page.getByLabel('Option Price')).toHaveValue('');
});

test('the next charge to schedule stays selected while the previous one is being stored', async ({
  page,
  signedInAs,
}) => {
  await signedInAs('manager@demo.test', { at: '/main/records/guest/48' });
  await button(page, 'Open Payments').click();
  await button(page, 'Schedule Charges').click();
  const template = page.getByRole('combobox', { name: 'Template' });
  await choose(page, 'Template', 'Parking');
  await choose(page, 'Schedule', /Monthly/);
  // While the answer for "Parking" is on its way, "final" chooses the next template. Clearing the
  // form after the success would remove this new choice.
  await page.route('**/linkTemplateSchedule', async (route) => {
    const response = await route.fetch();
    await template.focus();
    await press(page, 'final', 'Tab');
    await route.fulfill({ response });
  });
  await button(page, 'SUBMIT').press('Enter');
  await expect(page.getByText('Template Scheduled')).toBeVisible();
  await expect(template).toHaveText('Final Cleaning');
});

test('a note that is started while the previous one is being added stays open', async ({
  page,
  server,
  signedInAs,
}) => {
  await signedInAs('frontdesk@demo.test', { at: chattingStay(server) });
  await button(page, 'Add Note').click();
  const subject = page.getByLabel('Subject');
  // The field contains "First, and the next" when the answer arrives. "First" has been saved by
  // then, so only the rest may stay as the beginning of the next note.
  await page.route('**/addguestLog', async (route) => {
    const response = await route.fetch();
    await page.keyboard.type(', and the next');
    await route.fulfill({ response });
  });
  await subject.fill('First');
  await page.keyboard.press('Enter');
  await expect(page.getByText('Note Added')).toBeVisible();
  await expect(subject).toHaveValue(', and the next');

  // The user types on without noticing that the form is closed. The text must not become the beginning of a new note.
  await page.unrouteAll({ behavior: 'ignoreErrors' });
  await page.keyboard.press('Enter');
  await expect(button(page, 'Add Note').first()).toBeFocused();
  // The focus is on the button now, and the space in this text would press it. The form would open
  // in the middle of the typing and take "more" as its subject.
  await press(page, 'one more', 'Enter');
  await expect(subject).toBeFocused();
  await expect(subject).toHaveValue('');
});

test('on a slow connection, changes made elsewhere on the page during a save are kept', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  await signedInAs('manager@demo.test', { at: '/main/records/guest/42' });
  await button(page, 'Add Note').click();
  const city = page.getByLabel('City');
  // The city is among the details, which can be closed. They are opened before the connection
  // becomes slow.
  if (!(await city.isVisible())) await button(page, 'Open Details').click();
  await slowLine(page);
  await city.fill('Bergen');
  await page.keyboard.press('Enter');
  // The save of the city takes at least 300 ms. The typing starts after about 100 ms and needs 8 ×
  // 30 ms, so the answer arrives at about the time of the last letters.
  await page.waitForTimeout(100);
  await page.getByLabel('Subject').click();
  await page.keyboard.type('Two keys', { delay: 30 });
  await expect(page.getByLabel('Subject')).toHaveValue('Two keys');
  await page.keyboard.press('Enter');
  await expect(page.getByText('Note Added')).toBeVisible();
  expect(contactOf(store, stays(store).get(42)!).city_home).toBe('Bergen');

  await button(page, 'Open Payments').click();
  await choose(page, 'Payment Term', 'Net 30');
  // The second choice comes while the first is being saved. The late answer for "Net 30" must not
  // put the older value back.
  await choose(page, 'Payment Term', 'Net 60');
  await expect(page.getByRole('combobox', { name: 'Payment Term' })).toHaveText('Net 60');
  const autoCharge = page.getByRole('switch', { name: 'Auto Charge' });
  // One click turns it on and the next one off again, both before an answer. The last state
  // counts, and the store is checked for it at the end of the test.
  for (let turn = 0; turn < 2; turn++) await autoCharge.click();
  await expect(autoCharge).not.toBeChecked();

  // Links within the console wait for a running save. When the user leaves the console, the browser asks.
  await page.getByRole('link', { name: 'Task', exact: true }).click();
  const start = page.getByRole('article').getByRole('button', { name: 'Start' });
  await start.nth(1).waitFor();
  const before = workPeriods(store).size;
  // Both positions are measured before the first click. The clicks then go to fixed points without
  // Playwright's usual wait for a usable button, so the second task is started while the first is
  // still being sent.
  const places = await Promise.all([0, 1].map(async (index) => (await start.nth(index).boundingBox())!));
  for (const { x, y } of places) await page.mouse.click(x + 9, y + 9);
  await expect.poll(() => workPeriods(store).size).toBe(before + 2);

  // With more invoices, the list is loaded page by page.
  for (const { id: _, ...invoice } of [...invoices(store).all()]) invoices(store).insert(invoice);
  await page.goto('/main/invoices');
  const next = button(page, 'Next page');
  // Both clicks must count, although the second page may not have come yet. With 50 invoices a
  // page, the third page begins with number 101.
  for (let turn = 0; turn < 2; turn++) await next.click();
  await expect(page.getByRole('group', { name: 'Pages' })).toContainText('101 –');

  await page.goto('/main/records/guest/42');
  await choose(page, 'Guest Status', 'Waitlist');
  // The link is clicked while the status is still being sent. The list may open only when the save
  // is done, so the store has both the status and the earlier setting of the switch.
  await button(page, 'Save status').click();
  await page.getByRole('link', { name: 'Guest List' }).click();
  await expect(page).toHaveURL(/list$/);
  expect(stays(store).get(42)).toMatchObject({ statusFlag: StayStatus.waitlist, autochargeCC: 0 });
});

/** Two quick clicks at the same place, as people make them by mistake. */
const twice = {
  'double click': (target: Locator) => target.dblclick({ delay: 30 }),
  'double tap': async (target: Locator) => {
    const page = target.page();
    // Scrolls to the target and waits until it no longer moves. A trial click would do the same, but the page would count it as
    // a tap.
    await target.hover();
    const { x, y, width, height } = (await target.boundingBox())!;
    // The browser's debugging protocol is used because it lets each touch have its own time. It
    // exists only in Chromium.
    const session = await page.context().newCDPSession(page);
    // The page reads the time of a tap from the event. So a busy machine doesn't make two separate taps of it.
    const first = Date.now() / 1000;
    // The second tap is 5 pixels beside the first and 0.15 seconds later, because a real finger
    // never hits the same point twice. The times are in seconds.
    for (const [slip, timestamp] of [
      [0, first],
      [5, first + 0.15],
    ] as const) {
      const touchPoints = [{ x: x + width / 2 + slip, y: y + height / 2 }];
      // Start and end are sent together, so that no round trip makes a long press of the tap. The
      // end has no touch points, because it lists the fingers that are still on the screen.
      await Promise.all([
        session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints, timestamp }),
        session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp: timestamp + 0.02 }),
      ]);
      await page.waitForTimeout(120);
    }
  },
  'double Enter': async (target: Locator) => {
    await target.focus();
    await press(target.page(), 'Enter', 'Enter');
  },
};

// Inside this loop, `press` is one of the gestures above. It hides the function of the same name
// that sends keys.
for (const [name, press] of Object.entries(twice))
  test(`a ${name} bills once, and leaves open what its first half has opened`, async ({ server, elsewhereAs }) => {
    const { stayId } = scheduleLinks(server.local.store).get(1)!;
    // Touch input can be set only when a browser context is created, so the test opens its own
    // page instead of using the prepared one.
    const page = await elsewhereAs('manager@demo.test', { at: `/main/records/guest/${stayId}`, hasTouch: true });
    await button(page, 'Open Payments').click();
    await button(page, 'Schedule Charges').click();
    await choose(page, 'Template', 'Parking');
    await choose(page, 'Schedule', 'Weekly');
    await button(page, 'SUBMIT').click();
    const create = button(page.getByRole('article').filter({ hasText: 'Weekly from arrival' }), 'Create Charge');
    await create.scrollIntoViewIfNeeded();
    const made = () => shares(server.local.store).size;
    await slowLine(page);
    const before = made();
    await press(create);
    await expect.poll(made).toBe(before + 1);
    // The poll ends at the first new charge. A second request would be 300 ms late, so the test
    // waits long enough for it to be counted.
    await page.waitForTimeout(1000);
    expect(made()).toBe(before + 1);

    // The first half opens the question. The second half falls on the same spot or on the newly
    // focused button, and must neither answer nor close it.
    await press(button(page, 'DELETE').first());
    const question = page.getByRole('dialog');
    await expect(question).toBeVisible();
    await page.waitForTimeout(700);
    await expect(question).toBeVisible();
    const { size } = scheduleLinks(server.local.store);
    // The first half closes the question. The second half could then hit what lies beneath, such
    // as a button that opens the question again.
    await press(button(question, 'No'));
    await expect(question).toBeHidden();
    await page.waitForTimeout(700);
    await expect(question).toBeHidden();
    expect(scheduleLinks(server.local.store).size).toBe(size);
  });

for (const [name, press] of Object.entries(twice))
  test(`a ${name} opens a panel in its place, which stays open`, async ({ elsewhereAs }) => {
    const page = await elsewhereAs('admin@demo.test', { at: '/main/administration/dining-rooms', hasTouch: true });
    const add = page.getByRole('button', { name: 'Add New Dining Room' });
    // This hint comes later, and moves what is below it.
    await page.getByText("This server has no guests' app").waitFor();
    await press(add);
    await page.waitForTimeout(700);
    await expect(add).toHaveAttribute('aria-expanded', 'true');
    // The second half may fall on the opened form. A message about missing input would mean that
    // it has submitted the form while it was empty.
    await expect(page.getByText('is required')).toHaveCount(0);
  });

test('each click on the label of a checkbox counts exactly once', async ({ elsewhereAs }) => {
  const page = await elsewhereAs('manager@demo.test', { at: '/main/manage/company/new', hasTouch: true });
  const tick = page.getByRole('checkbox', { name: 'Celcius' });
  const words = page.getByText('Celcius');
  // The first click ticks the box, the two quick ones clear it and tick it again, and the last one
  // clears it. If one of the two were ignored, the box would be empty after them. The box ends as
  // it began, so the next gesture starts from the same state.
  for (const kind of ['double click', 'double tap'] as const) {
    await words.click();
    await expect(tick).toBeChecked();
    await pause(page);
    await twice[kind](words);
    await expect(tick).toBeChecked();
    await words.click();
    await expect(tick).not.toBeChecked();
    await pause(page);
  }
});

test('a button stays busy until its answer has arrived', async ({ page, server, signedInAs }) => {
  await signedInAs('manager@demo.test', { at: '/main/task' });
  const start = page.getByRole('article').getByRole('button', { name: 'Start' });
  await start.nth(1).waitFor();
  const before = workPeriods(server.local.store).size;
  let sent = 0;
  // `Number` turns true into 1, so this counts the requests that the page sends, even those that
  // are still held back.
  page.on('request', (request) => (sent += Number(request.url().includes('startWorklog'))));
  const letAnswerCome = await holdBack(page, '**/startWorklog/**');
  // Runs in the page. From outside, a busy machine would press too late, when "Please wait" covers the buttons.
  await start.evaluateAll(async ([first, other]) => {
    // A row without a key stands for a click. The first button is clicked, gets two keys that
    // don't press it, and is clicked again. Neither the keys nor the second click may send
    // anything, but the other button must still work. That makes two requests.
    for (const [place, key] of [[first], [first, 'Shift'], [first, 'Tab'], [first], [other]] as const) {
      // Both kinds of event take what they know from this object and ignore the rest. A `detail`
      // of 1 marks a click of the mouse, while a click made with the keyboard has 0.
      const how = { key, detail: 1, bubbles: true, cancelable: true };
      place!.dispatchEvent(key ? new KeyboardEvent('keydown', how) : new MouseEvent('click', how));
      await new Promise((done) => setTimeout(done));
    }
  });
  letAnswerCome();
  // The requests are sent one after the other. When the second task has started, no request is left.
  await expect.poll(() => workPeriods(server.local.store).size).toBe(before + 2);
  expect(sent).toBe(2);
});

test('a link that is clicked right after saving is followed, although the saved page navigates by itself', async ({
  page,
  server,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test', { at: '/main/manage/company/update/1' });
  await page.getByLabel('Zip').fill('60601');
  // The order of these two lines matters. Playwright asks the handler that was added last first,
  // and `continue` doesn't pass a request on to the others. The other way round, `slowLine` would
  // take the scripts too and send them on without a delay.
  await slowLine(page);
  await delayCode(page);
  await button(page, 'Submit').click();
  await page.getByRole('link', { name: 'Chat', exact: true }).click();
  await expect(page.getByText('Company Updated')).toBeVisible();
  await expect(page.getByRole('navigation', { name: 'Groups' })).toBeVisible();
  // The saved page would go to its own next address when the answer arrives. The pause gives such
  // a late change time to happen before the address is checked.
  await page.waitForTimeout(500);
  await expect(page).toHaveURL(/internal-chat/);
  expect(companies(server.local.store).get(1)).toMatchObject({ zip: '60601' });
});

test('a click counts although the page moves under the finger or the mouse', async ({ elsewhereAs }) => {
  // Each round opens a new page, so the box is empty at its beginning and the error message hasn't
  // moved it yet.
  for (const by of ['finger', 'mouse']) {
    const page = await elsewhereAs('manager@demo.test', { at: '/main/manage/company/new', hasTouch: true });
    const name = page.getByLabel('Company Name');
    // The name is entered and removed again, so that leaving the field has a reason to report it
    // as missing.
    await name.fill('Lund');
    await name.fill('');
    const tick = page.getByRole('checkbox', { name: 'Celcius' });
    const { x, y, width } = (await tick.boundingBox())!;
    // The point is near the upper edge of the box. When the message pushes the box down, this
    // point no longer lies on the place that was pressed.
    const at = [x + width / 2, y + 8] as const;
    const finger = await fingerOn(page);
    await page.mouse.move(...at);
    await (by === 'finger' ? finger.down(...at) : page.mouse.down());
    // The error message moves the fields below.
    await name.blur();
    // The message must be there before the release. A browser reports a click on an element only
    // if press and release both happen on it, so the page itself has to make up for the movement.
    await expect(page.getByText('Company Name is required')).toBeVisible();
    await (by === 'finger' ? finger.up() : page.mouse.up());
    await expect(tick).toBeChecked();
  }
});
