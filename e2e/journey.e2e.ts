/*
 * Drives the journey of a stay through one or two browser windows, while the test itself reads and
 * writes the server's store directly. Most tests look up a sample stay through one of its stored
 * entries, sign in at that stay's page, act on controls by role and label, and then check the
 * cards on screen, the records in the store, or both. Data that the page should find on loading is
 * written before the sign-in; writes made after it have to arrive live. Server failures are
 * simulated by routes that answer once, so they no longer catch a second attempt.
 */
import type { Page, Route } from '@playwright/test';

import { guestMessages, guestWrites } from '../server/areas/guest-chat/guest-chat.service.ts';
import { addToJourney, journeyEntries, subjectOf, type StoredEntry } from '../server/areas/journey/journey.service.ts';
import { contacts, stays } from '../server/areas/records/records.service.ts';
import { tasks } from '../server/areas/tasks/tasks.service.ts';
import { customers } from '../server/platform/accounts.ts';
import { expect, test, type LocalServer } from './console.ts';
import { button, choose } from './controls.ts';

/**
 * The text filter is evaluated anew at each use, so a card stops matching once its text changes.
 * It sees rendered text but not the values of input fields: a note being edited can't be found by
 * its subject this way.
 */
const card = (page: Page, text: string) => page.getByRole('article').filter({ hasText: text });

/** The first sample stay with an entry that passes this test. */
function stayWith({ local: { store } }: LocalServer, wanted: (entry: StoredEntry) => unknown) {
  // The condition may return anything truthy, such as a media value, not just a boolean. If no
  // entry passes, the next line throws, so the sample data must contain a match.
  const entry = journeyEntries(store).find((entry) => Boolean(wanted(entry)))!;
  // The first part of the subject is dropped, while the path below is the same for every entry. A
  // condition that could match entries of other subjects has to exclude them itself, as the one
  // for messages does with startsWith('stay').
  const [, id] = subjectOf(entry.subject);
  return { entry, id, at: `/main/records/guest/${id}` };
}

test('two colleagues order a service, resolve it and edit the same note', async ({
  page,
  server,
  signedInAs,
  elsewhereAs,
}) => {
  const { at, id } = stayWith(server, ({ details }) => details.media);
  await signedInAs('frontdesk@demo.test', { at });
  // This window is opened before anything is changed and isn't reloaded, so whatever is expected
  // in it below has to arrive by itself.
  const colleague = await elsewhereAs('manager@demo.test', { at });

  await button(page, 'Add Request').click();
  await page.getByRole('combobox', { name: 'Service' }).click();
  await page.getByRole('option', { name: 'Laundry' }).click();
  await page.getByLabel('Ironing').check();
  await button(page, 'Submit').click();
  await expect(card(colleague, 'Laundry')).toContainText('Ironing');

  // Only the first press of Resolve gets this error. The second goes through to the server, and
  // its result must also reach the colleague.
  await page.route('**/updateGuestDetails', (route) => route.fulfill({ status: 500, json: { error: 'Not now' } }), {
    times: 1,
  });
  await button(card(page, 'Laundry'), 'Resolve').click();
  await expect(page.getByText('Not now')).toBeVisible();
  await button(card(page, 'Laundry'), 'Resolve').click();
  await expect(card(colleague, 'Laundry')).toContainText('Resolved by user Fiona Castellanos');

  await button(page, 'Add Note').click();
  await page.getByLabel('Subject').fill('Lost glove');
  await page.getByRole('textbox', { name: 'Note' }).fill('A red one');
  // The button that opens the form and the one that submits it are both called "Add Note";
  // searching within the region picks the second.
  const note = page.getByRole('region', { name: 'New Note' });
  const attach = () =>
    note
      .getByLabel('Drop files here')
      .setInputFiles({ name: 'glove.txt', mimeType: 'text/plain', buffer: Buffer.from('red') });
  // Holds the upload back until the test has pressed Enter. The form is thus submitted while its
  // file is still on the way, and only then does the upload fail.
  const pressed = Promise.withResolvers<void>();
  const fails = (route: Route) =>
    pressed.promise.then(() => route.fulfill({ status: 507, json: { error: 'Disk full' } }));
  await page.route('**/upload/image/**', fails, { times: 1 });
  await attach();
  await note.getByLabel('Subject').press('Enter');
  pressed.resolve();
  await expect(note.getByText('Not uploaded: Disk full')).toBeVisible();
  await button(note, 'Remove').click();
  // The early Enter must not have stored a note without its file. The error message is awaited
  // first, so the count is taken after the upload has ended.
  await expect(card(page, 'Lost glove')).toHaveCount(0);
  await attach();
  await button(note, 'Add Note').click();
  // Both editors are open before either is saved, which is what makes the two edits overlap.
  for (const each of [page, colleague]) await button(card(each, 'Lost glove'), 'Edit').click();
  // Chat messages and notes have separate ids, so the same id can occur in both.
  const { id: noteId } = journeyEntries(server.local.store).find(({ details }) => details.subject === 'Lost glove')!;
  const chat = { userId: null, fromGuest: true, attachment: null, sentAt: new Date().toISOString() };
  guestMessages(server.local.store).insert({ id: noteId, stayId: id, text: 'Good morning', ...chat });
  await page.getByRole('textbox', { name: 'Note' }).fill('A blue one');
  await colleague.getByLabel('Subject').fill('Found glove');
  await button(colleague, 'Edit Note').click();
  // Waits until the colleague's subject has reached the editor that is still open here. Saving
  // earlier could send the old subject back. The field is looked up by label because its value
  // isn't part of the card's text.
  await expect(page.getByRole('article').getByLabel('Subject')).toHaveValue('Found glove');
  await button(page, 'Edit Note').click();
  // The saved note must combine the text from one window, the subject from the other and the file
  // attached before. The s flag lets the dot match line breaks between text and file name.
  await expect(card(colleague, 'Found glove')).toContainText(/A blue one.*glove\.txt/s);
});

test('text typed on a card is kept when a filter hides the card', async ({ page, server, signedInAs }) => {
  await signedInAs('frontdesk@demo.test', { at: stayWith(server, ({ details }) => details.media).at });
  await button(page, 'Notes').click();
  await button(page, 'Edit').first().click();
  const note = page.getByRole('textbox', { name: 'Note' });
  await note.fill('Half a thought');
  // "Notes" is already on, so this loop switches it off and "Orders" on, which hides the note
  // being edited. Pressing "Orders" once more brings it back.
  for (const filter of ['Notes', 'Orders']) await button(page, filter).click();
  await expect(note).toBeHidden();
  await button(page, 'Orders').click();
  await expect(note).toHaveValue('Half a thought');
});

test('a task can be linked from a stay with a long history', async ({ page, server, signedInAs }) => {
  const { store } = server.local;
  const { entry, id, at } = stayWith(server, ({ type, subject }) => type === 'message' && subject.startsWith('stay'));
  // 15 characters repeated 200,000 times give 3,000,000 characters of text in a single entry,
  // stored before the page is loaded.
  const emailText = `<p>${'All the mails. '.repeat(200_000)}</p>`;
  journeyEntries(store).update(entry.id, { details: { ...entry.details, emailText } });
  await signedInAs('admin@demo.test', { at });
  await expect(page.getByRole('article').first()).toBeVisible();
  await button(page, 'Link Task').click();
  await page.getByLabel('Issue').fill('Call back');
  await choose(page, 'Department', 'Front Desk');
  await page.getByLabel('Due Date').fill('3/5/2040');
  await page.getByLabel('Due Time').fill('10:00');
  await button(page, 'Add Task').click();
  // The store is polled because the server handles the request after the click has returned. The
  // one-element array also requires that exactly one such task exists.
  await expect.poll(() => tasks(store).by('issueDesc', 'Call back')).toMatchObject([{ stayId: id }]);
});

test('an order with a task asks about it, and "X" and Escape leave both open', async ({ page, server, signedInAs }) => {
  const { store } = server.local;
  const task = tasks(store).find(({ orderId, completed }) => Boolean(orderId) && !completed)!;
  // Goes from the open task to its order entry and from there to the stay, so that order and task
  // belong together.
  const { at, entry } = stayWith(server, ({ id }) => id === task.orderId);
  await signedInAs('admin@demo.test', { at });
  await button(page, 'Alerts').click();
  const order = card(page, entry.details.message!.split('\n')[0]!);
  await button(order, 'Resolve').click();
  await expect(button(page.getByRole('dialog'), 'X')).toBeVisible();
  await page.keyboard.press('Escape');
  // Resolve is pressed three times in all: the dialog is left by Escape, then by "X", and finally
  // answered with "Yes". The later presses only work if the earlier ones left the order open.
  for (const answer of ['X', 'Yes']) {
    await button(order, 'Resolve').click();
    await button(page.getByRole('dialog'), answer).click();
  }
  await expect(order).toBeHidden();
  expect(tasks(store).get(task.id)!.maintenancestatusId).toBe(3);
});

test('a closing comment and a closed reminder are stored, also on the second try', async ({
  page,
  server,
  signedInAs,
}) => {
  const { local } = server;
  const { store } = local;
  const { at, id } = stayWith(server, ({ details }) => details.media);
  // The other settings are copied, so only this one changes. With it, resolving the order asks for
  // a comment first.
  customers(store).update(1, { config: { ...customers(store).get(1)!.config, SETTINGS_REQUESTS_COMMENT: 1 } });
  addToJourney(local, 'stay', id, { customerId: 1, type: 'order', status: 0, details: { message: 'Umbrella' } });
  addToJourney(local, 'stay', id, { customerId: 1, type: 'message', details: { guestinstancemessagegroupId: 9999 } });
  const reminder = tasks(store).find(
    ({ privacyflag, maintenancestatusId }) => !privacyflag && maintenancestatusId < 3,
  )!;
  // The reminder gets the same group id as the message entry added above, 9999, and is moved to
  // this stay, which ties the two together.
  tasks(store).update(reminder.id, { messageGroupId: 9999, stayId: id });
  await signedInAs('manager@demo.test', { at });
  // Each call arms one failure for the next matching request, so it has to come just before the
  // press that should fail.
  const failOnce = (path: RegExp) =>
    page.route(path, (route) => route.fulfill({ status: 500, json: { error: 'Not now' } }), { times: 1 });

  await button(card(page, 'Umbrella'), 'Resolve').click();
  await page.getByRole('textbox', { name: 'Comment' }).fill('Lent until Friday');
  await failOnce(/requestComment/);
  await button(page, 'Submit').click();
  await expect(page.getByText('Not now')).toBeVisible();
  // The comment isn't typed again: the form must have kept it through the failed attempt.
  await button(page, 'Submit').click();
  await expect(card(page, 'Umbrella')).toContainText('Lent until Friday');

  await failOnce(/\/maintenance\//);
  await button(page, 'Close Reminder').click();
  await expect(page.getByText('Error in closing task')).toBeVisible();
  await button(page, 'Close Reminder').click();
  await expect(button(page, 'Close Reminder')).toBeHidden();
  expect(tasks(store).get(reminder.id)!.maintenancestatusId).toBe(3);
});

test('a picture is sent by chat, and an absent guest is offered the text as a message', async ({
  page,
  server,
  signedInAs,
}) => {
  const { id, at } = stayWith(server, ({ details }) => details.media);
  const { store } = server.local;
  contacts(store).update(stays(store).get(id)!.contactId, { defaultNotificationTypeId: 2 });
  await signedInAs('frontdesk@demo.test', { at });
  await button(page, 'Chat').last().click();
  const chat = page.getByRole('article', { name: 'Chat' }).first();
  await button(chat, 'Reply').click();
  await chat.getByLabel('Picture').setInputFiles('server/areas/journey/files/dripping-tap.png');
  await chat.getByPlaceholder('Enter Chat').fill('This one?');
  // Pressing Reply again with a draft open asks before discarding it. "Keep editing" must leave
  // both text and picture in place, as they are sent below.
  await button(chat, 'Reply').click();
  await button(page.getByRole('dialog', { name: 'Discard your reply?' }), 'Keep editing').click();
  // The user types while the picture is being uploaded.
  await page.route('**/upload/image/**', async (route) => {
    // Typing goes to whatever has the focus, so the chat field must keep it during the upload. The
    // request continues only after the typing, and the late words must still appear in the offered
    // message.
    await page.keyboard.type(' Or that?');
    await route.continue();
  });
  await button(chat, 'Send').click();
  await button(page.getByRole('dialog', { name: 'Inactive Guest' }), 'Yes').click();
  await expect(page.getByRole('textbox', { name: 'Custom Message' })).toHaveValue('This one? Or that?');
  await expect(page.locator('app-chat-bubbles img').first()).toBeAttached();
});

test("a chat counts as read when it is visible, and a new entry doesn't move the page", async ({
  page,
  server,
  signedInAs,
  elsewhereAs,
}) => {
  const { local } = server;
  const { at, id } = stayWith(server, ({ details }) => details.media);
  // A function, so that each check reads the stay afresh from the store.
  const stay = () => stays(local.store).get(id)!;
  await signedInAs('frontdesk@demo.test', { at });
  await page.getByRole('article').first().hover();
  const reading = card(page, 'Welcome groceries');
  // Further cards are drawn only when the user scrolls.
  await expect
    .poll(async () => (await page.getByRole('article').last().scrollIntoViewIfNeeded(), reading.count()))
    .toBe(1);
  await reading.scrollIntoViewIfNeeded();
  await page.waitForTimeout(300);
  const before = await reading.boundingBox();
  addToJourney(local, 'stay', id, { customerId: 1, type: 'log', details: { subject: 'New' } });
  guestWrites(local, stay(), 'Is the pool open?');
  await expect(card(page, 'Is the pool open?')).toBeAttached();
  await page.waitForTimeout(300);
  // A precision of -0.5 allows a difference below 10^0.5 / 2, about 1.58 pixels: a shift of 1.5
  // passes, one of 2 fails.
  expect((await reading.boundingBox())!.y).toBeCloseTo(before!.y, -0.5);
  expect(stay().chatAlert).toBe(1);

  await button(card(page, 'Is the pool open?'), 'Reply').click();
  await expect.poll(() => stay().chatAlert).toBe(0);
  await expect(page.getByText('Online', { exact: true })).toBeVisible();
  const colleague = await elsewhereAs('manager@demo.test', { at });
  await expect(card(colleague, 'Is the pool open?')).toBeVisible();
  // A message doesn't count as read if nobody uses the window.
  guestWrites(local, stay(), 'And the sauna?');
  await expect(card(colleague, 'And the sauna?')).toBeInViewport();
  // A poll for 1 would succeed at once, so a fixed wait gives a wrong read mark time to show up.
  await colleague.waitForTimeout(500);
  expect(stay().chatAlert).toBe(1);
  await colleague.mouse.move(300, 300);
  await expect.poll(() => stay().chatAlert).toBe(0);
  await page.getByPlaceholder('Enter Chat').fill('Until nine');
  await page.keyboard.press('Enter');
  for (const each of [page, colleague]) await expect(card(each, 'Is the pool open?')).toContainText('Until nine');
  await expect(page.getByPlaceholder('Enter Chat')).toBeEmpty();
});

test('an imported e-mail keeps its formatting, runs no scripts and stays inside its frame', async ({
  page,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test', { at: '/main/records/contact/42' });
  // The paragraph colour shows that styles are kept. The other rules and elements would hide the
  // dialog's heading and buttons, cover the page or widen it if they took effect outside the
  // frame.
  const html = `<style>h2, button { display: none } :host { position: fixed !important; inset: 0 } p { color: rgb(1, 2, 3) }</style>
    <p>Good day</p><img src="data:," onerror="document.title = 'ran'"><a href="javascript:alert(1)">Click</a>
    <div style="position: fixed; inset: 0; z-index: 99999"></div><table width="4000"><tr><td>Wide</td></tr></table>`;
  const buffer = Buffer.from(`Subject: Offer\nContent-Type: text/html\n\n${html}`);
  await page.getByLabel('Gmail file').setInputFiles({ name: 'offer.eml', mimeType: 'message/rfc822', buffer });
  await button(card(page, 'Good day'), 'View Full').click();
  const dialog = page.getByRole('dialog');
  await expect(dialog.getByText('Good day')).toHaveCSS('color', 'rgb(1, 2, 3)');
  await expect(dialog.locator('[onerror], [href^=javascript]')).toHaveCount(0);
  // This click is a check in itself, as Playwright doesn't click a button that is hidden or
  // covered by another element.
  await button(dialog, 'Close').click();
  await expect(dialog).toBeHidden();
});

test('an e-mail file whose import has failed can be imported again', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: '/main/records/contact/42' });
  // Both attempts get a prepared answer, so the content of the file doesn't matter here.
  const answer = (status: number, json: object) =>
    page.route('**/importEmail', (route) => route.fulfill({ status, json }), { times: 1 });
  await answer(500, { error: 'Not now' });
  await button(page, 'Drag Outlook Mail').click();
  await expect(button(page, 'Add Email')).toBeDisabled();
  await page
    .getByLabel('Drop email here')
    .setInputFiles({ name: 'offer.msg', mimeType: 'application/vnd.ms-outlook', buffer: Buffer.from('mail') });
  await expect(page.getByText('Error: Please try again')).toBeVisible();
  await answer(200, { data: { status: 'imported' } });
  // Choosing the file started the first import. This press repeats it without the file being
  // chosen again.
  await button(page, 'Add Email').click();
  await expect(page.getByText('Email Imported Succesfully')).toBeVisible();
  await expect(button(page, 'Add Email')).toBeHidden();
});

test('an encrypted document is counter-signed and opened with the code from the e-mail', async ({
  page,
  server,
  signedInAs,
}) => {
  const { at } = stayWith(server, ({ status, details }) => !status && details.encrypted);
  await signedInAs('manager@demo.test', { at });
  await button(page, 'Orders').click();
  const signed = card(page, 'Document signed');
  await signed.getByLabel('Counter Sign Printed Name').fill('M. Oyelaran');
  // With a printed name but no drawn signature, the first press must be refused.
  await button(signed, 'Counter Sign').click();
  await expect(page.getByText('Please sign and print your name')).toBeVisible();
  const pad = signed.getByRole('img', { name: 'Signature' });
  // Source and target are the same element, so the drag draws a stroke within the pad from (40,
  // 40) to (200, 90).
  await pad.dragTo(pad, { sourcePosition: { x: 40, y: 40 }, targetPosition: { x: 200, y: 90 } });
  await page.getByRole('link', { name: 'Guest List' }).click();
  // Staying must preserve the stroke and the name, since the next press succeeds without entering
  // them again.
  await button(page.getByRole('dialog', { name: 'Leave without saving?' }), 'Stay').click();
  await button(signed, 'Counter Sign').click();
  await expect(signed).toContainText('Resolved by user Marcus');

  await button(signed, 'More actions').click();
  await page.getByRole('menuitem', { name: 'counter-signed' }).click();
  await page.getByRole('textbox', { name: 'Code', exact: true }).fill('wrong');
  await expect(button(page.getByRole('dialog'), 'View')).toBeEnabled();
  await page.keyboard.press('Enter');
  await expect(page.getByText('Invalid code')).toBeVisible();
  // fill replaces the wrong code, so the same dialog must still accept another try after the
  // error.
  await page.getByRole('textbox', { name: 'Code', exact: true }).fill(server.code('manager@demo.test'));
  await button(page.getByRole('dialog'), 'View').click();
  await expect(page.getByRole('dialog').getByText('M. Oyelaran')).toBeAttached();
});
