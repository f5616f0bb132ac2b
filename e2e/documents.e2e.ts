/*
 * Follows documents from the template to the signed copy. The first test writes a template in the
 * rich-text editor, saves it twice and compares the stored record. The second sends a document
 * from a stay and continues in another page with the size of a phone, which opens the links from
 * the letters to the signer and the viewer. The manager's page stays open meanwhile and has to
 * show the progress. Some requests are aborted once, to see that the input survives and a second
 * attempt works.
 */
import type { Locator, Page } from '@playwright/test';

import { documents } from '../server/areas/documents/documents.service.ts';
import { staysWithStory } from '../server/areas/journey/sample-stays.service.ts';
import { expect, test } from './console.ts';
import { choose, editorHasCome } from './controls.ts';

/**
 * Draws one stroke with the mouse. The pointer has to be over the pad before the button goes down.
 * The heights follow from x: 90 gives 40 + 60 + 18 = 118, then come 130 and 142, so the pad must
 * be higher than that.
 */
async function draw(page: Page, pad: Locator) {
  await pad.hover({ position: { x: 30, y: 60 } });
  await page.mouse.down();
  for (const x of [90, 150, 210]) await pad.hover({ position: { x, y: 40 + (x % 60) * 2 + x / 5 } });
  await page.mouse.up();
}

/**
 * Finds the first link to a document in the text of a letter. The match ends at the first
 * character that can't belong to the path, such as a quote or a space. A letter without such a
 * link makes the test fail here.
 */
const linkIn = (letter: string) => /http\S+\/document\/[\w/-]+/.exec(letter)![0];

test('a template is written with a counter-signature, and opens again as it was saved', async ({
  page,
  server,
  signedInAs,
}) => {
  await signedInAs('manager@demo.test', { at: '/main/manage/documents/new' });
  await page.getByLabel('Document Name').fill('Pet Agreement');
  const text = page.frameLocator('app-rich-text iframe').locator('body');
  await text.waitFor();
  // Enter in the name field must not leave the unfinished form, which is filled in further below.
  await page.getByLabel('Document Name').press('Enter');
  await page.getByRole('button', { name: 'Document text' }).click();
  await expect(text).toBeFocused();
  await text.fill('Chip: [input|text|chip|Chip|required|redacted]');
  const placeholder = page.getByPlaceholder('Select Placeholder');
  await placeholder.pressSequentially('last name');
  // Enter picks from the list, so it is pressed only when the list has come.
  await expect(page.getByRole('option', { name: 'Document Input' })).toBeVisible();
  await placeholder.press('Enter');
  await expect(placeholder).toHaveValue('Last Name');
  await page.getByRole('switch', { name: 'Counter Sign' }).click();
  await draw(page, page.locator('canvas'));
  await page.getByLabel('Counter Sign Printed Name').fill('Morgan Reed');
  await page.getByRole('button', { name: 'Submit' }).click();
  // The text contains a redacted field, so saving asks for confirmation, both now and after the
  // later change.
  await page.getByRole('dialog', { name: 'Confirm Redacted Fields' }).getByRole('button', { name: 'Yes' }).click();

  await page.getByRole('link', { name: 'Pet Agreement' }).click();
  await expect(page.getByLabel('Counter Sign Printed Name')).toHaveValue('Morgan Reed');
  await page.getByRole('button', { name: 'Sign with my typed name' }).press('Enter');
  await page.getByRole('switch', { name: 'Require Signature' }).click();
  await page.getByRole('button', { name: 'Submit' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Yes' }).click();
  // The store is read only once below, so the page must first have returned to the list.
  await page.waitForURL('**/manage/documents');
  // One expected entry means exactly one document of this name: the second saving has changed the
  // template and not added another.
  expect(documents(server.local.store).by('documentName', 'Pet Agreement')).toMatchObject([
    { requireSignature: 0, counterSign: 1, active: 1, counterSignatureData: expect.stringContaining('points') },
  ]);
});

test('a document is sent from a stay, signed on a phone, and opened by its viewer with a code', async ({
  page,
  context,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const [lease] = documents(store).by('documentName', 'Corporate Lease Agreement');
  // Adds an image that can't load and whose error handler would set the page's title to "ran". The
  // title is checked after signing, so a handler that ran would be noticed.
  documents(store).update(lease!.id, {
    documentName: 'Lease',
    documentHTML: `${lease!.documentHTML}<img src="x" onerror="document.title='ran'">`,
  });
  await signedInAs('manager@demo.test', { at: `/main/records/guest/${staysWithStory(store)[0]!.id}` });
  await page.getByRole('button', { name: 'Open Documents' }).click();
  await page.getByRole('button', { name: 'Add Document' }).click();
  await choose(page, 'Document', 'Lease');
  await editorHasCome(page);
  await choose(page, 'Signer Message', 'Please sign');
  // The signer and the viewer are added through the same dialog. Only the role in its labels
  // differs, as in "Add Signer From" and "Add Authorized Viewer From".
  for (const [button, role, email] of [
    ['Select the primary signer', 'Signer', 'signer@example.test'],
    ['Add a viewer', 'Authorized Viewer', 'viewer@example.test'],
  ] as const) {
    await page.getByRole('dialog').getByRole('button', { name: button, exact: true }).click();
    await expect(page.getByRole('dialog', { name: `Add Document ${role}` })).toBeVisible();
    await choose(page, `Add ${role} From`, 'Manual');
    await page.getByRole('textbox', { name: 'Email' }).fill(email);
    await page.getByRole('button', { name: `Add ${role}` }).click();
    await expect(page.getByText(email)).toBeVisible();
  }
  await choose(page, 'Viewer Message', 'Signed document');
  await page.getByRole('button', { name: 'Save + Send' }).click();
  const card = page.getByRole('article', { name: 'Lease', exact: true });
  await expect(card.getByLabel('Awaiting Signature')).toBeVisible();

  const phone = await context.newPage();
  await phone.setViewportSize({ width: 360, height: 740 });
  await phone.goto(linkIn(server.lastLetter('signer@example.test')));
  await expect(phone.locator('.house')).toHaveText('Harbour Residences');
  const submit = phone.getByRole('button', { name: 'Submit' });
  // Submitting the untouched form must name the required fields and move the focus to the first of
  // them.
  await submit.click();
  await expect(phone.getByRole('alert')).toContainText(
    'Please check the required fields: Position, I have read the house rules',
  );
  await expect(phone.getByLabel('Position')).toBeFocused();
  await phone.getByLabel('Position').fill('Engineer');
  const asked = phone.waitForEvent('dialog');
  // Closing in this way triggers the browser's question about leaving. It is awaited from before
  // the closing, and dismissing it keeps the page open with its input.
  await phone.close({ runBeforeUnload: true });
  await (await asked).dismiss();
  await phone.getByLabel('Card number').fill('4111');
  await expect(phone.getByRole('alert')).not.toContainText('credit card');
  await phone.getByLabel('Card number').fill('4111 1111 1111 1111');
  await phone.getByLabel('Identity card').setInputFiles('server/areas/journey/files/dripping-tap.png');
  await phone.getByLabel('I have read').check();
  await draw(phone, phone.locator('canvas'));
  await phone.getByRole('button', { name: 'Clear' }).click();
  const typed = phone.getByRole('button', { name: 'Sign with my typed name' });
  // The drawn signature has been cleared and no name is entered yet, so the button leads to the
  // name field instead of signing. The name is then typed without a click, which works only if the
  // focus is there.
  await typed.press('Enter');
  await expect(phone.getByLabel('Printed Name')).toBeFocused();
  await phone.keyboard.type('Ann Lee');
  // A date field takes its value as year, month and day. The signed document shows the same day as
  // 03/05/2031.
  await phone.getByLabel("Today's Date").fill('2031-03-05');
  await expect(phone.getByRole('alert')).toBeEmpty();
  // Only the first attempt to save fails. The second one is sent without filling in any field
  // again, so the form must have kept its input.
  await phone.route('**/saveDocumentInstanceSignature', (route) => route.abort(), { times: 1 });
  await submit.click();
  await expect(phone.getByRole('alert')).toContainText("The server can't be reached");
  await typed.press('Enter');
  await expect(phone.getByText('Signed as Ann Lee')).toBeAttached();
  await submit.click();
  await phone.getByRole('button', { name: 'OK' }).click();
  await expect(phone.getByLabel('Date Signed')).toHaveValue('03/05/2031');
  await expect(phone.getByText('Engineer')).toBeVisible();
  await expect(phone).toHaveTitle('Lease');
  // This is the manager's page, which hasn't been reloaded since sending, so the news of the
  // signature must reach it by itself.
  await expect(card.getByLabel('Signed', { exact: true })).toBeVisible();

  await phone.route('**/viewDocumentByUUID', (route) => route.abort(), { times: 1 });
  await phone.goto(linkIn(server.lastLetter('viewer@example.test')));
  await phone.getByRole('button', { name: 'Try again' }).click();
  const view = phone.getByRole('button', { name: 'View Document' });
  // Without a code the document opens too, but with the redacted field hidden.
  await view.click();
  await expect(phone.getByRole('document', { name: 'Document' })).toContainText('(redacted)');
  await phone.getByLabel('Decryption Code').fill('guess');
  await view.click();
  // The whole message is compared, letter for letter.
  await expect(phone.getByRole('alert')).toHaveText('Invlid Code Entered');
  await phone.getByLabel('Decryption Code').fill(server.code('viewer@example.test'));
  await view.click();
  // The start of the card number appears only now, after the code for this viewer's address was
  // entered.
  await expect(phone.getByRole('document', { name: 'Document' })).toContainText('4111');
});
