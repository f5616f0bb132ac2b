/*
 * Runs the stored-message pages in a browser: writing, copying, sorting and designing messages,
 * plus saving a keyword. The steps work through labelled controls as a user would, while `stored`
 * reads the local server's store to check what was really saved. `insert` and `submit` serve both
 * the form and the dialogs above it. Order matters in the first test: the copy needs the saved
 * message, and its e-mail text is compared with that message at the end.
 */
import type { Page } from '@playwright/test';

import { storedMessages } from '../server/areas/guest-messages/stored-messages.service.ts';
import { expect, type LocalServer, test } from './console.ts';
import { choose, editorHasCome } from './controls.ts';

const list = '/main/manage/messages';
/**
 * Takes the first row with exactly this name, or undefined if there is none, which is why callers
 * add `!` before reading a field.
 */
const stored = (server: LocalServer, name: string) => storedMessages(server.local.store).by('Description', name)[0];
const card = (page: Page, heading: string) =>
  page.locator('section', { has: page.getByRole('heading', { name: heading, exact: true }) });
/**
 * Takes the last dialog in the document, so with one dialog opened over another the newer one is
 * used.
 */
const dialog = (page: Page) => page.getByRole('dialog').last();
/**
 * The form and a dialog above it can both have a Submit button. The last one belongs to the dialog
 * while it is open, and to the form after it has closed.
 */
const submit = (page: Page) => page.getByRole('button', { name: 'Submit', exact: true }).last().click();

async function insert(within: ReturnType<typeof card>, entry: string) {
  // Typing narrows the list, and the first option containing the text is taken. The options are
  // looked up on the whole page because they needn't be inside the card that holds the field.
  await within.getByPlaceholder('Select Placeholder').fill(entry);
  await within.page().getByRole('option', { name: entry }).first().click();
  await within.getByRole('button', { name: 'Insert', exact: true }).click();
}

test('a message is written with placeholders at the cursor, changed and copied', async ({
  page,
  server,
  signedInAs,
}) => {
  await signedInAs('manager@demo.test', { at: `${list}/new` });
  // In a replacement string of JavaScript's `replace`, `$&` means the matched text, so a name or
  // body passed through one would come out changed. The umlaut and the emoji check the encoding as
  // well.
  await page.getByLabel('Name', { exact: true }).fill('Grüße $& 👋');
  await choose(page, 'Message Type', 'Guest');
  await choose(page, 'Message Channel', 'Text and Email');
  await choose(page, 'To', 'Guest');

  const text = page.getByLabel('Text', { exact: true });
  await text.fill(', שלום');
  // Selects the comma, the space and the first Hebrew letter. The value expected below still has
  // all three, so the placeholder goes in before a selection and doesn't replace it. The "!" then
  // lands right behind the placeholder, which needs focus and cursor back in the box.
  await text.evaluate((box: HTMLTextAreaElement) => box.setSelectionRange(0, 3));
  await insert(card(page, 'Text Message'), 'First Name');
  await page.keyboard.type('!');
  await expect(text).toHaveValue('[guest.firstName]!, שלום');

  const mail = card(page, 'Email Message');
  const body = mail.frameLocator('iframe').locator('body');
  await editorHasCome(mail);
  await body.click();
  await page.keyboard.type('$& Grüße 👋 שלום a()');
  // Moves the cursor between the parentheses of `a()`, so the report has to appear there and not
  // at the end of the text.
  await page.keyboard.press('ArrowLeft');
  await insert(mail, 'Arrivals');
  await dialog(page).getByLabel('First Day').fill('1/31/2030');
  await dialog(page).getByLabel('Days').fill('7');
  await choose(page, 'Building', 'Boathouse');
  await choose(page, 'Room Types', /./);
  // Going back to all buildings takes the Room Types field away. After a building is chosen again
  // the room type must be chosen anew, and the pattern below accepts a single number after
  // `roomtypes=`.
  await choose(page, 'Building', 'All buildings');
  await expect(dialog(page).getByLabel('Room Types')).toHaveCount(0);
  await choose(page, 'Building', 'Boathouse');
  await choose(page, 'Room Types', /./);
  await dialog(page).getByRole('button', { name: 'Save' }).click();
  // The date typed as 1/31/2030 is written as 2030-01-31. The pattern is anchored at both ends, so
  // the typed characters around the report must be unchanged too.
  await expect(body).toHaveText(
    /^\$& Grüße 👋 שלום a\(\[report\.1\|start=2030-01-31:days=7:building=\d+:roomtypes=\d+\]\)$/,
  );

  await page.keyboard.press('End');
  await insert(mail, 'Include Options');
  await choose(page, 'Placeholders', 'Rate', 'Room Number');
  await submit(page);
  await expect(body).toContainText('Rate : [option.rate]');
  await insert(mail, 'Include Options');
  // The dialog opens with the earlier choice, otherwise there would be no Room Number to remove.
  // The switch changes the separator from ":" to "|", and the new block takes the place of the old
  // one, as Room Number is gone from the body.
  await dialog(page).getByRole('button', { name: 'Remove Room Number' }).click();
  await dialog(page).getByRole('switch').click();
  await submit(page);
  await expect(body).toContainText('Rate | [option.rate]');
  await expect(body).not.toContainText('Room Number');

  await choose(page, 'Document', 'Short Stay Terms');
  // The document is chosen but not yet attached, so the form holds back the save and shows a hint.
  await submit(page);
  await expect(page.getByText('Press "Attach" to add the chosen file')).toBeVisible();
  const attach = page.getByRole('button', { name: 'Attach', exact: true });
  await attach.click();
  // An attachment can be removed by mistake and attached again.
  await page.getByRole('button', { name: 'Remove Short Stay Terms' }).click();
  await attach.click();

  await submit(page);
  await expect(page.getByText('Message Added')).toBeVisible();
  // The text message is stored as plain text, the e-mail as HTML, hence `&amp;`. Arrays must match
  // in length here, so attaching twice with a removal between leaves one attachment.
  expect(stored(server, 'Grüße $& 👋')).toMatchObject({
    messageText: '[guest.firstName]!, שלום',
    emailText: expect.stringContaining('$&amp; Grüße 👋 שלום'),
    recipientList: [{ id: '0', type: 'guest' }],
    attachments: [{ fileName: 'Short Stay Terms' }],
  });

  await page.getByRole('link', { name: 'Copy Grüße' }).click();
  await page.getByRole('switch', { name: 'Schedule Automatic Messaging' }).click();
  await choose(page, 'Scheduled Day', /Arrival/);
  await page.getByRole('button', { name: 'Add Company' }).click();
  await page.getByLabel('Company', { exact: true }).fill('Northwind');
  await page.getByRole('option', { name: 'Northwind Consulting', exact: true }).click();
  // A scheduled message has nobody to fill in a [Manual] placeholder, so saving is refused until
  // the text is replaced.
  await text.fill('[Manual]');
  await submit(page);
  await expect(page.getByText('[Manual] Placeholders can not be used')).toBeVisible();
  await text.fill('Soon');
  await submit(page);
  await expect(page).toHaveURL(list);
  expect(stored(server, 'Grüße $& 👋 (COPY)')).toMatchObject({
    isAutomaticMessage: 1,
    companyFilter: [{ negation: 0, companyId: 1 }],
    emailText: stored(server, 'Grüße $& 👋')!.emailText,
  });
});

test('an unknown placeholder is named in the notice after saving', async ({ page, signedInAs }) => {
  await signedInAs('manager@demo.test', { at: `${list}/new` });
  await page.getByLabel('Name', { exact: true }).fill('Welcome');
  await choose(page, 'Message Type', 'Guest');
  await choose(page, 'Message Channel', 'Text Message');
  await choose(page, 'To', 'Guest');
  await page.getByLabel('Text', { exact: true }).fill('Dear [guest.fullname]');
  await submit(page);
  // The unknown placeholder doesn't prevent saving: one notice holds both the warning and the
  // confirmation. The `s` flag lets the pattern run across line breaks.
  await expect(page.getByText(/\[guest\.fullname\] is no placeholder.*Message Added/s)).toBeVisible();
});

test('a filtered list of messages is sorted, and a keyword is saved', async ({ page, server, signedInAs }) => {
  await signedInAs('manager@demo.test', { at: list });
  const names = page.locator('a.opens');
  // A long list is drawn in several steps.
  await expect(names).toHaveCount(storedMessages(server.local.store).by('customerId', 1).length);
  // `allTextContents` reads once without waiting, so the full count has to be reached first.
  const before = await names.allTextContents();
  const rooms = before.filter((name) => /room/i.test(name));

  await page.getByPlaceholder('Filter Messages').fill('room');
  await page.getByRole('button', { name: `Move ${rooms.at(-1)}` }).click();
  await page.getByRole('menuitem', { name: 'Move to Top' }).click();
  await expect(page.getByText('Message Order Saved')).toBeVisible();
  await page.reload();
  // The move applies among the filtered rows, and the other rows keep their places. With [room A,
  // X, room B, room C], moving C to the top makes `moved` [C, A, B, C], and the result is [C, X,
  // A, B]. The last entry is left over.
  const moved = [rooms.at(-1)!, ...rooms];
  await expect(names).toHaveText(before.map((name) => (rooms.includes(name) ? moved.shift()! : name)));

  await page.getByRole('button', { name: 'Filter', exact: true }).click();
  await choose(page, 'Message Type', 'Invoice');
  await page.getByRole('button', { name: 'Get Messages' }).click();
  await expect(names).toHaveText([/invoice/]);

  await page.getByRole('link', { name: 'View Keywords' }).click();
  await page.getByRole('main').getByRole('link', { name: 'New Keyword' }).click();
  await page.getByLabel('Keyword', { exact: true }).fill('GYM');
  await choose(page, 'Message', 'Answer to a keyword');
  await page.getByLabel('Text', { exact: true }).first().fill('Second floor');
  await submit(page);
  await expect(page.getByText('Keyword Saved')).toBeVisible();
  await page.getByRole('link', { name: 'GYM' }).click();
  await expect(page.getByLabel('Text', { exact: true }).first()).toHaveValue('Second floor');
});

test('the e-mail designer loads when it is opened, uses no other host, and recognises its placeholders', async ({
  page,
  server,
  signedInAs,
}) => {
  // Listening starts before signing in, so that requests of the first page load are recorded too.
  const asked: string[] = [];
  page.on('request', (request) => asked.push(request.url()));
  await signedInAs('manager@demo.test', { at: `${list}/update/${stored(server, 'Welcome')!.id}` });
  await expect(page.getByLabel('Name', { exact: true })).toHaveValue('Welcome');
  expect(asked.filter((address) => address.includes('designer'))).toEqual([]);

  await page.locator('message-form').dispatchEvent('openEmailEditor');
  const canvas = page.frameLocator('iframe.gjs-frame');
  const sampleText = canvas.getByText('Start Here');
  await expect(sampleText).toBeVisible();
  await expect(page.locator('.gjs-block', { hasText: 'Navbar' })).toHaveCount(0);
  await canvas.locator('img').click();
  await page.locator('.gjs-block', { hasText: 'Placeholder' }).press('Enter');
  await canvas.getByText('placeholder').click();
  await insert(dialog(page), 'First Name');
  await expect(canvas.getByText('[guest.firstName]')).toBeVisible();
  await page.getByRole('button', { name: 'Save' }).click();
  await submit(page);
  await expect(page.getByText('Message Updated')).toBeVisible();
  const { mjmlText, emailText } = stored(server, 'Welcome')!;
  // The MJML is the designer's own source and the e-mail text is the HTML made from it, so the
  // placeholder is checked in both.
  expect(mjmlText).toContain('<mj-raw>[guest.firstName]</mj-raw>');
  expect(emailText).toMatch(/<td[^>]*>\s*<div[^>]*font-size: ?13px[^>]*>\[guest\.firstName\]/);
  expect(emailText).not.toContain('https://');

  await page.locator('message-form').dispatchEvent('openEmailEditor');
  // Opened again from the saved source, the designer must find the placeholder as an element of
  // its own, not as loose text.
  await expect(canvas.locator('[data-placeholder="[guest.firstName]"]')).toBeVisible();
  // Addresses such as `data:` and `blob:` don't start with "http" and go to no host, so they are
  // left out.
  expect(asked.filter((address) => address.startsWith('http') && !address.startsWith(server.address))).toEqual([]);
});
