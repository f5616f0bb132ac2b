/*
 * Sends stored and custom messages from guest and contact pages, and checks what happens when the
 * network fails, a colleague interferes or a recipient can't be reached. `guestOf` prepares a
 * known guest in the server's store, mostly before the page opens, and `start` opens the message
 * from the record. Failures are made by aborting or holding back requests in the browser, and
 * changes by colleagues are made by writing to the store or in a second window. What was delivered
 * is read from the server, not from the page.
 */
import { writeFileSync } from 'node:fs';
import type { Page } from '@playwright/test';

import { storedMessages } from '../server/areas/guest-messages/stored-messages.service.ts';
import { journeyOf } from '../server/areas/journey/journey.service.ts';
import { labels } from '../server/areas/labels/labels.service.ts';
import { contacts, stays } from '../server/areas/records/records.service.ts';
import { customers } from '../server/platform/accounts.ts';
import { expect, test, type LocalServer } from './console.ts';
import { choose, clickBeside, editorHasCome, holdBack } from './controls.ts';

/** A stay that has got the first message and no other. */
function guestOf({ local: { store } }: LocalServer) {
  // The comparison picks a stay whose welcome flag is set and whose room-ready flag isn't, as with
  // 1 and 0. Sending Welcome therefore asks about a second sending first. If no stay fits, reading
  // `stay.contactId` below throws.
  const stay = stays(store).find(
    ({ customerId, guestinstancetypeId, welcomeMessage, readyroomMessage }) =>
      customerId === 1 && guestinstancetypeId === 1 && welcomeMessage > readyroomMessage,
  )!;
  // Known values, because the tests look for "Ann" in the filled-in text and ask for the last
  // letter by this number or address.
  const person = {
    firstName: 'Ann',
    email: 'ann@example.com',
    MobilePhone: '+1 646 555 0100',
    defaultNotificationTypeId: null,
  };
  return { stay, contact: contacts(store).update(stay.contactId, person) };
}

async function start(page: Page, message: string) {
  await choose(page, 'Send a Message', message);
  await page.getByRole('button', { name: 'Send the message' }).click();
}

test('a stored message is edited, survives a lost connection, and shows who was not reached', async ({
  page,
  server,
  signedInAs,
}) => {
  const { stay } = guestOf(server);
  await signedInAs('frontdesk@demo.test', { at: `/main/records/guest/${stay.id}` });
  await start(page, 'Welcome');
  // This guest already has the welcome message, so the question about sending it again comes
  // before the preview.
  await page.getByRole('dialog', { name: 'Re-send Message' }).getByRole('button', { name: 'Send' }).click();

  const dialog = page.getByRole('dialog', { name: 'Message Preview' });
  const send = dialog.getByRole('button', { name: 'Send', exact: true });
  await expect(dialog.getByLabel('SMS Message')).toHaveValue(/^Hello Ann/);
  await editorHasCome(page);
  await dialog.getByLabel('SMS Message').fill('See you soon');
  await dialog.getByRole('button', { name: 'Additional Recipients' }).click();
  await choose(page, 'Recipient From', 'Manual');
  // The form takes "12" as a recipient, and the sending reports it as no phone number. That gives
  // one failed recipient beside two that are reached.
  await dialog.getByLabel('Phone').fill('12');
  // The number is typed but not added, so the click sends nothing and shows a hint. Enter in the
  // field then adds it.
  await send.click();
  await expect(page.getByText('Press "Add" to add the recipient')).toBeVisible();
  await dialog.getByLabel('Phone').press('Enter');

  // Aborts the upload whose body names broken.txt and lets the other uploads through, so one
  // failure can be seen among files chosen together.
  await page.route('**/addMessageAttachment', (route) =>
    route.request().postData()!.includes('broken.txt') ? route.abort() : route.continue(),
  );
  // Writes the file to the disk, because passing megabytes to the page takes many seconds.
  const file = (name: string, size = 5) => {
    const path = test.info().outputPath(name);
    writeFileSync(path, Buffer.alloc(size, 'a'));
    return path;
  };
  // The film has 19.5 * 2 ** 20 = 20,447,232 bytes and is refused for its size, while the others
  // have 5 bytes each. Waiting for the list to settle comes before the removals, which leave
  // map.txt as the one file to be sent.
  await dialog
    .locator('input[type=file]')
    .setInputFiles([file('map.txt'), file('broken.txt'), file('film.txt', 19.5 * 2 ** 20), file('menu.txt')]);
  await expect(dialog.getByText('File is too large')).toBeVisible();
  await expect(dialog.locator('li.add')).toHaveCount(2);
  for (const name of ['broken.txt', 'film.txt', 'menu.txt'])
    await dialog.getByRole('button', { name: `Remove ${name}` }).click();

  // Just the first request is aborted. The second sending reaches the server without the route
  // having to be removed.
  await page.route('**/pushMessageToGuest/', (route) => route.abort(), { times: 1 });
  await send.click();
  await expect(dialog.getByRole('alert')).toContainText("didn't answer");
  // A click beside the dialog must not throw away the edited text: the user is asked first and can
  // keep editing.
  await clickBeside(page);
  await page.getByRole('button', { name: 'Keep editing' }).click();
  await send.click();
  // After a lost connection the page can't know whether the server got the message, so sending
  // again has to be confirmed.
  await page.getByRole('button', { name: 'Send again' }).click();

  const result = page.getByRole('dialog', { name: 'Message Result' });
  // The array demands exactly three entries in this order: both ways to the guest, then the added
  // recipient.
  await expect(result.getByRole('listitem')).toHaveText([/Text message sent/, /Email sent/, /12.*not a phone number/]);
  expect(server.lastLetter('+1 646 555 0100')).toBe('See you soon');
  expect(journeyOf(server.local.store, ['stay', stay.id]).at(-1)).toMatchObject({ messageText: 'See you soon' });
  const [mail] = server.local.outbox.newestFirst();
  // The PDF comes with the stored message, as it wasn't added here. The removed files must not be
  // in the mail.
  expect(mail!.attachments!.map(({ fileName }) => fileName)).toEqual(['Short Stay Terms.pdf', 'map.txt']);
});

test('a message is filled in again if a colleague has changed the guest before it is sent', async ({
  page,
  server,
  signedInAs,
}) => {
  const { stay, contact } = guestOf(server);
  // Makes sure that the message counts as not yet sent, so the preview opens without a question.
  stays(server.local.store).update(stay.id, { readyroomMessage: 0 });
  await signedInAs('frontdesk@demo.test', { at: `/main/records/guest/${stay.id}` });
  await start(page, 'Room ready');
  const dialog = page.getByRole('dialog', { name: 'Message Preview' });
  const [text, send] = [dialog.getByLabel('SMS Message'), dialog.getByRole('button', { name: 'Send', exact: true })];
  await expect(text).toHaveValue(/^Ann, your room/);
  await editorHasCome(dialog);
  const mail = dialog.frameLocator('iframe').locator('body');
  await text.press('End');
  await text.pressSequentially(' See you!');
  await mail.press('Control+End');
  await mail.pressSequentially('Bye, Ann');
  // The name changes after the preview was filled in and before it is sent, so the text on the
  // screen is out of date.
  contacts(server.local.store).update(contact.id, { firstName: 'Bea' });
  await send.click();
  // The pattern allows no further quotation mark after "Email Text", so the e-mail is the one
  // field the user is told to compare.
  await expect(dialog.getByRole('alert')).toHaveText(
    /has changed since you opened it: "Ann" is now "Bea"\..* Compare your text in "Email Text"[^"]*$/,
  );
  // The text is filled in again with the new name, and the user's addition at the end is kept.
  await expect(text).toHaveValue(/^Bea, your room.* See you!$/s);
  await expect(mail).toContainText(/Dear Bea.*Bye, Ann/s);
  await expect(dialog.locator('app-newest-text')).toHaveText(['', '', /Dear Bea/]);
  expect(server.lastLetter('+1 646 555 0100')).toBe('');
  await choose(page, 'Document', 'Short Stay Terms');
  await dialog.getByRole('button', { name: 'Attach', exact: true }).click();
  await page.getByRole('dialog', { name: 'Short Stay Terms' }).getByRole('button', { name: 'Save' }).click();
  await expect(dialog.locator('li.add')).toHaveText(/Short Stay Terms/);
  // A second change, now with a document attached, must be reported for the texts and for the PDF.
  // The wildcard after "Bea" allows for more of the name in the document.
  contacts(server.local.store).update(contact.id, { firstName: 'Cleo' });
  await send.click();
  await expect(dialog.getByRole('alert')).toContainText('"Bea" is now "Cleo"');
  await expect(dialog.getByRole('alert')).toContainText(/In "Short Stay Terms.pdf", "Bea.*" is now "Cleo/);
  // Nothing has changed since the last notice, so this click sends the message.
  await send.click();
  await expect(page.getByText('Message Sent', { exact: true })).toBeVisible();
  expect(server.lastLetter('+1 646 555 0100')).toMatch(/^Cleo, your room.* See you!$/s);
});

test('before sending a message that a colleague has just sent, the user is asked and keeps the edited text', async ({
  page,
  server,
  signedInAs,
  elsewhereAs,
}) => {
  const { stay } = guestOf(server);
  stays(server.local.store).update(stay.id, { readyroomMessage: 0 });
  const at = `/main/records/guest/${stay.id}`;
  // Both windows open the same guest before either sends, and `elsewhereAs` supplies the
  // colleague's.
  const [colleague] = await Promise.all([
    elsewhereAs('manager@demo.test', { at }),
    signedInAs('frontdesk@demo.test', { at }),
  ]);
  const sent = (window: Page) => window.getByText('Message Sent', { exact: true });
  const send = (window: Page) =>
    window.getByRole('dialog', { name: 'Message Preview' }).getByRole('button', { name: 'Send', exact: true }).click();
  // Both previews must be open before the first sending. Opened later, the second window would be
  // asked at once, and not on pressing Send with an edited text.
  for (const window of [colleague, page]) {
    await start(window, 'Room ready');
    await editorHasCome(window);
  }
  await page.getByLabel('SMS Message').fill('Come up!');
  await send(colleague);
  // Waits until the colleague's message is out. Otherwise the two sendings could overlap and no
  // question would be due.
  await expect(sent(colleague)).toBeVisible();
  await send(page);
  // A locator is looked up anew at each use, so it serves for both times the question appears.
  const question = page.getByRole('dialog', { name: 'Re-send Message' });
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect(page.getByLabel('SMS Message')).toHaveValue('Come up!');
  await send(page);
  await question.getByRole('button', { name: 'Send' }).click();
  await expect(sent(page)).toBeVisible();
  // The user's message went out after the colleague's, so the last letter holds the edited text.
  expect(server.lastLetter('+1 646 555 0100')).toBe('Come up!');
});

test('a custom message to a contact must be confirmed, and stays open if it reaches nobody', async ({
  page,
  server,
  signedInAs,
}) => {
  const { contact } = guestOf(server);
  // With messages switched off for the contact, the sending is accepted but reaches nobody.
  contacts(server.local.store).update(contact.id, { sendMessages: 0 });
  await signedInAs('contacts@demo.test', { at: `/main/records/contact/${contact.id}` });
  let sends = 0;
  // Adds 1 for a request that sends a custom message and 0 for others, to show later that nothing
  // left before the confirmation.
  page.on('request', (request) => (sends += Number(request.url().includes('pushCustomMessage'))));
  await start(page, 'Custom Message');

  const dialog = page.getByRole('dialog', { name: 'Custom Message' });
  const text = dialog.getByRole('textbox', { name: 'Custom Message' });
  await text.fill(' is here<img src=x onerror="document.title=1">');
  // Puts the cursor before " is here", so the sender's address comes in front of it.
  await text.press('Control+Home');
  await choose(page, 'Select Placeholder', "Sender's Email");
  await dialog.getByRole('button', { name: 'Send Message' }).click();
  await expect(page.getByText('Press "Add placeholder"')).toBeVisible();
  await dialog.getByRole('button', { name: 'Add placeholder' }).click();
  // On a phone, the buttons of both steps are at the same place.
  await page.setViewportSize({ width: 360, height: 780 });
  // The first click goes to the preview. The second falls on the same spot, where "Send it!" now
  // is, and must not send the message.
  await dialog.getByRole('button', { name: 'Send Message' }).dblclick({ delay: 100 });
  await expect(dialog.locator('blockquote')).toContainText('[sender.username] is here');
  // The assertion needs an image to exist, so the markup is shown as an image, but without its
  // `onerror` attribute.
  await expect(dialog.locator('blockquote img')).not.toHaveAttribute('onerror');

  expect(sends).toBe(0);

  await dialog.getByRole('button', { name: 'Send it!' }).click();
  const result = page.getByRole('dialog', { name: 'Message Result' });
  await expect(result).toContainText('messages are switched off');
  await expect(page.getByText('Message Sent', { exact: true })).toBeHidden();
  await result.getByRole('button', { name: 'Close' }).click();

  contacts(server.local.store).update(contact.id, { sendMessages: 1 });
  // The dialog must still be open with its text after the failed sending, as nothing is typed
  // again here.
  await dialog.getByRole('button', { name: 'Send it!' }).click();
  await expect(page.getByText('Message Sent', { exact: true })).toBeVisible();
  await expect(dialog).toBeHidden();
  expect(server.lastLetter('ann@example.com')).toBe('contacts@demo.test is here');
});

test('senders and documents that failed to load show an error and can be loaded again', async ({
  page,
  server,
  signedInAs,
}) => {
  await signedInAs('frontdesk@demo.test', { at: `/main/records/guest/${guestOf(server).stay.id}` });
  const lists = /getMessagesMetaData|getCustomerDocuments/;
  await page.route(lists, (route) => route.abort());
  await start(page, 'Custom Message');
  const dialog = page.getByRole('dialog', { name: 'Custom Message' });
  await expect(dialog.getByText("The list couldn't be loaded")).toBeVisible();
  await expect(dialog.getByText("The documents couldn't be loaded")).toBeVisible();

  await page.unroute(lists);
  // Two "Try again" buttons are visible, and a click on a locator that matches both would fail.
  // The one in the alert loads the documents. Once their field is there, the remaining button
  // loads the senders.
  await dialog.getByRole('alert').getByRole('button', { name: 'Try again' }).click();
  await expect(dialog.getByRole('combobox', { name: 'Document' })).toBeVisible();
  await dialog.getByRole('button', { name: 'Try again' }).click();
  await choose(page, 'Email From Address', 'manager@demo.test');
});

test('the form of a stored message loads its placeholders after a failure, and previews the message without form fields', async ({
  page,
  server,
  signedInAs,
}) => {
  const { contact } = guestOf(server);
  // An unusual last name, so that the search below finds this guest.
  contacts(server.local.store).update(contact.id, { lastName: 'Zyxwell' });
  const [message] = storedMessages(server.local.store).by('Description', 'Maintenance visit');
  await page.route('**/getContentMetadata*', (route) => route.abort());
  // The wait is set up before the page opens, because the request may fail before signing in has
  // finished. The route is then removed, and using the placeholder field must load the list again.
  const failed = page.waitForEvent('requestfailed', (request) => request.url().includes('getContentMetadata'));
  await signedInAs('manager@demo.test', { at: `/main/manage/messages/update/${message!.id}` });
  await failed;
  await page.unroute('**/getContentMetadata*');
  await page.getByPlaceholder('Select Placeholder').first().fill('First Name');
  await page.getByRole('option', { name: 'First Name' }).first().click();

  await page.getByRole('combobox', { name: 'Select Guest' }).fill('Zyxwell');
  await page.getByRole('option', { name: 'Zyxwell' }).first().click();
  await page.getByRole('button', { name: 'Preview Message' }).click();
  const dialog = page.getByRole('dialog', { name: 'Message Preview' });
  await expect(dialog.getByText('Dear Ann,')).toBeVisible();
  // Opened from the form, the preview is for reading: it has neither fields nor a Send button.
  await expect(dialog.getByRole('textbox')).toHaveCount(0);
  await expect(dialog.getByRole('button', { name: 'Send' })).toHaveCount(0);
});

test('a placeholder that arrives while the user is choosing is offered next time, and Enter takes the highlighted one', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  await signedInAs('manager@demo.test', { at: '/main/manage/messages/new' });
  await choose(page, 'Message Type', 'Guest');
  await choose(page, 'Message Channel', 'Text');
  const field = page.getByPlaceholder('Select Placeholder');
  const text = page.getByLabel('Text', { exact: true });
  const [label] = labels(store).by('tagName', 'Parking');
  // Holds back the answer until `answer()` is called. The list can be used meanwhile, as "Parking"
  // is already highlighted.
  const answer = await holdBack(page, '**/getContentMetadata*');
  await field.click();
  await field.pressSequentially('park');
  const highlighted = page.locator('.mat-mdc-option-active');
  await expect(highlighted).toHaveText('Parking');
  // Copies the label without its id, so that the new one doesn't claim the id of the old.
  labels(store).insert({ ...label!, id: undefined, tagName: 'Bicycle Parking', placeholderident: 'bicycle' });
  // Waiting begins before the answer is released, or the response could be missed.
  const arrived = page.waitForResponse('**/getContentMetadata*');
  answer();
  await (await arrived).finished();
  // Long enough for the list to change, if it did.
  await page.waitForTimeout(200);
  // The first Enter takes the highlighted option, the second inserts it. Had the list changed
  // under the user, "Bicycle Parking" would stand first and could be taken instead.
  await page.keyboard.press('Enter');
  await page.keyboard.press('Enter');
  await expect(text).toHaveValue(`[label.${label!.placeholderident}]`);

  await field.click();
  await field.pressSequentially('park');
  await expect(page.getByRole('option')).toHaveText(['Bicycle Parking', 'Parking', 'Parking Space']);
});

test('a custom message uses the present placeholder of a label', async ({ page, server, signedInAs }) => {
  const { store } = server.local;
  const { config } = customers(store).get(1)!;
  // Carries over the other settings, so the two calls differ just in the label's name.
  const template = (name: string) =>
    customers(store).update(1, { config: { ...config, SETTINGS_CUSTOMMESSAGE_TEMPLATE: `About [label.${name}]` } });
  template('pet');
  await signedInAs('frontdesk@demo.test', { at: `/main/records/guest/${guestOf(server).stay.id}` });
  // The page must have loaded with "pet" before the template changes. The text then shows
  // "animal", so it is taken when the message is started and not from the first load.
  await page.getByRole('combobox', { name: 'Send a Message' }).waitFor();
  template('animal');
  await start(page, 'Custom Message');
  await expect(page.getByRole('textbox', { name: 'Custom Message' })).toHaveValue('About [label.animal]');
});
